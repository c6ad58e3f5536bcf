import { roomColorClass } from '../../../core/helpers/room-color';
import { soundRecords } from '../../../core/records/intake';
import { plainNumber } from '../../plain-number';
import type { ActionsModel } from './actions-model';
import {
  ActionsModelItem,
  isVirtual,
  NO_ROOM,
  type ActionDevice,
  type ActionType,
  type ActionZone,
} from './items';
import type { RuleBody } from './payload';
import { RuleCondition } from './rule-condition';
import { asMarkup, describeConditions } from './rule-words';
import { templateVariables, toLabels, toTokens, type RuleTemplateVariable } from './template-variables';

/** One rule: when its conditions hold, its target is run. The hub calls it an action. */
export class AutomationRule extends ActionsModelItem {
  id?: number;
  name?: string;
  action_id?: number;
  is_active?: boolean;
  action_name?: string;
  /** Null when the target was taken away. */
  device_id?: number | null;
  device_name?: string;
  device_parameter?: string | null;
  params: Record<string, unknown>;
  conditions: RuleCondition[];
  actionType?: ActionType;
  /** The target is chosen, in change mode. */
  selected?: boolean;
  /** Written by the rules list. */
  delete_loading?: boolean;
  hidden?: boolean;

  constructor(parent: ActionsModel, record: object) {
    super(parent, record);
    const { params, conditions } = record as { params?: unknown; conditions?: object[] };
    this.params = asObject(params);
    this.conditions = soundRecords(conditions ?? []).map((condition) => new RuleCondition(parent, condition));
  }

  /** For the editor: what it changes reaches the model only through the hub. */
  copy(): AutomationRule {
    const made = new AutomationRule(this.parent, this);
    made.params = { ...this.params };
    return made;
  }

  get disabled(): boolean {
    return !this.is_active;
  }

  get isVirtualTarget(): boolean {
    return isVirtual(this.device_id, this.device_name);
  }

  /** The group that it stands in; none when it stands in a room. */
  get groupIdent(): string | undefined {
    if (this.isVirtualTarget) return this.device_name;
    return this.zone ? undefined : NO_ROOM;
  }

  get hasTarget(): boolean {
    return this.device_id !== null && this.device_id !== undefined;
  }

  get device(): ActionDevice | null {
    return this.parent.findDevice(this.device_id);
  }

  get deviceName(): string {
    return this.device?.name ?? '';
  }

  get deviceIcon(): string {
    return this.device?.icon ?? 'close';
  }

  get zone(): ActionZone | null {
    return this.device?.zone ?? null;
  }

  get zoneName(): string {
    return this.zone?.name ?? '';
  }

  get iconColor(): Record<string, boolean> {
    return roomColorClass(this.zone?.id);
  }

  /** The name, or what it does. */
  get actionTitle(): string {
    if (this.name) return this.name;
    const parameter = this.device_parameter ? ` (${this.displayDeviceParameter})` : '';
    return `${this.actionTitle2} ${parameter}`;
  }

  get actionTitle2(): string {
    return this.listedType?.title ?? '';
  }

  /** The conditions in words, as markup. */
  get conditionsText(): string {
    return asMarkup(describeConditions(this.conditions));
  }

  get displayDeviceParameter(): string {
    return this.toTemplateDisplay(this.device_parameter);
  }

  get criticalPush(): boolean {
    return this.params?.['critical'] === true;
  }

  set criticalPush(on: boolean) {
    this.params = asObject(this.params);
    this.params['critical'] = on === true;
  }

  get templateVariables(): RuleTemplateVariable[] {
    return templateVariables(this.conditions);
  }

  toTemplateDisplay(text: string | null | undefined): string {
    return toLabels(text, this.templateVariables);
  }

  toTemplateStorage(text: string | null | undefined): string {
    return toTokens(text, this.templateVariables);
  }

  setActionType(): void {
    this.actionType = this.parent
      .actionTypesOf(this.device_name ?? '')
      .find((type) => type.action === this.action_name);
  }

  /** What the hub stores. */
  get value(): RuleBody {
    return {
      id: this.id,
      name: this.name,
      action_id: this.action_id,
      is_active: this.is_active,
      action_name: this.action_name,
      device_id: this.device_id,
      device_name: this.device_name,
      device_parameter: this.targetValue,
      params: asObject(this.params),
      conditions: this.conditions.map((condition, index) => condition.bodyAt(index)),
    };
  }

  /** What a device can do may be missing in the hub's list for a while: the value stays until it is there again. */
  private get targetValue(): string | null {
    const { listedType, device_name, device_parameter: value = null } = this;
    if (listedType && !listedType.param_name) return null;
    return device_name === 'push' ? value : (plainNumber(value) as string | null);
  }

  /** By its name first: a scene that was made here got an id that the hub may not know. */
  get listedType(): ActionType | undefined {
    const { parent, device_name, action_name, action_id } = this;
    const named = parent.actionTypesOf(device_name ?? '').find(({ action }) => action === action_name);
    return named ?? parent.actionTypes.find(({ id }) => id === action_id);
  }
}

/** Some hubs send the object as its text. */
function asObject(value: unknown): Record<string, unknown> {
  let found = value;
  if (typeof value === 'string') {
    try {
      found = JSON.parse(value);
    } catch {
      return {};
    }
  }
  return typeof found === 'object' && found !== null && !Array.isArray(found)
    ? (found as Record<string, unknown>)
    : {};
}
