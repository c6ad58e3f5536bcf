/*
 * Offers two lists for a side menu, by default rooms and devices, whose groups, field names and
 * active entries are handed in by the parent. The helpers work on loosely typed records: they
 * fetch and order the entries of a group, give them titles, icons and colours, and compare them
 * with the active one. A choice is only emitted; the parent has to hand the new active entry back
 * in.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { roomColorClass } from '../../core/helpers/room-color';
import { resolveRoomIcon } from '../../core/home/room-icons';
import type { Room, RoomDevice } from '../../core/records/home';
import type { FrameEntry } from '../../core/ui/frames.service';
import { BaseComponent } from '../../ui-kit/base/base.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';

/**
 * Open records, because the fields to read are named by inputs and known only at run time.
 */
type Entry = Record<string, unknown> & { position?: number; title: string };
type Group = Record<string, unknown> & { title?: string };

/** On wide windows the rooms, or the devices of the open room, stand beside what is open. */
@Component({
  selector: 'app-left-menu',
  imports: [SvgIconComponent],
  templateUrl: './left-menu.component.html',
  styleUrl: './left-menu.component.css',
})
export class LeftMenuComponent extends BaseComponent {
  @Input() id1 = '';
  @Input() id2 = '';
  @Input() frame1?: FrameEntry;
  @Input() frame2?: FrameEntry;
  @Input() groups1: readonly object[] | null | undefined = [];
  @Input() groups2: readonly object[] | null | undefined = [];
  @Input() groupItemsName1 = 'rooms';
  @Input() groupItemsName2 = 'devices';
  @Input() groupItemIdName1 = 'id';
  @Input() groupItemIdName2 = 'device_id';
  @Input() icon2?: string;
  @Input() activeIdName1 = 'id';
  @Input() activeIdName2 = 'ident';
  @Input() active1?: Room | null;
  @Input() active2?: RoomDevice | null;
  @Input() visible1 = true;
  @Input() visible2 = true;

  @Output() onSelect1 = new EventEmitter<Room>();
  @Output() onSelect2 = new EventEmitter<RoomDevice>();

  /** The entries of a group, in the order of the home. */
  protected entries(group: object, name: string): Entry[] {
    // A group without this field counts as empty. Sorting works in place, so the array inside the
    // group is reordered too; entries without a position count as 0, and equal positions keep
    // their order.
    const list = ((group as Group)[name] as Entry[] | undefined) ?? [];
    return list.sort((a, b) => (a.position ?? 0) - (b.position ?? 0));
  }

  protected title(group: object): string {
    const { title, id } = group as Group & { id?: number };
    // Only a group with both a title and an id other than 0 is treated as a room; otherwise the
    // bare title is trimmed, and a missing one becomes empty.
    return title && id ? this.ui.getRoomTitle(group as Room) : (title ?? '').trim();
  }

  protected roomTitle(entry: Entry): string {
    return this.ui.getRoomTitle(entry as unknown as Room);
  }

  protected roomIcon(entry: Entry): string {
    return resolveRoomIcon(entry as unknown as Room);
  }

  protected color(roomId: unknown): Record<string, boolean> {
    return roomColorClass(roomId as number | undefined, true);
  }

  protected isActive(entry: Entry, active: object | null | undefined, field: string): boolean {
    // Compares one field, not the objects, so an entry stays active when fresh data replaces it.
    // With 'ident' two records that both hold 'lamp' match; without an active entry nothing does.
    return Boolean(active) && (active as Entry)[field] === entry[field];
  }

  protected select1(entry: Entry): void {
    this.onSelect1.emit(entry as unknown as Room);
  }

  protected select2(entry: Entry): void {
    this.onSelect2.emit(entry as unknown as RoomDevice);
  }
}
