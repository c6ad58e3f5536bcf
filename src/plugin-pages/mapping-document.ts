/*
 * Describes the mapping between a plugin's page and device channels, and judges whether unknown
 * data is such a mapping. The check goes from the head to the list of functions, which it gathers
 * into a map by key, and then to the features, whose references are looked up in that map.
 * Functions must therefore be read before features. A plugin's own page and a floor plan share the
 * head and differ in the form of their features, told apart by `kind`. Bad data gives false and no
 * reason.
 */
import { isRecord } from '../core/records/intake';

export type Scalar = boolean | string | number;

/** A channel: one value in a device's live status, and the command that writes it. */
export interface MappingFunction {
  key: string;
  ident: string;
  command: string;
  /** The way to the value within the status. */
  path: string[];
  buttons: unknown[];
  writable: boolean;
  valueMin?: unknown;
  valueMax?: unknown;
}

/** What a plugin's own page may read and do under one name. Channels are named by their keys. */
export interface PluginFeatureSpec {
  state: string;
  actions: Record<string, string>;
  queries?: string[];
}

/** Something on a floor plan. `result` says where it stands there, and goes into every snapshot. */
export interface PlanBinding {
  result: Record<string, unknown> & { floorId: string; groupId?: string; id?: string };
}

/**
 * `values` holds what the channel itself says for on and off, which need not be true and false: a
 * lamp wired the other way has on: false and off: true.
 */
interface SwitchTarget {
  power: string;
  values: { on: Scalar; off: Scalar };
}

export interface LightBinding extends PlanBinding {
  target?: SwitchTarget & {
    dimmers: { key: string; ambiguous?: boolean }[];
    dimmingUnavailable?: boolean;
  };
}

export interface TelevisionBinding extends PlanBinding {
  target?: SwitchTarget;
}

/**
 * Both keys are null, not left out, when the curtain has no such channel; the check refuses
 * undefined.
 */
export interface CurtainBound {
  mode: string | null;
  position: string | null;
  /** Normally "open", "stop" and "close". */
  actions: Record<string, { key: string; value: Scalar }>;
  /** Under this name the last known direction is remembered. */
  directionSlot?: string;
}

export interface CurtainBinding extends PlanBinding {
  bound?: CurtainBound;
  /** The positions of the open and of the closed curtain. */
  open: number;
  /**
   * Either may be the larger one, but they must differ: with equal ends no position could tell
   * open from closed.
   */
  closed: number;
}

export interface HeatingBinding extends PlanBinding {
  thermostat?: string;
  valve?: string;
  /** "floor", or anything else for radiators. */
  type?: string;
}

export interface CameraBinding extends PlanBinding {
  target?: { deviceId: number; ident: string };
}

export interface PlanFeatures {
  lights: LightBinding[];
  heating: HeatingBinding[];
  curtains: CurtainBinding[];
  televisions: TelevisionBinding[];
  cameras: CameraBinding[];
}

interface MappingHead {
  mappingVersion: 1;
  userId: number;
  planHash: string;
  planVersion: number;
  mappingRevision: number;
  functions: MappingFunction[];
}

/** Names the devices that a plugin's page may read and drive. */
export type PluginMappingDocument = MappingHead &
  (
    | { kind: 'plugin'; features: Record<string, PluginFeatureSpec> }
    | { kind?: undefined; features: PlanFeatures }
  );

export const FLOORPLAN_FEATURE_CATEGORIES = [
  'lights',
  'heating',
  'curtains',
  'televisions',
  'cameras',
] as const;

/**
 * The three limits are inclusive: 64 features pass and 65 fail.
 */
const MAX_FUNCTIONS = 32_768;
const MAX_FEATURES = 64;
const MAX_QUERIES = 32;
const HASH = /^[0-9a-f]{64}$/;
const NAME = /^[A-Za-z0-9_-]{1,64}$/;
const WORD = /^[A-Za-z0-9_-]+$/;
/**
 * Names found on ordinary objects without being data. A path through them would leave the device's
 * status and reach into the language's own objects.
 */
const INHERITED = ['__proto__', 'constructor', 'prototype'];

const isText = (value: unknown): value is string => typeof value === 'string';
export const isRevision = (value: unknown): value is string => isText(value) && HASH.test(value);
export const isName = (value: unknown): value is string => isText(value) && NAME.test(value);
/**
 * `Number.isFinite` is false for NaN, the infinities and whatever is not a number, so null and
 * records fail too.
 */
export const isScalar = (value: unknown): value is Scalar =>
  typeof value === 'boolean' || isText(value) || Number.isFinite(value);

const isWord = (value: unknown): boolean => isText(value) && WORD.test(value);
/**
 * The cast is sound because `isWord` has already made sure of a string.
 */
const isStep = (value: unknown): boolean => isWord(value) && !INHERITED.includes(value as string);

/** A list whose every entry, also a missing one, passes. */
const all = (list: unknown, check: (item: unknown) => boolean): boolean =>
  Array.isArray(list) && Array.from(list as unknown[]).every(check);

/**
 * The order matters: the path's length is read only after `all` has shown it to be a list. An
 * empty path would point at the whole status and not at a value, so it fails.
 */
const isFunction = (item: unknown): item is MappingFunction =>
  isRecord(item) &&
  isText(item['key']) &&
  isText(item['ident']) &&
  item['ident'] !== '' &&
  isWord(item['command']) &&
  all(item['path'], isStep) &&
  (item['path'] as unknown[]).length > 0 &&
  Array.isArray(item['buttons']);

/** Whether the mapping is sound, and made for this user. */
export function isValidPluginMapping(
  mapping: unknown,
  userId: number | null,
): mapping is PluginMappingDocument {
  if (!isRecord(mapping)) return false;
  const { functions, features } = mapping;
  const isHead =
    mapping['mappingVersion'] === 1 &&
    mapping['userId'] === userId &&
    isRevision(mapping['planHash']) &&
    Number.isSafeInteger(mapping['planVersion']);
  // The length is compared before the loop, so an oversized list is refused without looking at its
  // entries.
  if (!isHead || !Array.isArray(functions) || functions.length > MAX_FUNCTIONS || !isRecord(features)) {
    return false;
  }
  const channels = new Map<unknown, MappingFunction>();
  for (const item of functions) {
    // A key used twice would make references ambiguous, so the second one spoils the whole
    // mapping.
    if (!isFunction(item) || channels.has(item.key)) return false;
    channels.set(item.key, item);
  }
  // Any other `kind`, also a missing one, is judged by the rules of a floor plan.
  return mapping['kind'] === 'plugin' ? arePluginFeatures(features, channels) : isPlan(features, channels);
}

function arePluginFeatures(
  features: Record<string, unknown>,
  channels: Map<unknown, MappingFunction>,
): boolean {
  const entries = Object.entries(features);
  if (!entries.length || entries.length > MAX_FEATURES) return false;
  return entries.every(([name, spec]) => {
    if (!isName(name) || !isRecord(spec)) return false;
    const { state, actions, queries } = spec;
    // Keys in the map are strings, so a missing or wrongly typed `state` finds nothing and fails
    // below.
    const channel = channels.get(state);
    if (!channel || !isRecord(actions)) return false;
    if (queries !== undefined) {
      const isList = all(queries, isName) && (queries as unknown[]).length <= MAX_QUERIES;
      // Queries are allowed only when the state channel's command is "snapshot"; even an empty
      // list fails with another command.
      if (!isList || channel.command !== 'snapshot') return false;
    }
    // No actions at all is fine and leaves a page that only reads.
    return Object.entries(actions).every(([action, key]) => isName(action) && channels.has(key));
  });
}

function isPlan(features: Record<string, unknown>, channels: Map<unknown, MappingFunction>): boolean {
  const isKey = (key: unknown): boolean => channels.has(key);
  const isSwitch = (target: unknown): boolean =>
    isRecord(target) &&
    isKey(target['power']) &&
    isRecord(target['values']) &&
    isScalar(target['values']['on']) &&
    isScalar(target['values']['off']);
  const isCurtain = ({ bound, open, closed }: Record<string, unknown>): boolean =>
    isRecord(bound) &&
    [bound['mode'], bound['position']].every((key) => key === null || isKey(key)) &&
    isRecord(bound['actions']) &&
    Object.values(bound['actions']).every(
      (action) => isRecord(action) && isKey(action['key']) && isScalar(action['value']),
    ) &&
    Number.isFinite(open) &&
    Number.isFinite(closed) &&
    open !== closed;
  // Heating and cameras have no entry, so for them the place in `result` decides. A binding
  // without a target, or a curtain without `bound`, passes as something on the plan that nothing
  // drives.
  const rules: Record<string, (binding: Record<string, unknown>) => boolean> = {
    lights: ({ target }) =>
      !target ||
      (isSwitch(target) &&
        all((target as { dimmers?: unknown }).dimmers, (item) => isRecord(item) && isKey(item['key']))),
    televisions: ({ target }) => !target || isSwitch(target),
    curtains: (binding) => !binding['bound'] || isCurtain(binding),
  };
  // Goes by the known categories, not by the keys present: a plan without a list of cameras fails,
  // since `all` refuses undefined.
  return FLOORPLAN_FEATURE_CATEGORIES.every((feature) =>
    all(features[feature], (binding) => {
      if (!isRecord(binding) || !isRecord(binding['result'])) return false;
      const { floorId, groupId, id } = binding['result'];
      // Lights are found by their group, everything else by its own id, so the other of the two
      // may be missing.
      return (
        isText(floorId) && isText(feature === 'lights' ? groupId : id) && (rules[feature]?.(binding) ?? true)
      );
    }),
  );
}
