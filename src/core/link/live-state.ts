/*
 * Merges what the hub reports into one data object and tells listeners about it through streams.
 * Device records pass through a buffer and are applied in batches, about a second apart at the
 * closest; summaries, room sensors, charts and log lines are merged as they come. The merge comes
 * before the event, so a listener finds the new values already in place. In the other direction it
 * keeps the list of wanted charts and sends it whole when a screen changes it, after sign-in and
 * in a five-minute cycle. A connect drops the unapplied records, so it has to be handled before
 * the first records of the new connection.
 */
import { NgZone } from '@angular/core';
import { defer, startWith, Subject } from 'rxjs';
import { renewFields } from '../helpers/copy-fields';
import { findDeviceIndex } from '../home/model-path';
import { ErrorService } from '../log/error.service';
import { DeviceFunction, RoomDevice } from '../records/home';
import {
  DashboardCameraAction,
  DeviceHealthUpdate,
  EventsNotice,
  NotifyMessage,
  UnassignedDevice,
} from '../records/hub';
import { soundDevices, soundSensors, soundSummary } from '../records/intake';
import {
  HubLogLine,
  LiveData,
  LiveDevice,
  RefreshItem,
  RoomSensors,
  StatsPeriodEntry,
  StatsSubscription,
  StatsUpdate,
  Summary,
  SunTimes,
} from '../records/live';
import { parseDashboardUiAction } from './dashboard-action';
import { HubConnection } from './hub-connection';
import { HubConnections } from './hub-connections';
import { mergeRecord, mergeRoomSensors, mergeStats, mergeSummary, sortSummary } from './live-merge';
import { Timer } from './timer';

/**
 * These times are in milliseconds.
 */
const BATCH = 1000;
const DEVICE_QUIET = 3000;
const SETTINGS_QUIET = 500;
const STATS_CYCLE = 300_000;
const MAX_LOGS = 100;

/** What tells a device's charts apart. */
type ChartKey = Pick<DeviceFunction, 'device_function_id' | 'kind' | 'device'>;

/** What the hub reports about the home, kept in plain objects that are changed in place. */
export class LiveState {
  /**
   * The `device` array stays the same object for good, while `logs` gets a new array with each
   * update and `room_sensors` may be replaced as well. Whoever holds on to one of those two must
   * read it again after an event.
   */
  readonly data: LiveData = { device: [], stats: {}, logs: [], room_sensors: null, summary: null };

  /** New devices that wait for the user, and the ones that the user put aside. */
  unassignedDevices: UnassignedDevice[] = [];
  /**
   * `queueUnassigned` checks these ids too, so a device in this list is not offered again when the
   * hub repeats its notice.
   */
  skipUnassignedDevices: { id: number }[] = [];
  /** A page is in edit mode: devices are not reloaded under it. */
  changeModeValue = false;
  /**
   * One entry for each device id that charts are asked for under, with one period entry for each
   * chart. It is the payload of `get-stats` just as it stands.
   */
  statsDevices: StatsSubscription = [];

  /**
   * The last known times in milliseconds, unset until a record with a sunrise has come.
   */
  private sunTimes?: SunTimes;
  /**
   * The subjects stay private and go out as observables, so that events start in this class only.
   * They keep nothing: a late subscriber has to read `data` for what came before.
   */
  private readonly refresh = new Subject<RefreshItem | null>();
  private readonly refreshEx = new Subject<LiveDevice[]>();
  private readonly sun = new Subject<SunTimes>();
  private readonly summary = new Subject<void>();
  private readonly roomSensors = new Subject<void>();
  private readonly stats = new Subject<StatsUpdate>();
  private readonly logs = new Subject<HubLogLine[]>();
  private readonly events = new Subject<EventsNotice>();
  private readonly deviceHealth = new Subject<DeviceHealthUpdate>();
  private readonly foundDevice = new Subject<Record<string, unknown>>();
  private readonly foundWifi = new Subject<Record<string, unknown>>();
  private readonly video = new Subject<unknown>();
  /**
   * Carries the ident of the one device that changed, or undefined when listeners should take all
   * devices as changed.
   */
  private readonly deviceUpdate = new Subject<string | undefined>();
  private readonly settingsUpdate = new Subject<string | undefined>();
  private readonly customSettingsUpdate = new Subject<string | undefined>();
  private readonly customDataUpdate = new Subject<NotifyMessage>();
  private readonly dashboardCamera = new Subject<DashboardCameraAction>();
  private readonly streamStarted = new Subject<NotifyMessage>();
  private readonly downloadProgress = new Subject<NotifyMessage>();

  /** One event for each applied record; null stands for everything. */
  readonly refreshSub = () => this.refresh.asObservable();
  /** One event for each applied batch. */
  readonly refreshExSub = () => this.refreshEx.asObservable();
  /** Sun times come rarely: who asks later hears the last ones at once. */
  readonly sunSub = () =>
    defer(() =>
      this.sunTimes ? this.sun.pipe(startWith({ ...this.sunTimes, date: Date.now() })) : this.sun,
    );
  readonly summarySub = () => this.summary.asObservable();
  readonly roomSensorsSub = () => this.roomSensors.asObservable();
  readonly statsSub = () => this.stats.asObservable();
  readonly logsSub = () => this.logs.asObservable();
  readonly eventsSub = () => this.events.asObservable();
  readonly deviceHealthSub = () => this.deviceHealth.asObservable();
  readonly findDeviceSub = () => this.foundDevice.asObservable();
  readonly findWifiSub = () => this.foundWifi.asObservable();
  readonly videoSub = () => this.video.asObservable();
  readonly deviceUpdateSub = () => this.deviceUpdate.asObservable();
  readonly settingsUpdateSub = () => this.settingsUpdate.asObservable();
  readonly customSettingsUpdateSub = () => this.customSettingsUpdate.asObservable();
  readonly customDataUpdateSub = () => this.customDataUpdate.asObservable();
  readonly dashboardCameraSub = () => this.dashboardCamera.asObservable();
  readonly streamStartedSub = () => this.streamStarted.asObservable();
  readonly downloadProgressSub = () => this.downloadProgress.asObservable();

  /**
   * Received but not yet applied, in the order of arrival, because a later record of a device must
   * be merged over an earlier one.
   */
  private buffer: LiveDevice[] = [];
  /** Idents of those that have changed since the home was last told. */
  private readonly changedDevices = new Set<string | undefined>();
  /**
   * With this start value the first wait comes out as minus infinity, so the first records are
   * applied without delay.
   */
  private lastBatchAt = -Infinity;
  private readonly batchTimer: Timer;
  private readonly deviceTimer: Timer;
  private readonly settingsTimer: Timer;
  private readonly customSettingsTimer: Timer;
  private readonly statsTimer: Timer;

  constructor(
    private readonly hub: Pick<
      HubConnections,
      'on' | 'onOutside' | 'send' | 'connectSub' | 'authSub' | 'authenticated' | 'authenticatedUserId'
    >,
    private readonly errors: Pick<ErrorService, 'onException'>,
    private readonly zone: NgZone,
  ) {
    // Each kind of notice has a timer of its own, so device notices do not hold up settings, nor
    // settings the charts.
    this.batchTimer = new Timer(zone);
    this.deviceTimer = new Timer(zone);
    this.settingsTimer = new Timer(zone);
    this.customSettingsTimer = new Timer(zone);
    this.statsTimer = new Timer(zone);

    // Device records are the most work, so they take the outside way: `applyBatch` enters the zone
    // itself, once for a whole batch.
    hub.onOutside<LiveDevice[] | { data?: LiveDevice[] }>('device', (payload) => this.onDevice(payload));
    hub.on<Summary>('summary', (summary) => this.onSummary(summary));
    hub.on<RoomSensors>('room-sensors', (sensors) => this.onRoomSensors(sensors));
    hub.on<StatsUpdate>('stats', (update) => this.onStats(update));
    hub.on<HubLogLine[]>('logs', (lines) => this.onLogs(lines));
    hub.on<NotifyMessage>('notify', (message, connection) => this.onNotify(message, connection));
    hub.on<EventsNotice>('events', (notice) => this.events.next(notice));
    hub.on<DeviceHealthUpdate>('device-health', (update) => this.deviceHealth.next(update));
    hub.on<Record<string, unknown>>('find-device', (device) => this.foundDevice.next(device));
    hub.on<Record<string, unknown>>('find-wifi', (wifi) => this.foundWifi.next(wifi));
    hub.on('video', (frame) => this.video.next(frame));
    hub.connectSub().subscribe(({ otherHome }) => this.onConnect(otherHome));
    // What was asked for while the line was down has reached nobody, and a hub forgets who has left it.
    hub.authSub().subscribe(() => this.statsDevices.length && this.repeatStats());
  }

  refreshNext(): void {
    this.refresh.next(null);
  }

  /** They have left the rooms, maybe for good: the hub tells anew what it has of them. */
  forgetDevices(idents: ReadonlySet<string>): void {
    // The records stay in the device list and only their status is renewed. If none of the idents
    // is known, the hub is not asked at all.
    const left = this.data.device.filter(({ ident }) => idents.has(ident));
    for (const { status } of left) if (status) renewFields(status, {});
    if (!left.length) return;
    this.hub.send('get-data');
    // Only a whole answer takes the readings of a sensor off its room's card.
    this.hub.send('get-room-sensors');
  }

  /** Asks for the device's charts, or no longer. */
  setStatsDevices(device: Pick<RoomDevice, 'device_id' | 'functions'>, on: boolean): void {
    if (on) {
      for (const chart of device.functions ?? []) if (chart.view === 'graph') this.addChart(device, chart);
    } else {
      // The device's charts may be spread over several entries. If device 7 shows a graph taken
      // over from device 9, the owners are 7 and 9, and both entries go. The set keeps an id from
      // being looked up twice.
      const owners = new Set([device.device_id]);
      for (const chart of device.functions ?? [])
        if (chart.view === 'graph') owners.add(chartOwner(device, chart));
      for (const owner of owners) {
        const at = this.statsDevices.findIndex(({ id }) => id === owner);
        // An owner without an entry gives -1, and `splice(-1, 1)` would take off the last entry,
        // which belongs to another device.
        if (at >= 0) this.statsDevices.splice(at, 1);
      }
    }
    // The hub gets the whole list and not the difference, so a chart that was switched off is
    // simply no longer in it.
    this.repeatStats();
  }

  /** Another period for one chart; `start` and `finish` count only together. */
  updateStatsDevices(
    device: Pick<RoomDevice, 'device_id'>,
    chart: ChartKey,
    period: number,
    start?: Date | string | null,
    finish?: Date | string | null,
  ): void {
    // Charts that were not asked for before have no entry, and then nothing is changed or sent.
    const entry = this.findCharts(device, chart);
    if (!entry) return;
    let range = this.statsPeriod(device, chart);
    // The new entry is put in the list first and filled by the next assignment; that works because
    // `range` is the same object.
    if (!range) entry.periods.push((range = { id: chart.device_function_id, kind: chart.kind }));
    const whole = !!start && !!finish;
    // With only a start given, both ends become null. The nulls are written on purpose, since they
    // also wipe out a range that was chosen earlier.
    Object.assign(range, { period, start: whole ? start : null, finish: whole ? finish : null });
    this.repeatStats();
  }

  /** What the hub is asked for at the moment: screens come and go, this stays. */
  statsPeriod(device: Pick<RoomDevice, 'device_id'>, chart: ChartKey): StatsPeriodEntry | undefined {
    // Gives the entry itself and not a copy: `updateStatsDevices` changes it in place, and the
    // next request carries the change.
    const { device_function_id, kind } = chart;
    const entry = this.findCharts(device, chart);
    return entry?.periods.find((other) => other.id === device_function_id && other.kind === kind);
  }

  /**
   * Asks once and leaves the cycle alone; `repeatStats` is the one that also books the next
   * request.
   */
  getStats(): void {
    this.hub.send('get-stats', this.statsDevices);
  }

  private findCharts(device: Pick<RoomDevice, 'device_id'>, chart: ChartKey) {
    const owner = chartOwner(device, chart);
    return this.statsDevices.find(({ id }) => id === owner);
  }

  private addChart(device: Pick<RoomDevice, 'device_id'>, chart: DeviceFunction): void {
    const { device_function_id, kind, ident } = chart;
    const id = chartOwner(device, chart);
    let entry = this.statsDevices.find((other) => other.id === id);
    if (!entry) this.statsDevices.push((entry = { id, periods: [] }));
    // A chart that is already in the list keeps its chosen period when a screen asks for it again.
    // The ident counts too, so two charts with the same id and kind but different idents each get
    // an entry.
    const known = entry.periods.some(
      (other) => other.id === device_function_id && other.kind === kind && other.ident === ident,
    );
    // Kind 10 starts with period 2, kind 28 with period 1 and others with 0.
    if (!known) entry.periods.push({ id: device_function_id, kind, ident, period: firstPeriod(kind) });
  }

  private repeatStats(): void {
    this.getStats();
    this.statsTimer.start(STATS_CYCLE, () => this.repeatStats());
  }

  private onConnect(otherHome: boolean): void {
    // What is left of a batch holds changes only: the new list must begin with whole records.
    this.buffer = [];
    // Without this the timer would still run out and announce a batch that has nothing in it.
    this.batchTimer.stop();
    if (!otherHome) return;
    // Notices still waiting here are about the former home, and their idents mean nothing in the
    // new one. After a reconnect to the same home they stay due.
    for (const timer of [this.deviceTimer, this.settingsTimer, this.customSettingsTimer]) timer.stop();
    this.changedDevices.clear();
    this.unassignedDevices = [];
    this.skipUnassignedDevices = [];
    this.statsDevices = [];
  }

  /** Collects what comes within a second of the last batch: screens draw once for all of it. */
  private onDevice(payload: LiveDevice[] | { data?: LiveDevice[] } | null): void {
    // The records come either as a bare array or under `data`.
    this.buffer.push(...soundDevices(Array.isArray(payload) ? payload : payload?.data));
    // The wait counts from the last batch and not from the last payload, so a steady stream cannot
    // put the batch off forever. With a batch at 10 000 ms, payloads at 10 300 and 10 900 wait 700
    // and 100 ms and are applied together at 11 000. One at 12 500 gets -1500 and is applied at
    // once.
    const wait = this.lastBatchAt + BATCH - performance.now();
    if (wait > 0) this.batchTimer.start(wait, () => this.applyBatch());
    else this.applyBatch();
  }

  private applyBatch(): void {
    // A payload can get here directly while the timer is still due, and a second run would then
    // follow for nothing.
    this.batchTimer.stop();
    this.lastBatchAt = performance.now();
    const batch = this.buffer;
    // The buffer is changed before listeners run, so a record that arrives meanwhile goes into the
    // next batch and is neither lost nor applied twice.
    this.buffer = [];
    this.zone.run(() => {
      for (const record of batch) this.apply(record);
      // This is the same array each time, so comparing references does not show that something has
      // changed.
      this.refreshEx.next(this.data.device);
    });
  }

  private apply(item: LiveDevice): void {
    const { sunrise, sunset } = (item.status ?? {}) as { sunrise?: number; sunset?: number };
    if (sunrise) {
      // The hub gives seconds and the app keeps milliseconds: 1 700 000 000 becomes 1 700 000 000
      // 000. Without a sunset the value is 0.
      this.sunTimes = { sunrise: sunrise * 1000, sunset: (sunset ?? 0) * 1000, date: Date.now() };
      this.sun.next(this.sunTimes);
    }
    const devices = this.data.device;
    const index = findDeviceIndex(devices, item.ident);
    // Compared with undefined because 0 is a valid index. A new record becomes part of the state
    // itself; a known one is only merged from.
    if (index === undefined) devices.push(item);
    else mergeRecord(devices[index], item);
    // An undefined index tells listeners that the device is new. For a known device `item` holds
    // what was received, and the full record is at `index`.
    this.refresh.next({ item, index });
  }

  private onSummary(payload: Summary): void {
    const received = soundSummary(payload);
    if (!received) return;
    if (this.data.summary) mergeSummary(this.data.summary, received);
    else this.data.summary = received;
    // Sorted after a merge as well as after the first summary, since both can bring entries in any
    // order.
    sortSummary(this.data.summary);
    this.summary.next();
  }

  private onRoomSensors(payload: RoomSensors): void {
    const received = soundSensors(payload);
    if (!received) return;
    // The first answer is taken over as it is, and so is one with `force` set to exactly true.
    // Anything else is merged into what is there.
    if (!this.data.room_sensors || received.force === true) this.data.room_sensors = received;
    else mergeRoomSensors(this.data.room_sensors, received);
    this.roomSensors.next();
  }

  private onStats(update: StatsUpdate): void {
    mergeStats(this.data.stats, update.data);
    this.refresh.next(null);
    this.stats.next(update);
  }

  private onLogs(lines: HubLogLine[]): void {
    if (!Array.isArray(lines) || !lines.length) return;
    // The stored lines come last in the list, so for a repeated id the stored line wins over the
    // received one.
    const byId = new Map([...lines, ...this.data.logs].map((line) => [line.id, line]));
    // With 1 to 100 stored and 100 and 101 received, 101 ids are left; sorting and cutting keeps 2
    // to 101.
    this.data.logs = [...byId.values()].sort((a, b) => a.id - b.id).slice(-MAX_LOGS);
    // Listeners get the lines as received, repeated ones included, and not the shortened list.
    this.logs.next(lines);
  }

  private onNotify(message: NotifyMessage, connection: HubConnection): void {
    // A message without the system mark or a type is not an instruction for the app, so its text
    // goes to the error service.
    if (!message.system || !message.type) {
      this.errors.onException('notify', message.message);
      return;
    }
    const { type, ident, device } = message;
    switch (type) {
      case 'dashboard-ui-action':
        this.onDashboardAction(message, connection);
        break;
      case 'stream-started':
        this.streamStarted.next(message);
        break;
      case 'download-progress':
        this.downloadProgress.next(message);
        break;
      case 'dashboard-definition-update':
        this.deviceUpdate.next(ident);
        break;
      case 'device-create':
      case 'device-update':
        // The set gathers idents until the quiet time is over, so several notices about one device
        // count as one change.
        this.changedDevices.add(ident);
        this.announceDevices();
        if (device) this.queueUnassigned(device);
        break;
      case 'settings-update':
        this.settingsTimer.start(SETTINGS_QUIET, () => this.publish(this.settingsUpdate, ident));
        break;
      case 'custom-settings-update':
        this.customSettingsTimer.start(SETTINGS_QUIET, () => this.publish(this.customSettingsUpdate, ident));
        break;
      case 'custom-data-update':
        this.customDataUpdate.next(message);
    }
  }

  /** A plugin may open a camera on the dashboard: only the hub itself may say so, to a signed-in user. */
  private onDashboardAction(message: NotifyMessage, connection: HubConnection): void {
    // `onNotify` lets any truthy `system` through, but here it must be exactly true. A message on
    // a connection other than the signed-in one is dropped without a word.
    if (message.system !== true || connection !== this.hub.authenticated || !this.hub.authenticatedUserId)
      return;
    const action = parseDashboardUiAction(message);
    if (action) this.dashboardCamera.next({ pluginIdent: message.plugin_ident as string, action });
  }

  private announceDevices(): void {
    this.deviceTimer.start(DEVICE_QUIET, () => {
      // In edit mode the wait starts over and the idents stay in the set, so the news comes within
      // three seconds after the mode has ended.
      if (this.changeModeValue) return this.announceDevices();
      // One ident in the set, say `a`, is published as `a`; with `a` and `b` the rest is not empty
      // and undefined goes out.
      const [ident, ...others] = this.changedDevices;
      this.changedDevices.clear();
      // More than one means all: no ident.
      this.publish(this.deviceUpdate, others.length ? undefined : ident);
    });
  }

  /** Whoever has added it here has left it without a room: nobody would see it anywhere. */
  askForRoom(device: UnassignedDevice): void {
    // It has to leave this list first, or `queueUnassigned` would take it for known and not queue
    // it.
    this.skipUnassignedDevices = this.skipUnassignedDevices.filter(({ id }) => id !== device.id);
    this.queueUnassigned(device);
    // Goes out at once, without the quiet time or the look at edit mode.
    this.publish(this.deviceUpdate, undefined);
  }

  private queueUnassigned(device: UnassignedDevice): void {
    const known = [...this.skipUnassignedDevices, ...this.unassignedDevices].some(
      ({ id }) => id === device.id,
    );
    if (!known) this.unassignedDevices.push(device);
  }

  private publish<T>(subject: Subject<T>, value: T): void {
    // Callers come from timers too, so the zone is entered here to have Angular notice what
    // listeners change.
    this.zone.run(() => subject.next(value));
  }
}

/** A chart taken over from a folded device is asked for under that one's id. */
const chartOwner = (device: Pick<RoomDevice, 'device_id'>, chart: Pick<DeviceFunction, 'device'>): number =>
  chart.device?.device_id ?? device.device_id;

/** Charts open on the day; slow ones on the month or the week. */
const firstPeriod = (kind: number | undefined): number => (kind === 10 ? 2 : kind === 28 ? 1 : 0);
