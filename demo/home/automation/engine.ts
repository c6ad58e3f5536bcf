import { HubError, type DemoUser } from '../../contract';
import { KIND, switched } from '../journal-entry';
import type { HomeParts } from '../parts';
import { Abilities } from './abilities';
import { holds, isMet, spoken, typed } from './conditions';
import { firstRules, firstScenes } from './first';
import { MESSAGES, type Condition, type Rule, type Scene, type Step } from './records';

/** So long a rule rests after it has acted (ms): two rules that undo each other would never end. */
const REST = 1000;

interface Watch {
  /** Whether the conditions held at the last look. */
  held: boolean;
  actedAt: number;
  /** Since when each condition holds. */
  since: Map<Condition, number>;
}

/** The rules of the house and what they do: each acts when its conditions begin to hold. */
export class Automation {
  readonly abilities: Abilities;
  readonly rules: Rule[];
  readonly scenes: Scene[];
  private readonly watches = new WeakMap<Rule, Watch>();
  private waiting: { at: number; step: Step }[] = [];
  private nextId = 100;

  constructor(private readonly home: HomeParts) {
    this.abilities = new Abilities(home.house);
    this.scenes = firstScenes(this.abilities);
    this.rules = firstRules(this.abilities, this.scenes);
    this.look();
    home.watch(() => this.look());
  }

  newId(): number {
    return this.nextId++;
  }

  /** Something has changed, or time has passed. */
  look(): void {
    const now = Date.now();
    const due = this.waiting.filter(({ at }) => at <= now);
    this.waiting = this.waiting.filter(({ at }) => at > now);
    for (const { step } of due) this.take(step);

    const { settings } = this.abilities;
    const valueOf = (name: string) => {
      const setting = settings.find((item) => item.name === name);
      return setting?.device?.status[setting.field!];
    };
    for (const rule of this.rules) {
      const watch = this.watches.get(rule);
      const since = watch?.since ?? new Map<Condition, number>();
      const held = holds(rule.conditions, (condition) => {
        const setting = settings.find(({ id }) => id === condition.parameter);
        if (!setting || !isMet(condition, setting, valueOf, new Date(now))) {
          since.delete(condition);
          return false;
        }
        if (!since.has(condition)) since.set(condition, now);
        return now - since.get(condition)! >= condition.hold_sec * 1000;
      });
      const begins = watch && held && !watch.held && rule.is_active;
      const rests = now - (watch?.actedAt ?? 0) < REST;
      const acts = begins && !rests;
      // One that rests takes it for new again as soon as it may act.
      this.watches.set(rule, {
        held: begins && rests ? false : held,
        since,
        actedAt: acts ? now : (watch?.actedAt ?? 0),
      });
      if (acts) this.act(rule, valueOf);
    }
  }

  /** A rule that was changed begins anew: what holds already is no news. */
  forget(rule: Rule): void {
    this.watches.delete(rule);
    this.look();
  }

  run({ name, actions, is_notification }: Scene, user?: DemoUser): void {
    for (const step of actions) {
      const minutes = Number(step.delay) || 0;
      if (minutes) this.waiting.push({ at: Date.now() + minutes * 60_000, step });
      else this.take(step, user);
    }
    if (is_notification) this.home.emit('notify', { message: name });
  }

  private act(rule: Rule, valueOf: (name: string) => unknown): void {
    const fill = (value: unknown): unknown =>
      typeof value === 'string'
        ? value.replace(/\$(\w+)\$/g, (_, name: string) => String(spoken(valueOf(name)) ?? ''))
        : value;
    if (rule.device_id === MESSAGES) {
      this.home.emit('notify', { message: fill(rule.device_parameter) });
    } else if (rule.device_name === 'scripts') {
      const scene = this.scenes.find(({ id }) => String(id) === rule.action_name);
      if (scene) this.run(scene);
    } else if (this.home.house.devices.some(({ ident }) => ident === rule.device_name)) {
      // Somebody may have deleted what it switches.
      const { id } = this.abilities.find(rule.device_name, rule.action_name);
      this.take({ device_function_id: id, parameter: fill(rule.device_parameter) });
    }
  }

  private take({ device_function_id, parameter }: Step, user?: DemoUser): void {
    const ability = this.abilities.actions.find(({ id }) => id === device_function_id);
    if (!ability) return;
    const { device, func } = ability;
    const before = device.status['power'];
    try {
      this.home.act(device.ident, func.data!.command, typed(parameter), user);
    } catch (error) {
      // A device that is away or refuses keeps nobody else from acting.
      if (!(error instanceof HubError)) throw error;
    }
    if (user || device.status['power'] === before) return;
    this.home.journal.add({ kind: KIND.automatic, device: device.ident, code: switched(device) });
  }
}
