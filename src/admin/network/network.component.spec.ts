import { TestBed } from '@angular/core/testing';
import { UiService } from '../../core/ui/ui.service';
import { NetworkComponent } from './network.component';

afterEach(() => vi.useRealTimers());

it.each([
  { name: 'Old printer', next: 'network', saved: [{ name: 'Old printer', zone_id: 3 }] },
  { name: 'Old printer', next: 'users', saved: [{ name: 'Old printer', zone_id: 3 }] },
  { name: 'Printer', next: 'network', saved: [] },
])('saves what was changed here, and nothing that others have, when left for $next: $saved', async (one) => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue(undefined);
  const ui = TestBed.inject(UiService);
  ui.setLocalization('en');
  let zone_id = 2;
  const reply = () => {
    const device = { name: 'Printer', ip: '192.168.1.4', mac: 'a0:01', connected: true, zone_id };
    return Promise.resolve({ items: [{ id: zone_id, title: 'Study', items: [device] }] });
  };
  const saveNetwork = vi.fn(reply);
  Object.assign(ui.socket, { getNetwork: reply, saveNetwork });
  ui.frames.setCurrent('settings', 'network');
  const fixture = TestBed.createComponent(NetworkComponent);
  const element: HTMLElement = fixture.nativeElement;
  const settle = async () => {
    await vi.advanceTimersByTimeAsync(2000);
    fixture.changeDetectorRef.markForCheck();
    fixture.detectChanges();
  };
  fixture.detectChanges();
  await settle();
  element.querySelector<HTMLElement>('section button')!.click();
  await settle();
  const field = element.querySelector('input')!;
  field.value = one.name;
  field.dispatchEvent(new Event('input'));
  zone_id = 3;
  ui.frames.setCurrent('settings', one.next);
  await settle();
  const rest = { mac: 'a0:01', ip: '', updated_at: '' };
  expect(saveNetwork.mock.calls).toEqual(one.saved.map((values) => [{ ...values, ...rest }]));
});
