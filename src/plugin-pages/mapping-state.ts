/*
 * Turns the latest device readings and one mapping document into feature snapshots, and turns a
 * request into the device commands that would fulfil it. Both ways meet in the channel lookup: a
 * key gives a descriptor, which gives a device and a path through its status. Features of a plugin
 * mapping rest on one channel, while those of a plan go through the table of readers at the end.
 * Lamps also carry state between calls: confirm starts a wait, update settles it, and snapshots
 * and later light commands consult it. Until the first update every device counts as absent.
 */
import { identIndex } from '../core/home/model-path';
import { isRecord } from '../core/records/intake';
import type { LiveDevice } from '../core/records/live';
import {
  isScalar,
  type CurtainBinding,
  type LightBinding,
  type MappingFunction,
  type PlanFeatures,
  type PluginFeatureSpec,
  type PluginMappingDocument,
  type Scalar,
} from './mapping-document';
import {
  curtainAction,
  isOpenFor,
  readCurtain,
  readHeating,
  readLight,
  readTelevision,
  sameScalar,
  type MappingChannel,
  type PlanHome,
} from './plan-readings';

/** What a plugin's document learns of a feature. */
export type FeatureSnapshot = Record<string, unknown>;
export type FeatureArgs = Record<string, unknown>;

/**
 * Where several channels share one command, key names the last of them that was written.
 */
export interface MappedCommand {
  key: string;
  ident: string;
  command: string;
  value: unknown;
}

interface Write {
  key: string;
  value: unknown;
}

/** How long a lamp may take to say that it has changed. */
const CONFIRMATION = 8000;
/**
 * Counted before repeats are dropped, so a request with 257 equal ids is refused too.
 */
const MAX_GROUPS = 256;
const MAX_CURTAINS = 64;

/** One mapping over the live home: reads its features and finds the commands for what a document wants. Sends nothing. */
export class PluginMappingState implements PlanHome {
  /** When a snapshot will change although no device has. */
  expiresAt = Infinity;
  readonly descriptors: ReadonlyMap<string, MappingFunction>;
  /** Which way each curtain last went, by its slot. */
  readonly directions = new Map<string, unknown>();

  /**
   * Replaced whole by each update, so a device missing from the new list is gone at once.
   */
  private devices = new Map<string, LiveDevice>();
  /**
   * By channel key. Confirming the same channel again overwrites since and so restarts its wait.
   */
  private readonly pending = new Map<string, { value: unknown; since: number }>();
  /** What was wanted of lamps that have not said in time that they did it. */
  private readonly timedOut = new Map<string, unknown>();

  constructor(readonly mapping: PluginMappingDocument) {
    // If two functions share a key, the later one wins.
    this.descriptors = new Map(mapping.functions.map((item) => [item.key, item]));
  }

  /**
   * Asks for own properties only, so an inherited name such as toString is no feature. Snapshot
   * relies on this check before it calls a reader out of PLAN.
   */
  has(feature: string): boolean {
    return (
      Object.hasOwn(this.mapping.features, feature) &&
      (this.spec(feature) !== null || Object.hasOwn(PLAN, feature))
    );
  }

  /**
   * Settles each wait against the new readings. A lamp told at 10 000 that still shows the old
   * value stays pending at 17 999 and moves to timedOut at 18 000. Because the difference is taken
   * without its sign, a clock set back by 8 seconds or more ends the wait as well.
   */
  update(devices: LiveDevice[], now = Date.now()): void {
    // This has to come first, since shows looks devices up in this map.
    this.devices = identIndex(devices).last;
    for (const [key, { value, since }] of this.pending) {
      if (this.shows(key, value)) {
        this.pending.delete(key);
        // By the clock, as devices date their readings by it too; people may have set it back.
      } else if (Math.abs(now - since) >= CONFIRMATION) {
        this.pending.delete(key);
        this.timedOut.set(key, value);
      }
    }
    // Late is not never.
    for (const [key, value] of this.timedOut) if (this.shows(key, value)) this.timedOut.delete(key);
    // Counted afresh from the waits that remain; with none left, Math.min of nothing gives
    // Infinity. This also drops what expireAt had set, so a heating snapshot has to be taken again
    // after an update to bring its time back.
    this.expiresAt = Math.min(...[...this.pending.values()].map(({ since }) => since + CONFIRMATION));
  }

  status(ident: string): Record<string, unknown> {
    return this.devices.get(ident)?.status ?? {};
  }

  /**
   * Only an explicit false means disconnected; a device that does not report the field counts as
   * connected.
   */
  available(ident: string): boolean {
    return this.devices.has(ident) && this.status(ident)['connected'] !== false;
  }

  /**
   * Throws for a key outside the mapping, but not for an absent device, which gives an undefined
   * value and connected false.
   */
  channel(key: string): MappingChannel {
    const descriptor = this.descriptors.get(key);
    if (!descriptor) throw new Error('Канал отсутствует в сопоставлении');
    const status = this.status(descriptor.ident);
    let value: unknown = status;
    // Goes one own property deeper at each step. The path a, b gives 5 for {a: {b: 5}} and
    // undefined for {a: null}; once the value is undefined, it stays so for the remaining steps.
    for (const step of descriptor.path) {
      const isThere = typeof value === 'object' && value !== null && Object.hasOwn(value, step);
      value = isThere ? (value as Record<string, unknown>)[step] : undefined;
    }
    return {
      ...descriptor,
      value,
      connected: this.available(descriptor.ident),
      stale: status['stale'] === true,
    };
  }

  /** Waits for a lamp to do as told, or no longer: on every channel that the command writes. */
  confirm({ ident, command, value }: MappedCommand, on: boolean, now = Date.now()): void {
    // Channels of one device with the same command name change together, so each waits for the
    // same value. The time in expiresAt follows only at the next update.
    for (const item of this.descriptors.values()) {
      if (item.ident !== ident || item.command !== command) continue;
      if (on) {
        this.pending.set(item.key, { value, since: now });
        this.timedOut.delete(item.key);
      } else {
        // An entry in timedOut stays here, because ending a wait does not show that the lamp
        // obeyed.
        this.pending.delete(item.key);
      }
    }
  }

  snapshot(feature: string, args: FeatureArgs = {}, now = Date.now()): FeatureSnapshot {
    if (!this.has(feature)) throw new Error('Неизвестная функция дашборда');
    const spec = this.spec(feature);
    if (spec) {
      const { value, connected, stale } = this.channel(spec.state);
      // A stale value is still handed out, but marked as not connected.
      return { value: value ?? null, connected: connected && !stale };
    }
    return PLAN[feature as keyof PlanFeatures](this, args, now);
  }

  /**
   * Gives the commands without starting a wait; that takes a call of confirm. Of a plan's
   * features, only lights and curtains can be commanded.
   */
  commands(feature: string, args: FeatureArgs): MappedCommand[] {
    const spec = this.spec(feature);
    if (spec) return [this.ownCommand(spec, args)];
    if (feature === 'lights') return this.toCommands(this.lightWrites(args));
    if (feature === 'curtains') return this.toCommands(this.curtainWrites(args));
    throw new Error('Управление этой функцией недоступно');
  }

  // ——— snapshots of a plan

  readonly isPending = (key: string): boolean => this.pending.has(key);

  get planVersion(): number {
    return this.mapping.planVersion;
  }

  /**
   * The cast holds only for a mapping that is not of a plugin; snapshot and commands get this far
   * only after spec has returned null.
   */
  get plan(): PlanFeatures {
    return this.mapping.features as PlanFeatures;
  }

  get isLightMissing(): boolean {
    return this.plan.lights.some(({ target }) => target && this.timedOut.has(target.power));
  }

  /**
   * Can only bring the time nearer, so the earliest of several readings decides.
   */
  expireAt(time: number): void {
    this.expiresAt = Math.min(this.expiresAt, time);
  }

  // ——— commands

  private spec(feature: string): PluginFeatureSpec | null {
    // Null is what sends snapshot and commands on to the plan's features.
    const { kind, features } = this.mapping;
    return kind === 'plugin' && Object.hasOwn(features, feature) ? features[feature] : null;
  }

  /**
   * A stale or disconnected reading proves nothing, so a wait goes on even if the old value
   * happens to match.
   */
  private shows(key: string, value: unknown): boolean {
    const channel = this.channel(key);
    return channel.connected && !channel.stale && sameScalar(channel.value, value);
  }

  private ownCommand(spec: PluginFeatureSpec, args: FeatureArgs): MappedCommand {
    const { action, value } = args;
    const key = typeof action === 'string' && Object.hasOwn(spec.actions, action) && spec.actions[action];
    if (!key) throw new Error('Команда отсутствует в сопоставлении');
    const channel = this.channel(key);
    // Only undefined counts as a missing value; false, 0 and null go through.
    if (!isOpenFor(channel) || value === undefined) throw new Error('Канал недоступен');
    return { key, ident: channel.ident, command: channel.command, value };
  }

  /**
   * One group that fails refuses the whole request. Lamps that already show the wanted value add
   * no write, so the result may be empty.
   */
  private lightWrites({ floorId, groupIds, bindingVersion, on }: FeatureArgs): Write[] {
    // A request made against another version of the plan is refused, as its group ids may stand
    // for other lamps by now.
    const isSound =
      bindingVersion === this.planVersion && typeof on === 'boolean' && isFilled(groupIds, MAX_GROUPS);
    if (!isSound) throw new Error('План света изменился или некорректный запрос');
    return [...new Set(groupIds)].flatMap((id) => {
      const { target } = this.plan.lights.find(isAt<LightBinding>(floorId, 'groupId', id)) ?? {};
      if (!target) throw new Error('Группа света не сопоставлена');
      // Comes before the comparison below, because until the lamp confirms, its reading may still
      // be the one from before the last command.
      if (this.isPending(target.power)) throw new Error('Дождитесь подтверждения состояния света');
      const value: Scalar = on ? target.values.on : target.values.off;
      if (!sameScalar(this.channel(target.power).value, value)) return [{ key: target.power, value }];
      // Nothing is missing any more when the lamp is as it is wanted now.
      this.timedOut.delete(target.power);
      return [];
    });
  }

  private curtainWrites(args: FeatureArgs): Write[] {
    // Takes a list in ids or a single id; both then pass the same checks.
    const ids: unknown = Array.isArray(args['ids']) ? args['ids'] : [args['id']];
    const isSound =
      args['version'] === this.mapping.planHash &&
      isFilled(ids, MAX_CURTAINS) &&
      ids.every((id) => typeof id === 'string');
    if (!isSound) throw new Error('План штор изменился или некорректный запрос');
    return [...new Set(ids)].map((id) => {
      const binding = this.plan.curtains.find(isAt<CurtainBinding>(args['floorId'], 'id', id));
      const reading = binding && readCurtain(this, binding, this.directions);
      if (!binding?.bound || reading?.state !== 'ready') {
        throw new Error('Штора не сопоставлена или недоступна');
      }
      return this.curtainWrite(binding, reading, args);
    });
  }

  private curtainWrite(
    binding: CurtainBinding,
    { canPosition, actions }: ReturnType<typeof readCurtain>,
    { action, position }: FeatureArgs,
  ): Write {
    const { open, closed } = binding;
    const key = binding.bound?.position ?? '';
    const isPlace = typeof position === 'number' && position >= 0 && position <= 100;
    if (action === 'position' && canPosition && isPlace) {
      // Position is the percentage of opening, whichever way the drive counts. With open 0 and
      // closed 100, position 30 gives 100 + (0 - 100) * 30 / 100 = 70; with open 100 and closed 0
      // it gives 30.
      return { key, value: Math.round(closed + ((open - closed) * position) / 100) };
    }
    if (typeof action !== 'string' || !actions.includes(action)) {
      throw new Error('Эта команда не поддерживается приводом');
    }
    // The end values serve only when curtainAction has nothing of its own for this action.
    return curtainAction(this, binding, action) ?? { key, value: action === 'open' ? open : closed };
  }

  /** One command for each device and command name; several channels may share one. */
  private toCommands(writes: Write[]): MappedCommand[] {
    const commands = new Map<string, MappedCommand>();
    for (const { key, value } of writes) {
      const channel = this.channel(key);
      if (!isOpenFor(channel) || !isScalar(value)) throw new Error('Канал недоступен');
      const { ident, command } = channel;
      // Encoded as a pair so that "a" with "bc" and "ab" with "c" remain different commands.
      const id = JSON.stringify([ident, command]);
      const other = commands.get(id);
      // Channels may share a command only if they want the same value; otherwise the last write
      // would silently win.
      if (other && !sameScalar(other.value, value)) throw new Error('Противоречивые команды');
      commands.set(id, { key, ident, command, value });
    }
    return [...commands.values()];
  }
}

const isFilled = (list: unknown, most: number): list is unknown[] =>
  Array.isArray(list) && list.length > 0 && list.length <= most;

/**
 * Compares strictly, so the text "1" does not find the number 1.
 */
const isAt =
  <T extends { result: Record<string, unknown> }>(floorId: unknown, field: string, id: unknown) =>
  ({ result }: T): boolean =>
    result['floorId'] === floorId && result[field] === id;

/** How each feature of a floor plan is told. */
const PLAN: Record<
  keyof PlanFeatures,
  (state: PluginMappingState, args: FeatureArgs, now: number) => FeatureSnapshot
> = {
  lights: (state) => ({
    bindingVersion: state.planVersion,
    groups: state.plan.lights.map((light) => ({
      ...light.result,
      ...readLight(state, light, state.isPending),
    })),
    ...(state.isLightMissing && { error: 'Веск не подтвердил изменение состояния света' }),
  }),
  heating: (state, _, now) => ({
    heatingVersion: state.planVersion,
    items: state.plan.heating.map((heating) => {
      const { reading, expires } = readHeating(state, heating, now);
      // This reading can change with time alone, so its end has to reach expiresAt.
      state.expireAt(expires);
      return { ...heating.result, ...reading };
    }),
  }),
  curtains: (state) => ({
    version: state.mapping.planHash,
    items: state.plan.curtains.map((curtain) => ({
      ...curtain.result,
      ...readCurtain(state, curtain, state.directions),
    })),
  }),
  televisions: (state) => ({
    version: state.planVersion,
    items: state.plan.televisions.map((television) => ({
      ...television.result,
      ...readTelevision(state, television),
    })),
  }),
  // The list holds only each camera's result; the target is given out just for the one camera that
  // is asked for with open.
  cameras: (state, args) => {
    const { cameras } = state.plan;
    const items = cameras.map(({ result }) => ({ ...result }));
    if (!args['open']) return { items };
    const open = cameras.find(isAt(args['floorId'], 'id', args['id']))?.target;
    if (!isRecord(open)) throw new Error('Камера не сопоставлена или недоступна');
    return { items, open };
  },
};
