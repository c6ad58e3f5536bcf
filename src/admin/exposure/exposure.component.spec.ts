/*
 * Opens the page, replaces the devices beneath it, saves a choice and opens the page again, to
 * check that the choice has reached the new device objects and not just the row of the first page.
 */
import { TestBed } from '@angular/core/testing';
import { DevicesModel } from '../../core/home/devices-model';
import { UiService } from '../../core/ui/ui.service';
import { ExposureComponent } from './exposure.component';

it('shows what was chosen when it opens again, also when the devices have come anew before the choice', async () => {
  vi.spyOn(console, 'log').mockReturnValue(undefined);
  const ui = TestBed.inject(UiService);
  // From 1.1.256 on the rows come from `listDevices`, the only list filled here.
  ui.backend.serverVersion = '1.1.264';
  Object.assign(ui.socket, { saveDevice: () => Promise.resolve() });
  const devices = (ui.devices = new DevicesModel());
  // Each call makes new objects that say true again, which cuts the open page's row off from the
  // model.
  const load = () =>
    (devices.listDevices = [
      { id: 1, ident: 'lamp', name: 'Lamp', supports_yandex: true, params: { yandex: true } },
    ]);
  const open = () => {
    const fixture = TestBed.createComponent(ExposureComponent);
    fixture.componentRef.setInput('assistant', 'yandex');
    fixture.detectChanges();
    return fixture.componentInstance;
  };
  load();
  const page = open();
  load();
  page['form'].setValue({ 1: false });
  await page['save'](page['rows'][0]);
  expect(open()['form'].value).toEqual({ 1: false });
});
