import { Component } from '@angular/core';
import type { RoomDevice } from '../core/records/home';
import type { HubListItem } from '../core/ui/menu-item';
import { isMediaPlayerDevice } from '../rooms/device-kinds';
import { DeviceViewComponent } from '../rooms/device-view/device-view.component';
import { BaseComponent } from '../ui-kit/base/base.component';

/** One of the home's players, in the menu under the title. */
interface MediaEntry extends HubListItem {
  device: RoomDevice;
}

/** The media page: the screen of one player. The header leads to the others, and each hub remembers its last one. */
@Component({
  selector: 'app-multimedia',
  imports: [DeviceViewComponent],
  template: `
    @if (device; as device) {
      <app-device-view
        [device]="device"
        [hide_info]="true"
        [appleTvPlayer]="player"
        [class]="$any(device['display'])"
      />
    }
  `,
  styles: `
    :host,
    app-device-view {
      display: block;
      height: 100%;
    }
  `,
  host: { '[class.apple-tv-player-screen]': 'player' },
})
export class MultimediaComponent extends BaseComponent {
  protected device: RoomDevice | null = null;

  private entries: MediaEntry[] = [];
  /** A choice made here counts more than the one that is still being read. */
  private deviceAlreadyUpdated = false;

  override onInit(): void {
    // While another page was open, nobody wrote the live values onto the tree.
    this.ui.update();
    this.build();
    void this.openLast();
    this.listen(this.ui.headerMenuSub(), (item) => this.openEntry(item));
    this.listen(this.socket.refreshSub(), (refresh) => this.ui.update(refresh));
    this.listen(this.ui.roomsSub(), () => {
      if (this.device) {
        // Players come, go, and are called something else.
        this.build(this.device.ident);
        this.markActive();
      } else if (!this.deviceAlreadyUpdated) {
        void this.openLast();
      }
    });
    // The footer's sub-menu names a player before a page that must be loaded first can hear it.
    this.openEntry(this.ui.view);
  }

  override onDestroy(): void {
    this.ui.setHeaderMenu(null);
  }

  protected get player(): boolean {
    return isMediaPlayerDevice(this.device);
  }

  private get storageKey(): string {
    return `${this.storage.server_id}_multimedia_active`;
  }

  /** Hubs and dashboards come this way too. */
  private openEntry(entry: unknown): void {
    const { device } = (entry ?? {}) as Partial<MediaEntry>;
    if (device?.multimedia) this.choose(device);
  }

  private async openLast(): Promise<void> {
    const ident = await this.storage.getString(this.storageKey).catch(() => undefined);
    if (!this.deviceAlreadyUpdated) this.build(ident);
    this.markActive();
  }

  /** Without a wish the first player of the first room opens, which need not be the first of the menu. */
  private build(wanted?: string): void {
    const devices = this.ui.rooms.flatMap((room) => room.devices).filter((device) => device.multimedia);
    this.device = devices.find(({ ident }) => ident === wanted) ?? this.device ?? devices[0] ?? null;
    this.entries = devices
      .map((device) => ({
        device,
        ident: device.ident,
        title: device.title,
        icon: device.icon,
        active: false,
        params: '',
      }))
      .sort((a, b) => a.title.localeCompare(b.title));
    this.ui.setHeaderMenu(this.entries);
  }

  private markActive(): void {
    for (const entry of this.entries) entry.active = entry.ident === this.device?.ident;
    const active = this.entries.find((entry) => entry.active);
    if (active) this.after(0, () => (this.frames.title = active.title));
  }

  /** The screen is made anew with every choice, also of the same device. */
  private choose(device: RoomDevice): void {
    this.storage.set(this.storageKey, device.ident).catch(() => {});
    this.device = null;
    this.after(0, () => {
      // The tree may have been loaded anew since the menu was made.
      this.device = this.ui.findDevice(device.ident) ?? device;
      this.deviceAlreadyUpdated = true;
      this.markActive();
    });
  }
}
