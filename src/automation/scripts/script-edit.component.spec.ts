import { TestBed } from '@angular/core/testing';
import { UiService } from '../../core/ui/ui.service';
import { scriptsPayload } from '../../testing/automation';
import { ScriptsComponent } from './scripts.component';

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue(undefined);
});

afterEach(() => vi.useRealTimers());

it('saves a scene once, and forgets what was not saved', async () => {
  const ui = TestBed.inject(UiService);
  ui.setLocalization('en');
  ui.storage.settings.animation = false;
  const saveScript = vi.fn(() => Promise.resolve(scriptsPayload()));
  Object.assign(ui.storage, {
    getServerObject: () => Promise.resolve(scriptsPayload()),
    setServerObj: () => Promise.resolve(),
  });
  Object.assign(ui.socket, { getScripts: () => Promise.reject(undefined), saveScript });
  ui.frames.setCurrent('scripts');
  const fixture = TestBed.createComponent(ScriptsComponent);
  const element: HTMLElement = fixture.nativeElement;
  const settle = async () => {
    fixture.changeDetectorRef.markForCheck();
    fixture.detectChanges();
    await vi.advanceTimersByTimeAsync(3000);
    fixture.changeDetectorRef.markForCheck();
    fixture.detectChanges();
  };
  const open = async () => {
    [...element.querySelectorAll('button')].find((item) => item.textContent?.includes('Night'))!.click();
    await settle();
    return element.querySelector('input')!;
  };
  const name = (field: HTMLInputElement, text: string) => {
    field.value = text;
    field.dispatchEvent(new Event('input'));
  };
  await settle();

  let field = await open();
  name(field, '');
  ui.clickSave();
  await settle();
  expect([saveScript.mock.calls.length, element.textContent]).toEqual([
    0,
    expect.stringContaining('required'),
  ]);
  fixture.componentInstance.selectedScript!.actions.pop();
  fixture.componentInstance.goBack();
  await settle();

  field = await open();
  expect([field.value, element.querySelectorAll('app-step-list .row').length]).toEqual(['Night', 1]);
  name(field, 'Late night');
  ui.clickSave();
  ui.clickSave();
  await settle();
  expect(saveScript).toHaveBeenCalledExactlyOnceWith({
    ...scriptsPayload().scripts[0],
    name: 'Late night',
    actions: [{ device_function_id: 901, parameter: 'off', delay: '0' }],
  });
  expect(ui.frames.subFrameCurrent).toBe('scripts');
});
