/*
 * Runs a session's reload against a fake hub twice, with the device changed and then gone. Each
 * run yields how often the wizard was told to leave, and the note that the form then holds.
 */
import { NEVER } from 'rxjs';
import { LOCALIZATION_EN } from '../../assets/texts/en';
import { DriverItem, type Catalog } from '../../core/home/catalog-items';
import { DeviceSession } from './device-session';

it('follows what others make of the open device, and leaves one that they delete', async () => {
  const lamp = { id: 5, ident: 'lamp', name: 'Lamp', driver_id: 7, params: { note: 'old' } };
  const settings = [{ key: 'note' }];
  const driver = new DriverItem({} as Catalog, { id: 7, class_name: 'lamp', name: 'Lamp', settings });
  const follow = async (now: object | undefined) => {
    const ui = {
      lcl: LOCALIZATION_EN,
      devices: { zones: [], devices: [], update: () => undefined },
      frames: { table: { settings: { deviceFinalSettings: { headerItems: [] } } } },
      socket: {
        // Neither stream emits, so the direct call below is the sole reload.
        deviceUpdateSub: () => NEVER,
        settingsUpdateSub: () => NEVER,
        getDevicesList: async () => ({ devices: now ? [now] : [] }),
        updateDevices: () => undefined,
        getDeviceDetails: async () => now,
      },
      backend: {},
      // Chooses the short list: the details are asked for only if id 5 is in it.
      checkServerVersion: () => true,
    };
    const leaveDeleted = vi.fn();
    const session = new DeviceSession(ui as never, { ...lamp }, driver, { leaveDeleted } as never);
    await session.reload(false);
    return [leaveDeleted.mock.calls.length, session.form.control('note')?.value];
  };
  expect(await follow({ ...lamp, name: 'Renamed', params: { note: 'new' } })).toEqual([0, 'new']);
  // With an empty list the reload ends before the form takes anything, so 'old' stays.
  expect(await follow(undefined)).toEqual([1, 'old']);
});
