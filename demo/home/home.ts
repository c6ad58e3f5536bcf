import type { LiveDevice } from '../../src/core/records/live';
import { HubError, type DemoHome, type DemoUser, type DeviceCommandMessage } from '../contract';
import { change, obey, type DemoDevice, type Moment, type Status } from './device';
import { randomHex, seeded } from './random';
import { answer, get, type Route } from './rest/router';
import { livingRoom } from './rooms/living-room';
import { speak, type Language } from './text';

export interface HomeOptions {
  seed?: number;
  version?: string;
  language?: Language;
}

/** A family's house, held in memory. */
export class FamilyHome implements DemoHome {
  readonly id = 'vesk-4f2a91c07e';
  readonly virtualBattery = { ident: 'phones', path: 'device' };
  version: string;
  language: Language;
  users: DemoUser[];

  private readonly devices: DemoDevice[] = [];
  private readonly random;
  private readonly listeners = new Set<(event: string, payload: unknown) => void>();
  private readonly changed = new Map<string, Status>();
  private readonly routes: Route[];
  private clock?: ReturnType<typeof setInterval>;

  constructor(options: HomeOptions = {}) {
    this.random = seeded(options.seed ?? 1);
    this.version = options.version ?? '1.1.265';
    this.language = options.language ?? 'ru';
    this.users = [
      {
        id: 1,
        name: 'Анна',
        login: 'anna@example.com',
        key: randomHex(this.random, 32),
        is_admin: true,
        functions: {},
      },
    ];
    const room = livingRoom();
    this.devices.push(...room.devices);
    this.routes = [
      get('/version', () => ({ version: this.version })),
      get('/api/v2/zones/devices', () => [
        { id: 1, title: '1 этаж', is_parent: true, parent_id: null, position: 0, params: {}, devices: [] },
        {
          id: room.id,
          title: room.title,
          parent_id: room.floor,
          position: 0,
          params: room.params,
          devices: room.devices.flatMap((device) => device.tiles),
        },
      ]),
    ];
  }

  snapshot(event: 'device' | 'summary' | 'channels' | 'room-sensors'): unknown {
    const parts = {
      device: () => this.devices.map(({ ident, status }): LiveDevice => ({ ident, status })),
      summary: () => ({ info: [], devices: [], weather: [] }),
      channels: () => [],
      'room-sensors': () => ({ measures: {}, items: [] }),
    };
    return speak(parts[event](), this.language);
  }

  subscribe(listener: (event: string, payload: unknown) => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  command({ path, data }: DeviceCommandMessage, _user: DemoUser): unknown {
    const target = this.devices.find((device) => device.ident === data['ident']);
    if (!target) throw new HubError(`No device "${String(data['ident'])}"`, 'UNKNOWN_DEVICE', 404);
    if (path !== target.path)
      throw new HubError(`${target.ident} takes no commands on "${path}"`, 'WRONG_PATH');
    this.report(target, obey(target, data));
    return null;
  }

  request(method: string, path: string, body: unknown, user: DemoUser): unknown {
    return speak(answer(this.routes, this.version, method, path, body, user), this.language);
  }

  stats(_subscription: unknown): unknown {
    return { data: {} };
  }

  start(): void {
    this.clock ??= setInterval(() => this.tick(), 1000);
  }

  stop(): void {
    clearInterval(this.clock);
    this.clock = undefined;
  }

  private tick(): void {
    const moment: Moment = { now: Date.now(), random: this.random, outdoor: 7.5, daylight: 0.5 };
    for (const device of this.devices) {
      const fields = Object.assign({}, ...device.traits.map((trait) => trait.drift?.(device.status, moment)));
      this.report(device, change(device, fields));
    }
  }

  /** Tells all that changed in one go, after the answer to the command that caused it. */
  private report(device: DemoDevice, fields: Status): void {
    if (!Object.keys(fields).length) return;
    if (!this.changed.size) queueMicrotask(() => this.flush());
    this.changed.set(device.ident, { ...this.changed.get(device.ident), ...fields });
  }

  private flush(): void {
    const devices = [...this.changed].map(([ident, status]) => ({ ident, status }));
    this.changed.clear();
    this.emit('device', devices);
  }

  private emit(event: string, payload: unknown): void {
    for (const listener of this.listeners) listener(event, speak(payload, this.language));
  }
}
