/*
 * Checks the rules model from the outside: a hub payload goes in, and the tests read what a page
 * would show or what would be sent back. The first group follows payloads through the grouping,
 * counting and filtering of the rules list. The later ones take single rules and conditions and
 * check their titles, wording and stored form. Rules and conditions look up devices, rooms and
 * settings in the model that they were built with, so even a lone condition needs a model around
 * it.
 */
import {
  actionsPayload,
  condition,
  lampRule,
  MOTION,
  pushRule,
  rulesModel,
  sceneRule,
  SUNRISE,
  TEMPERATURE,
  TIME,
} from '../../../testing/automation';
import { ActionsModel } from './actions-model';
import { AutomationRule } from './automation-rule';
import { RuleCondition } from './rule-condition';

/**
 * Boils a category down to name, count and joined device names. Messages and scenes have an empty
 * device list, so their third entry is an empty string.
 */
const shown = (model: ActionsModel) =>
  model.visibleActionCategories.map(({ name, actionCount, devices3 }) => [
    name,
    actionCount,
    devices3.map((device) => device.name).join(),
  ]);

describe('The rules list', () => {
  it('has messages and scenes first, then the rooms; each names its devices and counts its rules', () => {
    const model = rulesModel(pushRule(), lampRule(), lampRule({ id: 4, is_active: false }), sceneRule());
    // The groups without a room have a fixed order and come before the rooms, whatever the order
    // of the rules. A group with no rules is dropped, and a switched-off rule still counts, hence
    // 2 for the hallway.
    expect(shown(model)).toEqual([
      ['Push', 1, ''],
      ['Scripts', 1, ''],
      ['Hallway', 2, 'Lamp'],
    ]);
    expect(model.findDevice(102)?.actionCount).toBe('Active: 1 · Inactive: 1');
  });

  it('shows all rules beside an empty entry', () => {
    // The same null is put among the rules, the conditions and the rooms, since these lists are
    // filtered separately on their way into the model.
    const holes = [null] as never[];
    const payload = actionsPayload({ actions: [...holes, lampRule({ conditions: holes })] });
    expect(shown(new ActionsModel({ ...payload, zones: [...holes, ...payload.zones] }))).toEqual([
      ['Hallway', 1, 'Lamp'],
    ]);
  });

  it('keeps its rooms through replies, open ones too, and puts new ones behind', () => {
    const model = rulesModel(lampRule());
    const [hallway] = model.visibleActionZones;
    // Stands for what the list writes when a room is opened. An update assigns just the fields
    // that it computes itself, so this flag has to outlive the next reply.
    hallway.visible = true;
    const sky = lampRule({ id: 8, device_id: 103, device_name: 'sky' });
    // With the rooms reversed, an order taken from the reply would put Garden first. Known entries
    // are found by id and keep their place; new ones are appended.
    const zones = [...actionsPayload().zones].reverse();
    model.update(actionsPayload({ actions: [lampRule(), sky], zones }));
    expect(model.visibleActionZones.map(({ name, visible }) => [name, visible])).toEqual([
      ['Hallway', true],
      ['Garden', undefined],
    ]);
    expect(model.visibleActionZones[0]).toBe(hallway);
    // The lamp's rule is gone from this reply, so the hallway's entry stays unmarked and is
    // removed.
    model.update(actionsPayload({ actions: [sky] }));
    expect(shown(model)).toEqual([['Garden', 1, 'Weather']]);
  });

  it('still has the rules whose room or device is no more', () => {
    const payload = actionsPayload({
      actions: [lampRule(), lampRule({ id: 8, device_id: 99, device_name: 'x' })],
    });
    // Without rooms, device 102 is found but has no zone, while device 99 is not found at all.
    // Both rules end in the same group. Its name is empty because this model was given no locale.
    const model = new ActionsModel({ ...payload, zones: [] });
    expect(shown(model)).toEqual([['', 2, '']]);
  });

  it('shows the rules that a device is in, on either side, and all of them without a filter', () => {
    const warm = condition({ parameter: SUNRISE });
    const model = rulesModel(lampRule(), lampRule({ id: 8, conditions: [warm] }), pushRule());
    const filter = (id: number | null) => {
      // Setting the filter recomputes nothing. The devices must be updated before the rooms,
      // because a room entry takes its device list from the rules that are visible on the devices
      // at that moment.
      model.filterDeviceId = id;
      model.updateVisibleDeviceActions();
      model.updateVisibleActionZones();
      return shown(model).map(([name, count]) => `${name} ${count}`);
    };
    expect(filter(101)).toEqual(['Push 1', 'Hallway 1']);
    expect(filter(103)).toEqual(['Hallway 1']);
    expect(filter(102)).toEqual(['Hallway 2']);
    expect(filter(null)).toEqual(['Push 1', 'Hallway 2']);
  });

  it('does without scenes, drivers and devices that are switched off', () => {
    const { scripts: _, drivers: __, ...rest } = actionsPayload();
    // A disabled device disappears from the room's device lists, but its rules still count: the
    // count goes by the rule's zone, not by the devices shown.
    const devices = rest.devices.map((device) => ({ ...device, params: { disabled: true } }));
    const model = new ActionsModel({ ...rest, devices });
    expect(shown(model)).toEqual([
      ['Push', 1, ''],
      ['Hallway', 1, ''],
    ]);
    expect(model.settingZones.flatMap((zone) => zone.devices2)).toEqual([]);
  });
});

describe('A rule', () => {
  it('is called by its name, or by what it does', () => {
    const [push] = rulesModel(pushRule()).actions;
    // The two spaces are expected: the title adds one and the bracketed parameter brings its own.
    // That is also why the title without a parameter ends in a space.
    expect(push.actionTitle).toBe('T  ([Hall: Motion] on)');
    push.device_parameter = null;
    expect(push.actionTitle).toBe('T ');
    push.name = 'Somebody is there';
    expect(push.actionTitle).toBe('Somebody is there');
    // No listed action is expected under id 77, so the title has to be found by device name and
    // action name, which are tried before the id.
    const [lamp] = rulesModel(lampRule({ name: '', action_id: 77 })).actions;
    expect(lamp.actionTitle, 'the hub numbers its actions anew').toBe('Power  (on)');
    expect(lamp.value.device_parameter).toBe('on');
    const [curtain] = rulesModel(lampRule({ name: '', device_parameter: 2 as never })).actions;
    expect(curtain.actionTitle, 'the hub offers numbers, too').toBe('Power  (2)');
  });

  // Text is parsed as JSON, and whatever does not end up as a plain object becomes an empty one.
  // The critical flag must be the boolean true: the text 'true' is kept in the params but does not
  // count.
  it.each([
    ['{"critical":true}', true, { critical: true }],
    [{ critical: 'true', sound: 'bell' }, false, { critical: 'true', sound: 'bell' }],
    ['true', false, {}],
    ['{', false, {}],
    [7, false, {}],
    [null, false, {}],
  ])('reads the params %o', (params, critical, value) => {
    const [rule] = rulesModel(pushRule({ params })).actions;
    expect([rule.criticalPush, rule.value.params]).toEqual([critical, value]);
  });

  it('is saved as the hub wants it', () => {
    // The first condition has none before it to be joined to, so its type 2 is not stored, and its
    // blank hold time goes out like the default. The second keeps type 2, and '7.5' is cut to 7.
    const conditions = [
      condition({ condition_type: 2, hold_sec: '' as never }),
      condition({ condition_type: 2, hold_sec: '7.5' as never, condition_index: 1 }),
    ];
    const [rule, scene] = rulesModel(lampRule({ conditions }), sceneRule({ device_parameter: 'on' })).actions;
    expect(rule.value).toEqual({
      ...lampRule(),
      conditions: [condition(), condition({ condition_type: 2, hold_sec: 7, condition_index: 1 })],
    });
    expect(scene.value.device_parameter, 'the action asks for nothing').toBeNull();
  });

  // Numbers are normalised except in messages, where a comma may be part of the wording. If the
  // action is not listed, nothing tells whether it takes a parameter, so the value is kept rather
  // than cleared.
  it.each([
    ['a number with a decimal comma', lampRule({ device_parameter: '21,5' }), '21.5'],
    ['the text of a message', pushRule({ device_parameter: '21,5' }), '21,5'],
    ['what the hub does not list just now', lampRule({ action_id: 99, action_name: 'gone' }), 'on'],
  ])('is saved with its value: %s', (_, record, stored) => {
    expect(rulesModel(record).actions[0].value.device_parameter).toBe(stored);
  });

  it('is edited in a copy that shares nothing with it', () => {
    const [rule] = rulesModel(lampRule({ params: { sound: 'bell' } })).actions;
    const copy = rule.copy();
    // The setter writes into the existing params object, so without the copy's own params this
    // would change the original too.
    copy.criticalPush = true;
    copy.conditions[0].value = 'off';
    copy.conditions.pop();
    expect(rule.value).toEqual(lampRule({ params: { sound: 'bell' } }));
    expect(copy.value.params).toEqual({ sound: 'bell', critical: true });
  });
});

describe('The settings in a text', () => {
  it('have names for people and tokens for the hub', () => {
    // Two conditions on the same setting must yield one variable, not two with the same label.
    const [rule] = rulesModel(pushRule({ conditions: [condition(), condition()] })).actions;
    expect(rule.templateVariables.map(({ title }) => title)).toEqual(['Hall: Motion']);
    expect(rule.toTemplateStorage('[Hall: Motion], [Hall: Motion] & $&')).toBe(
      '$hall___status___motion$, $hall___status___motion$ & $&',
    );
    expect(rule.toTemplateDisplay(null)).toBe('');
  });

  it('never stand for each other, though every room has a lamp of the same name', () => {
    const payload = actionsPayload();
    const [, hall] = payload.settings;
    // A second device called Hall, in another room, with a setting of the same title. The labels
    // must still differ, because storing a text turns labels back into tokens; the later one gets
    // its room in brackets.
    payload.devices.push({ ...payload.devices[0], id: 104, ident: 'hall2', zone_id: 3 });
    payload.settings.push({ ...hall, id: 14, name: 'hall2___status___motion', device_id: 104 });
    payload.actions = [pushRule({ conditions: [condition(), condition({ parameter: 14 })] })];
    const [rule] = new ActionsModel(payload).actions;
    expect(rule.templateVariables.map(({ title }) => title)).toEqual([
      'Hall: Motion',
      'Hall (Garden): Motion',
    ]);
    const text = '$hall2___status___motion$ after $hall___status___motion$';
    expect(rule.toTemplateStorage(rule.toTemplateDisplay(text))).toBe(text);
  });
});

describe('A condition', () => {
  // Time values are JSON and are decoded, with minutes padded to two digits; the same JSON under
  // another setting stays as it is. A known token shows the setting's present value, here 21,
  // while '$5' matches none and is left alone. An unknown comparison such as 12 has no sign.
  it.each([
    [{ parameter: TIME, value: '{"weekday":[1,3,5]}' }, '= 1;3;5'],
    [{ parameter: TIME, value: '{"weekday":[]}' }, '= '],
    [{ parameter: TIME, value: '{"hour":7,"minute":5}', condition: 2 }, '> 7:05'],
    [{ parameter: TIME, value: null }, '= '],
    [{ parameter: MOTION, value: '{"hour":7}', condition: 7 }, '<> {"hour":7}'],
    [{ parameter: TEMPERATURE, value: '$hall___status___temperature$', condition: 5 }, '<= 21'],
    [{ parameter: TEMPERATURE, value: '$5', condition: 6 }, '>= $5'],
    [{ parameter: SUNRISE, value: '30', condition: 4 }, '> 30'],
    [{ parameter: 99, value: 'on', condition: 12 }, ' on'],
  ])('%o is shown as "%s"', (fields, expected) => {
    expect(new RuleCondition(rulesModel(), condition(fields)).displayValue).toBe(expected);
  });

  // The comma becomes a point for a numeric setting, but not inside a token, and not for a setting
  // whose values are not numbers.
  it.each([
    [TEMPERATURE, '-20,5', '-20.5'],
    [TEMPERATURE, '$hall,5$', '$hall,5$'],
    [TEMPERATURE, null, null],
    [MOTION, '20,5', '20,5'],
  ])('of the setting %i that was typed as %o is stored as %o', (parameter, value, stored) => {
    expect(new RuleCondition(rulesModel(), condition({ parameter, value })).bodyAt(0).value).toBe(stored);
  });

  it('can have a value that the hub offers for what its setting tells', () => {
    const offered = (title: string) => [{ id: 1, title }];
    // Both 'mot' and 'motion' fit the setting's name, since a key needs to match just the
    // beginning of its last part. The last fitting list wins, so the order of these keys matters:
    // swapped, the result would be Other.
    const conditionsEx = { mot: offered('Other'), motion: offered('Anna'), light: offered('None') };
    const conditions = [condition({ value: '1' })];
    const model = new ActionsModel(actionsPayload({ conditionsEx, actions: [lampRule({ conditions })] }));
    expect(model.actions[0].conditionsText).toBe('Hall\u00a0=\u00a0Anna');
  });

  it('is part of a sentence', () => {
    const value = (fields: object, group_index = 0, condition_type = 1) =>
      condition({ ...fields, group_index, condition_type });
    // The first two share group 0 and are joined by type 2, which gives the bracketed "or". The
    // others stand alone in their groups, which are joined by "and" without brackets.
    const conditions = [
      value({}),
      value({ parameter: TEMPERATURE, condition: 1, value: '5' }, 0, 2),
      value({ parameter: TIME, condition: 2, value: '{"hour":20,"minute":0}' }, 1),
      value({ parameter: TIME, value: '{"weekday":[6,7]}' }, 2),
      value({ parameter: SUNRISE, condition: 4, value: '0' }, 3),
    ];
    const rule = new AutomationRule(rulesModel(), lampRule({ conditions }));
    // The text is markup, so the comparison signs are expected escaped. Non-breaking spaces are
    // replaced here just to keep the expectation readable.
    expect(rule.conditionsText.replaceAll('\u00a0', ' ')).toBe(
      '(Hall = on or Hall: Degrees &lt; 5) and Time &gt; 20:00 and Sat, Sun and Sunrise: later',
    );
  });
});
