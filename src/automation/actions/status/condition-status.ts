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
