import { HubError } from '../contract';
import type { DemoDevice } from './device';
import type { House } from './house';
import { seeded } from './random';
import { speak, text, type Language } from './text';

/** Kinds as the hub numbers them. */
export const KIND = {
  automatic: 0,
  manual: 1,
  critical: 2,
  event: 3,
  added: 5,
  removed: 6,
  vehicle: 7,
  hand: 11,
  camera: 12,
  face: 13,
  voice: 14,
  advice: 15,
};

interface Entry {
  id: number;
  kind: number;
  at: number;
  until?: number;
  state?: string;
  /** Sent as JSON text. */
  payload?: Record<string, unknown>;
  user_id?: number;
  readable?: boolean;
  read?: boolean;
  device?: string;
  /** What the device did: a code that the client has a text for, or a name. */
  code?: string;
  name?: string;
}

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;
const PAGE = 25;
const KEPT = 1000;

/** All that happened in the house, newest first. */
export class Journal {
  private readonly entries: Entry[] = [];
  private nextId = 1;

  constructor(private readonly house: House) {
    for (const { minutes, ...entry } of [...longAgo(), ...lately()]) {
      this.add({ ...entry, at: Date.now() - minutes * MINUTE });
    }
  }

  add(entry: Omit<Entry, 'id' | 'at'> & { at?: number }): void {
    this.entries.unshift({ id: this.nextId++, at: Date.now(), ...entry });
    this.entries.length = Math.min(this.entries.length, KEPT);
  }

  unread(): number {
    return this.entries.filter((entry) => entry.readable && !entry.read).length;
  }

  read(ids: unknown): number {
    if (!Array.isArray(ids)) throw new HubError('ids must be a list', 'WRONG_VALUE');
    for (const entry of this.entries) if (ids.includes(entry.id)) entry.read = true;
    return this.unread();
  }

  page(query: URLSearchParams, language: Language) {
    const size = Number(query.get('limit') ?? PAGE);
    const page = Math.max(1, Number(query.get('page') ?? 1));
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
    if (!offered) throw new HubError(`Event ${id} offers no action "${action}"`, 'UNKNOWN_ACTION', 404);
    Object.assign(offered, { status: 'applied', requested_payload: payload });
    return { action_id: offered['id'], action: offered };
  }

  private matches(entry: Entry, query: URLSearchParams): boolean {
    const asked = (name: string) => query.get(name) || null;
    const device = this.device(entry);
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
    return this.house.devices.find((item) => item.ident === entry.device);
  }

  private record(entry: Entry, language: Language) {
    const device = this.device(entry);
    const place = device && { ident: device.ident, name: device.name, zone_id: device.zone };
    return {
      id: entry.id,
      kind: entry.kind,
      state: entry.state ?? '',
      description: entry.payload ? JSON.stringify(speak(entry.payload, language)) : '',
      value: '',
      created_at: new Date(entry.at).toISOString(),
      updated_at: entry.until ? new Date(entry.until).toISOString() : '',
      is_readable: Boolean(entry.readable),
      is_read: Boolean(entry.read),
      user_id: entry.user_id ?? null,
      device: place ?? null,
      device_function:
        place && (entry.code || entry.name)
          ? { code: entry.code, name: entry.name ?? entry.code, device: place }
          : null,
    };
  }
}

/** "yyyy-MM-dd", with a time or without, in the time of the house. */
function moment(value: string): number {
  return new Date(value.length > 10 ? value.replace(' ', 'T') : `${value}T00:00`).getTime();
}

type Seed = Omit<Entry, 'id' | 'at'> & { minutes: number };

const automatic = (minutes: number, device: string, action: string): Seed => ({
  minutes,
  kind: KIND.automatic,
  device,
  payload: { schema: 'automation_event.v1', action },
});

/** Oldest first. */
function lately(): Seed[] {
  return [
    { minutes: 1530, kind: KIND.added, device: 'study_socket' },
    {
      minutes: 1420,
      kind: KIND.face,
      device: 'hall_camera',
      state: text('неизвестный', 'unknown'),
      payload: { forbidden: true, snapshot: 'faces/1.jpg', images: ['faces/1.jpg'] },
    },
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
        snapshot: 'plates/1.jpg',
        images: ['plates/1.jpg'],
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
      until: Date.now() - 5 * MINUTE,
      kind: KIND.camera,
      device: 'gate_camera',
      state: 'car',
      readable: true,
      payload: { snapshot: 'clips/1.jpg', images: ['clips/1.jpg', 'clips/2.jpg'] },
    },
    { minutes: 2, kind: KIND.critical, device: 'bath_leak', state: 'leak', readable: true },
  ];
}

/** Three weeks of ordinary days, for paging and filters. */
function longAgo(): Seed[] {
  const random = seeded(7);
  const usual: Omit<Seed, 'minutes'>[] = [
    { kind: KIND.manual, device: 'living_chandelier', code: 'power_on', user_id: 1 },
    { kind: KIND.manual, device: 'living_chandelier', code: 'power_off', user_id: 1 },
    { kind: KIND.manual, device: 'kitchen_island', code: 'power_on', user_id: 2 },
    { kind: KIND.event, device: 'hall_door', state: 'magnet' },
    { kind: KIND.event, device: 'hall_motion', state: 'motion' },
    { kind: KIND.hand, device: 'hall_light', code: 'power_off' },
    {
      kind: KIND.camera,
      device: 'hall_camera',
      state: 'person',
      payload: { snapshot: 'clips/3.jpg', images: ['clips/3.jpg'] },
    },
  ];
  return Array.from({ length: 160 }, (_, index) => ({
    ...usual[Math.floor(random() * usual.length)],
    minutes: 1600 + (160 - index) * 180 + Math.floor(random() * 170),
  }));
}
