import { ZoneItem } from '../../core/home/catalog-items';
import { DataObject } from '../../core/records/data-object';

/** The floors with their rooms. */
export class ZonesModel extends DataObject {
  items: ZoneItem[] = [];

  /** Rebuilds the tree from the hub's flat list; a room whose floor is not in the list is left out. */
  update(zones: readonly object[]): void {
    const records = zones.map((zone) => new ZoneItem(this, zone));
    this.items = records.filter((zone) => zone.is_parent);
    for (const room of records) {
      if (room.is_parent) continue;
      this.items.find((floor) => floor.id === room.parent_id)?.items.push(room);
    }
  }

  /** Every room that the hub knows. */
  get rooms(): ZoneItem[] {
    const rooms = this.items.flatMap((floor) => floor.items).filter((room) => room.id);
    return rooms.sort((a, b) => a.id! - b.id!);
  }
}
