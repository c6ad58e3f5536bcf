import {
  actionsPayload,
  condition,
  lampRule,
  MOTION,
  rulesModel,
  rulesPage,
  SUNRISE,
  TEMPERATURE,
  TIME,
} from '../../../testing/automation';
import { ActionsModel } from '../model/actions-model';
import { getComparisonSelectItems, StableSelectItems } from './condition-choices';
import { ConditionWizard } from './condition-wizard';

// begin installs fake timers, which would otherwise stay in force for the tests that follow.
afterEach(() => vi.useRealTimers());

/** A Sunday evening, and a rule that gets one more condition. */
function begin(
  conditions = [condition(), condition({ condition_index: 4, condition_type: 2 })],
  model?: ActionsModel,
) {
  // Months count from 0, so 10 is November. The day is a Sunday, which the rule writes as 7 where
  // Date.getDay gives 0.
  vi.useFakeTimers({ now: new Date(2026, 10, 15, 21, 48) });
  // A given model wins over the conditions, which are then not used.
  const [rule] = model?.actions ?? rulesModel(lampRule({ conditions })).actions;
  const home = rulesPage(rule);
  const wizard = new ConditionWizard(home.asPage);
  // The page makes this link when it opens. Without it, setValue would change the form and leave
  // the condition as it was.
  wizard.formTime.valueChanges.subscribe(({ type }) => wizard.changeTimeType(type));
  const made = () => {
    const { parameter, condition: comparison, value } = home.page.selectedCondition!;
    return [parameter, comparison, value];
  };
  return { ...home, rule, wizard, made };
}

it('asks the clock for now, today or the sun, and keeps no value of another kind', () => {
  const { wizard, made, notices, frames } = begin();
  wizard.selectConditionType({ id: 1 });
  expect([frames.subFrameCurrent, made()]).toEqual([
    'actionZoneConditionByTime',
    [TIME, 0, '{"hour":21,"minute":48}'],
  ]);
  // A choice of 7:05 with comparison 2 is made so that the later steps can show it is gone: back
  // on the clock, the condition has comparison 0 and the present 21:48 again.
  wizard.setConditionTime({ type: 2, hour: 7, minute: 5 });
  wizard.formTime.setValue({ type: 3 });
  expect(made()).toEqual([TIME, 0, '{"weekday":[7]}']);
  wizard.formTime.setValue({ type: 1 });
  expect(made()).toEqual([SUNRISE, 8, '0']);
  wizard.formTime.setValue({ type: 0 });
  expect(made()).toEqual([TIME, 0, '{"hour":21,"minute":48}']);
  expect(notices).toEqual([]);

  // The model has a setting for sunrise but none for sunset, so the choice ends in a notice and
  // cannot be saved.
  wizard.formTime.setValue({ type: 2 });
  expect(notices, 'nobody tells the sunset').toEqual([{ type: 'error', message: 'Provider not found' }]);
  expect(wizard.canSaveTime).toBe(false);
});

it('stays where it is on a hub without a clock', () => {
  const settings = actionsPayload().settings.filter(({ id }) => id !== TIME);
  const { wizard, frames } = begin([], new ActionsModel(actionsPayload({ settings })));
  frames.subFrameCurrent = 'actionChooseCondition';
  wizard.selectConditionType({ id: 1 });
  expect(frames.subFrameCurrent).toBe('actionChooseCondition');
});

it('joins a new condition to those before, once, and marks the rule', () => {
  const { wizard, rule, page, frames } = begin();
  wizard.selectConditionType({ id: 1 });
  // While the time is marked invalid, saving must leave the rule with its two conditions.
  wizard.timeConditionValid = false;
  wizard.saveTimeCondition();
  expect(rule.conditions.length).toBe(2);
  wizard.timeConditionValid = true;
  wizard.saveTimeCondition();
  // The second call must add nothing: three conditions are expected, not four.
  wizard.saveTimeCondition();
  // The new index is one above the last, 4 + 1 = 5, and not the number of conditions, which would
  // give 2.
  expect(rule.conditions.map((item) => [item.condition_type, item.condition_index])).toEqual([
    [0, 0],
    [2, 4],
    [1, 5],
  ]);
  expect([frames.subFrameCurrent, page.changed]).toEqual(['action', true]);
});

it.each([
  [MOTION, 'off'],
  [TEMPERATURE, null],
])('starts a condition on setting %i with the value %s', (id, value) => {
  const { wizard, rule, page } = begin([]);
  wizard.selectConditionType({ id: 2 });
  wizard.selectSetting(page.actions.findSetting(id)!);
  // A second choice must neither add a condition nor move the first to another setting. The
  // temperature row shows the latter, since there the two settings differ.
  wizard.selectSetting(page.actions.findSetting(MOTION)!);
  expect(rule.value.conditions).toEqual([condition({ parameter: id, value })]);
});

it('puts a new condition behind groups into one of its own', () => {
  const { wizard, rule, page } = begin([condition(), condition({ group_index: 1 })]);
  wizard.selectConditionType({ id: 2 });
  wizard.selectSetting(page.actions.findSetting(MOTION)!);
  // Groups 0 and 1 are taken, so the new condition gets 2.
  expect(rule.conditions.map(({ group_index }) => group_index)).toEqual([0, 1, 2]);
});

it.each([
  ['a switch', { parameter: MOTION }, ['Equals', 'Not equal']],
  ['a number', { parameter: TEMPERATURE }, ['Equals', 'Less', 'Not equal']],
  ['the sun', { parameter: SUNRISE }, ['Equals', 'Earlier', 'Later']],
])('compares %s as the hub can', (_, fields, expected) => {
  const [rule] = rulesModel(lampRule({ conditions: [condition(fields)] })).actions;
  const options = () => getComparisonSelectItems(rule.conditions[0], rule.parent.locale!);
  expect(options().map(({ title }) => title)).toEqual(expected);
  const lists = new StableSelectItems();
  const first = lists.stableSelectItems(rule, options());
  // options() builds a new array each time, so toBe proves that the earlier list was handed out.
  // One option fewer is a different list and must replace it.
  expect(lists.stableSelectItems(rule, options())).toBe(first);
  expect(lists.stableSelectItems(rule, options().slice(1))).not.toBe(first);
});
