/*
 * Holds the event log of the house in one array and answers queries from it. The constructor fills
 * it with a generated year and a written-out last day, whose times count back from the start of
 * the program. Later entries go to the front, and the oldest fall off beyond a limit. A page
 * request first refreshes a map of devices by ident, then filters, cuts and converts the entries,
 * and the private helpers depend on that map. Marking as read and requesting an action change the
 * stored entries, so later pages show the result.
 */
import { HubError } from '../contract';
import { recording, yearBefore } from './chronicle';
import type { DemoDevice } from './device';
import type { House } from './house';
import { KIND, type Entry } from './journal-entry';
import { speak, text, type Language } from './text';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;
const PAGE = 25;
/** A busy year has fewer. */
const KEPT = 10_000;
/** Here the last day begins, which is told more closely. */
const LATELY = 1600 * MINUTE;
/** Who gives advice. */
const ADVISER = { ident: 'adviser', name: text('Рекомендация', 'Recommendation'), zone_id: null };

/** All that happened in the house, newest first. */
export class Journal {
  private readonly entries: Entry[] = [];
  private nextId = 1;
  /**
   * Filled by page() and read by device(), so matching thousands of entries needs no search
   * through the house for each one.
   */
  private devices = new Map<string, DemoDevice>();

  constructor(private readonly house: House) {
    const now = Date.now();
    // Turns minutes back into a point in time. The earliest of these entries lies 1530 minutes
    // back, inside the 1600 that LATELY sets aside, so none falls before the point handed to
    // yearBefore().
    const recent = lately(now).map(({ minutes, ...entry }) => ({ ...entry, at: now - minutes * MINUTE }));
    for (const entry of [...yearBefore(now - LATELY), ...recent])
      this.entries.push({ id: this.nextId++, ...entry });
    // Ids follow the order of the lists, but pages need the order of time: among the recent
    // entries the one of 1390 minutes stands behind that of 240.
    this.entries.sort((a, b) => b.at - a.at);
  }

  add(entry: Omit<Entry, 'id' | 'at'> & { at?: number }): void {
    // The spread comes last, so a time given by the caller replaces the current one.
    this.entries.unshift({ id: this.nextId++, at: Date.now(), ...entry });
    // Shortening the array drops the entries at its end. Math.min matters, since setting a greater
    // length would fill the journal with holes.
    this.entries.length = Math.min(this.entries.length, KEPT);
  }

  unread(): number {
    return this.entries.filter((entry) => entry.readable && !entry.read).length;
  }

  read(ids: unknown): number {
    if (!Array.isArray(ids)) throw new HubError('ids must be a list', 'WRONG_VALUE');
    // Ids that are not in the journal are passed over. The comparison is strict, so the string "5"
    // does not mark entry 5.
    for (const entry of this.entries) if (ids.includes(entry.id)) entry.read = true;
    return this.unread();
  }

  page(query: URLSearchParams, language: Language) {
    // Built anew for each request, because devices may have been added, renamed, moved or removed
    // since the last one.
    this.devices = new Map(this.house.devices.map((item) => [item.ident, item]));
    const size = Number(query.get('limit') ?? PAGE);
    const page = Math.max(1, Number(query.get('page') ?? 1));
    // Filtering comes before cutting, so the page count fits the filter. With 60 matches and 25 to
    // a page there are 3 pages, and the third holds entries 50 to 59; a page beyond the last is
    // empty.
    const found = this.entries.filter((entry) => this.matches(entry, query));
    return {
      page,
      pages: Math.max(1, Math.ceil(found.length / size)),
      items: found.slice((page - 1) * size, page * size).map((entry) => this.record(entry, language)),
      zones: this.house.zones.map(({ id, label }) => ({ id, name: label })),
      meta: { unread_count: this.unread(), has_explicit_date_filter: query.has('start') },
    };
  }

  /** The hub has taken the request for one of the actions that an entry offers. */
  request(id: number, action: string, payload: unknown) {
    const entry = this.entries.find((item) => item.id === id);
    const offered = (entry?.payload?.['actions'] as Record<string, unknown>[] | undefined)?.find(
      (item) => String(item['id']) === action,
    );
    // An unknown entry, one without actions and one that lacks this action all end in the same
    // error.
    if (!offered) throw new HubError(`Event ${id} offers no action "${action}"`, 'UNKNOWN_ACTION', 404);
    // Changes the action inside the stored payload, so the next page shows it as applied.
    Object.assign(offered, { status: 'applied', requested_payload: payload });
    return { action_id: offered['id'], action: offered };
  }

  /**
   * All given filters must hold together. Text is compared in capitals, as number plates are
   * stored. An entry without text becomes "undefined", whose small letters cannot match a query in
   * capitals.
   */
  private matches(entry: Entry, query: URLSearchParams): boolean {
    // An empty parameter counts as absent. Kind 0 can still be asked for, because the string "0"
    // is truthy.
    const asked = (name: string) => query.get(name) || null;
    // Rooms are matched by where the device is now, not where it was when the entry was made.
    const device = this.device(entry);
    // Several ids may come separated by commas: "1201,1203" becomes [1201, 1203]. An entry without
    // a device is looked up as -1.
    const devices = asked('device_id')?.split(',').map(Number);
    const start = asked('start');
    const finish = asked('finish');
    return (
      (!asked('user_id') || entry.user_id === Number(asked('user_id'))) &&
      (!asked('kind') || entry.kind === Number(asked('kind'))) &&
      (!asked('state') || entry.state === asked('state')) &&
      (!asked('zone_id') || device?.zone === Number(asked('zone_id'))) &&
      (!devices || devices.includes(device?.id ?? -1)) &&
      (!asked('text') || String(entry.payload?.['text']).includes(asked('text')!.toUpperCase())) &&
      (!start || entry.at >= moment(start)) &&
      // A bare day is meant whole.
      (!finish || entry.at < moment(finish) + (finish.length > 10 ? 0 : DAY))
    );
  }

  private device(entry: Entry): DemoDevice | undefined {
    // Also undefined for a device that has left the house; its entries remain, but are shown
    // without a device.
    return this.devices.get(entry.device ?? '');
  }

  private record(entry: Entry, language: Language) {
    const device = this.device(entry);
    const place = device
      ? { ident: device.ident, name: device.name, zone_id: device.zone }
      : entry.kind === KIND.advice
        ? ADVISER
        : null;
    // Missing texts and times go out as empty strings, while a missing user or device is null. A
    // function needs both a device and a code or name; with only the code "power_off", that code
    // serves as the name too.
    return {
      id: entry.id,
      kind: entry.kind,
      state: entry.state ?? '',
      description: entry.payload ? JSON.stringify(speak(entry.payload, language)) : (entry.words ?? ''),
      value: '',
      created_at: new Date(entry.at).toISOString(),
      updated_at: entry.until ? new Date(entry.until).toISOString() : '',
      is_readable: Boolean(entry.readable),
      is_read: Boolean(entry.read),
      user_id: entry.user_id ?? null,
      device: place,
      device_function:
        place && (entry.code || entry.name)
          ? { code: entry.code, name: entry.name ?? entry.code, device: place }
          : null,
    };
  }
}

/** "yyyy-MM-dd", with a time or without, in the time of the house. */
function moment(value: string): number {
  // A bare date would be parsed as UTC, whereas a date with a time and no zone is read as local,
  // hence the added midnight.
  return new Date(value.length > 10 ? value.replace(' ', 'T') : `${value}T00:00`).getTime();
}

/**
 * A journal entry whose time is given as minutes before the start.
 */
type Seed = Omit<Entry, 'id' | 'at'> & { minutes: number };

const automatic = (minutes: number, device: string, action: string): Seed => ({
  minutes,
  kind: KIND.automatic,
  device,
  payload: { schema: 'automation_event.v1', action },
});

/** Oldest first. */
function lately(now: number): Seed[] {
  // Three of these are readable and not yet read, so they count in unread() from the start. The
  // entry with "until" began 6 minutes ago and ended 5 minutes ago.
  return [
    { minutes: 1530, kind: KIND.added, device: 'study_socket' },
    {
      minutes: 1420,
      kind: KIND.face,
      device: 'hall_camera',
      state: text('неизвестный', 'unknown'),
      payload: { forbidden: true, snapshot: 'faces/door/1.jpg', images: ['faces/door/1.jpg'] },
    },
    ...[1360, 980, 610, 240].map((minutes) => ({
      minutes,
      kind: KIND.camera,
      device: 'gate_camera',
      state: minutes === 240 ? 'person' : 'car',
      payload: recording(minutes === 240 ? 'visitor' : 'gate', now - minutes * MINUTE),
    })),
    { minutes: 1390, kind: KIND.hand, device: 'living_chandelier', code: 'power_off' },
    automatic(226, 'bedroom_curtains', text('Шторы: Закрыть (Спальня)', 'Curtains: Close (Bedroom)')),
    {
      minutes: 138,
      kind: KIND.voice,
      state: 'command',
      payload: { text_normalized: text('включи свет на кухне', 'turn on the light in the kitchen') },
    },
    {
      minutes: 53,
      kind: KIND.vehicle,
      device: 'garage_barrier',
      payload: {
        text: 'А123ВС77',
        mark: 'Lada',
        model: 'Vesta',
        color: text('серый', 'grey'),
        forbidden: false,
        snapshot: 'plates/gate/1.jpg',
        images: ['plates/gate/1.jpg'],
      },
    },
    { minutes: 40, kind: KIND.manual, device: 'hall_lock', code: 'command_unlock', user_id: 2 },
    automatic(38, 'living_floor_lamp', text('Торшер: Включено (Гостиная)', 'Floor lamp: On (Living room)')),
    {
      minutes: 18,
      kind: KIND.advice,
      readable: true,
      payload: {
        title: text(
          'Окно в кабинете открыто, отопление включено',
          'The study window is open while the heating is on',
        ),
        reason: text('За 20 минут ушло 0,4 кВт·ч', '0.4 kWh were lost in 20 minutes'),
        severity: 'warning',
        requires_confirmation: true,
        devices: [{ name: text('Окно', 'Window'), zone: text('Кабинет', 'Study'), severity: 'warning' }],
        actions: [
          {
            id: 'lower-heating',
            title: text('Снизить температуру', 'Lower the temperature'),
            status: 'available',
            payload: { minutes: 30 },
            payload_schema: {
              fields: [
                {
                  name: 'minutes',
                  label: text('На сколько', 'For how long'),
                  unit: text('мин', 'min'),
                  kind: 'number',
                  required: true,
                },
              ],
            },
          },
        ],
      },
    },
    {
      minutes: 6,
      until: now - 5 * MINUTE,
      kind: KIND.camera,
      device: 'gate_camera',
      state: 'car',
      readable: true,
      payload: recording('gate', now - 6 * MINUTE),
    },
    { minutes: 2, kind: KIND.critical, device: 'bath_leak', state: 'leak', readable: true },
  ];
}
