/*
 * Runs the network page against a stubbed socket: a device is opened, renamed, and its page is
 * left. Leaving is what saves, whether the next frame is the list or another section, and it must
 * do so exactly once.
 */
import { TestBed } from '@angular/core/testing';
import { UiService } from '../../core/ui/ui.service';
import { NetworkComponent } from './network.component';

afterEach(() => vi.useRealTimers());

it.each(['network', 'users'])('saves a changed device when its page is left for "%s"', async (next) => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue(undefined);
  const ui = TestBed.inject(UiService);
  ui.setLocalization('en');
  const device = { name: 'Printer', ip: '192.168.1.4', mac: 'a0:01', connected: true, zone_id: 2 };
  const items = [{ id: 2, title: 'Study', items: [device] }];
  const saveNetwork = vi.fn(() => Promise.resolve({ items }));
  Object.assign(ui.socket, { getNetwork: () => Promise.resolve({ items }), saveNetwork });
  ui.frames.setCurrent('settings', 'network');
  const fixture = TestBed.createComponent(NetworkComponent);
  const element: HTMLElement = fixture.nativeElement;
  const settle = async () => {
    // Advancing the fake clock runs the zero-delay load and lets its promises settle before the
    // view is checked.
    await vi.advanceTimersByTimeAsync(2000);
    fixture.changeDetectorRef.markForCheck();
    fixture.detectChanges();
  };
  fixture.detectChanges();
  await settle();
  element.querySelector<HTMLElement>('section button')!.click();
  await settle();
  const field = element.querySelector('input')!;
  field.value = 'Old printer';
  field.dispatchEvent(new Event('input'));
  ui.frames.setCurrent('settings', next);
  await settle();
  // ip and updated_at go out empty: selecting a device fills only name, zone_id and mac.
  expect(saveNetwork).toHaveBeenCalledExactlyOnceWith({
    name: 'Old printer',
    zone_id: 2,
    mac: 'a0:01',
    ip: '',
    updated_at: '',
  });
});
