import { NEVER } from 'rxjs';
import { LOCALIZATION_EN } from '../../assets/texts/en';
import { DriverItem, type Catalog } from '../../core/home/catalog-items';
import { DeviceSession } from './device-session';

it('saves a device only when it knows what others have made of it', async () => {
  const lamp = { id: 5, ident: 'lamp', name: 'Lamp', driver_id: 7, params: { note: 'old' } };
  const settings = [{ key: 'note' }];
  const driver = new DriverItem({} as Catalog, { id: 7, class_name: 'lamp', name: 'Lamp', settings });
  const prepare = async (now: object | undefined) => {
    const answer = async () => {
      if (!now) throw undefined;
      return now;
    };
    const ui = {
      lcl: LOCALIZATION_EN,
      devices: { zones: [], devices: [], update: () => undefined },
      frames: { table: { settings: { deviceFinalSettings: { headerItems: [] } } } },
      socket: {
        deviceUpdateSub: () => NEVER,
        settingsUpdateSub: () => NEVER,
        getDevicesList: async () => ({ devices: [await answer()] }),
        updateDevices: () => undefined,
        getDeviceDetails: answer,
      },
      backend: {},
      checkServerVersion: () => true,
      tellUnanswered: () => undefined,
    };
    const leaveDeleted = vi.fn();
    const session = new DeviceSession(ui as never, { ...lamp }, driver, { leaveDeleted } as never);
    const isReady = await session.prepareSave().then(
      () => true,
      () => false,
    );
    return [isReady && !leaveDeleted.mock.calls.length, session.form.control('note')?.value];
  };
  expect(await prepare({ ...lamp, name: 'Renamed', params: { note: 'new' } })).toEqual([true, 'new']);
  expect(await prepare(undefined)).toEqual([false, 'old']);
  // The hub has given its id again.
  expect(await prepare({ ...lamp, ident: 'lock', name: 'Lock' })).toEqual([false, 'old']);
});
