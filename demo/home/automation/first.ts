/*
 * Builds a set of sample scenes and rules in the shape that records.ts describes. Run firstScenes
 * before firstRules, because a rule that runs a scene takes its id from the list it is handed.
 * Both name a device by ident and type and let the abilities turn that pair into the numeric ids
 * that the records hold. Nothing is kept between calls: each one returns a new array, numbered
 * from 1.
 */
import { text } from '../text';
import { settingName, TIME, type Abilities } from './abilities';
import { AND, MESSAGES, OR, SCENE_ACTION, SCENES, type Rule, type Scene, type Step } from './records';

/* What the family has taught its house. */

type Test = [
  sensor: string,
  field: string,
  value: unknown,
  more?: { is?: number; join?: number; group?: number; hold?: number },
];

/**
 * These numbers are ids from COMPARISONS, so they must change together with that table. EQUAL is
 * also what a test gets when it names no comparison.
 */
const EQUAL = 0;
const LESS = 1;
const MORE = 2;
/**
 * Both this and MORE have the title > in COMPARISONS, but id 4 is of type time and id 2 of type
 * value.
 */
const LATER = 4;

export function firstScenes(abilities: Abilities): Scene[] {
  const step = (ident: string, type: string, parameter: unknown, delay = 0): Step => ({
    device_function_id: abilities.find(ident, type).id,
    parameter,
    delay,
  });
  // The order counts: firstRules picks scenes by place, 0 for the evening and 1 for the morning,
  // so a new scene belongs at the end.
  const scenes: Omit<Scene, 'id'>[] = [
    {
      name: text('Вечер', 'Evening'),
      is_notification: false,
      actions: [
        step('living_curtains', 'curtain', 1),
        step('living_chandelier', 'brightness', 40),
        step('living_floor_lamp', 'power', 'on'),
        step('kitchen_worktop', 'power', 'on', 10),
      ],
    },
    {
      name: text('Доброе утро', 'Good morning'),
      is_notification: true,
      actions: [step('bedroom_curtains', 'curtain', 2), step('kitchen_kettle', 'power', 'on', 5)],
    },
    {
      name: text('Все ушли', 'Everybody has left'),
      is_notification: true,
      actions: [
        step('living_chandelier', 'power', 'off'),
        step('kitchen_hood', 'power', 'off'),
        step('hall_security', 'power', 'on', 1),
      ],
    },
  ];
  return scenes.map((scene, index) => ({ id: index + 1, ...scene }));
}

export function firstRules(abilities: Abilities, scenes: readonly Scene[]): Rule[] {
  // Shared by the calls of rule below, so ids follow the order of the calls: the nameless kitchen
  // hood rule comes ninth and gets 9.
  let id = 0;
  // The extra fields are spread last so that they can replace a default, as is_active: false does
  // for the street door.
  const rule = (
    name: string,
    target: Pick<Rule, 'action_id' | 'action_name' | 'device_id' | 'device_name' | 'device_parameter'>,
    tests: Test[],
    more: Partial<Rule> = {},
  ): Rule => ({
    id: ++id,
    name,
    is_active: true,
    params: {},
    ...target,
    conditions: tests.map(
      ([sensor, field, value, { is = EQUAL, join = AND, group = 0, hold = 0 } = {}], index) => {
        // An empty sensor marks a test of the clock. Its field is not read, and the setting is
        // looked up as TIME.
        const wanted = sensor ? settingName(sensor, field) : TIME;
        const setting = abilities.settings.find((item) => item.name === wanted);
        // A misspelt sensor or field stops the whole build here, before a condition without a
        // setting id can be made.
        if (!setting) throw new Error(`Nothing tells ${wanted}`);
        // Clock values are stored as JSON text: hour 7, minute 5 becomes {"hour":7,"minute":5}.
        // The first condition has nothing before it to join, so its condition_type is 0 whatever
        // the test says.
        return {
          parameter: setting.id,
          condition: is,
          value: sensor ? value : JSON.stringify(value),
          condition_type: index ? join : 0,
          condition_index: index,
          group_index: group,
          hold_sec: hold,
        };
      },
    ),
    ...more,
  });
  const device = (ident: string, type: string, value: unknown) => {
    const ability = abilities.find(ident, type);
    return {
      action_id: ability.id,
      action_name: type,
      device_id: ability.device.id,
      device_name: ident,
      device_parameter: value,
    };
  };
  // With the ids from firstScenes, scene(0) gives action_id 900001 and action_name '1'. A place
  // beyond the list throws, as there is no id to read.
  const scene = (place: number) => ({
    action_id: SCENE_ACTION + scenes[place].id,
    action_name: String(scenes[place].id),
    device_id: SCENES,
    device_name: 'scripts',
    device_parameter: null,
  });
  // No ability stands behind a message, so action_id is 0 and the words travel as the parameter.
  const message = (words: string) => ({
    action_id: 0,
    action_name: 'send',
    device_id: MESSAGES,
    device_name: 'push',
    device_parameter: words,
  });

  // A test without options lands in group 0 and is joined by AND. In the last rule the away mode
  // and the security share group 0 through OR, while the three clock tests form group 4. The
  // condition index runs on across groups, from 0 to 11 there.
  return [
    rule(
      text('Свет, когда кто-то пришёл', 'Light when somebody comes'),
      device('hall_mirror', 'power', 'on'),
      [
        ['hall_motion', 'motion', 'on'],
        ['hall_door', 'magnet', 'on', { join: OR }],
        ['hall_light', 'power', 'off', { group: 1 }],
      ],
    ),
    rule(
      text('Погасить, когда никого нет', 'Off when nobody is there'),
      device('hall_mirror', 'power', 'off'),
      [['hall_motion', 'motion', 'off', { hold: 60 }]],
    ),
    rule(
      text('Свет, когда открывают подъезд', 'Light when the street door opens'),
      device('hall_mirror', 'power', 'on'),
      [['hall_intercom', 'power', 'on']],
      { is_active: false },
    ),
    rule(
      text('Протечка: перекрыть воду', 'Leak: shut the water off'),
      device('water_meter', 'power', 'off'),
      [['bath_leak', 'leak', 'on', { hold: 5 }]],
    ),
    rule(
      text('Протечка в ванной', 'Leak in the bathroom'),
      message(
        text(
          `Вода на полу! Датчик: $${settingName('bath_leak', 'leak')}$`,
          `Water on the floor! Sensor: $${settingName('bath_leak', 'leak')}$`,
        ),
      ),
      [['bath_leak', 'leak', 'on']],
      // Some hubs keep it as text.
      { params: '{"critical":true}' },
    ),
    rule(
      text('Окно открыто, а на улице холодно', 'A window is open and it is cold outside'),
      message(text('В кабинете открыто окно', 'The study window is open')),
      [
        ['study_window', 'magnet', 'on', { hold: 600 }],
        ['terrace_air', 'street_temperature', '5', { is: LESS }],
      ],
    ),
    rule(text('Вечером', 'In the evening'), scene(0), [
      ['weather', 'sunset', '0', { is: LATER }],
      ['home_mode', 'mode', 'evening'],
    ]),
    rule(text('Будний день', 'On working days'), scene(1), [
      ['', TIME, { hour: 7, minute: 5 }],
      ['', TIME, { weekday: [1, 2, 3, 4, 5] }],
    ]),
    rule('', device('kitchen_hood', 'power', 'on'), [['kitchen_air', 'humidity', '65', { is: MORE }]]),
    rule(
      text('Уборка, пока никого нет', 'Clean while nobody is at home'),
      device('hall_vacuum', 'power', 'on'),
      [
        ['home_mode', 'mode', 'away'],
        ['hall_security', 'power', 'on', { join: OR }],
        ['hall_motion', 'motion', 'off', { group: 1, hold: 900 }],
        ['hall_door', 'magnet', 'off', { group: 1 }],
        ['hall_lock', 'power', 'off', { group: 1 }],
        ['living_chandelier', 'power', 'off', { group: 2 }],
        ['kitchen_island', 'power', 'off', { group: 2 }],
        ['study_lamp', 'power', 'off', { group: 2 }],
        ['hall_vacuum', 'battery', '50', { group: 3, is: MORE }],
        ['', TIME, { hour: 10, minute: 0 }, { group: 4, is: MORE }],
        ['', TIME, { hour: 18, minute: 0 }, { group: 4, is: LESS }],
        ['', TIME, { weekday: [1, 3, 5] }, { group: 4 }],
      ],
    ),
  ];
}
