/*
 * Holds which dimmer is enlarged, where it stands and whether it is on its way out. clickDimmer()
 * fills the fields, closeDimmer() starts the leaving phase, and remove() empties them after half
 * the animation time.
 */
import { inject, Injectable } from '@angular/core';
import type { DashboardItem } from '../../core/records/dashboards';
import type { Room, RoomDevice } from '../../core/records/home';
import { ErrorService } from '../../core/log/error.service';
import { StorageService } from '../../core/store/storage.service';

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

  /** Opens where the pressed button stands. */
  clickDimmer(device: RoomDevice, item: DashboardItem, room: Room, button: HTMLElement): void {
    const { x, y } = button.getBoundingClientRect();
    this.expandedLeft = `${x}px`;
    this.expandedTop = `${y}px`;
    // A dimmer opened while the last one is leaving must cancel that pending removal, or the old
    // timer would clear the new device.
    clearTimeout(this.closing);
    this.isLeaving = false;
    this.expandedDevice = device;
    this.expandedItem = item;
    this.expandedRoom = room;
    this.opener = button;
  }

  closeDimmer(): void {
    // A second call during the leaving phase would start another timer, so it returns here.
    if (!this.expandedDevice || this.isLeaving) return;
    this.isLeaving = true;
    this.opener?.focus({ preventScroll: true });
    this.closing = setTimeout(() => this.remove(), this.storage.animationTimeout / 2);
  }

  /** Without its movement: the dashboard goes as well. */
  remove(): void {
    clearTimeout(this.closing);
    // isLeaving keeps its value; clickDimmer() resets it for the next one.
    this.expandedDevice = this.expandedItem = this.expandedRoom = this.opener = null;
  }

  dimmerLog(text: string): void {
    this.log.log1(text, true);
  }
}
