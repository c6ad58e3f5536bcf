import { inject, Injectable } from '@angular/core';
import type { DashboardItem } from '../../core/records/dashboards';
import type { Room, RoomDevice } from '../../core/records/home';
import { ErrorService } from '../../core/log/error.service';
import { StorageService } from '../../core/store/storage.service';

export const POPUP = { width: 150, height: 350 };

/** The dimmer that lies over the dashboard; the page that draws it provides this. */
@Injectable()
export class DimmerPopup {
  private readonly storage = inject(StorageService);
  private readonly log = inject(ErrorService);

  expandedDevice: RoomDevice | null = null;
  expandedItem: DashboardItem | null = null;
  expandedRoom: Room | null = null;
  expandedLeft = '';
  expandedTop = '';
  isLeaving = false;

  private opener: HTMLElement | null = null;
  private closing?: ReturnType<typeof setTimeout>;

  /** Opens beside the pressed button, within the dashboard's grid. */
  clickDimmer(device: RoomDevice, item: DashboardItem, room: Room, button: HTMLElement): void {
    const grid = button.closest('.container')?.getBoundingClientRect();
    if (!grid) return;
    const { x, y } = button.getBoundingClientRect();
    const within = (place: number, size: number, whole: number) =>
      `${Math.max(0, place + size < whole ? place : whole - size)}px`;
    this.expandedLeft = within(x - grid.x, POPUP.width, grid.width);
    this.expandedTop = within(y - grid.y, POPUP.height, grid.height);
    clearTimeout(this.closing);
    this.isLeaving = false;
    this.expandedDevice = device;
    this.expandedItem = item;
    this.expandedRoom = room;
    this.opener = button;
  }

  closeDimmer(): void {
    if (!this.expandedDevice || this.isLeaving) return;
    this.isLeaving = true;
    this.opener?.focus({ preventScroll: true });
    this.closing = setTimeout(() => this.remove(), this.storage.animationTimeout / 2);
  }

  /** Without its movement: the dashboard goes as well. */
  remove(): void {
    clearTimeout(this.closing);
    this.expandedDevice = this.expandedItem = this.expandedRoom = this.opener = null;
  }

  dimmerLog(text: string): void {
    this.log.log1(text, true);
  }
}
