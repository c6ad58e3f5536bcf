/*
 * Drives ZonesComponent against a faked hub, mostly to see what happens when an answer comes after
 * the user has moved on. Each test starts from editing(), which opens the first of two floors, and
 * then replaces the socket methods it needs. Time is faked, so nothing that waits for a timer goes
 * on until settle is called. Protected members are reached by their names in brackets.
 */
import { TestBed } from '@angular/core/testing';
import type { DeviceItem } from '../../core/home/catalog-items';
import { UiService } from '../../core/ui/ui.service';
import { ZonesComponent } from './zones.component';
import { ZonesModel } from './zones-model';

// editing() installs fake timers, which would otherwise stay for the next test.
afterEach(() => vi.useRealTimers());

/** Two floors, the first one in its editor, and a hub that answers when it is told to. */
async function editing() {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue(undefined);
  const ui = TestBed.inject(UiService);
  ui.setLocalization('en');
  const hub = { answer: () => {} };
  // Each call puts its own resolver into hub.answer, so hub.answer() settles the latest request
  // only and does nothing before there is one.
  const slowly = () => new Promise((resolve) => (hub.answer = () => resolve([])));
  Object.assign(ui.socket, { getZones: async () => [], saveZone: slowly, deleteZone: slowly });
  ui.frames.setCurrent('settings', 'zones');
  const fixture = TestBed.createComponent(ZonesComponent);
  const page = fixture.componentInstance;
  page.zones = new ZonesModel();
  page.zones.update([1, 2].map((id) => ({ id, is_parent: true, name: `Floor ${id}` })));
  fixture.detectChanges();
  // These are the model's own records; the page works on a copy that edit makes.
  const [first, second] = page.zones.items;
  const settle = () => vi.advanceTimersByTimeAsync(2000);
  page.edit(first);
  await settle();
  return { ui, hub, page, first, second, settle };
}

it.each(['save', 'delete', 'save, and open it again'])(
  'leaves alone who has gone on to another floor before the answer: %s',
  async (work) => {
    const { ui, hub, page, first, second, settle } = await editing();
    const back = vi.fn();
    ui.backSub().subscribe(back);
    if (work === 'delete') void page.delete(first);
    else page.onSave();
    // Leaves while the request is still open; its answer comes only with hub.answer() below.
    page.goBack();
    await settle();
    // Opening the same floor again makes a new copy. The page compares objects and not ids, so the
    // earlier save does not count as this visit's.
    page.edit(work.endsWith('again') ? first : second);
    expect(page['saving']).toBe(false);
    page['addRoom']();
    hub.answer();
    await settle();
    expect(ui.frames.subFrameCurrent).toBe('zoneEdit');
    // goBack empties newRooms, so the room that is still there shows that the late answer has not
    // closed this visit.
    expect(page['newRooms'].length).toBe(1);
    expect(back).not.toHaveBeenCalled();
  },
);

it('calls nobody back who has opened another view while a floor was saved', async () => {
  const { ui, hub, page, settle } = await editing();
  page.onSave();
  // The floor is still selected, as goBack was not called. What holds the page back is its check
  // that an editor is the current view.
  ui.frames.setCurrent('rooms');
  hub.answer();
  await settle();
  expect(ui.frames.frameCurrent).toBe('rooms');
});

it('takes a room off its floor, however fast it is switched off, on and off again', async () => {
  const { ui, page, first, settle } = await editing();
  const sent: unknown[] = [];
  const saveZone = async (_: number, { parent_id }: { parent_id: number | null }) => sent.push(parent_id);
  Object.assign(ui.socket, { saveZone });
  page.zones.update([
    { id: 1, is_parent: true, name: 'Floor 1' },
    { id: 7, name: 'Room', parent_id: 1 },
  ]);
  // The controls were made while the model had no rooms; without this call there would be none for
  // room 7.
  page.updateFormRooms();
  const [room] = page.zones.rooms;
  // Nothing is awaited between the switches, so three requests are under way before the model has
  // moved the room. Each target comes from the switch and the remembered home, not from where the
  // room is now: off gives null, on gives 1, off gives null again.
  for (const isOn of [false, true, false]) {
    page['formRooms'].controls[7].setValue(isOn);
    void page['checkRoom'](room);
  }
  await settle();
  expect(sent).toEqual([null, first.id, null]);
});

it('puts devices into a room and takes others out, also for somebody who is already in the next one', async () => {
  const { ui, page, settle } = await editing();
  const sent: unknown[] = [];
  const saveDevice = async (id: number, { zone_id }: { zone_id: number | null }) => sent.push([id, zone_id]);
  const zones = [7, 8].map((id) => ({ id, name: 'Room', parent_id: 1 }));
  Object.assign(ui.socket, { saveDevice, getZones: async () => zones, saveZone: async () => zones[0] });
  page.zones.update([{ id: 1, is_parent: true, name: 'Floor 1' }, ...zones]);
  // The position becomes the device's id: 7, 7, 8 makes devices 0 and 1 in room 7 and device 2 in
  // room 8.
  const devicesIn = (...rooms: number[]) =>
    rooms.map((zone_id, id) => ({ id, ident: '', name: '', zone_id }) as unknown as DeviceItem);
  page.devices = devicesIn(7, 7, 8);
  page.editRoom(page.zones.rooms[0]);
  // All three differ from where they stand, so each is sent: 0 and 1 leave with null, 2 gets room
  // 7. A device whose switch matches its place would not be sent.
  page['formDevices'].setValue({ 0: false, 1: false, 2: true });
  page.onSave();
  // Whoever is already in the next room changes nothing in either.
  page.editRoom(page.zones.rooms[1]);
  await settle();
  expect(sent).toEqual([
    [0, null],
    [1, null],
    [2, 7],
  ]);
});

it('shows the devices of an open room also when they come after it', async () => {
  const { ui, page } = await editing();
  page.zones.update([
    { id: 1, is_parent: true, name: 'Floor 1' },
    { id: 7, name: 'Room', parent_id: 1 },
  ]);
  page.editRoom(page.zones.rooms[0]);
  // Makes the form unsaved on purpose: the late devices must be listed before the page stops at
  // unsaved changes.
  page['formRoom'].patchValue({ name: 'Typed meanwhile' });
  page.devices = [{ id: 0, ident: '', name: '', zone_id: 7 } as unknown as DeviceItem];
  ui.frames.refChange('zones2');
  expect(page['formDevices'].value).toEqual({ 0: true });
});

it('puts a room onto a new floor, also for somebody who has gone on to another one', async () => {
  const { ui, page, second, settle } = await editing();
  const sent: unknown[] = [];
  Object.assign(ui.socket, {
    // The new floor gets its id from this answer, and the rooms can be sent only after it.
    addZone: async () => ({ id: 3 }),
    saveZone: async (id: number, { parent_id }: { parent_id: number | null }) => sent.push([id, parent_id]),
  });
  page.zones.update([
    { id: 1, is_parent: true, name: 'Floor 1' },
    { id: 2, is_parent: true, name: 'Floor 2' },
    { id: 7, name: 'Room', parent_id: 1 },
  ]);
  page.onAdd();
  page['form'].patchValue({ name: 'Attic' });
  page['formRooms'].setValue({ 7: true });
  page.onSave();
  // Swaps the form of switches for the second floor's, while the save goes on with the one where
  // room 7 was switched on.
  page.edit(second);
  await settle();
  expect(sent).toEqual([[7, 3]]);
});

it('makes a new floor once, also when the hub has it and its answer was lost', async () => {
  const { ui, page, settle } = await editing();
  const sent: unknown[] = [];
  Object.assign(ui.socket, {
    // A rejection without a reason is what the page takes for a missing answer, as opposed to a
    // refusal by the hub.
    addZone: () => Promise.reject(),
    getZones: async () => [{ id: 3, is_parent: true, name: 'Attic' }],
    saveZone: async (id: number) => void sent.push(id),
  });
  page.onAdd();
  page['form'].patchValue({ name: 'Attic' });
  page.onSave();
  await settle();
  page.onSave();
  await settle();
  // Floor 3 is the one from getZones: it is saved under that id, and just once over both attempts.
  expect(sent).toEqual([3]);
});

it('keeps the new rooms of a floor until the hub has made them, each one once', async () => {
  const { ui, page, settle } = await editing();
  const hub: { id: number; name: string }[] = [];
  let isBroken = true;
  Object.assign(ui.socket, {
    addZone: async ({ name }: { name: string }) => {
      // Ids follow the length of the list: Attic gets 10 and Loft 11. Store is not stored in the
      // first round and gets 12 in the second.
      const zone = { id: 10 + hub.length, name };
      // The answer to one is lost, and another never gets there.
      if (name !== 'Store' || !isBroken) hub.push(zone);
      return name === 'Attic' || !isBroken ? zone : Promise.reject();
    },
    getZones: async () => hub,
    saveZone: async () => ({}),
  });
  page.onAdd();
  page['form'].patchValue({ name: 'Attic' });
  for (const name of ['Loft', 'Store']) {
    page['addRoom']();
    page['newRooms'].at(-1)!.form.patchValue({ name });
  }
  page.onSave();
  await settle();
  // A new room leaves the list only when its own request has succeeded. Loft is in the hub by now,
  // but its answer was lost, so it waits along with Store and the floor stays open.
  expect(page['newRooms'].length).toBe(2);
  isBroken = false;
  page.onSave();
  await settle();
  // Loft appears once although it was saved twice, and the empty list shows that both rooms are
  // done.
  expect([hub.map(({ name }) => name), page['newRooms']]).toEqual([['Attic', 'Loft', 'Store'], []]);
});
