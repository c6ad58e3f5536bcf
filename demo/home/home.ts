/*
 * Holds the state of a simulated family house and serves it to clients through commands, requests,
 * snapshots and events. Commands from clients, the assistant and the Apple side work on the same
 * devices, and changes to a status pass through tell(), which gathers them and sends one device
 * event in a microtask, after the caller has its answer. Once started, a tick each second lets
 * devices drift, updates the meter and wakes the watchers. Texts are kept in several languages and
 * put into the current one on the way out.
 */
import type { HomeKitRoomsPlugin } from '../../src/core/platform/homekit-rooms';
import type { NotifyMessage } from '../../src/core/records/hub';
import type { LiveDevice, StatsSubscription } from '../../src/core/records/live';
import { HubError, type DemoHome, type DemoUser, type DeviceCommandMessage, type Heard } from '../contract';
import { AppleHome } from './apple-home';
import { Assistant } from './assistant';
import { DRIVERS } from './catalogue';
import { moveItem } from './dashboards/position';
import { change, device, obey, piece, type DemoDevice, type Status } from './device';
import { HomeKitBridge } from './homekit-bridge';
import { House, manyLamps } from './house';
import { Journal } from './journal';
import { KIND, switched } from './journal-entry';
import { Overview, weatherAt } from './live';
import type { HomeParts } from './parts';
import { floorPlan } from './plugins/floor-plan';
import { radioNetwork } from './plugins/network';
import { PluginPage, type PluginPages } from './plugins/plugin';
import { People } from './people';
import { seeded } from './random';
import { automation } from './rest/automation';
import { customData } from './rest/custom-data';
import { devices, unassigned } from './rest/devices';
import { journal } from './rest/journal';
import { people } from './rest/people';
import { allow } from './rest/rights';
import { answer, type Call, type Route } from './rest/router';
import { PLACES, settings } from './rest/settings';
import { statistics } from './rest/statistics';
import { system } from './rest/system';
import { zones } from './rest/zones';
import { grounds } from './rooms/grounds';
import { groundFloor } from './rooms/ground-floor';
import { upperFloor } from './rooms/upper-floor';
import { look, type Scene } from './scenes';
import { subscribed } from './series';
import { speak, text, type Language } from './text';
import { streamIdent } from './traits/camera';
import { phoneBattery } from './traits/house';

export interface HomeOptions {
  id?: string;
  /** The same seed makes the same keys and the same drift. */
  seed?: number;
  /**
   * Decides which calls the home knows: the routes are matched against it.
   */
  version?: string;
  language?: Language;
  /** Simple lamps on a floor of their own, for measurements. */
  lamps?: number;
  /** The documents of the plugins; without them the home has none. */
  pages?: PluginPages;
}

type Listener = (event: string, payload: unknown) => void;

/** Seconds between two looks at the room sensors and the summary. */
const OVERVIEW_PACE = 15;
/** Milliseconds until a new device has found the hub. */
const LINKING = 1500;

/** A family's house, held in memory. */
export class FamilyHome implements DemoHome {
  readonly id: string;
  readonly virtualBattery = { ident: 'phones', path: 'device' };
  /**
   * May be changed while the home lives; requests and the parts read it anew each time.
   */
  version: string;
  language: Language;
  externalUrl = '';
  users: DemoUser[];
  /** What the plugins show; for tests, which damage them. */
  pages: PluginPage[] = [];
  /** The door calls by telephone; else its status says that somebody rings. */
  telephone: Record<string, unknown> | null = null;
  /** Where clients reach the voice assistant, where there is one. */
  assistant: Record<string, unknown> | null = null;

  /**
   * One generator for residents, drift and measurements. An additional draw anywhere shifts the
   * values that follow, so the same seed gives the same life only with the same order of draws.
   */
  private readonly random;
  private readonly house: House;
  private readonly journal: Journal;
  private readonly overview: Overview;
  private readonly appleHome: AppleHome;
  private readonly listener: Assistant;
  private readonly routes: Route[];
  private readonly listeners = new Set<Listener>();
  /** What has changed since the last event, as it was before. */
  private readonly changed = new Map<DemoDevice, Status>();
  /**
   * Called without arguments after changes and at each tick; they look up for themselves what is
   * new.
   */
  private readonly watchers: (() => void)[] = [];
  /**
   * True while a round of the watchers is queued, so that further changes do not queue another.
   */
  private stirred = false;
  private clock?: ReturnType<typeof setInterval>;
  private seconds = 0;
  /**
   * Counts the devices welcomed so far and gives each its own number in the ident.
   */
  private newcomers = 0;
  /** So many milliseconds the weather is ahead of the clock. */
  private ahead = 0;

  /**
   * The order matters: the house must exist before anything moves in, and the journal, the
   * overview and the bridge are built on the house once its first devices, including the plugins,
   * are there. The interval is left to start().
   */
  constructor(options: HomeOptions = {}) {
    this.id = options.id ?? 'vesk-4f2a91c07e';
    this.random = seeded(options.seed ?? 1);
    this.version = options.version ?? '1.1.265';
    this.language = options.language ?? 'ru';
    const residents = new People(this.random);
    this.users = residents.users;

    const floors = [groundFloor(), upperFloor(), grounds()];
    if (options.lamps) floors.push(manyLamps(options.lamps));
    this.house = new House(floors);
    // The clock is passed as a function because passHours() changes the offset later; a number
    // would freeze the weather at the time of construction.
    const weather = this.house.moveIn(
      weatherDevice(() => Date.now() + this.ahead),
      1,
      null,
      0,
    );
    this.house.moveIn(
      device(
        {
          ident: 'phones',
          name: text('Заряд телефонов', 'Phone batteries'),
          icon: 'home',
          driver: 'virtual.battery',
        },
        phoneBattery(),
      ),
      2,
      null,
      0,
    );
    if (options.pages) this.installPlugins(options.pages);
    this.journal = new Journal(this.house);
    this.overview = new Overview(this.house, weather);
    // Gives the meter its first sum, so that a snapshot taken before the first tick is already
    // right. Nobody listens yet, so no event results.
    this.readMeter();

    const bridge = new HomeKitBridge(this.house);
    this.appleHome = new AppleHome(bridge);
    // What the routes and the assistant may use of the home. Values that can change later are
    // handed over as functions, since a copy made here would go stale.
    const parts: HomeParts = {
      bridge,
      id: this.id,
      house: this.house,
      journal: this.journal,
      people: residents,
      random: this.random,
      version: () => this.version,
      language: () => this.language,
      setLanguage: (language) => (this.language = language),
      externalUrl: () => this.externalUrl,
      setExternalUrl: (url) => (this.externalUrl = url),
      telephone: () => this.telephone,
      assistant: () => this.assistant,
      // Skips the check of the path that command() makes, because callers inside the home name
      // only the device. Without a user, switching writes no manual entry into the journal.
      act: (ident, command, value, user) => this.act(this.house.find(ident), command, value, user),
      watch: (look) => this.watchers.push(look),
      emit: (event, payload) => this.emit(event, payload),
      notify: (type, ident, more) => this.notify({ system: true, type, ident, ...more }),
    };
    this.listener = new Assistant(parts);
    this.routes = [
      zones,
      devices,
      people,
      journal,
      automation,
      statistics,
      settings,
      system,
      customData,
    ].flatMap((topic) => topic(parts));
  }

  /**
   * The table holds functions, so only the requested part is computed.
   */
  snapshot(event: Parameters<DemoHome['snapshot']>[0]): unknown {
    const parts = {
      device: () => this.house.devices.map(({ ident, status }): LiveDevice => ({ ident, status })),
      summary: () => this.overview.summary(),
      channels: () => ({ channels: this.house.zones.map((zone) => `zone-${zone.id}`) }),
      'room-sensors': () => this.overview.sensors(),
      'device-health': () => this.overview.health(),
    };
    return speak(parts[event](), this.language);
  }

  /**
   * The returned function ends the subscription. Listeners are kept in a set, so the same function
   * subscribed twice is called once and removed by a single call.
   */
  subscribe(listener: Listener): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  command({ path, data }: DeviceCommandMessage, user: DemoUser): unknown {
    return this.spoken(() => {
      // This path leads to dashboards, not devices, so it must be handled before the search for a
      // device.
      if (path === 'device2') return this.arrange(data, user);
      const target = this.house.find(data['ident']);
      // A device answers only on the path of its driver. A lamp on "device" refuses a command sent
      // to "lock", even if it knows the command.
      if (path !== target.path) {
        throw new HubError(
          `${target.ident} takes no commands on "${path}" but on "${target.path}"`,
          'WRONG_PATH',
        );
      }
      return this.act(target, data.command, data['value'], user);
    });
  }

  request(method: string, path: string, body: unknown, user: DemoUser, progress?: Call['progress']): unknown {
    return this.spoken(() => {
      // Rights come first, so a forbidden request is refused before a route can change anything.
      allow(method, path, user);
      return answer(this.routes, this.version, method, path, body, user, progress);
    });
  }

  /** What the family's iPhones know of it. */
  apple(operation: keyof HomeKitRoomsPlugin, options: unknown): unknown {
    return this.spoken(() => this.appleHome[operation](options as never));
  }

  picture(path: string): { type: string; data: string } | null {
    // Takes the part after /preview/, which must be followed by another slash:
    // "/preview/hall_camera/x" gives "hall_camera". A path of another form, or a name that no
    // camera bears, gives null.
    const name = /^\/preview\/([^/]+)\//.exec(path)?.[1];
    const camera = name && this.camera(decodeURIComponent(name));
    return camera ? { type: 'image/jpeg', data: look(camera.scene) } : null;
  }

  /**
   * A camera is found by the name of its stream or by the identifier in its status. The scene is
   * given even when the camera is off; it is for the caller to look at `on`.
   */
  camera(name: string): { scene: Scene; on: boolean } | null {
    for (const { ident, status, traits } of this.house.devices) {
      const shows = traits.find((trait) => trait.shows)?.shows;
      const isMeant = streamIdent(ident) === name || status['frigate_identifier'] === name;
      if (shows && isMeant) return { scene: shows(), on: status['power'] === true };
    }
    return null;
  }

  hear(sentence: string): Heard {
    return this.listener.hear(sentence);
  }

  stats(subscription: unknown): unknown {
    return subscribed(this.house, subscription as StatsSubscription);
  }

  start(): void {
    // A second start keeps the running interval; two of them would make time go twice as fast.
    this.clock ??= setInterval(() => this.tick(), 1000);
  }

  stop(): void {
    clearInterval(this.clock);
    // Clearing the field lets start() set a new interval later.
    this.clock = undefined;
  }

  /** For tests and measurements: something happens to a device. */
  set(ident: string, status: Status): void {
    this.report(this.house.find(ident), status);
  }

  /** For tests: the weather goes on by so many hours, and the forecast with it. */
  passHours(hours: number): void {
    // Three hours add 10,800,000 milliseconds, and repeated calls add up. Only the weather's clock
    // moves; the drift and the journal stay on real time.
    this.ahead += hours * 3_600_000;
    // No field is set, but change() still runs settle(), which works out the weather from the
    // shifted clock.
    this.set('weather', {});
    this.tellOverview();
  }

  /** For measurements: switches that many lamps in one go. */
  switchLamps(count: number): void {
    // Lamps for measurements are known by the prefix of their ident. Asking for more than there
    // are switches them all, and the changes reach clients in one device event.
    for (const lamp of this.house.devices.filter((item) => item.ident.startsWith('load_')).slice(0, count)) {
      this.report(lamp, { power: !lamp.status['power'], power_load: Math.round(this.random() * 100) });
    }
  }

  /** A new device says hello and waits for somebody to give it a room. */
  welcomeDevice(name = text('Новая розетка', 'New socket')): string {
    const ident = `zigbee.socket_${++this.newcomers}`;
    const driver = DRIVERS.find((item) => item.class_name === 'zigbee.socket')!;
    // The device joins the house before anything is told, so a client that asks for it on hearing
    // the notice will find it.
    const made = this.house.add(driver, { ident, name });
    this.journal.add({ kind: KIND.added, device: ident });
    this.emit('device', [{ ident, status: made.status }]);
    this.notify({ system: true, type: 'device-create', ident, device: unassigned(made) });
    return ident;
  }

  /** Tells every client something: people, by a message, or the client itself, by a system notice. */
  notify(message: NotifyMessage): void {
    this.emit('notify', message);
  }

  /** They live in the boiler room, beside the hub. */
  private installPlugins(pages: PluginPages): void {
    // Runs before the journal and the overview exist, so nothing here may use them. The network
    // plugin moves in second and is given a house that already holds the floor plan.
    const [plan, network] = [new PluginPage(pages.floorPlan), new PluginPage(pages.network)];
    this.pages = [plan, network];
    this.house.moveIn(floorPlan(this.house, plan), 3, 18, 4);
    this.house.moveIn(radioNetwork(this.house, network), 4, 18, 5);
  }

  /** Somebody moves the items of a dashboard; every client hears of it. */
  private arrange({ ident, command, value }: DeviceCommandMessage['data'], user: DemoUser): null {
    // An unknown command is refused before the right is checked, so it gives the same code to
    // every user.
    if (command !== 'position')
      throw new HubError(`A dashboard does not know "${command}"`, 'UNKNOWN_COMMAND');
    if (!user.functions['edit_dashboard'])
      throw new HubError('No right to edit dashboards', 'FORBIDDEN', 403);
    // Gives the device that the dashboard belongs to, and the notice names that one.
    const owner = moveItem(this.house.devices, ident, value);
    this.notify({ system: true, type: 'dashboard-definition-update', ident: owner.ident });
    return null;
  }

  private act(target: DemoDevice, name: string, value: unknown, user?: DemoUser): unknown {
    // obey() writes into the status itself, so the old values must be copied first; the event and
    // the journal compare with them.
    const before = { ...target.status };
    const changed = obey(target, name, value);
    const command = target.commands[name];
    this.tell(target, changed, before);
    // A hub that begins to look for devices finds one after 1.5 seconds. The wait is outside the
    // tick, so it works in a home that was never started.
    if (changed['linking']) setTimeout(() => this.link(target), LINKING);
    const event = command.event?.(target, value);
    // Queued after tell() has queued the device event, so clients learn the new status before the
    // event that goes with it.
    if (event) queueMicrotask(() => this.emit(event.name, event.payload));
    // Only a real change of power by a known user is recorded; switching on a lamp that is already
    // on leaves no entry.
    if (user && 'power' in changed && changed['power'] !== before['power']) {
      this.journal.add({ kind: KIND.manual, device: target.ident, code: switched(target), user_id: user.id });
      this.emit('events', { is_readable: false });
    }
    return command.result?.(target, value, user) ?? null;
  }

  /** Something was waiting to be let in. */
  private link(hub: DemoDevice): void {
    // Ends the search first, then lets the newcomer in.
    this.report(hub, { linking: false });
    this.welcomeDevice();
  }

  private tick(): void {
    // All devices of one tick share the same moment, so their times agree.
    const moment = { now: Date.now(), random: this.random };
    for (const item of this.house.devices) {
      // A device that is offline neither drifts nor counts as heard, so its last sign of life
      // grows older.
      if (!item.status['connected']) continue;
      item.heard = moment.now;
      // Each trait sees the status as it was before this tick. Where two traits change the same
      // field, the later one wins; a trait without drift adds nothing.
      this.report(item, Object.assign({}, ...item.traits.map((trait) => trait.drift?.(item.status, moment))));
    }
    // Comes after the drift, so that the sum includes the loads of this second.
    this.readMeter();
    // Time itself matters to watchers, so they look even when no status has changed.
    this.stir();
    // With a pace of 15, the overview goes out at seconds 15, 30, 45 and so on.
    if (++this.seconds % OVERVIEW_PACE === 0) this.tellOverview();
  }

  private tellOverview(): void {
    this.emit('room-sensors', { ...this.overview.sensors(), force: false });
    this.emit('summary', this.overview.summary());
  }

  private readMeter(): void {
    const meter = this.house.devices.find((item) => item.ident === 'main_meter');
    if (!meter) return;
    // The meter must be left out, or its last reading would be added to the next and grow with
    // every tick.
    const others = this.house.devices.filter((item) => item !== meter);
    // Devices without a load count as 0: loads of 60, none and 40 give 100. The sum is taken only
    // at construction and at each tick, so a switched lamp shows on the meter with the next tick.
    const watts = others.reduce((sum, item) => sum + Number(item.status['power_load'] ?? 0), 0);
    this.report(meter, { power_load: watts });
  }

  /**
   * The way for changes that no command caused. It skips the checks of obey(), so even a device
   * that is offline can be changed.
   */
  private report(item: DemoDevice, fields: Status): void {
    const before = { ...item.status };
    const changed = change(item, fields);
    this.tell(item, changed, before);
    // Looks at what changed, not at the status, so a leak that lasts is recorded once and again
    // only after it has ended. If both fields turn true together, only the leak is recorded.
    const alarm = ['leak', 'smoke'].find((field) => changed[field] === true);
    if (!alarm) return;
    this.journal.add({ kind: KIND.critical, device: item.ident, state: alarm, readable: true });
    this.emit('events', { is_readable: true });
  }

  /** Lets those look who follow what happens: once, however much has changed. */
  private stir(): void {
    if (this.stirred) return;
    this.stirred = true;
    queueMicrotask(() => {
      // Reset before the watchers run, so that a change made by one of them queues another round
      // instead of being missed.
      this.stirred = false;
      for (const look of this.watchers) look();
    });
  }

  /** Tells all that changed in one go, after the answer to the command that caused it. */
  private tell(item: DemoDevice, changed: Status, before: Status): void {
    const fields = Object.keys(changed);
    if (fields.length) this.stir();
    // Without listeners nothing is collected, so the map does not grow and a later subscriber gets
    // no old changes.
    if (!this.listeners.size || !fields.length) return;
    // The first change queues the event, and those that follow before the microtask runs only join
    // the map. New values are read from the status when it is sent, so clients get the final
    // state.
    if (!this.changed.size) {
      queueMicrotask(() => {
        const list = [...this.changed].map(([{ ident, status }, old]) => ({
          ident,
          status: Object.fromEntries(
            Object.keys(old).map((field) => [field, news(field, old[field], status[field])]),
          ),
        }));
        // Emptied before sending: a change that a listener causes then starts a new batch instead
        // of being wiped.
        this.changed.clear();
        this.emit('device', list);
      });
    }
    const first = Object.fromEntries(fields.map((field) => [field, before[field]]));
    // Earlier old values win over later ones. If brightness goes from 40 to 60 and then to 80, the
    // map keeps 40, and the event compares 80 with what clients last knew.
    this.changed.set(item, { ...first, ...this.changed.get(item) });
  }

  /**
   * Goes out at once; callers that must wait for the answer queue it themselves.
   */
  private emit(event: string, payload: unknown): void {
    for (const listener of this.listeners) listener(event, speak(payload, this.language));
  }

  /** Answers and refusals in the language of the house. */
  private spoken(work: () => unknown): unknown {
    try {
      // The language is read after the work, so a request that changes it is already answered in
      // the new one. A promise is translated when it resolves.
      const reply = work();
      if (reply instanceof Promise) return reply.then((body: unknown) => speak(body, this.language));
      return speak(reply, this.language);
    } catch (error) {
      // Errors of other kinds pass through unchanged. A HubError is made anew with a translated
      // message and keeps its code and status.
      if (!(error instanceof HubError)) throw error;
      throw new HubError(speak(error.message, this.language), error.code, error.statusCode);
    }
  }
}

/** The report on the equipment is one record. */
const news = (field: string, before: unknown, now: unknown): unknown =>
  field === 'climate_equipment' ? now : piece(before, now);

/** Gives the weather and, with it, the times of sunrise and sunset; `clock` is the one that it goes by. */
function weatherDevice(clock: () => number): DemoDevice {
  // device() keeps this very object as the params, and settle reads the city from it each time. A
  // new city must therefore be written into the object, not set by replacing it.
  const params = { city_id: 4368 };
  return device(
    { ident: 'weather', name: text('Погода', 'Weather'), icon: 'temp_sensor', driver: 'gismeteo.v1', params },
    {
      // By the minute: the status changes no more often.
      settle: () => {
        // Number() accepts an id that arrives as text.
        const place = PLACES.find((item) => item.id === Number(params.city_id));
        return weatherAt(Math.floor(clock() / 60_000) * 60_000, place?.name ?? '');
      },
    },
  );
}
