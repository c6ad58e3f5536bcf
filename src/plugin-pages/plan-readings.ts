/*
 * Turns channel values and device statuses into what a plan shows of lights, heating, curtains and
 * televisions. A reader takes the home and one binding, starts from an unknown result and fills in
 * what a complete binding and live data allow, so gaps end as unknown or null. Heating is judged
 * by the age of its report, the others by the connected and stale marks of their channels. Nothing
 * is sent to the home; the one thing changed from outside is the directions map, which the caller
 * must keep between readings.
 */
import { isRecord } from '../core/records/intake';
import {
  isScalar,
  type CurtainBinding,
  type HeatingBinding,
  type LightBinding,
  type MappingFunction,
  type TelevisionBinding,
} from './mapping-document';
import { toNumber } from './page-checks';

/** A channel with what its device says now. */
export interface MappingChannel extends MappingFunction {
  value: unknown;
  connected: boolean;
  stale: boolean;
}

/** The home, as far as a plan reads it. */
export interface PlanHome {
  /**
   * The readers use the result unchecked, so a channel must come back for every key that a binding
   * names.
   */
  channel(key: string): MappingChannel;
  status(ident: string): Record<string, unknown>;
  available(ident: string): boolean;
}

export type Direction = 'open' | 'close';

/**
 * In the unit of updatedAt and now. The bound itself is too old: an age of 179,999 is fresh,
 * 180,000 is stale.
 */
const FRESH = 180_000;
/** How far a device's clock may be ahead. */
const AHEAD = 60_000;
/**
 * Passed on as the device reports them; any other text leaves the reading unknown.
 */
const VALVE_STATES = ['on', 'off', 'unknown', 'stale', 'unavailable', 'error'];

/** The hub's values are written as numbers here and as texts there. */
export const sameScalar = (left: unknown, right: unknown): boolean =>
  isScalar(left) && isScalar(right) && String(left) === String(right);

const isLive = ({ connected, stale }: MappingChannel): boolean => connected && !stale;
/**
 * Writing needs a live link too: a writable channel that is stale counts as closed.
 */
export const isOpenFor = (channel: MappingChannel): boolean => channel.writable === true && isLive(channel);

export function readLight(home: PlanHome, { target }: LightBinding, isPending: (key: string) => boolean) {
  const light = {
    on: null as boolean | null,
    brightness: null as number | null,
    dimmable: false,
    pending: false,
    writable: false,
  };
  if (!target) return light;
  const power = home.channel(target.power);
  light.writable = isOpenFor(power);
  light.pending = isPending(power.key);
  // Also true with dimmingUnavailable, though brightness then stays null, since the function
  // returns before reading it.
  light.dimmable = target.dimmers.length > 0 || target.dimmingUnavailable === true;
  if (isLive(power)) {
    if (sameScalar(power.value, target.values.on)) light.on = true;
    else if (sameScalar(power.value, target.values.off)) light.on = false;
  }
  if (light.on === null || target.dimmingUnavailable === true) return light;
  const [dimmer, another] = target.dimmers;
  // Without a dimmer the level is 1 as soon as the power state is known, also when that is off.
  // Two dimmers or an ambiguous one leave null: there is no single one to go by.
  if (!dimmer) light.brightness = 1;
  else if (!another && !dimmer.ambiguous) light.brightness = level(home.channel(dimmer.key));
  return light;
}

/** From 0 to 1, where the dimmer says what its least and its most are. */
function level(dimmer: MappingChannel): number | null {
  const [value, least, most] = [dimmer.value, dimmer.valueMin, dimmer.valueMax].map(toNumber);
  if (!isLive(dimmer) || value === null || least === null || most === null) return null;
  // A range without width would divide by zero below.
  if (least < 0 || most <= least) return null;
  // With a range of 0 to 200, a value of 50 gives 0.25 and 230 is held at 1.
  return Math.min(1, Math.max(0, (value - least) / (most - least)));
}

/** `expires` is when the same data will be too old. */
export function readHeating(home: PlanHome, { thermostat, valve, type }: HeatingBinding, now: number) {
  const reading = {
    state: 'unknown',
    temperature: null as number | null,
    target: null as number | null,
    position: null as number | null,
  };
  // Infinity, because time alone does not change this answer.
  if (!thermostat || !valve) return { reading, expires: Infinity };
  const isFloor = type === 'floor';
  const status = home.status(thermostat);
  const report = isRecord(status['climate_equipment']) ? status['climate_equipment'] : {};
  const equipment = findEquipment(report, isFloor ? 'floor' : 'heating', valve);
  if (!equipment) return { reading: { ...reading, status: 'no-data' }, expires: Infinity };

  const updated = toNumber(report['updatedAt']);
  const age = updated === null ? Infinity : now - updated;
  // A report without a time has an infinite age and is not fresh. A time up to 60,000 ahead of now
  // still passes.
  const isFresh = age >= -AHEAD && age < FRESH;
  const state = String(equipment['state']);
  // The order matters: an unavailable thermostat outranks an old report, and an old report
  // outranks the valve state written in it.
  if (!home.available(thermostat)) reading.state = 'unavailable';
  else if (status['stale'] === true || !isFresh) reading.state = 'stale';
  else if (VALVE_STATES.includes(state)) reading.state = state;

  // Numbers go only with a state that holds now, so an old temperature is not shown beside
  // "stale".
  if (reading.state === 'on' || reading.state === 'off') {
    const position = toNumber(equipment['position']);
    reading.position = position !== null && position >= 0 && position <= 100 ? position : null;
    reading.temperature = toNumber(status[isFloor ? 'floor_temperature' : 'temperature']);
    reading.target = toNumber(status[isFloor ? 'target_temperature_14' : 'target_temperature_10']);
  }
  const reason = reading.state === 'unknown' ? 'Привод не сообщил состояние клапана' : '';
  // One past the bound, so that a reading taken then finds the report too old: one from 1,000,000
  // expires at 1,180,001.
  return {
    reading: { ...reading, status: 'bound', reason },
    expires: isFresh ? Number(updated) + FRESH + 1 : Infinity,
  };
}

function findEquipment(report: Record<string, unknown>, name: string, valve: string) {
  // The version must be the number 1; any other report counts as having no channels and ends as
  // "no-data".
  const channels = report['version'] === 1 && isRecord(report['channels']) ? report['channels'] : {};
  const channel = channels[name];
  const devices: unknown = isRecord(channel) ? channel['devices'] : [];
  return (Array.isArray(devices) ? devices : []).filter(isRecord).find((device) => device['ident'] === valve);
}

/** `directions` remembers which way each curtain last went: some only say that they have stopped. */
export function readCurtain(home: PlanHome, binding: CurtainBinding, directions: Map<string, unknown>) {
  const reading = {
    state: 'unknown',
    position: null as number | null,
    openingState: 'unknown',
    actions: [] as string[],
    canPosition: false,
  };
  const { bound, open, closed } = binding;
  if (!bound) return reading;
  const position = bound.position === null ? null : home.channel(bound.position);
  const mode = bound.mode === null ? null : home.channel(bound.mode);
  // With neither channel the list is empty and counts as ready, so the curtain's own commands can
  // still be offered.
  reading.state = linkState([position, mode].filter((channel) => channel !== null));
  if (reading.state !== 'ready') return reading;

  if (position) {
    const value = toNumber(position.value);
    // The ends may lie either way round. With open at 0 and closed at 100, a value of 25 becomes
    // 75; a value outside the ends leaves null.
    if (value !== null && value >= Math.min(open, closed) && value <= Math.max(open, closed)) {
      reading.position = Math.round(((value - closed) / (open - closed)) * 100);
    }
  } else if (mode) {
    const slot = bound.directionSlot ?? '';
    // From the present to the past: what the mode says now, what the status calls last active,
    // what an earlier reading kept. The first that names a way wins.
    const candidates = [
      mode.value,
      home.status(mode.ident)[`${mode.command}_last_active`],
      directions.get(slot),
    ];
    const chosen = candidates.find((value) => directionOf(binding, value));
    if (chosen !== undefined) {
      // Kept for a later reading, when the mode may name neither way.
      if (slot) directions.set(slot, chosen);
      reading.openingState = directionOf(binding, chosen) === 'open' ? 'open' : 'closed';
    }
  }
  reading.canPosition = position?.writable === true;
  // Opening and closing can also be done by position; stop needs a command of its own.
  reading.actions = ['open', 'stop', 'close'].filter(
    (action) => curtainAction(home, binding, action) || (action !== 'stop' && reading.canPosition),
  );
  return reading;
}

/** The curtain's own command for the action, when it has one that may be used. */
export function curtainAction(home: PlanHome, { bound }: CurtainBinding, action: string) {
  // The action can be any text, so inherited names such as "toString" must not pass for commands.
  const own = bound && Object.hasOwn(bound.actions, action) ? bound.actions[action] : undefined;
  return own && home.channel(own.key).writable === true ? own : undefined;
}

function directionOf({ bound }: CurtainBinding, value: unknown): Direction | undefined {
  const ways = (['open', 'close'] as const).filter((way) => sameScalar(bound?.actions[way]?.value, value));
  // A value shared by both ways tells nothing about the direction.
  return ways.length === 1 ? ways[0] : undefined;
}

export function readTelevision(home: PlanHome, { target }: TelevisionBinding) {
  if (!target) return { state: 'unknown' };
  const power = home.channel(target.power);
  const state = linkState([power]);
  if (state !== 'ready') return { state };
  if (sameScalar(power.value, target.values.on)) return { state: 'on' };
  return { state: sameScalar(power.value, target.values.off) ? 'off' : 'unknown' };
}

function linkState(channels: MappingChannel[]): 'ready' | 'stale' | 'unavailable' {
  // One lost connection outweighs staleness elsewhere.
  if (channels.some(({ connected }) => !connected)) return 'unavailable';
  return channels.some(({ stale }) => stale) ? 'stale' : 'ready';
}
