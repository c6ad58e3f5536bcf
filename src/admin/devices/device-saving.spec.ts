/*
 * Saves one new lamp twice against a fake hub that stores it but fails to answer. The first save
 * rejects; the second must find the stored record in the list and update it instead of adding
 * another.
 */
import { DriverItem, type Catalog } from '../../core/home/catalog-items';
import { DeviceForm } from './device-form';
import { DeviceSaving } from './device-saving';

it('makes a new device once, also when the hub has it and its answer was lost', async () => {
  const hub = { devices: [{ id: 1, ident: 'lamp_1', name: 'Lamp', driver_id: 7 }] };
  const saved: unknown[] = [];
  const socket = {
    skipUnassignedDevices: [],
    unassignedDevices: [{ id: 2 }],
    addDevice: async () => {
      // A fresh array leaves the model with the old one, so id 2 stays unknown there until the
      // list is read again.
      hub.devices = [...hub.devices, { id: 2, ident: 'own', name: 'Lamp', driver_id: 7 }];
      throw undefined;
    },
    saveDevice: async (id: number, { ident, name }: Record<string, unknown>) =>
      void saved.push([id, ident, name]),
    getDevicesList: async () => hub,
    updateDevices: () => undefined,
  };
  const model = { devices: hub.devices, activeDevices: hub.devices, update: () => undefined };
  const saving = new DeviceSaving({
    socket,
    devices: model,
    backend: {},
    saving: (answer: unknown) => answer,
    checkServerVersion: () => true,
    deviceChanged: () => undefined,
  } as never);
  const driver = new DriverItem({} as Catalog, { id: 7, class_name: 'lamp', name: 'Lamp' });
  const form = new DeviceForm({}, driver);
  await expect(saving.saveDevice(form)).rejects.toBeUndefined();
  form.control('name')!.setValue('Pantry');
  await saving.saveDevice(form);
  // No answer ever carried 'own': it comes from the reloaded list, and one entry means one update.
  expect(saved).toEqual([[2, 'own', 'Pantry']]);
  expect(form.device).toMatchObject({ id: 2, ident: 'own', name: 'Pantry' });
  expect(socket.unassignedDevices).toEqual([]);
});
