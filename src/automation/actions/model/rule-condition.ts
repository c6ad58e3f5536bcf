import { roomColorClass } from '../../../core/helpers/room-color';
import { plainNumber } from '../../plain-number';
import type { ActionDevice, ActionSetting, ActionZone } from './items';
import { ActionsModelItem } from './items';
import { COMPARISONS } from './comparisons';
import { referredName, type ConditionRecord, type ParameterDescriptor } from './payload';
import { clockText, parseTimeValue, type TimeConditionValue } from './time-value';

/** "If the motion sensor says on": one line of a rule. */
export class RuleCondition extends ActionsModelItem {
  parameter?: number;
  condition!: number;
  value?: unknown;
  condition_type!: number;
  condition_index!: number;
  group_index!: number;
  hold_sec!: number | string | null;
  /** False until a condition that was made here stands in its rule. */
  saved?: boolean;
  /** Chosen, while conditions are grouped or deleted. */
  selected?: boolean;

  get setting(): ActionSetting | null {
    return this.parent.findSetting(this.parameter);
  }

  get device(): ActionDevice | null {
    return this.setting?.device ?? null;
  }

  get zone(): ActionZone | null {
    return this.setting?.zone ?? null;
  }

  get settingName(): string {
    return this.setting?.name ?? '';
  }

  get settingTitle(): string {
    return this.setting?.titleOnly ?? '';
  }

  get zoneTitle(): string {
    return this.zone?.name ?? '';
  }

  get settingDeviceTitle(): string | null {
    return this.device?.name ?? null;
  }

  get settingDeviceIcon(): string {
    return this.device?.icon ?? 'close';
  }

  get settingTitleObject(): ParameterDescriptor | null {
    return this.setting?.titleObject ?? null;
  }

  get iconColor(): Record<string, boolean> {
    return roomColorClass(this.zone?.id);
  }

  get driver_class_name(): string | null {
    return this.device?.driver?.class_name ?? null;
  }

  get displayCondition(): string {
    return COMPARISONS[this.condition]?.sign ?? '';
  }

  /** Whether it asks the clock and not a device. */
  get isTime(): boolean {
    return this.settingName === 'TIME';
  }

  get isSun(): boolean {
    return this.driver_class_name === 'gismeteo.v1' && /sunrise|sunset/.test(this.settingName);
  }

  get hour(): number | null {
    return this.timeValue.hour ?? null;
  }

  get minute(): number | null {
    return this.timeValue.minute ?? null;
  }

  get weekday(): number[] | null {
    const { weekday } = this.timeValue;
    return Array.isArray(weekday) ? weekday : null;
  }

  /** The setting that the value names instead of saying something itself. */
  get referredSetting(): ActionSetting | null {
    const name = referredName(this.value);
    return name === null ? null : (this.parent.settings.find((setting) => setting.name === name) ?? null);
  }

  get displayValue(): string {
    return `${this.displayCondition} ${this.shownValue}`;
  }

  /** The wanted value as text: a time, days, the value of the setting that it refers to, or itself. */
  get shownValue(): string {
    const { weekday, hour, minute } = this;
    if (weekday) return weekday.join(';');
    if (hour !== null) return clockText(hour, minute);
    const { referredSetting } = this;
    return String((referredSetting ? referredSetting.value : this.value) ?? '');
  }

  private get timeValue(): TimeConditionValue {
    return this.isTime ? parseTimeValue(this.value) : {};
  }

  /** Where the hub measures something, it would wait for "20,5" for ever. */
  private get plainValue(): unknown {
    const { value, setting } = this;
    return Number.isNaN(Number(setting?.value ?? 0)) ? value : plainNumber(value);
  }

  /** What the hub stores; the first condition of a rule is joined to nothing. */
  bodyAt(index: number): ConditionRecord {
    const { parameter, condition, plainValue, condition_type, condition_index, group_index, hold_sec } = this;
    return {
      parameter: parameter!,
      condition,
      value: plainValue ?? null,
      condition_type: index ? condition_type : 0,
      condition_index,
      group_index,
      hold_sec: parseInt(String(hold_sec), 10) || 0,
    };
  }
}
