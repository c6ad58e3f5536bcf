import type { FormGroup } from '@angular/forms';
import { saveOnce } from '../../core/helpers/save-once';
import type { DeviceItem, ZoneItem } from '../../core/home/catalog-items';
import type { UiService } from '../../core/ui/ui.service';
import type { InputDescriptor } from '../../ui-kit/base/forms';
import { idOf, type ZonesModel } from './zones-model';

type Chosen = Record<string, boolean | undefined>;

/** Is made together with its floor. */
export interface NewRoom {
  inputs: InputDescriptor[];
  form: FormGroup;
  /** Of one that the hub has, though nobody had answered. */
  id?: number | null;
}

/** Hands floors and rooms to the hub: first the one that was open, then what moves into it or out of it. */
export class ZoneSaving {
  constructor(private readonly ui: UiService) {}

  /** The hub's own floor is not the user's to change. */
  async save(zone: ZoneItem, body: Record<string, unknown>, { items }: ZonesModel): Promise<void> {
    if (!zone.id && !zone.new_item) return;
    const { ui } = this;
    const saved = await saveOnce(zone, body['name'] as string, items, this.listOf(true), () =>
      ui.saving(zone.id ? ui.socket.saveZone<ZoneItem>(zone.id, body) : ui.socket.addZone<ZoneItem>(body)),
    );
    zone.id ??= saved?.id;
    zone.new_item = !zone.id;
  }

  async moveDevices(room: ZoneItem, devices: readonly DeviceItem[], chosen: Chosen): Promise<void> {
    const moved = devices.filter(({ id, zone_id }) => chosen[id] !== (zone_id === room.id));
    const place = (isHere: boolean | undefined) => (isHere ? room.id : null);
    await this.all(
      moved.map(({ id, ident }) => this.ui.socket.saveDevice(id, { zone_id: place(chosen[id]), ident })),
    );
  }

  /** What was made leaves `added`; the rest can be saved once more. */
  async moveRooms(floor: ZoneItem, zones: ZonesModel, chosen: Chosen, added: NewRoom[]): Promise<void> {
    const { socket } = this.ui;
    const parent_id = idOf(floor);
    const moved = zones.rooms.filter((room) => {
      const isOn = chosen[room.id!];
      return isOn !== undefined && isOn !== ((room.parent_id ?? null) === parent_id);
    });
    await this.all([
      ...[...added].map(async (room) => {
        await this.makeRoom(room, parent_id, zones);
        added.splice(added.indexOf(room), 1);
      }),
      ...moved.map(({ id }) => {
        if (chosen[id!]) return socket.saveZone(id!, { id, parent_id });
        return parent_id === null ? socket.deleteZone(id!) : socket.saveZone(id!, { id, parent_id: null });
      }),
    ]);
  }

  private makeRoom(room: NewRoom, parent_id: number | null, { rooms }: ZonesModel): Promise<unknown> {
    const { socket } = this.ui;
    const name = room.form.value['name'] as string;
    const body = { new_item: true, parent_id, name };
    return saveOnce(room, name, rooms, this.listOf(false), () =>
      room.id ? socket.saveZone(room.id, body) : socket.addZone({ id: null, ...body }),
    );
  }

  /** A room may be called like its floor. */
  private listOf(isFloors: boolean): () => Promise<ZoneItem[]> {
    return async () => {
      const zones = await this.ui.saving(this.ui.socket.getZones<ZoneItem[]>());
      return zones.filter(({ is_parent }) => Boolean(is_parent) === isFloors);
    };
  }

  /** What the hub refuses is a notice by itself; the others are done all the same. */
  private async all(answers: Promise<unknown>[]): Promise<void> {
    const results = await Promise.allSettled(answers);
    if (results.some((result) => result.status === 'rejected' && !result.reason)) this.ui.tellUnanswered();
  }
}
