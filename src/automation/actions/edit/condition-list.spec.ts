/*
 * Checks grouping and deleting on small lists. The fixture names conditions by letter and prints
 * each as value, group, joint and position, so 'b121' is b in group 1, joined by 2, at index 1.
 */
import { condition, lampRule, rulesModel } from '../../../testing/automation';
import { deleteSelectedConditions, groupSelectedConditions } from './condition-list';

/** Conditions named by their values, in these groups. */
function conditions(...groups: number[]) {
  const records = groups.map((group_index, index) =>
    condition({ value: 'abcd'[index], group_index, condition_type: 2, condition_index: index }),
  );
  const [rule] = rulesModel(lampRule({ conditions: records })).actions;
  const choose = (names: string) => {
    for (const item of rule.conditions) item.selected = names.includes(String(item.value));
    return rule.conditions;
  };
  const result = () =>
    rule.conditions.map(
      ({ value, group_index, condition_type, condition_index }) =>
        `${value}${group_index}${condition_type}${condition_index}`,
    );
  return { choose, result };
}

it('makes a group of the chosen conditions, behind all others', () => {
  const { choose, result } = conditions(0, 0, 0);
  groupSelectedConditions(choose('bc'));
  expect(result()).toEqual(['a000', 'b121', 'c122']);
  groupSelectedConditions(choose('a'));
  // The largest group left is 1, so a gets 2. As the former first it had no joint and receives 1,
  // while b gives up its own.
  expect(result()).toEqual(['b100', 'c121', 'a212']);
});

it('deletes the chosen ones; whatever is first then is joined to nothing', () => {
  const { choose, result } = conditions(0, 0, 1, 1);
  deleteSelectedConditions(choose('ac'));
  // Group 1 and joint 2 stay with d; only its position moves from 3 to 1.
  expect(result()).toEqual(['b000', 'd121']);
});
