import type { DeviceFunction, RoomDevice } from '../../src/core/records/home';
import { HubError } from '../contract';
import type { Random } from './random';
import type { Check } from './values';

export type Status = Record<string, unknown>;

/** What the home tells a device when time goes on. */
export interface Moment {
  now: number;
  random: Random;
  /** Degrees outside. */
  outdoor: number;
  /** 0 at night, 1 at noon. */
  daylight: number;
}

export interface Command {
  check: Check;
  /** The status fields that the command changes; throws a HubError to refuse. */
  run(value: unknown, status: Status, data: Record<string, unknown>): Status;
  /** Further fields that the command takes, beside ident and value. */
  extras?: Record<string, Check>;
  result?(status: Status): unknown;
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
}

export interface DeviceHead {
  id: number;
  ident: string;
  name: string;
  icon: string;
  /** Class name of the driver in the catalogue. */
  driver: string;
  /** Where its commands go. */
  path?: string;
  params?: Record<string, unknown>;
}

export interface DemoDevice extends Required<DeviceHead> {
  zone: number | null;
  position: number;
  tiles: RoomDevice[];
  traits: Trait[];
  status: Status;
  commands: Record<string, Command>;
}

export function device(head: DeviceHead, ...traits: Trait[]): DemoDevice {
  const path = head.path ?? 'device';
  const readings = traits.flatMap((trait) => trait.readings ?? []);
  const functions = traits.flatMap((trait) => trait.functions ?? []);
  if (readings.length) functions.push(info(readings));
  const tile: RoomDevice = Object.assign(
    { device_id: head.id, ident: head.ident, title: head.name, icon: head.icon, path, functions },
    ...traits.map((trait) => trait.tile),
  );
  const made: DemoDevice = {
    params: {},
    ...head,
    path,
    zone: null,
    position: 0,
    tiles: [tile],
    traits,
    status: Object.assign({ connected: true }, ...traits.map((trait) => trait.status)),
    commands: Object.assign({}, ...traits.map((trait) => trait.commands)),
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

/** Carries a command out and gives the status fields that changed. */
export function obey(target: DemoDevice, data: Record<string, unknown> & { command: string }): Status {
  const command = Object.hasOwn(target.commands, data.command) ? target.commands[data.command] : undefined;
  if (!command) {
    throw new HubError(`${target.ident} does not know the command "${data.command}"`, 'UNKNOWN_COMMAND');
  }
  const wrong =
    command.check(data['value']) ??
    Object.entries(command.extras ?? {})
      .map(([field, check]) => (data[field] === undefined ? null : check(data[field])))
      .find(Boolean);
  if (wrong) throw new HubError(`${target.ident}, ${data.command}: ${wrong}`, 'WRONG_VALUE');
  if (!target.status['connected']) throw new HubError(`${target.ident} is offline`, 'DEVICE_OFFLINE');
  return change(target, command.run(data['value'], target.status, data));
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

function settle(target: DemoDevice): void {
  for (const trait of target.traits) {
    if (trait.settle) Object.assign(target.status, trait.settle(target.status));
  }
}

function same(left: unknown, right: unknown): boolean {
  return left === right || (typeof left === 'object' && JSON.stringify(left) === JSON.stringify(right));
}
