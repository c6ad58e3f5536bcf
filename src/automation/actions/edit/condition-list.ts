import type { RuleCondition } from '../model/rule-condition';

/*
 * What happens to all conditions of a rule at once. Conditions with the same group index stand beside each other and
 * belong together.
 */

/** What joins a condition that has not been joined yet. */
const AND = 1;

/** Positions follow the list; the first condition is joined to nothing, and one that was the first needs its joint. */
export function reindexConditions(conditions: readonly RuleCondition[]): void {
  conditions.forEach((condition, index) => {
    const isJoint = condition.parent.conditionTypes.some(({ id }) => id === condition.condition_type);
    condition.condition_index = index;
    if (index === 0) condition.condition_type = 0;
    else if (!isJoint) condition.condition_type = AND;
  });
}

/** The chosen ones become a group of their own, behind all others. */
export function groupSelectedConditions(conditions: RuleCondition[]): void {
  const group = (condition: RuleCondition): number => condition.group_index || 0;
  const largest = Math.max(0, ...conditions.filter(({ selected }) => !selected).map(group));
  for (const condition of conditions) if (condition.selected) condition.group_index = largest + 1;
  conditions.sort((a, b) => group(a) - group(b));
  reindexConditions(conditions);
}

export function deleteSelectedConditions(conditions: RuleCondition[]): void {
  for (let index = conditions.length - 1; index >= 0; index--) {
    if (conditions[index].selected) conditions.splice(index, 1);
  }
  reindexConditions(conditions);
}

/** Whether a condition belongs to the same group as the one before. */
export const isJoined = (conditions: readonly RuleCondition[], index: number): boolean =>
  index > 0 && conditions[index]?.group_index === conditions[index - 1].group_index;

/**
 * Puts a new condition at the end. Behind groups it is one of its own: with the first index it would count there, far from
 * where it stands.
 */
export function addToConditions(conditions: RuleCondition[], condition: RuleCondition): void {
  const indexes = conditions.map(({ group_index }) => group_index || 0);
  if (indexes.at(-1)) condition.group_index = Math.max(...indexes) + 1;
  conditions.push(condition);
}
