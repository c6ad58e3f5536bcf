import { roomColorClass } from '../../../core/helpers/room-color';
import { ChildRecord } from '../../../core/records/data-object';
import type { ActionsModel } from './actions-model';
import type { AutomationRule } from './automation-rule';
import { isDescriptor, type ParameterDescriptor } from './payload';

/** Everything in the model knows it, and carries all that the hub has said. */
export class ActionsModelItem extends ChildRecord<ActionsModel> {}

export class ActionDriver extends ActionsModelItem {
  id!: number;
  class_name!: string;
}

/** A way to compare. */
export class ConditionDef extends ActionsModelItem {
  id!: number;
  title!: string;
  type!: 'time' | 'value';
}

/** "And", "or": what joins a condition to the one before. */
export class ConditionType extends ActionsModelItem {
  id!: number;
  title!: string;
}

/** A scene that a rule can run. */
export class ActionScript extends ActionsModelItem {
  id!: number;
  name!: string;
}

/** Something that a rule can do: with a device, with a scene, or with the family's phones. */
export class ActionType extends ActionsModelItem {
  id!: number;
  title!: string;
  action!: string;
  /** The device's ident, "push" or "scripts". */
  device!: string;
  device_id?: number;
  param_name?: string | ParameterDescriptor | null;

  get settingTitleObject(): ParameterDescriptor | null {
    return isDescriptor(this.param_name) ? this.param_name : null;
  }

  get settingTitle(): string | null {
    return this.settingTitleObject?.title ?? null;
  }
}

/** Something that a condition can test. */
export class ActionSetting extends ActionsModelItem {
  id!: number;
  name!: string;
  device_id!: number | null;
  title!: string | ParameterDescriptor;
  value?: unknown;

  get device(): ActionDevice | null {
    return this.parent.findDevice(this.device_id);
  }

  get zone(): ActionZone | null {
    return this.device?.zone ?? null;
  }

  get titleObject(): ParameterDescriptor | null {
    return isDescriptor(this.title) ? this.title : null;
  }

  get titleOnly(): string {
    return isDescriptor(this.title) ? this.title.title : this.title;
  }

  get icon(): string | null {
    return this.titleObject?.icon ?? null;
  }

  get iconColor(): Record<string, boolean> {
    return roomColorClass(this.zone?.id);
  }
}

const VIRTUAL = new Set(['push', 'scripts']);

/** Not in any room: messages and scenes stand among the devices. */
export const isVirtual = (id: number | null | undefined, ident: string | undefined): boolean =>
  (id ?? 0) < 0 || VIRTUAL.has(ident ?? '');

export class ActionDevice extends ActionsModelItem {
  id!: number;
  ident!: string;
  name!: string;
  zone_id?: number | null;
  driver_id?: number;
  params?: { icon?: string; disabled?: boolean } | null;
  /** Its rules that the filter lets through. */
  visibleActions: AutomationRule[] = [];
  /** Written by the lists. */
  visible?: boolean;
  expanded?: boolean;

  get isVirtualTarget(): boolean {
    return isVirtual(this.id, this.ident);
  }

  get icon(): string | null {
    return this.params?.icon ?? null;
  }

  get zone(): ActionZone | null {
    return this.parent.findZone(this.zone_id);
  }

  get driver(): ActionDriver | null {
    return this.parent.drivers.find((driver) => driver.id === this.driver_id) ?? null;
  }

  get iconColor(): Record<string, boolean> {
    return roomColorClass(this.zone_id);
  }

  /** How many of its rules are at work, and how many rest. */
  get actionCount(): string {
    const { locale, actions } = this.parent;
    const rules = actions.filter((rule) => rule.device_id === this.id);
    const resting = rules.filter((rule) => rule.disabled).length;
    const active = `${locale?.actions.active_count ?? ''} ${rules.length - resting}`;
    return resting ? `${active} · ${locale?.actions.inactive_count ?? ''} ${resting}` : active;
  }

  get actionTypes(): ActionType[] {
    return this.parent.actionTypesOf(this.ident);
  }

  get settings(): ActionSetting[] {
    return this.parent.settingsOf(this);
  }

  updateVisibleActions(): void {
    this.visibleActions = this.parent.actions.filter(
      (rule) => rule.device_id === this.id && this.parent.isActionVisibleByFilter(rule),
    );
  }
}

export class ActionZone extends ActionsModelItem {
  id!: number;
  name!: string;
  /** Written by the lists. */
  expanded?: boolean;

  /** Those that a rule can tell something. */
  get devices(): ActionDevice[] {
    return this.enabled.filter((device) => !device.isVirtualTarget && device.actionTypes.length > 0);
  }

  /** Those that a condition can ask. */
  get devices2(): ActionDevice[] {
    return this.enabled.filter((device) => device.settings.length > 0);
  }

  /** Those that have rules. */
  get devices3(): ActionDevice[] {
    return this.enabled.filter((device) => device.visibleActions.length > 0);
  }

  private get enabled(): ActionDevice[] {
    return this.parent.devices.filter((device) => device.zone_id === this.id && !device.params?.disabled);
  }
}

/** Of the rules whose room or device is no more: they go on, and somebody may want to end them. */
export const NO_ROOM = 'no_room';

/** Messages and scenes have rules too: they stand among the rooms of the rules list. */
export class VirtualActionGroup {
  readonly hideItemsVisibleIcon = true;
  readonly devices3: ActionDevice[] = [];

  constructor(
    private readonly model: ActionsModel,
    readonly id: number,
    readonly ident: string,
    public name: string,
  ) {}

  get visibleActions(): AutomationRule[] {
    const { actions } = this.model;
    return actions.filter(
      (rule) => rule.groupIdent === this.ident && this.model.isActionVisibleByFilter(rule),
    );
  }

  get actionCount(): number {
    return this.visibleActions.length;
  }
}

/** A room in the rules list. It stays the same one while the hub's replies come and go, and open if it was open. */
export interface RuleZoneEntry {
  id: number;
  name: string;
  devices3: ActionDevice[];
  marked: boolean;
  actionCount: number;
  /** Written by the rules list. */
  visible?: boolean;
  expanded?: boolean;
}
