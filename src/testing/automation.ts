/*
 * Builds test data for automation rules and scenes, and a light imitation of the rules page. The
 * builders return fresh records with defaults that a test overrides field by field, so one test
 * cannot change the data of another. The records refer to each other by id across conditions,
 * rules, devices and scripts, so an id changed in one place must be changed where it is used. A
 * rules model is made from the payload, and the page is then built around one rule of such a
 * model.
 */
import { ActionsModel } from '../automation/actions/model/actions-model';
import type { AutomationRule } from '../automation/actions/model/automation-rule';
import type { ActionsPayload, ConditionRecord } from '../automation/actions/model/payload';
import type { RulesPage } from '../automation/actions/rules-page';
import type { ScriptsPayload } from '../automation/scripts/payload';
import { LOCALIZATION_EN } from '../assets/texts/en';

/** A small home with rules: a motion sensor and a lamp in the hallway, the weather, and one scene. */

export const MOTION = 11;
/**
 * These are ids in the settings list of actionsPayload; a condition names one of them as its
 * parameter.
 */
export const TIME = 10;
export const SUNRISE = 12;
export const TEMPERATURE = 13;

/**
 * By default it says that the hallway motion sensor is on. The given fields come last and win, and
 * a nested value is replaced whole, not merged.
 */
export const condition = (fields: Partial<ConditionRecord> = {}): ConditionRecord => ({
  parameter: MOTION,
  condition: 0,
  value: 'on',
  condition_type: 0,
  condition_index: 0,
  group_index: 0,
  hold_sec: 0,
  ...fields,
});

type RuleRecord = ActionsPayload['actions'][number];

/**
 * Action 3 and device 102 are the power action and the lamp in actionsPayload. The condition is
 * built anew on each call, so rules do not share it.
 */
export const lampRule = (fields: Partial<RuleRecord> = {}): RuleRecord => ({
  id: 2,
  name: 'Evening',
  action_id: 3,
  is_active: true,
  action_name: 'power',
  device_id: 102,
  device_name: 'lamp',
  device_parameter: 'on',
  params: {},
  conditions: [condition()],
  ...fields,
});

/**
 * Has no real device: -2 appears only in the action type with id 0. The message holds the name of
 * the motion setting between dollar signs, and params is JSON text here, where lampRule has an
 * object.
 */
export const pushRule = (fields: Partial<RuleRecord> = {}): RuleRecord =>
  lampRule({
    id: 1,
    name: '',
    action_id: 0,
    action_name: 'send',
    device_id: -2,
    device_name: 'push',
    device_parameter: '$hall___status___motion$ on',
    params: '{"critical":true}',
    ...fields,
  });

/**
 * Runs the scene with id 5: action_name carries that id as text, and action type 4 has the same
 * '5' and device -1.
 */
export const sceneRule = (fields: Partial<RuleRecord> = {}): RuleRecord =>
  lampRule({
    id: 3,
    name: 'Sleep',
    action_id: 4,
    action_name: '5',
    device_id: -1,
    device_name: 'scripts',
    device_parameter: null,
    ...fields,
  });

/**
 * A field that is given replaces its whole list, so its ids must still fit the other lists. Titles
 * of conditions repeat: '<' is 1 for a value but 3 for a time, so only the id tells them apart.
 */
export function actionsPayload(fields: Partial<ActionsPayload> = {}): ActionsPayload {
  return {
    actions: [pushRule(), lampRule()],
    devices: [
      { id: 101, ident: 'hall', name: 'Hall', zone_id: 2, driver_id: 1, params: { icon: 'motion' } },
      { id: 102, ident: 'lamp', name: 'Lamp', zone_id: 2, driver_id: 1, params: { icon: 'light' } },
      { id: 103, ident: 'sky', name: 'Weather', zone_id: 3, driver_id: 2, params: {} },
    ],
    actionTypes: [
      {
        id: 0,
        title: 'T',
        action: 'send',
        device: 'push',
        device_id: -2,
        param_name: { title: 'Text', type: 'text', template: true },
      },
      {
        id: 3,
        title: 'Power',
        action: 'power',
        device: 'lamp',
        device_id: 102,
        param_name: { title: 'State', type: 'onoff' },
      },
      { id: 4, title: 'Night', action: '5', device: 'scripts', device_id: -1 },
    ],
    settings: [
      { id: TIME, name: 'TIME', device_id: null, title: 'Time', value: null },
      {
        id: MOTION,
        name: 'hall___status___motion',
        device_id: 101,
        title: { title: 'Motion', type: 'onoff' },
        value: 'off',
      },
      { id: SUNRISE, name: 'sky___status___sunrise', device_id: 103, title: 'Sunrise', value: '0' },
      { id: TEMPERATURE, name: 'hall___status___temperature', device_id: 101, title: 'Degrees', value: 21 },
    ],
    conditions: [
      { id: 0, title: '=', type: 'value' },
      { id: 1, title: '<', type: 'value' },
      { id: 7, title: '<>', type: 'value' },
      { id: 8, title: '=', type: 'time' },
      { id: 3, title: '<', type: 'time' },
      { id: 4, title: '>', type: 'time' },
    ],
    conditionTypes: [
      { id: 1, title: 'And' },
      { id: 2, title: 'Or' },
    ],
    zones: [
      { id: 2, name: 'Hallway' },
      { id: 3, name: 'Garden' },
    ],
    scripts: [{ id: 5, name: 'Night' }],
    drivers: [
      { id: 1, class_name: 'acme.v1' },
      { id: 2, class_name: 'gismeteo.v1' },
    ],
    conditionsEx: {},
    ...fields,
  };
}

/**
 * The one action of the scene points to function 901, which belongs to lamp 102. Lamp, hallway and
 * scene 5 have the same ids as in actionsPayload, so both payloads describe one home.
 */
export const scriptsPayload = (fields: Partial<ScriptsPayload> = {}): ScriptsPayload => ({
  zones: [{ id: 2, name: 'Hallway' }],
  devices: [
    {
      id: 102,
      ident: 'lamp',
      name: 'Lamp',
      zone_id: 2,
      params: { icon: 'light' },
      device_functions: [{ id: 901, code: 'power', name: 'Power' }],
    },
  ],
  scripts: [
    {
      id: 5,
      name: 'Night',
      is_notification: false,
      actions: [{ id: 1, device_function_id: 901, parameter: 'off', delay: '0' }],
    },
  ],
  ...fields,
});

export function rulesModel(...actions: RuleRecord[]): ActionsModel {
  // Without arguments the push and lamp rules of the payload remain. Passing an empty list on
  // would replace them and leave a model with no rules.
  const model = new ActionsModel(actionsPayload(actions.length ? { actions } : {}));
  model.locale = LOCALIZATION_EN;
  return model;
}

/** The page as the flows that lead over it see it; the frames say where they have led. */
export function rulesPage(rule: AutomationRule, socket: object = {}) {
  const model = rule.parent;
  const frames = {
    subFrameCurrent: 'action',
    // Keeps only the page and ignores the view, so a test reads from subFrameCurrent where a flow
    // has led.
    setCurrent: (_view: string, page: string) => void (frames.subFrameCurrent = page),
  };
  // Collects what is reported through onException, unless the given socket brings a method of that
  // name, since its fields are spread last.
  const notices: unknown[] = [];
  const page = {
    ui: {
      lcl: LOCALIZATION_EN,
      frames,
      startLoading: () => {},
      stopLoading: () => {},
      // Hands the answer straight back, so a flow that awaits it gets exactly what the test's
      // socket returned.
      saving: (answer: unknown) => answer,
    },
    socket: { onException: (_: unknown, notice: unknown) => void notices.push(notice), ...socket },
    actions: model,
    selectedAction: rule,
    selectedCondition: null as RulesPage['selectedCondition'],
    changed: false,
    // The frame is set before done runs, so a callback that marks a change already finds the
    // editor open.
    backToEditor: (done?: () => void) => {
      frames.subFrameCurrent = 'action';
      done?.();
    },
    // Sets the flag both ways: true on the 'action' page, and back to false when called on another
    // one.
    markChanged: () => void (page.changed = frames.subFrameCurrent === 'action'),
    resetExpand: () => {},
  };
  // Both names lead to the same object: page for reading its fields in a test, asPage for passing
  // it where the real type is required.
  return { page, frames, notices, asPage: page as unknown as RulesPage };
}
