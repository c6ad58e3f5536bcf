import type { UiService } from '../../core/ui/ui.service';

/** What has answered a search of the network; further fields are named like those of the form. */
export interface FoundDevice {
  id: string | number;
  name?: string;
  address?: string;
  [field: string]: unknown;
}

export interface WifiNetwork {
  id: string;
  name: string;
}

const { compare } = new Intl.Collator();
export const foundName = ({ name, address, id }: FoundDevice): string => String(name || address || id);

/** What the hub finds while the wizard looks for a device: in the home's network, or with a Wi-Fi of its own. */
export class DeviceSearch {
  subDevices: FoundDevice[] = [];
  readonly wifiList: WifiNetwork[] = [];

  /** A device that answers again has news. */
  takeDevice(device: FoundDevice): void {
    const others = this.subDevices.filter(({ id }) => id !== device.id);
    this.subDevices = [...others, device].sort((a, b) => compare(foundName(a), foundName(b)));
  }

  takeWifi({ ssid }: { ssid: string }): void {
    if (this.wifiList.some(({ id }) => id === ssid)) return;
    this.wifiList.push({ id: ssid, name: ssid });
  }
}

/** Tells a device that finds others by itself to look for them, as its tile would. */
export function startLinking(
  ui: Pick<UiService, 'rooms' | 'clickButtons'>,
  ident: string,
  command: string,
): void {
  const tiles = ui.rooms.flatMap(({ devices }) => devices).filter((tile) => tile.ident === ident);
  for (const tile of tiles) {
    for (const func of tile.functions ?? []) {
      if (func.data?.command !== command) continue;
      func.value = true;
      ui.clickButtons(tile, func);
    }
  }
}
