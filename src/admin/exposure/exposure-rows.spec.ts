/*
 * Checks `exposureRows` on a small model, first where the short list carries the `supports_`
 * flags, then where the settings of the device or its driver have to be searched. The model has
 * one room with id 1 and one driver with id 7, which the devices refer to.
 */
import { LOCALIZATIONS } from '../../assets/texts';
import { DevicesModel } from '../../core/home/devices-model';
import { exposureRows } from './exposure-rows';

function home(devices: object[]) {
  const model = new DevicesModel();
  model.lcl = LOCALIZATIONS.en;
  model.zones = [{ id: 1, name: 'Kitchen' }];
  model.drivers = [{ id: 7, settings: [{ key: 'voice_assistants', items: [{ id: 'homekit' }] }] }];
  // Both lists hold the same devices, so either way of reading finds them. The index serves as id.
  model.devices = model.listDevices = devices.map((device, id) => ({
    id,
    ident: `d${id}`,
    name: `D${id}`,
    ...device,
  }));
  return model;
}

it('lists what newer hubs say, with the room, but nothing that is disabled', () => {
  const params = { homekit: true };
  const model = home([
    { supports_homekit: true, zone_id: 1, params },
    { supports_homekit: true },
    { supports_homekit: true, params: { disabled: true } },
    { supports_yandex: true },
  ]);
  // The third device is disabled by its parameters and the fourth supports only the other
  // assistant. The second came without parameters, so its row gets an empty object and no value.
  expect(exposureRows(model, 'homekit', true)).toEqual([
    { id: 0, ident: 'd0', name: 'D0 (Kitchen)', value: true, params },
    { id: 1, ident: 'd1', name: 'D1', value: undefined, params: {} },
  ]);
});

it.each<[string, object, boolean]>([
  ['a setting of its own', { settings: [{ key: 'homekit' }] }, true],
  [
    'an assistant among others',
    { settings: [{ key: 'voice_assistants', items: [{ id: 'homekit' }] }] },
    true,
  ],
  ['another assistant', { settings: [{ key: 'voice_assistants', items: [{ id: 'yandex' }] }] }, false],
  ['its driver', { settings: [], driver_id: 7 }, true],
  ['an unknown driver', { settings: [], driver_id: 8 }, false],
  ['no list of settings', { driver_id: 7, supports_homekit: true }, false],
])('finds out for older hubs: %s', (_, device, listed) => {
  // The last case has the flag `supports_homekit` but no settings, and is left out because the
  // flag does not count here.
  expect(exposureRows(home([device]), 'homekit', false)).toHaveLength(listed ? 1 : 0);
});
