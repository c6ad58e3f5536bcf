import { ZoneItem } from '../../core/home/catalog-items';
import { DataObject } from '../../core/records/data-object';

/** The hub's own floor, for rooms that nobody has put on another one, has no id: neither have they a parent. */
export const idOf = (floor: Pick<ZoneItem, 'id'>): number | null => floor.id ?? null;

/** The floors with their rooms. */
export class ZonesModel extends DataObject {
  items: ZoneItem[] = [];

  /** Rebuilds the tree from the hub's flat list; a room whose floor is not in the list is left out. */
  update(zones: readonly object[]): void {
    const records = zones.map((zone) => new ZoneItem(this, zone));
    this.items = records.filter((zone) => zone.is_parent);
    for (const room of records) if (!room.is_parent) this.floorOf(room.parent_id)?.items.push(room);
  }

  /** Every room that the hub knows. */
  get rooms(): ZoneItem[] {
    const rooms = this.items.flatMap((floor) => floor.items).filter((room) => room.id);
    return rooms.sort((a, b) => a.id! - b.id!);
  }

  /** A room that goes where no floor is to be seen stays in sight until the tree comes anew. */
  move(room: ZoneItem, parent: number | null): void {
    room.parent_id = parent;
    const target = this.floorOf(parent);
    if (!target) return;
    for (const floor of this.items) floor.items = floor.items.filter(({ id }) => id !== room.id);
    target.items.push(new ZoneItem(target, { ...room, parent: undefined }));
  }

  private floorOf(id: number | null | undefined): ZoneItem | undefined {
    return this.items.find((floor) => idOf(floor) === (id ?? null));
  }
}
