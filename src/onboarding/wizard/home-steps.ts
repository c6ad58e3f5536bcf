/*
 * Builds the later steps of the set-up wizard and does their work on the hub. steps() returns
 * descriptions whose load and next callbacks lead back into the private methods here. The floor
 * steps share state: the zones read from the hub, the number of floors asked for and the index of
 * the one on screen, so the count has to be taken before the first floor is shown. Requests run
 * inside whileLoading, and after the hub's answer wanted() is asked before the step changes.
 */
import { FormControl, FormGroup } from '@angular/forms';
import type { DeviceCatalogue } from '../../core/records/catalogue';
import type { RoomParams } from '../../core/records/home';
import { changeServers } from '../../core/servers/stored-servers';
import type { SetupEntry, SetupStep, Wizard } from './setup-step';

/** The driver of the hub that brings the weather. */
const WEATHER = 'gismeteo.v1';
/**
 * Milliseconds between two looks at the search field, so that a request goes out at most once a
 * tick and not with each key.
 */
const SEARCH_PAUSE = 500;

/**
 * Floors and rooms have one shape and lie in one flat list: a floor has is_parent set, and a room
 * names its floor in parent_id. The id is absent until the hub has given one.
 */
interface ZoneItem {
  id?: number;
  name: string;
  is_parent: boolean;
  parent_id?: number | null;
  params?: RoomParams;
}

interface Place {
  id: string | number;
  name: string;
  country?: { name: string };
  district?: { name: string };
}

/**
 * With the country France and the district Var, the name Hyères becomes "France, Hyères (Var)";
 * with neither it stays "Hyères".
 */
const placeTitle = ({ name, country, district }: Place): string =>
  `${country ? `${country.name}, ` : ''}${name}${district ? ` (${district.name})` : ''}`;

/** Floors and rooms, the place for the weather, the cloud and the look: with a hub that is connected. */
export class HomeSteps {
  /**
   * Replaced by a new array at each change, once the hub has confirmed it, so it mirrors the hub
   * as far as areZonesKnown is true.
   */
  private zones: ZoneItem[] = [];
  /** Else the hub may have some that would be made a second time: it is asked before anything is saved. */
  private areZonesKnown = false;
  /**
   * How many floors the user asked for. It only decides how far saveZone walks on; floors beyond
   * it are left on the hub as they are.
   */
  private zoneCount = 0;
  /**
   * A position in floors, counted from 0, and not an id. It stays right because a saved floor
   * keeps its place in the list and a new one goes to the end.
   */
  private zoneCurrent = 0;
  /** 0: the floor does not exist yet. */
  private zoneCurrentId = 0;
  /**
   * The text asked for last. It keeps the same text from being sent at every tick, and tells a
   * late answer from the current one.
   */
  private searched = '';
  readonly themes = ['dark', 'dark-classic', 'light'] as const;

  constructor(private readonly wizard: Wizard) {}

  steps(): SetupStep[] {
    const { config, zones } = this.wizard.ui.lcl;
    return [
      {
        id: 'zones_count',
        title: config.zone_add_title,
        text: [],
        inputs: [{ name: 'zone_count', type: 'text', title: zones.zone_count, required: true }],
        save: true,
        admin: true,
        back: 'hub_add',
        skip: 'location_select',
        // Nobody waits for this promise: the step opens at once, and the number is filled in when
        // the hub answers.
        load: () => void this.readZones(),
        next: () => this.takeCount(),
      },
      {
        id: 'zones_name',
        title: config.zone_add_title,
        text: [config.zones_name_text_0],
        inputs: [{ name: 'zone_name', type: 'text', title: zones.name }],
        type: 'checkbox',
        items: [],
        itemsTitle: zones.rooms,
        skip: 'location_select',
        // A function and not a step's id, because back from the second floor leads to the first
        // one, in this same step.
        back: () => this.previousZone(),
        load: () => this.showZone(),
        next: () => this.saveZone(),
      },
      {
        id: 'location_select',
        title: config.location_select_title,
        text: [config.location_select_text_0],
        inputs: [{ name: 'search', type: 'text', title: config.search_query }],
        type: 'list',
        items: [],
        save: true,
        admin: true,
        // Not to the floors' names: only this step keeps out who may not change the home.
        back: 'zones_count',
        skip: 'cloud_connect',
        load: () => this.watchSearch(),
        next: () => this.takePlace(),
      },
      {
        id: 'cloud_connect',
        title: config.cloud_connect,
        text: [],
        save: true,
        admin: true,
        back: 'location_select',
        skip: 'theme_select',
        load: () => this.explainCloud(),
        next: () => this.connectCloud(),
      },
      {
        id: 'theme_select',
        title: config.theme_select_title,
        text: [],
        save: true,
        back: 'cloud_connect',
        skip: 'finish',
        next: true,
      },
      {
        id: 'finish',
        title: config.finish_title,
        text: [config.finish_text_0],
        save: true,
        back: 'cloud_connect',
        next: () => this.finish(),
      },
    ];
  }

  /**
   * showZone picks its floor by position here, so the order of this list is the order in which the
   * floors are walked through.
   */
  private get floors(): ZoneItem[] {
    return this.zones.filter(({ id, is_parent }) => id && is_parent);
  }

  // ——— floors and rooms

  private readZones(): Promise<void> {
    const { wizard } = this;
    const { config } = wizard.ui.lcl;
    const step = wizard.getStep('zones_count');
    return wizard.whileLoading(async (wanted) => {
      step.text = [config.load_params];
      try {
        const zones = await wizard.socket.getZones<ZoneItem[]>();
        if (!wanted()) return;
        // A reply without a list counts as a hub without zones.
        this.zones = zones ?? [];
        this.areZonesKnown = true;
        // Proposes as many floors as the hub has: "3" for three, and "1" for a hub without any.
        wizard.setFormValue('zones_count', 'zone_count', String(this.floors.length || 1));
      } catch (failure) {
        this.areZonesKnown = false;
        // A rejection without a value means that nobody answered. One that carries a failure gets
        // no notice from here.
        if (wanted() && !failure) wizard.reportSilence();
      }
      step.text = [config.zones_count_text_0];
    });
  }

  private async takeCount(): Promise<void> {
    const { wizard } = this;
    // Read before readZones, which writes the hub's own number into the same field: a typed 3
    // would turn into 1 on a hub with one floor. Text that is no number gives 0 and marks the
    // field as wrong.
    this.zoneCount = parseInt(String(wizard.getForm('zones_count')!.value.zone_count), 10) || 0;
    if (!this.areZonesKnown) await this.readZones();
    // With the zones still unknown the step stays, since saving now could make floors that the hub
    // already has.
    if (!this.areZonesKnown) return;
    this.zoneCurrent = 0;
    if (this.zoneCount) wizard.goNext('zones_name', 'zones_count');
    else wizard.ui.errors = { zone_count: true };
  }

  private showZone(): void {
    const { wizard } = this;
    const { zones, rooms } = wizard.ui.lcl;
    const step = wizard.getStep('zones_name');
    // Undefined once the position is past the floors that exist. The id is then 0 and the name is
    // made from the position: with zoneCurrent at 1 it ends in 2.
    const floor = this.floors[this.zoneCurrent];
    this.zoneCurrentId = floor?.id ?? 0;
    const name = floor ? this.titleOf({ name: floor.name }) : `${zones.zone} ${this.zoneCurrent + 1}`;
    wizard.setFormValue('zones_name', 'zone_name', name);

    // The floor's own rooms come first, with the hub's ids. A new floor has the id 0 and finds
    // none.
    const items: SetupEntry[] = this.zones
      .filter((zone) => !zone.is_parent && zone.parent_id === this.zoneCurrentId)
      .map((zone) => ({ id: zone.id!, title: this.titleOf(zone) }));
    // Then come the suggestions from the language file, except those whose title is in the list
    // already. saveRoom takes an id above 0 for a room of the hub, so the keys of suggestions must
    // not be positive.
    for (const [id, title] of Object.entries(rooms)) {
      if (!items.some((item) => item.title === title)) items.push({ id: Number(id), title });
    }
    // Rooms of the hub start ticked and suggestions unticked. The controls are named by id, which
    // is how saveZone finds each answer.
    const controls = items.map(({ id }) => [String(id), new FormControl(Number(id) > 0)] as const);
    step.formItems = new FormGroup(Object.fromEntries(controls));
    step.items = items;
    step.text = [wizard.ui.lcl.config.zones_name_text_0];
  }

  /** In the language of the interface, whichever one the hub keeps it in. */
  private titleOf({ name, params }: Pick<ZoneItem, 'name' | 'params'>): string {
    return this.wizard.ui.getRoomTitle({ title: name, params });
  }

  private previousZone(): void {
    if (this.zoneCurrent > 0) {
      // Before goNext, as showZone reads the position when the step loads again.
      this.zoneCurrent--;
      this.wizard.goNext('zones_name', 'zones_name');
    } else {
      this.wizard.goNext('zones_count', 'zones_name');
    }
  }

  private async saveZone(): Promise<void> {
    const { wizard } = this;
    const step = wizard.getStep('zones_name');
    const chosen = step.formItems!.value as Record<string, boolean>;
    const items = step.items!;
    // Rooms that exist and lost their tick, which saveRoom will delete. An unticked suggestion was
    // never on the hub and is not counted.
    const left = items.filter(({ id }) => Number(id) > 0 && !chosen[id]);
    // Asked before the first request, so that a no leaves the floor's name and its other rooms
    // unsaved as well.
    if (left.length && !(await this.mayDelete(left))) return;

    const typed = String(wizard.getForm('zones_name')!.value.zone_name);
    // Nothing is found for a new floor, and the typed name is then taken as it is.
    const known = this.zones.find(({ id }) => id === this.zoneCurrentId);
    // A name that was only translated for the screen stays as it is.
    const name = known && typed === this.titleOf({ name: known.name }) ? known.name : typed;
    await wizard.whileLoading(async (wanted) => {
      step.text = [wizard.ui.lcl.config.save_params];
      try {
        // The floor goes first because its rooms need its id as parent_id. An id of 0 becomes
        // undefined, which makes save add a floor instead of changing one.
        const floor = await this.save({ is_parent: true, name, id: this.zoneCurrentId || undefined });
        // A failure of one room has its notice, and the others are saved all the same.
        await Promise.allSettled(
          items.map(({ id, title }) => this.saveRoom(floor.id!, Number(id), title, chosen[id])),
        );
      } catch {
        // Without a floor there is nowhere to put rooms.
      }
      // Any of the requests above may have cleared the flag, so it is looked at only after all of
      // them have ended.
      if (!this.areZonesKnown) wizard.ui.tellUnanswered();
      if (!wanted()) return;
      // Back to the count, whose load reads the zones again. Going on with the old list could make
      // a floor or room twice.
      if (!this.areZonesKnown) return wizard.goNext('zones_count', 'zones_name');
      // With 3 floors asked for, position 0 gives 3 > 1 and leads to position 1; at position 2, 3
      // > 3 is false and the walk ends. The undefined target leaves the choice of the next step to
      // the wizard.
      const more = this.zoneCount > this.zoneCurrent + 1;
      if (more) this.zoneCurrent++;
      wizard.goNext(more ? 'zones_name' : undefined, 'zones_name');
    });
  }

  /** Rooms that hold devices go only after a question. A no ticks them again. */
  private async mayDelete(rooms: SetupEntry[]): Promise<boolean> {
    const { wizard } = this;
    // Starts with every room in question, so that without a list of devices the user is asked
    // about all of them.
    let full = rooms;
    let isHere = true;
    await wizard.whileLoading(async (wanted) => {
      const list = await wizard.socket.getDevicesList(wizard.backend.serverVersion).catch(() => null);
      // Kept for the check below, because wanted exists only inside the callback.
      isHere = wanted();
      // Where the hub does not say what is in them, there may be something.
      const devices = list?.devices;
      // Leaves the rooms that at least one device names as its zone. If room 7 has a lamp and room
      // 8 nothing, only room 7 is asked about.
      if (devices) full = rooms.filter(({ id }) => devices.some(({ zone_id }) => zone_id === id));
    });
    // False when the step was left meanwhile, which stops the saving; true without a question when
    // no room holds a device.
    if (!isHere || !full.length) return isHere;
    const names = full.map(({ title }) => title).join(', ');
    const { deleteRooms, roomsHoldDevices } = wizard.ui.names;
    const agreed = await wizard.ui.ask(deleteRooms.replace(':rooms:', names), roomsHoldDevices);
    if (!agreed)
      for (const { id } of full) wizard.getStep('zones_name').formItems?.get(String(id))?.setValue(true);
    return agreed;
  }

  /**
   * A ticked room is saved under this floor, or added if it was a suggestion. An unticked one is
   * deleted if the hub has it, and otherwise nothing happens.
   */
  private async saveRoom(parent_id: number, id: number, title: string, wanted: boolean): Promise<void> {
    const exists = id > 0;
    if (wanted) {
      // The title may be a translation, so a room of the hub is sent back with the name the hub
      // has for it.
      const name = this.zones.find((zone) => zone.id === id)?.name ?? title;
      await this.save({ is_parent: false, parent_id, name, id: exists ? id : undefined });
    } else if (exists) {
      // The room leaves the held list only after the hub has confirmed; a failure throws here and
      // keeps it.
      await this.answered(this.wizard.socket.deleteZone(id));
      this.zones = this.zones.filter((zone) => zone.id !== id);
    }
  }

  /** What nobody has answered the hub may have done all the same. */
  private answered<T>(change: Promise<T>): Promise<T> {
    return change.catch((failure: unknown) => {
      if (!failure) this.areZonesKnown = false;
      // Thrown on, so that the caller still skips what depends on the change: this only notes that
      // the list can no longer be relied on.
      throw failure;
    });
  }

  /** The held list follows: back to this floor shows it as it is now, and does not make it again. */
  private async save({ id, ...fields }: ZoneItem): Promise<ZoneItem> {
    const { socket } = this.wizard;
    const reply = await this.answered(
      id ? socket.saveZone<ZoneItem>(id, { ...fields, id }) : socket.addZone<ZoneItem>(fields),
    );
    // What the hub replies wins over what was sent. A new zone gets its id from the reply, and an
    // existing one keeps its own if the reply has none.
    const zone = { ...fields, ...reply, id: reply?.id ?? id };
    if (id) this.zones = this.zones.map((known) => (known.id === id ? zone : known));
    else this.zones = [...this.zones, zone];
    return zone;
  }

  // ——— the place

  /** Looks for what is typed, twice a second as long as the step is open. */
  private watchSearch(): void {
    const { wizard } = this;
    const step = wizard.getStep('location_select');
    // A place picked on an earlier visit must not be saved by pressing next now.
    wizard.selected1 = undefined;
    const watch = setInterval(() => {
      // The timer ends itself at the first tick after the step was left; no other code here stops
      // it.
      if (wizard.currentStep !== step || wizard.isOver()) {
        clearInterval(watch);
        return;
      }
      const text = String(wizard.getForm('location_select')!.value.search).trim();
      if (text && text !== this.searched) void this.search(text, step);
    }, SEARCH_PAUSE);
  }

  private async search(text: string, step: SetupStep): Promise<void> {
    // Set before the request, or the next tick would send the same text again while the answer is
    // under way.
    this.searched = text;
    step.items = [];
    const path = `/api/v2/gismeteo?query=${encodeURIComponent(text)}`;
    const reply = await this.wizard.socket
      .sendRequest<{ items?: Place[] } | null>('get', path)
      .catch(() => null);
    // Answers to what was typed before would only be in the way.
    if (this.searched !== text) return;
    step.items = (reply?.items ?? []).map((place) => ({ id: place.id, title: placeTitle(place) }));
  }

  private async takePlace(): Promise<void> {
    const { wizard } = this;
    const place = wizard.selected1;
    if (!place) return;
    await wizard.whileLoading(async (wanted) => {
      try {
        // The devices are read afresh at each attempt, so that a weather device added by an
        // earlier one is found and changed.
        const knowsWeather = await this.saveWeather(await wizard.socket.getDevices(), place.id);
        if (knowsWeather && wanted()) wizard.goNext(undefined, 'location_select');
      } catch (failure) {
        // The step stays.
        if (wanted() && !failure) wizard.reportSilence();
      }
    });
  }

  /** False when the hub knows no weather. */
  private async saveWeather(
    { drivers, devices }: DeviceCatalogue,
    city_id: string | number,
  ): Promise<boolean> {
    const { socket } = this.wizard;
    const driver = drivers?.find(({ class_name }) => class_name === WEATHER);
    if (!driver) return false;
    // A weather device that exists gets the new city, so choosing a place again does not make a
    // second one.
    const device = devices?.find(({ driver_id }) => driver_id === driver.id);
    const params = { city_id };
    if (device) {
      await socket.saveDevice(device.id, { ...device, params });
    } else {
      // The time in milliseconds sets this ident apart from one made earlier with the same driver.
      const ident = `${WEATHER}_${Date.now()}`;
      await socket.addDevice({ driver_id: driver.id, name: driver.name, ident, params });
    }
    return true;
  }

  // ——— cloud, look, end

  private explainCloud(): void {
    const { cloud_info, cloud_info_0, cloud_info_1, cloud_info_2 } = this.wizard.ui.lcl.settings;
    const step = this.wizard.getStep('cloud_connect');
    step.subtitle = cloud_info;
    step.text = [cloud_info_0, cloud_info_1, cloud_info_2];
  }

  private connectCloud(): Promise<void> {
    const { wizard } = this;
    return wizard.whileLoading(async (wanted) => {
      Object.assign(wizard.getStep('cloud_connect'), { subtitle: undefined, text: [] });
      try {
        // The hub is told first and this device after it. If either fails, the explanation comes
        // back and the step stays.
        await wizard.socket.saveCloud({ connect: true });
        await this.useCloud();
        if (wanted()) wizard.goNext(undefined, 'cloud_connect');
      } catch (failure) {
        this.explainCloud();
        if (wanted() && !failure) wizard.reportSilence();
      }
    });
  }

  /** The home answers from everywhere now: this device must ask there, too. */
  private async useCloud(): Promise<void> {
    const { storage, ui } = this.wizard;
    const { servers } = ui;
    // Already switched on, so nothing is written and the server is not set again.
    if (servers.default?.cloudAutoConnect) return;
    await changeServers(storage, servers, () => {
      if (servers.default) servers.edit(servers.default, { cloudAutoConnect: true });
    });
    // After the change is stored, so that the interface takes up the record with the cloud
    // allowed.
    ui.setServer();
  }

  get theme(): string {
    const { availableThemes, defaultTheme, settings } = this.wizard.storage;
    // A stored name that is not among the available themes gives the default one.
    return availableThemes.includes(settings.theme) ? settings.theme : defaultTheme;
  }

  /** The main screen wears it. */
  setTheme(theme: string): void {
    const { storage } = this.wizard;
    // The choice counts at once in the settings in memory; the writing goes on behind it and
    // nobody waits for it.
    storage.settings.theme = theme;
    void storage.saveSettings();
  }

  private async finish(): Promise<void> {
    // Awaited, so the main view opens only after the stored entry is gone; if deleting fails, the
    // wizard stays.
    await this.wizard.storage.delete('config');
    this.wizard.ui.showView('rooms');
  }
}
