import { COMPARISONS } from './comparisons';
import type { ConditionExOption } from './payload';
import type { RuleCondition } from './rule-condition';

/*
 * Rules as people would say them: "(Motion = on or Front door = on) and Time > 20:00".
 */

/** What a line needs to be read as one; a sentence breaks between lines only. */
const GLUE = '\u00a0';

/** Conditions in brackets stand beside each other. */
export function conditionGroups(conditions: readonly RuleCondition[]): RuleCondition[][] {
  return conditions.reduce<RuleCondition[][]>((all, condition) => {
    const group = all.at(-1);
    if (group?.[0].group_index === condition.group_index) group.push(condition);
    else all.push([condition]);
    return all;
  }, []);
}

export function describeConditions(conditions: readonly RuleCondition[]): string {
  const groups = conditionGroups(conditions);
  const text = groups.map((group) => {
    const lines = group.map((condition, index) => (index ? joint(condition) : '') + describe(condition));
    const inside = lines.join(' ');
    const isBracketed = group.length > 1 && groups.length > 1;
    return (group === groups[0] ? '' : joint(group[0])) + (isBracketed ? `(${inside})` : inside);
  });
  return text.join(' ');
}

/** For lists, which take markup. */
export const asMarkup = (text: string): string =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');

/** The chosen one of the values that a setting can have, in words. */
export function valueTitle(condition: RuleCondition): string | null {
  const { value, weekday, settingTitleObject, parent } = condition;
  if (weekday) {
    const names: Record<string, string> | undefined = parent.locale?.weekday;
    return weekday.map((day) => names?.[`short_${day}`] ?? day).join(', ');
  }
  const offered = settingTitleObject?.items ?? parent.offeredValues(condition.settingName);
  return optionOf(offered, value)?.title ?? null;
}

/** The hub sends numbers for some values and takes texts. */
export function optionOf(
  options: readonly ConditionExOption[],
  value: unknown,
): ConditionExOption | undefined {
  const text = String(value ?? '');
  return options.find((option) => String(option.value ?? option.id ?? '') === text);
}

function joint({ condition_type, parent }: RuleCondition): string {
  const title = parent.conditionTypes.find(({ id }) => id === condition_type)?.title ?? '…';
  return `${title.toLocaleLowerCase()} `;
}

function describe(condition: RuleCondition): string {
  const { displayCondition, shownValue, parent, isSun, settingTitle } = condition;
  const texts = parent.locale?.actions;
  const comparison = COMPARISONS[condition.condition];
  const value = valueTitle(condition) || shownValue || texts?.value_not_set || '';
  if (condition.weekday && displayCondition === '=') return value;
  if (isSun && Number(value) === 0 && comparison && texts) {
    return `${settingTitle}:${GLUE}${texts[comparison.label].toLocaleLowerCase()}`;
  }
  return [isSun ? settingTitle : subject(condition), displayCondition, value].join(GLUE);
}

/** Where a device has only one thing to say, its name will do. */
function subject({ device, settingTitle, setting }: RuleCondition): string {
  if (!setting) return '?';
  if (!device) return settingTitle;
  const isSwitch = setting.titleObject?.type === 'onoff';
  const isOnly = device.settings.filter(({ titleObject }) => titleObject?.type === 'onoff').length === 1;
  return (isSwitch && isOnly) || settingTitle === device.name
    ? device.name
    : `${device.name}: ${settingTitle}`;
}
