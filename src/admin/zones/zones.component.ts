import { Component, Input } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { Draft, RecordSaver } from '../../core/helpers/record-saver';
import { ZoneItem, type DeviceItem } from '../../core/home/catalog-items';
import { resolveRoomIcon } from '../../core/home/room-icons';
import { BaseComponent } from '../../ui-kit/base/base.component';
import type { InputDescriptor } from '../../ui-kit/base/forms';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { CheckboxComponent } from '../../ui-kit/checkbox/checkbox.component';
import { DeleteButtonComponent } from '../../ui-kit/delete-button/delete-button.component';
import { FormComponent } from '../../ui-kit/form/form.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { ListComponent } from '../../ui-kit/list/list.component';
import { InPiecesPipe } from '../../ui-kit/swipe-pager/in-pieces.pipe';
import { leaveDeleted } from '../deleted-by-others';
import { loadDeviceList, SHORT_LIST } from '../devices/device-lists';
import { choicesOf, nameInput, namesOf, ROOM_ICON_CATALOG, zoneInputs } from './zone-forms';
import { idOf, type ZonesModel } from './zones-model';

type ZoneBody = Record<string, unknown> & { id?: number };

/** Floors and rooms: their names and icons, which rooms are on a floor, and which devices in a room. */
@Component({
  selector: 'app-zones',
  imports: [
    ButtonComponent,
    CheckboxComponent,
    DeleteButtonComponent,
    FormComponent,
    InPiecesPipe,
    ListComponent,
    SvgIconComponent,
  ],
  templateUrl: './zones.component.html',
  styleUrls: ['../../ui-kit/base/pages.css', './zones.component.css'],
})
export class ZonesComponent extends BaseComponent {
  @Input({ required: true }) zones!: ZonesModel;
  @Input() devices: readonly DeviceItem[] = [];

  /** The open floor, and the open room. */
  selected?: ZoneItem;
  selectedRoom?: ZoneItem;
  protected readonly inputs = zoneInputs(this.ui, this.ui.lcl.zones.name, ['is_parent']);
  protected readonly form = this.createForm(this.inputs);
  protected readonly inputsRoom = zoneInputs(this.ui, this.ui.lcl.zones.room_name, ['icon', 'is_parent']);
  protected readonly formRoom = this.createForm(this.inputsRoom);
  /** Which rooms are on the open floor, and which devices in the open room. */
  protected formRooms = choicesOf<ZoneItem>([], () => false);
  protected formDevices = choicesOf<ZoneItem>([], () => false);
  /** Are made together with their floor. */
  protected newRooms: { inputs: InputDescriptor[]; form: FormGroup; draft: Draft<ZoneBody> }[] = [];
  protected roomDevices: readonly DeviceItem[] = [];
  protected readonly roomIconCatalog = ROOM_ICON_CATALOG;
  protected readonly getRoomIcon = resolveRoomIcon;
  /** Where the rooms that were switched here go when they are switched off: back to where they came from. */
  private homes = new Map<number, number | null>();
  private ended = false;
  private deleting?: ZoneItem;
  private draft = new Draft<ZoneBody>();
  /** What is on its way to the hub; another floor or room can be opened and saved meanwhile. */
  private readonly sent = new Set<Draft<ZoneBody>>();
  private readonly records = new RecordSaver<ZoneBody>(
    async () => (await this.ui.saving(this.socket.getZones<ZoneItem[]>())).map((zone) => this.bodyOf(zone)),
    ({ name, is_parent }) => [name, Boolean(is_parent)],
  );

  override onInit(): void {
    this.updateFormRooms();
    for (const form of [this.form, this.formRoom]) this.listen(form.valueChanges, () => this.changed());
    this.listen(this.frames.refSub(), ({ ref }) => {
      if (ref !== 'zones2') return;
      this.updateFormRooms();
      this.follow();
    });
  }

  override onDestroy(): void {
    this.ended = true;
  }

  get title(): string {
    const { menu, zones } = this.ui.lcl;
    if (this.selectedRoom) return this.nameOf(this.selectedRoom);
    return this.selected ? this.nameOf(this.selected) || zones.add : menu.zones;
  }

  protected get saving(): boolean {
    return this.sent.has(this.draft);
  }

  protected nameOf({ name, params }: ZoneItem): string {
    return this.ui.getRoomTitle({ title: name ?? '', params });
  }

  protected textOf(key: string): string {
    return (this.ui.lcl.zones.room_icons as Record<string, string>)[key];
  }

  // ——— what opens

  override onAdd(): void {
    this.edit(new ZoneItem(this.zones, { parent_id: null, is_parent: true, new_item: true }));
  }

  edit(floor: ZoneItem): void {
    // The hub's own floor has a name that is not the user's.
    const isOwn = idOf(floor) === null && !floor.new_item;
    for (const input of this.inputs) input.hidden = isOwn || input.name === 'is_parent';
    this.selected = floor;
    // Whoever leaves a room by the menu, or is fast, has not closed it.
    this.selectedRoom = undefined;
    this.fill(this.form, floor);
    this.newRooms = [];
    this.homes.clear();
    this.formRooms = choicesOf<ZoneItem>([], () => false);
    this.updateFormRooms();
    this.frames.setCurrent('settings', 'zoneEdit', this.title);
  }

  /** The floor closes for it. */
  protected chooseRoom(room: ZoneItem): void {
    this.ui.leave(() => this.editRoom(room));
  }

  editRoom(room: ZoneItem): void {
    this.selectedRoom = room;
    this.fill(this.formRoom, room);
    this.listDevices(room);
    this.frames.setCurrent('settings', 'roomEdit', this.title);
  }

  private listDevices(room: ZoneItem): void {
    const isHere = ({ zone_id }: DeviceItem) => zone_id === room.id;
    const enabled = this.devices.filter((device) => !device.params?.disabled);
    this.roomDevices = [...enabled.filter(isHere), ...enabled.filter((device) => !isHere(device))];
    this.formDevices = choicesOf(this.roomDevices, isHere);
  }

  private bodyOf(zone: ZoneItem): ZoneBody {
    const { id, name = '', is_parent = false, params } = zone;
    const icon = params?.['icon'] ?? '';
    return { id: id ?? undefined, name, is_parent, icon, ...namesOf(this.ui, zone) };
  }

  private fill(form: FormGroup, zone: ZoneItem): void {
    form.reset(this.bodyOf(zone), { emitEvent: false });
    this.draft = new Draft(zone.id ?? undefined);
    if (zone.id) this.draft.before = form.value as ZoneBody;
  }

  /** Somebody else may have renamed what is open, or deleted it; what was changed here stays. */
  private follow(): void {
    const [open, form] = this.selectedRoom ? [this.selectedRoom, this.formRoom] : [this.selected, this.form];
    if (!this.isOpen || this.saving || !open?.id) return;
    const now = [...this.zones.items, ...this.zones.rooms].find(({ id }) => id === open.id);
    if (!now) return leaveDeleted(this.ui, open !== this.deleting);
    // They come after the rooms.
    if (this.selectedRoom && !this.roomDevices.length) this.listDevices(open);
    if (this.ui.uiInteraction.hasUnsavedChanges(this.frames)) return;
    Object.assign(open, { name: now.name, params: now.params });
    this.fill(form, open);
    this.frames.title = this.title;
  }

  protected addRoom(): void {
    const inputs = [nameInput(this.ui.lcl.zones.room_name)];
    const form = this.createForm(inputs);
    this.listen(form.valueChanges, () => this.changed());
    this.newRooms.push({ inputs, form, draft: new Draft() });
  }

  /** Whoever types on while the page leaves changes nothing of the next one. */
  protected changed(): void {
    if (this.isOpen) this.ui.needToSave(true);
  }

  private get isOpen(): boolean {
    return ['zoneEdit', 'roomEdit'].includes(this.frames.subFrameCurrent ?? '');
  }

  /** Closes the room or the floor; false when none is open. */
  goBack(): boolean {
    this.newRooms = [];
    const { selected, selectedRoom } = this;
    if ((!selected && !selectedRoom) || this.frames.subFrameCurrent === 'zones') return false;
    this.frames.goBack(this.ui.lcl.menu.zones, () => {
      if (this.selectedRoom === selectedRoom) this.selectedRoom = undefined;
      if (this.selected === selected) this.selected = undefined;
    });
    return true;
  }

  /** What the user has switched and nobody has saved stays as it is. */
  updateFormRooms(): void {
    const { selected: floor, formRooms: before } = this;
    this.formRooms = choicesOf(this.zones.rooms, (room) => this.isOn(room, floor));
    for (const [id, control] of Object.entries(this.formRooms.controls)) {
      if (!before.controls[id]?.dirty) continue;
      control.setValue(before.controls[id].value);
      control.markAsDirty();
    }
  }

  // ——— what changes

  /** A room moves at once where both are known to the hub; else with the floor. One that came by mistake goes back. */
  protected async checkRoom(room: ZoneItem): Promise<void> {
    const floor = this.selected;
    if (!floor?.id || !room.id) return this.changed();
    const isOn = Boolean(this.formRooms.value[room.id]);
    // The first tap tells: at the next one its answer may not have come.
    if (!this.homes.has(room.id)) {
      this.homes.set(room.id, this.isOn(room, floor) ? null : (room.parent_id ?? null));
    }
    const parent_id = isOn ? floor.id : this.homes.get(room.id)!;
    try {
      await this.socket.saveZone(room.id, { id: room.id, parent_id });
      this.zones.move(room, parent_id);
      // From now on it follows the hub again.
      if (this.formRooms.value[room.id] === isOn) this.formRooms.controls[room.id].markAsPristine();
      this.ui.deviceChanged(null, { skipListReload: true });
    } catch (error) {
      // The switch keeps its state: saving the floor tries again.
      if (!error) this.ui.tellUnanswered();
    }
  }

  override onSave(): void {
    if (this.saving) return;
    this.ui.errors = {};
    if (this.selectedRoom) void this.whileSaving(() => this.saveRoom(this.selectedRoom!));
    else if (this.selected) void this.whileSaving(() => this.saveFloor(this.selected!));
  }

  private async saveRoom(room: ZoneItem): Promise<boolean> {
    if (this.formRoom.invalid) return this.refuse(this.formRoom, this.inputsRoom);
    // By the time of the answer, these may be another room's.
    const { roomDevices } = this;
    const chosen = this.formDevices.value;
    await this.save(room, { ...this.formRoom.value });
    // One that others have put elsewhere meanwhile is no longer here to be taken out.
    await this.loadDevices();
    const now = this.ui.devices!.activeDevices;
    const here = new Set(now.filter(({ zone_id }) => zone_id === room.id).map(({ id }) => id));
    const moved = roomDevices.filter(({ id, zone_id }) =>
      chosen[id] ? zone_id !== room.id : zone_id === room.id && here.has(id),
    );
    await this.all(
      moved.map(({ id, ident }) =>
        this.socket.saveDevice(id, { zone_id: chosen[id] ? room.id : null, ident }),
      ),
    );
    return true;
  }

  private async saveFloor(floor: ZoneItem): Promise<boolean> {
    if (this.form.invalid) return this.refuse(this.form, this.inputs);
    if (this.newRooms.some(({ form }) => form.invalid)) {
      this.ui.checkRooms(this.newRooms);
      return false;
    }
    // By the time of the answer, these may be another floor's.
    const { draft, newRooms } = this;
    const chosen = this.formRooms.value;
    const rooms = this.zones.rooms.filter(
      (room) => chosen[room.id!] !== undefined && chosen[room.id!] !== this.isOn(room, floor),
    );
    await this.save(floor, { ...this.form.value });
    const parent_id = draft.id ?? null;
    // Without an id a new floor can take nothing; only the hub's own floor has none.
    if (floor.new_item && parent_id === null) return true;
    const left = new Set(newRooms);
    const added = newRooms.map(async (room) => {
      await this.makeRoom(room.draft, { parent_id, name: room.form.value['name'] as string });
      left.delete(room);
    });
    const moved = rooms.map(({ id }) => {
      if (chosen[id!]) return this.socket.saveZone(id!, { id, parent_id });
      return parent_id === null
        ? this.socket.deleteZone(id!)
        : this.socket.saveZone(id!, { id, parent_id: null });
    });
    await this.all([...added, ...moved]);
    if (!left.size) return true;
    // The floor is there; what was not made can be saved once more.
    Object.assign(floor, { id: parent_id, new_item: false });
    if (this.newRooms === newRooms) this.newRooms = [...left];
    this.updateFormRooms();
    return false;
  }

  /** What the hub refuses is a notice by itself; the others are done all the same. */
  private async all(answers: Promise<unknown>[]): Promise<void> {
    const results = await Promise.allSettled(answers);
    if (results.some((result) => result.status === 'rejected' && !result.reason)) this.ui.tellUnanswered();
  }

  /** The hub's own floor is not the user's to change. */
  async save(zone: ZoneItem, body: ZoneBody): Promise<ZoneItem | null> {
    if (!zone.id && !zone.new_item) return zone;
    const { draft, socket } = this;
    draft.body = body;
    const saved = await this.records.send(draft, this.zones.items as { id?: number }[], ({ id, ...fields }) =>
      this.saveFirst(id ? socket.saveZone<ZoneItem>(id, fields) : socket.addZone<ZoneItem>(fields)),
    );
    draft.id ??= saved?.id ?? undefined;
    return saved;
  }

  /** Rooms and devices follow the answer: until then they are unsaved. */
  private saveFirst<T>(answer: Promise<T>): Promise<T> {
    const saving = this.ui.saving(answer);
    const isAll = this.selectedRoom
      ? this.formDevices.pristine
      : this.formRooms.pristine && !this.newRooms.length;
    if (!isAll) this.changed();
    return saving;
  }

  private async makeRoom(draft: Draft<ZoneBody>, body: ZoneBody): Promise<void> {
    draft.body = { new_item: true, ...body };
    await this.records.send(draft, this.zones.rooms as { id?: number }[], ({ id, ...fields }) =>
      id ? this.socket.saveZone(id, fields) : this.socket.addZone({ id: null, ...fields }),
    );
  }

  async delete(zone: ZoneItem): Promise<void> {
    if (!zone.id || !(await this.mayDelete(zone))) return;
    this.deleting = zone;
    try {
      this.frames.refChange('zones-data', await this.socket.deleteZone(zone.id));
      this.ui.deviceChanged(null, { skipListReload: true });
      if (!this.ended && this.isOpen && (this.selectedRoom ?? this.selected) === zone)
        this.ui.backSubject.next(null);
    } catch (error) {
      if (!error) this.ui.tellUnanswered();
    }
  }

  /** With a floor go its rooms, and all their devices stand in none. */
  private async mayDelete(zone: ZoneItem): Promise<boolean> {
    const { names, lcl } = this.ui;
    const rooms = zone.is_parent ? zone.items : [];
    const ids = new Set([zone, ...rooms].map(({ id }) => id));
    const devices = this.devices.filter(({ zone_id }) => zone_id && ids.has(zone_id));
    if (!rooms.length && !devices.length) return true;
    const list = (title: string, items: string[]) => (items.length ? `${title}: ${items.join(', ')}. ` : '');
    return this.ui.ask(
      names.deleteRooms.replace(':rooms:', this.nameOf(zone)),
      list(
        lcl.zones.rooms,
        rooms.map((room) => this.nameOf(room)),
      ) +
        list(
          lcl.menu.devices,
          devices.map(({ name }) => name),
        ),
    );
  }

  /** The rooms that were made are the hub's now; those of a floor that was opened meanwhile are not. */
  update(made = this.newRooms): void {
    this.ui.deviceChanged(null, { skipListReload: true });
    this.frames.refChange('zones');
    this.updateFormRooms();
    if (this.newRooms === made) this.newRooms = [];
  }

  /**
   * What is being saved is not to be saved once more, nor changed meanwhile. Whoever has gone on to another floor, room or
   * page stays there.
   */
  private async whileSaving(work: () => Promise<boolean>): Promise<void> {
    const { draft, newRooms } = this;
    const page = this.frames.subFrameCurrent;
    this.sent.add(draft);
    this.ui.startLoading(false, false, 0, 'saveZone');
    try {
      if (!(await work())) return;
      await this.loadDevices();
      this.update(newRooms);
      // The same floor may have been opened once more.
      if (!this.ended && this.draft === draft && this.frames.subFrameCurrent === page) this.goBack();
    } catch {
      // What went wrong has been told, and the page stays as it is.
    } finally {
      this.sent.delete(draft);
      this.ui.stopLoading(null, 'saveZone');
    }
  }

  /** Older hubs tell by themselves. Whoever has gone to another hub meanwhile changes nothing there. */
  private async loadDevices(): Promise<void> {
    const { server_id } = this.storage;
    if (this.ui.checkServerVersion(SHORT_LIST)) await loadDeviceList(this.ui).catch(() => undefined);
    if (this.storage.server_id !== server_id) throw new Error('Another hub');
  }

  private refuse(form: FormGroup, inputs: InputDescriptor[]): false {
    this.ui.checkErrors(form, inputs);
    return false;
  }

  private isOn(room: ZoneItem, floor: ZoneItem | undefined): boolean {
    return Boolean(floor) && !floor!.new_item && (room.parent_id ?? null) === idOf(floor!);
  }
}
