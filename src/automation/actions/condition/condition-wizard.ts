/*
 * Walks the user through making one condition of an automation rule, across several frames. The
 * draft lives in the page's selectedCondition, not here, and joins the rule's list late: a time
 * condition on saving, a device condition as soon as a setting is tapped. In the time branch the
 * chosen kind gives the draft a parameter and a fitting value, and the pickers then overwrite
 * comparison and value. Both branches end by marking the draft saved, returning to the editor and
 * reporting the change.
 */
import { FormControl, FormGroup } from '@angular/forms';
import type { TimeChoice } from '../../pickers/select-time.component';
import type { WeekdayChoice } from '../../pickers/select-weekday.component';
import { addToConditions } from '../edit/condition-list';
import { CLOCK_COMPARISONS, SUN_COMPARISONS } from '../model/comparisons';
import type { ActionSetting, ActionZone } from '../model/items';
import type { RuleCondition } from '../model/rule-condition';
import { clockValue, parseTimeValue, weekdayOf, weekdayValue } from '../model/time-value';
import type { RulesPage } from '../rules-page';

/** What a condition can ask the clock. */
export const TIME_KIND = { clock: 0, sunrise: 1, sunset: 2, weekday: 3 } as const;

/**
 * Blank text and null are excluded by hand because Number turns both into 0; '0' and ' 12 ' pass,
 * 'off' does not.
 */
const isNumber = (value: unknown): boolean =>
  value !== null && String(value).trim() !== '' && Number.isFinite(Number(value));

/** Adds a condition to the rule that is being edited: by time, or by something that a device says. */
export class ConditionWizard {
  readonly formTime = new FormGroup({ type: new FormControl<number | null>(TIME_KIND.clock) });
  selectedZone: ActionZone | null = null;
  timeVisible = false;
  weekdayVisible = false;
  sunVisible = false;
  timeConditionValid = true;

  constructor(private readonly page: RulesPage) {}

  selectConditionType({ id }: { id: number }): void {
    if (id === 1) this.addConditionTime();
    if (id === 2) this.addCondition();
  }

  // ——— by time

  addConditionTime(): void {
    const { actions, selectedAction, ui } = this.page;
    if (!actions || !selectedAction) return;
    const condition = actions.newActionCondition();
    this.page.selectedCondition = condition;
    if (!actions.timeSetting) return;
    const { conditions } = selectedAction;
    condition.condition_type = conditions.length ? 1 : 0;
    // The -1 covers the empty list, where Math.max alone would give -Infinity: no conditions give
    // 0, indexes 0, 1 and 4 give 5.
    condition.condition_index = Math.max(-1, ...conditions.map((other) => other.condition_index)) + 1;
    this.formTime.setValue({ type: TIME_KIND.clock });
    ui.frames.setCurrent('actions', 'actionZoneConditionByTime', ui.lcl.actions.edit_condition);
  }

  /** Another kind of time was chosen: the condition gets a value of that kind, unless it has one. */
  changeTimeType(type: number | null | undefined): void {
    const { actions, selectedCondition: condition, ui, socket } = this.page;
    if (!actions || !condition) return;
    const { timeSetting } = actions;
    // At most one of the three flags is true, and none for an empty type. Clock and weekday also
    // need the time setting, since both are stored as values of it.
    this.timeVisible = type === TIME_KIND.clock && timeSetting !== null;
    this.weekdayVisible = type === TIME_KIND.weekday && timeSetting !== null;
    this.sunVisible = type === TIME_KIND.sunrise || type === TIME_KIND.sunset;

    // Zero means that nothing answers for this kind. Clearing it first matters: askSun leaves
    // quietly when it finds no setting, and the old parameter would then pass both the check below
    // and canSaveTime.
    condition.parameter = 0;
    if (this.sunVisible) this.askSun(condition, type === TIME_KIND.sunrise ? 'sunrise' : 'sunset');
    else if (timeSetting) this.askClock(condition, timeSetting);
    if (!condition.parameter) {
      socket.onException(null, { type: 'error', message: ui.lcl.main.provider_not_found });
    }
  }

  /**
   * Reads the flags that changeTimeType has just set, so those must come first.
   */
  private askClock(condition: RuleCondition, { id }: ActionSetting): void {
    condition.parameter = id;
    // Days are no earlier or later than others, and nobody could change it any more.
    if (this.weekdayVisible || !CLOCK_COMPARISONS.includes(condition.condition)) condition.condition = 0;
    const { hour, minute, weekday } = parseTimeValue(condition.value);
    const now = new Date();
    if (this.weekdayVisible && !weekday) condition.value = weekdayValue([weekdayOf(now)]);
    // Compared with undefined, not by truth: an hour or minute of 0 is a valid time and must not
    // be replaced by now.
    if (this.timeVisible && (hour === undefined || minute === undefined)) {
      condition.value = clockValue(now.getHours(), now.getMinutes());
    }
  }

  /** The weather service knows when the sun rises and sets. */
  private askSun(condition: RuleCondition, name: string): void {
    // Goes from driver to device to setting and takes the first match at each step. A gap anywhere
    // leaves the parameter at 0, which changeTimeType reports.
    const { actions } = this.page;
    const provider = actions?.drivers.find(({ class_name }) => class_name === 'gismeteo.v1');
    const device = provider && actions?.devices.find(({ driver_id }) => driver_id === provider.id);
    const setting = device?.settings.find((item) => item.name.includes(name));
    if (!setting) return;
    condition.parameter = setting.id;
    // Text that is no number gives way to '0', while a number survives a switch between sunrise
    // and sunset.
    if (!isNumber(condition.value)) condition.value = '0';
    if (!SUN_COMPARISONS.includes(condition.condition)) condition.condition = 8;
  }

  setConditionTime({ type, hour, minute }: TimeChoice): void {
    this.take(type, clockValue(hour, minute));
  }

  setConditionWeekday({ type, weekday }: WeekdayChoice): void {
    this.take(type, weekdayValue(weekday));
  }

  /**
   * The type that a picker sends is the comparison, stored together with the value; without a
   * draft the choice is dropped.
   */
  private take(comparison: number, value: string): void {
    const { selectedCondition } = this.page;
    if (selectedCondition) Object.assign(selectedCondition, { condition: comparison, value });
  }

  get canSaveTime(): boolean {
    // The time's validity counts only while the clock is shown, so a wrong time does not block the
    // save after a change to weekday or sun.
    return Boolean(this.page.selectedCondition?.parameter) && (!this.timeVisible || this.timeConditionValid);
  }

  saveTimeCondition(): void {
    const { selectedCondition, selectedAction } = this.page;
    if (!selectedCondition || !selectedAction || !this.canSaveTime) return;
    const { conditions } = selectedAction;
    // A condition that is edited again is in the list already and must not be added twice.
    if (!conditions.includes(selectedCondition)) addToConditions(conditions, selectedCondition);
    selectedCondition.saved = true;
    this.forgetZone();
    this.page.backToEditor();
    this.page.markChanged();
  }

  // ——— by something that a device says

  addCondition(): void {
    const { actions, selectedAction, ui } = this.page;
    if (!actions || !selectedAction) return;
    const condition = actions.newActionCondition();
    const last = selectedAction.conditions.at(-1);
    condition.condition_type = last ? 1 : 0;
    // Counts on from the last entry, so the list has to be in index order: a last index of 2 gives
    // 3, an empty list 0.
    condition.condition_index = last ? last.condition_index + 1 : 0;
    // The draft is only selected, not listed: whoever goes back from here leaves the rule's
    // conditions untouched.
    this.page.selectedCondition = condition;
    this.forgetZone();
    ui.frames.setCurrent('actions', 'actionZoneConditions', ui.lcl.zones.select);
  }

  selectZone2(zone: ActionZone): void {
    const { ui } = this.page;
    this.selectedZone = zone;
    ui.frames.setCurrent('actions', 'actionZoneConditionDevices', ui.lcl.actions.trigger);
  }

  selectSetting(setting: ActionSetting): void {
    const { selectedCondition, selectedAction } = this.page;
    // A second tap while the page leaves.
    if (!selectedCondition || !selectedAction || selectedCondition.saved) return;
    selectedCondition.parameter = setting.id;
    selectedCondition.value = setting.titleObject?.type === 'onoff' ? 'off' : null;
    // This mark is what the check above looks at; without it the same condition could enter the
    // list twice.
    selectedCondition.saved = true;
    addToConditions(selectedAction.conditions, selectedCondition);
    this.page.backToEditor(() => this.forgetZone());
    this.page.markChanged();
  }

  forgetZone(): void {
    this.selectedZone = null;
    this.page.resetExpand();
  }
}
