import type { DeviceItem } from '../../core/home/catalog-items';
import type { DevicesModel } from '../../core/home/devices-model';
import type { DriverSetting } from '../../core/records/catalogue';

/** A house of another maker that can see the hub's devices. The devices' own parameters have the same names. */
export type Assistant = 'homekit' | 'yandex';

export interface ExposureRow {
  id: number;
  ident: string;
  name: string;
  /** When the list was made. */
  value: unknown;
  params: Record<string, unknown>;
}

/** The devices that the assistant could see. Newer hubs say it in their short list, older ones in the settings. */
export function exposureRows(
  { devices, listDevices }: Pick<DevicesModel, 'devices' | 'listDevices'>,
  assistant: Assistant,
  useCompactList: boolean,
): ExposureRow[] {
  const isSupported = (device: DeviceItem) =>
    useCompactList
      ? Boolean((device as DeviceItem & Record<string, unknown>)[`supports_${assistant}`])
      : isInSettings(device, assistant);
  return (useCompactList ? listDevices : devices)
    .filter((device) => !device.disabled && isSupported(device))
    .map((device) => {
      const params = (device.params ??= {});
      const { id, ident } = device;
      return { id, ident, name: nameOf(device), value: params[assistant], params };
    });
}

function nameOf({ name, zone_id, zone }: DeviceItem): string {
  return zone_id && zone ? `${name} (${zone.name})` : name;
}

function isInSettings({ settings, driver }: DeviceItem, assistant: Assistant): boolean {
  if (!settings) return false;
  return (
    (settings as DriverSetting[]).some(({ key }) => key === assistant) ||
    [settings, driver?.settings].some((list) => offers(list as DriverSetting[] | undefined, assistant))
  );
}

const offers = (settings: DriverSetting[] | undefined, assistant: Assistant): boolean =>
  Boolean(
    settings?.some(
      ({ key, items }) => key === 'voice_assistants' && items?.some(({ id }) => id === assistant),
    ),
  );
