import { Component, type DoCheck, type ElementRef, inject, Input, NgZone, ViewChild } from '@angular/core';
import { roomColorClass } from '../../core/helpers/room-color';
import { resolveRoomIcon } from '../../core/home/room-icons';
import { deviceStatus, isAlarm, type RoomStatus } from '../../core/home/room-views';
import type { Room, RoomDevice, RoomSensorTile } from '../../core/records/home';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { DeviceIconComponent } from '../device/device-icon.component';
import { DragHandleDirective } from '../drag-handle.directive';
import { RoomIconsComponent } from './room-icons.component';
import { scrollSideways } from './wheel';

/** One room: what its sensors say, and its devices in one touch. */
@Component({
  selector: 'app-room',
  imports: [DeviceIconComponent, DragHandleDirective, RoomIconsComponent, SvgIconComponent],
  templateUrl: './room.component.html',
  styleUrl: './room.component.css',
  host: {
    role: 'group',
    '[attr.aria-label]': 'ui.getRoomTitle(room)',
    '[class.active]': 'active',
    '[class.empty]': 'active && !alarm && visibleIcons.length === 0',
    '[class.alarm]': 'alarm',
    '[class.warning]': "status?.name === 'door_sensor'",
  },
})
export class RoomComponent extends BaseControlComponent implements DoCheck {
  private readonly zone = inject(NgZone);

  @Input({ required: true }) room!: Room;
  /** The card of the open room: what its sensors say, an alarm first. */
  @Input() active = false;

  /** A wheel turns quickly, and changes nothing that would have to be drawn again. */
  @ViewChild('shortcuts')
  protected set shortcuts(row: ElementRef<HTMLElement> | undefined) {
    const element = row?.nativeElement;
    this.zone.runOutsideAngular(() =>
      element?.addEventListener('wheel', (event) => scrollSideways(event, element)),
    );
    element?.addEventListener('focusin', ({ target }) => {
      const icon = target as HTMLElement;
      // Not for a finger, which would lose what it has just touched.
      if (icon.matches(':focus-visible')) icon.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    });
  }

  protected readonly visibleIcons: RoomSensorTile[] = [];
  private shown?: Room;
  protected status: { name: RoomStatus; color: Record<string, boolean> } | null = null;

  override onInit(): void {
    this.listen(this.socket.refreshExSub(), () => this.updateIcons());
    this.listen(this.socket.roomSensorsSub(), () => this.updateIcons());
  }

  /** Sensors speak, and they move from room to room. */
  ngDoCheck(): void {
    if (this.shown !== this.room) {
      // Whoever is quick opens the next room before the card of the last one has gone.
      this.shown = this.room;
      this.status = null;
      this.visibleIcons.length = 0;
      this.updateIcons();
    }
    const name = this.ui.getActiveStatus(this.room);
    if (name === (this.status?.name ?? null)) return;
    this.status = name && { name, color: this.roomColor };
  }

  protected get roomIcon(): string {
    return resolveRoomIcon(this.room);
  }

  protected get roomColor(): Record<string, boolean> {
    return roomColorClass(this.room.id, true);
  }

  protected get alarm(): boolean {
    return isAlarm(this.status?.name ?? null);
  }

  /** "Leak: Washing machine, Sink" */
  protected get raisedText(): string {
    const raised = this.room.devices.filter(
      ({ ident }) => deviceStatus(ident, this.socket.data.device) === this.status!.name,
    );
    const names = new Set(raised.map(({ title }) => title));
    return `${this.ui.names.raised[this.status!.name]}: ${[...names].join(', ')}`;
  }

  protected get devices(): RoomDevice[] {
    return this.room.devices.filter(({ hide_icon, hide_switch }) => !hide_icon && !hide_switch);
  }

  protected showMenu(device: RoomDevice): void {
    this.ui.showContextMenu(this.ui.getDeviceContextMenu(device, this.room));
  }

  private updateIcons(): void {
    this.ui.updateIcons(this.visibleIcons, this.room.id);
  }
}
