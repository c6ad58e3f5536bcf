import type { LocalizationDictionary } from '../../../assets/texts';
import type { SelectOption } from '../../../ui-kit/base/forms';
import { CHOICE_COMPARISONS, COMPARISONS } from '../model/comparisons';
import type { ConditionExOption } from '../model/payload';
import type { RuleCondition } from '../model/rule-condition';
import { optionOf } from '../model/rule-words';

/** What the fields of a condition offer. */

export function isChoiceCondition({ settingTitleObject }: RuleCondition): boolean {
  return settingTitleObject?.type === 'onoff' || settingTitleObject?.type === 'list';
}

/** The hub's comparisons that suit the setting, in the words of the program. */
export function getComparisonSelectItems(
  condition: RuleCondition,
  { actions }: LocalizationDictionary,
): SelectOption[] {
  const wanted = condition.isTime || condition.isSun ? 'time' : 'value';
  const suits = ({ id, type }: { id: number; type: string }) =>
    type === wanted && (!isChoiceCondition(condition) || CHOICE_COMPARISONS.includes(id));
  return condition.parent.conditions.filter(suits).map(({ id, title }) => {
    const comparison = COMPARISONS[id];
    return { id, title: comparison ? actions[comparison.label] : title };
  });
}

export const getSelectItems = (items: readonly ConditionExOption[]): SelectOption[] =>
  items.map((item) => ({ id: item.value ?? item.id, title: item.title }));

/** The offered value that means the same: the hub has numbers where it takes texts. */
export function getSelectValue(items: readonly ConditionExOption[], value: unknown): unknown {
  const option = optionOf(items, value);
  return option ? (option.value ?? option.id) : value;
}

/** Hands the same list out while it says the same, so that an open field keeps its options. */
export class StableSelectItems {
  private readonly lists = new WeakMap<object, SelectOption[]>();

  stableSelectItems(key: object, fresh: SelectOption[]): SelectOption[] {
    const known = this.lists.get(key);
    const isSame =
      known?.length === fresh.length &&
      known.every(({ id, title }, index) => id === fresh[index].id && title === fresh[index].title);
    if (isSame) return known;
    this.lists.set(key, fresh);
    return fresh;
  }
}
