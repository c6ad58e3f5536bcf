import { isEmpty } from '../../../core/helpers/is-empty';
import type { LiveDevice } from '../../../core/records/live';
import { comparisonPrefix, SUN_COMPARISONS } from '../model/comparisons';
import type { RuleCondition } from '../model/rule-condition';
import { valueTitle } from '../model/rule-words';

/** What a device says now, as a condition looks at it; null where no device is asked. */
export function currentValue(
  { device, settingName, condition }: RuleCondition,
  live: readonly LiveDevice[],
  now = Date.now(),
): unknown {
  if (!device) return null;
  const key = settingName.replace(`${device.ident}___status___`, '');
  const value = live.find(({ ident }) => ident === device.ident)?.status?.[key];
  if (typeof value === 'boolean') return value ? 'on' : 'off';
  // The moment of sunrise or sunset: what counts are the minutes since then.
  const moment = SUN_COMPARISONS.includes(condition) ? parseInt(String(value), 10) : NaN;
  return Number.isNaN(moment) ? value : Math.trunc((now / 1000 - moment) / 60);
}

/** What the condition asks for. */
export function mustBe(condition: RuleCondition): string {
  const wanted = condition.isTime ? (valueTitle(condition) ?? condition.shownValue) : condition.shownValue;
  return comparisonPrefix(condition.condition) + wanted;
}

/** Whether a condition holds now, as far as the values tell; null where they do not: the clock that counts is the hub's. */
export function holdsNow(
  condition: RuleCondition,
  live: readonly LiveDevice[],
  now = Date.now(),
): boolean | null {
  const told = currentValue(condition, live, now);
  const { referredSetting, value } = condition;
  const wanted = referredSetting ? referredSetting.value : value;
  if (isEmpty(told) || isEmpty(wanted)) return null;
  const [left, right] = [Number(told), Number(wanted)];
  const order = Number.isNaN(left - right) ? null : Math.sign(left - right);
  const isSame = order === null ? String(told) === String(wanted) : order === 0;
  const sign = condition.displayCondition;
  if (sign === '=') return isSame;
  if (sign === '<>') return !isSame;
  if (order === null) return null;
  return (sign.endsWith('=') && isSame) || (sign.startsWith('<') ? order < 0 : order > 0);
}

/** Since when a condition holds, as far as this page has seen. */
export interface Held {
  since: number;
  /** It did so before anybody looked. */
  before: boolean;
}

/** Notes what has begun to hold, and forgets the rest. Each reply of the hub brings other conditions: places count. */
export function watchHolds(
  held: Map<number, Held>,
  conditions: readonly RuleCondition[],
  live: readonly LiveDevice[],
  before = false,
  now = Date.now(),
): void {
  conditions.forEach((condition, index) => {
    if (!holdsNow(condition, live, now)) held.delete(index);
    else if (!held.has(index)) held.set(index, { since: now, before });
  });
}

/** How many seconds a condition that holds must go on doing so before the rule takes it for true. */
export function secondsLeft({ hold_sec }: RuleCondition, held: Held | undefined, now = Date.now()): number {
  const wanted = parseInt(String(hold_sec), 10) || 0;
  return Math.max(0, wanted - Math.floor((now - (held?.since ?? now)) / 1000));
}
