import type { CatalogueDriver, DeviceListReply } from '../../core/records/catalogue';
import type { UiService } from '../../core/ui/ui.service';

/** From here on hubs have a short list of their devices, and the full record of one when it is asked for. */
export const SHORT_LIST = '>=1.1.256';

type Parts = Pick<UiService, 'devices' | 'socket' | 'backend' | 'checkServerVersion'>;

/** Reads the short list into the catalogue. */
export async function loadDeviceList(ui: Parts): Promise<void> {
  // After a change of the hub there is another catalogue.
  const model = ui.devices!;
  const { devices, manufacturers } = await ui.socket.getDevicesList(ui.backend.serverVersion);
  if (!devices) return;
  model.devices = devices;
  model.listDevices = devices;
  if (manufacturers) model.manufacturers = manufacturers;
  model.update('listDevices');
  offerDevices(ui, devices);
}

/** After a change of the devices, to which older hubs reply with all of them. */
export async function refreshDevices(
  ui: Parts & Pick<UiService, 'deviceChanged'>,
  reply: DeviceListReply | null,
): Promise<void> {
  if (ui.checkServerVersion(SHORT_LIST)) {
    await loadDeviceList(ui);
    ui.deviceChanged(null, { skipListReload: true });
    return;
  }
  if (reply?.devices) {
    ui.devices!.devices = reply.devices;
    offerDevices(ui, reply.devices);
  }
  ui.deviceChanged();
}

/** Drivers whose settings ask for devices offer the new ones too: a controller, to what hangs on it. */
function offerDevices({ socket, backend, devices: model }: Parts, devices: DeviceListReply['devices']): void {
  try {
    const drivers = model!.drivers as unknown as CatalogueDriver[];
    socket.updateDevices(backend.serverVersion, { devices: devices!, drivers });
  } catch (error) {
    console.error(error);
  }
}
