import { Component, Input } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { ZoneItem, type DeviceItem } from '../../core/home/catalog-items';
import { resolveRoomIcon } from '../../core/home/room-icons';
import { BaseComponent } from '../../ui-kit/base/base.component';
import type { InputDescriptor } from '../../ui-kit/base/forms';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { CheckboxComponent } from '../../ui-kit/checkbox/checkbox.component';
import { FormComponent } from '../../ui-kit/form/form.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { ListComponent } from '../../ui-kit/list/list.component';
import { InPiecesPipe } from '../../ui-kit/swipe-pager/in-pieces.pipe';
import { leaveDeleted } from '../deleted-by-others';
import { loadDeviceList, SHORT_LIST } from '../devices/device-lists';
import { choicesOf, nameInput, namesOf, ROOM_ICON_CATALOG, zoneInputs } from './zone-forms';
import { ZoneSaving, type NewRoom } from './zone-saving';
import { idOf, type ZonesModel } from './zones-model';

/** Floors and rooms: their names and icons, which rooms are on a floor, and which devices in a room. */
@Component({
  selector: 'app-zones',
  imports: [ButtonComponent, CheckboxComponent, FormComponent, InPiecesPipe, ListComponent, SvgIconComponent],
  templateUrl: './zones.component.html',
  styleUrls: ['../../ui-kit/base/pages.css', './zones.component.css'],
})
export class ZonesComponent extends BaseComponent {
  @Input({ required: true }) zones!: ZonesModel;
  @Input() devices: readonly DeviceItem[] = [];

  /** The open floor, and the open room. Each visit has a copy of its own: a late answer closes no other one. */
  selected?: ZoneItem;
  selectedRoom?: ZoneItem;
  protected readonly inputs = zoneInputs(this.ui, this.ui.lcl.zones.name, ['is_parent']);
  protected readonly form = this.createForm(this.inputs);
  protected readonly inputsRoom = zoneInputs(this.ui, this.ui.lcl.zones.room_name, ['icon', 'is_parent']);
  protected readonly formRoom = this.createForm(this.inputsRoom);
  /** Which rooms are on the open floor, and which devices in the open room. */
  protected formRooms = choicesOf<ZoneItem>([], () => false);
  protected formDevices = choicesOf<ZoneItem>([], () => false);
  protected newRooms: NewRoom[] = [];
  protected roomDevices: readonly DeviceItem[] = [];
  protected readonly roomIconCatalog = ROOM_ICON_CATALOG;
  protected readonly getRoomIcon = resolveRoomIcon;
  /** Where the rooms were when the floor opened: one that came by mistake goes back there. */
  private homes = new Map<number, number | null>();
  private readonly hub = new ZoneSaving(this.ui);
  private ended = false;
  /** It waits for the hub. */
  private sending?: ZoneItem;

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

  private get open(): ZoneItem | undefined {
    return this.selectedRoom ?? this.selected;
  }

  protected get saving(): boolean {
    return this.sending !== undefined && this.sending === this.open;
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
    this.selected = new ZoneItem(this.zones, floor);
    // Whoever leaves a room by the menu, or is fast, has not closed it.
    this.selectedRoom = undefined;
    this.fill(this.form, floor);
    this.newRooms = [];
    this.homes = new Map(this.zones.rooms.map(({ id, parent_id = null }) => [id!, parent_id]));
    this.formRooms = choicesOf<ZoneItem>([], () => false);
    this.updateFormRooms();
    this.frames.setCurrent('settings', 'zoneEdit', this.title);
  }

  /** The floor closes for it. */
  protected chooseRoom(room: ZoneItem): void {
    this.ui.leave(() => this.editRoom(room));
  }

  editRoom(room: ZoneItem): void {
    this.selectedRoom = new ZoneItem(this.zones, room);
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

  private fill(form: FormGroup, zone: ZoneItem): void {
    const { name = '', is_parent = false, params } = zone;
    const icon = params?.['icon'] ?? '';
    form.reset({ name, is_parent, icon, ...namesOf(this.ui, zone) }, { emitEvent: false });
  }

  /** Somebody else may have renamed what is open, or deleted it; what was changed here stays. */
  private follow(): void {
    const { open } = this;
    if (!this.isOpen || this.saving || !open?.id) return;
    const now = [...this.zones.items, ...this.zones.rooms].find(({ id }) => id === open.id);
    if (!now) return leaveDeleted(this.ui);
    // They come after the rooms.
    if (this.selectedRoom && !this.roomDevices.length) this.listDevices(open);
    if (this.ui.uiInteraction.hasUnsavedChanges(this.frames)) return;
    Object.assign(open, { name: now.name, params: now.params });
    this.fill(this.selectedRoom ? this.formRoom : this.form, open);
    this.frames.title = this.title;
  }

  protected addRoom(): void {
    const inputs = [nameInput(this.ui.lcl.zones.room_name)];
    const form = this.createForm(inputs);
    this.listen(form.valueChanges, () => this.changed());
    this.newRooms.push({ inputs, form });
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

  /** A room moves at once where both are known to the hub; else with the floor. */
  protected async checkRoom(room: ZoneItem): Promise<void> {
    const floor = this.selected;
    if (!floor?.id || !room.id) return this.changed();
    const isOn = Boolean(this.formRooms.value[room.id]);
    const home = this.homes.get(room.id) ?? null;
    const parent_id = isOn ? floor.id : home === floor.id ? null : home;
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
    if (this.selectedRoom) void this.whileSaving(this.selectedRoom, (room) => this.saveRoom(room));
    else if (this.selected) void this.whileSaving(this.selected, (floor) => this.saveFloor(floor));
  }

  private async saveRoom(room: ZoneItem): Promise<boolean> {
    if (this.formRoom.invalid) return this.refuse(this.formRoom, this.inputsRoom);
    // By the time of the answer, these may be another room's.
    const { roomDevices, formDevices } = this;
    await this.hub.save(room, { ...this.formRoom.value }, this.zones);
    await this.hub.moveDevices(room, roomDevices, formDevices.value);
    return true;
  }

  private async saveFloor(floor: ZoneItem): Promise<boolean> {
    if (this.form.invalid) return this.refuse(this.form, this.inputs);
    if (this.newRooms.some(({ form }) => form.invalid)) {
      this.ui.checkRooms(this.newRooms);
      return false;
    }
    // By the time of the answer, these may be another floor's.
    const { newRooms, formRooms } = this;
    await this.hub.save(floor, { ...this.form.value }, this.zones);
    // Without an id a new floor can take nothing; only the hub's own floor has none.
    if (floor.new_item) return true;
    await this.hub.moveRooms(floor, this.zones, formRooms.value, newRooms);
    return !newRooms.length;
  }

  async delete(zone: ZoneItem): Promise<void> {
    if (!zone.id || !(await this.mayDelete(zone))) return;
    try {
      const left = await this.socket.deleteZone(zone.id);
      if (!this.ended && this.isOpen && this.open === zone) this.ui.backSubject.next(null);
      this.frames.refChange('zones-data', left);
      this.ui.deviceChanged(null, { skipListReload: true });
    } catch (error) {
      if (!error) this.ui.tellUnanswered();
    }
  }

  /** With a floor go its rooms, and all their devices stand in none. */
  private mayDelete(zone: ZoneItem): Promise<boolean> {
    const { names, lcl } = this.ui;
    const rooms = zone.is_parent ? this.zones.rooms.filter(({ parent_id }) => parent_id === zone.id) : [];
    const ids = new Set([zone, ...rooms].map(({ id }) => id));
    const devices = this.devices.filter(({ zone_id }) => ids.has(zone_id));
    const list = (title: string, items: string[]) => (items.length ? `${title}: ${items.join(', ')}. ` : '');
    const roomNames = rooms.map((room) => this.nameOf(room));
    const deviceNames = devices.map(({ name }) => name);
    return this.ui.ask(
      names.deleteRooms.replace(':rooms:', this.nameOf(zone)),
      list(lcl.zones.rooms, roomNames) + list(lcl.menu.devices, deviceNames),
    );
  }

  update(): void {
    this.ui.deviceChanged(null, { skipListReload: true });
    this.frames.refChange('zones');
    this.updateFormRooms();
  }

  /**
   * What is being saved is not to be saved once more, nor changed meanwhile. Whoever has gone on to another floor, room or
   * page stays there.
   */
  private async whileSaving(zone: ZoneItem, save: (zone: ZoneItem) => Promise<boolean>): Promise<void> {
    this.sending = zone;
    this.ui.startLoading(false, false, 0, 'saveZone');
    try {
      if (!(await save(zone))) return;
      // Older hubs tell by themselves.
      if (this.ui.checkServerVersion(SHORT_LIST)) await loadDeviceList(this.ui).catch(() => undefined);
      this.update();
      if (!this.ended && this.isOpen && this.open === zone) this.goBack();
    } catch {
      // What went wrong has been told, and the page stays as it is.
    } finally {
      if (this.sending === zone) this.sending = undefined;
      this.ui.stopLoading(null, 'saveZone');
    }
  }

  private refuse(form: FormGroup, inputs: InputDescriptor[]): false {
    this.ui.checkErrors(form, inputs);
    return false;
  }

  private isOn(room: ZoneItem, floor: ZoneItem | undefined): boolean {
    return Boolean(floor) && !floor!.new_item && (room.parent_id ?? null) === idOf(floor!);
  }
}
