import type { DeviceFunction, RoomDevice } from '../../src/core/records/home';
import { HubError, type DemoUser } from '../contract';
import type { Random } from './random';
import type { Scene } from './scenes';
import type { Check } from './values';

export type Status = Record<string, unknown>;

/** What the home tells a device when time goes on. */
export interface Moment {
  now: number;
  random: Random;
}

export interface Command {
  check: Check;
  /** The status fields that the command changes; throws a HubError to refuse. */
  run(value: unknown, status: Status): Status;
  /** What the answer to the command carries. */
  result?(device: DemoDevice, value: unknown, user?: DemoUser): unknown;
  /** An event of its own that the command causes. */
  event?(device: DemoDevice, value: unknown): { name: string; payload: unknown } | null;
}

/** One reading of a device: a line of its "info" function. */
export interface Reading {
  type: string;
  title: string;
  measure: string;
  round?: number;
  model?: string;
}

/** One ability of a device. A device is the sum of its traits. */
export interface Trait {
  status?: Status;
  tile?: Partial<RoomDevice>;
  functions?: DeviceFunction[];
  readings?: Reading[];
  commands?: Record<string, Command>;
  /** What follows from the rest of the status: a lamp that is off takes no power. */
  settle?(status: Status): Status;
  /** What changes by itself; called once a second. */
  drift?(status: Status, moment: Moment): Status;
  /** How this hub sends the readings, where it does so in its own way. */
  info?: Partial<DeviceFunction>;
  /** Why the device refuses every command. */
  refusal?: string;
  /** Minutes since the device was last heard. */
  silent?: number;
  /** A camera: what it looks at, at the moment. */
  shows?: () => Scene;
  /** Further tiles of the same device. */
  tiles?: (Partial<RoomDevice> & { identifier: string })[];
}

export interface DemoDevice {
  id: number;
  ident: string;
  name: string;
  icon: string;
  /** Class name of its driver. */
  driver: string;
  /** Where its commands go. */
  path: string;
  params: Record<string, unknown>;
  zone: number | null;
  position: number;
  tiles: RoomDevice[];
  traits: Trait[];
  status: Status;
  commands: Record<string, Command>;
  heard: number;
}

export type DeviceHead = Pick<DemoDevice, 'ident' | 'name' | 'icon' | 'driver'> &
  Partial<Pick<DemoDevice, 'path' | 'params'>>;

/** Stands for the device's ident where a client fills no ":ident" in: templates of pads and panels. */
export const SELF = '<self>';

export function device(head: DeviceHead, ...traits: (Trait | Trait[])[]): DemoDevice {
  const all = traits.flat();
  const path = head.path ?? 'device';
  const readings = all.flatMap((trait) => trait.readings ?? []);
  const functions = all.flatMap((trait) => trait.functions ?? []);
  if (readings.length) functions.push(Object.assign(info(readings), ...all.map((trait) => trait.info)));
  for (const { data } of functions) if (data?.ident === SELF) data.ident = head.ident;
  const tile: RoomDevice = Object.assign(
    { device_id: 0, ident: head.ident, title: head.name, icon: head.icon, path, functions },
    ...all.map((trait) => trait.tile),
  );
  const more = all.flatMap((trait) => trait.tiles ?? []).map((fields) => ({ ...tile, ...fields }));
  const silent = all.find((trait) => trait.silent)?.silent;
  const made: DemoDevice = {
    id: 0,
    params: {},
    ...head,
    path,
    zone: null,
    position: 0,
    tiles: [tile, ...more],
    traits: all,
    status: Object.assign({ connected: !silent }, ...all.map((trait) => trait.status)),
    commands: Object.assign({}, ...all.map((trait) => trait.commands)),
    heard: Date.now() - (silent ?? 0) * 60_000,
  };
  settle(made);
  return made;
}

export function info(readings: Reading[]): DeviceFunction {
  return {
    type: 'info',
    view: 'info',
    types: readings.map((reading) => reading.type),
    models: readings.map((reading) => reading.model ?? model(reading.type)),
    titles: readings.map((reading) => reading.title),
    measures: readings.map((reading) => reading.measure),
    rounds: readings.map((reading) => reading.round ?? null),
  };
}

/** The model path of a status field of the device itself. */
export function model(field: string): string {
  return `device.:ident.status.${field}`;
}

/** Carries a command out, as a strict hub would; gives the status fields that changed. */
export function obey(target: DemoDevice, name: string, value: unknown): Status {
  const command = Object.hasOwn(target.commands, name) ? target.commands[name] : undefined;
  if (!command) throw new HubError(`${target.ident} does not know the command "${name}"`, 'UNKNOWN_COMMAND');
  const wrong = command.check(value);
  if (wrong) throw new HubError(`${target.ident}, ${name}: ${wrong}`, 'WRONG_VALUE');
  if (!target.status['connected']) throw new HubError(`${target.ident} is offline`, 'DEVICE_OFFLINE');
  const refusal = target.traits.find((trait) => trait.refusal)?.refusal;
  if (refusal) throw new HubError(refusal, 'DEVICE_REFUSED');
  return change(target, command.run(value, target.status));
}

/** Writes new status fields and all that follows from them; gives what really changed. */
export function change(target: DemoDevice, fields: Status): Status {
  const before = { ...target.status };
  Object.assign(target.status, fields);
  settle(target);
  return Object.fromEntries(
    Object.entries(target.status).filter(([field, value]) => !same(before[field], value)),
  );
}

const isRecord = (value: unknown): value is Status =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
/** What a record calls itself. */
const NAMES = ['id', 'ident', 'date', 'title'];

/** Hubs tell no more of a record than what has changed. Another song, or another hour of the forecast, comes whole. */
export function piece(before: unknown, now: unknown): unknown {
  if (Array.isArray(before) && Array.isArray(now) && before.length === now.length)
    return now.map((value, at) => piece(before[at], value));
  if (!isRecord(before) || !isRecord(now) || NAMES.some((name) => before[name] !== now[name])) return now;
  const changed = Object.keys(now).filter((field) => !same(before[field], now[field]));
  return Object.fromEntries(changed.map((field) => [field, piece(before[field], now[field])]));
}

function settle(target: DemoDevice): void {
  for (const trait of target.traits) {
    if (trait.settle) Object.assign(target.status, trait.settle(target.status));
  }
}

function same(left: unknown, right: unknown): boolean {
  return left === right || (typeof left === 'object' && JSON.stringify(left) === JSON.stringify(right));
}
