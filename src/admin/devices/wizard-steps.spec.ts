/*
 * Runs the wizard's rules as tables of cases: which page follows, what leaving a step of the
 * driver does, and how many steps the counter shows. The functions take plain values and return
 * plain values, so no wizard or component has to be set up.
 */
import { countSteps, endOfStep, pageAfter, type Moment, type StepEnd } from './wizard-steps';

/**
 * The driver is a loose object, so that a case names only the flags that matter to it.
 */
type Case = [what: string, moment: Partial<Omit<Moment, 'driver'>>, driver: object, next: string];

it.each<Case>([
  [
    'a driver that prepares the user',
    { page: 'driverSelect' },
    { pre_config: {}, wifi_connect: true },
    'devicePreConfig',
  ],
  ['one that may be out of the network', { page: 'driverSelect' }, { wifi_connect: true }, 'connectionType'],
  ['any other', { page: 'driverSelect' }, {}, 'deviceSettings'],
  ['the preparation', { page: 'devicePreConfig' }, { pre_config: {}, wifi_connect: true }, 'deviceSettings'],
  [
    '"not in my network"',
    { page: 'connectionType', outside: true },
    { find_devices_support: true },
    'wifiSelect',
  ],
  ['"in my network"', { page: 'connectionType' }, { find_devices_support: true }, 'findDevice'],
  ['a network', { page: 'wifiSelect', outside: true }, { find_devices_support: true }, 'findDevice'],
  [
    'a driver with controllers',
    { page: 'driverSelect' },
    { select_parent_support: true, find_devices_support: true },
    'deviceParent',
  ],
  [
    'the controller',
    { page: 'deviceParent' },
    { select_parent_support: true, find_devices_support: true },
    'findDevice',
  ],
  ['the found device', { page: 'findDevice' }, { find_devices_support: true }, 'deviceSettings'],
  [
    'a sub-device: nothing prepares the user',
    { page: 'deviceAddSelect' },
    { pre_config: {} },
    'deviceSettings',
  ],
  [
    'an existing device',
    { page: 'devicePreConfig', isNew: false },
    { select_parent_support: true, find_devices_support: true },
    'deviceSettings',
  ],
  [
    'a driver within another wizard',
    { page: 'driverSelect', embedded: true },
    { select_parent_support: true, find_devices_support: true },
    'deviceFinalSettings',
  ],
])('after %s', (_, moment, driver, next) => {
  // The defaults stand before the case, so `isNew: false` can override them. `steps` is filled in
  // because `Driver` requires it, although these cases do not depend on it.
  expect(pageAfter({ page: null, isNew: true, ...moment, driver: { steps: [], ...driver } })).toBe(next);
});

const login = { command: 'login' };
/**
 * `continue: false` makes the wizard wait only together with a command; a step that has none goes
 * on at once.
 */
const waiting = { command: 'login', continue: false };
/**
 * This flag counts only in the last step: at index 1 of [login, verify] the wizard waits for the
 * answer, at index 0 of [verify, login] it moves on.
 */
const verify = { command: 'verify', save_before_command: false };

it.each<[string, object[], number, StepEnd]>([
  ['without steps', [], 0, { sends: false, then: 'final' }],
  ['a step that only asks', [{ continue: false }, login], 0, { sends: false, then: 'next' }],
  ['a step with a command', [login, login], 0, { sends: true, then: 'next' }],
  ['a step that waits for its answer', [waiting, login], 0, { sends: true, then: 'wait' }],
  ['the last step: its command stays at home', [login, login], 1, { sends: false, then: 'final' }],
  ['a last step that must ask before it saves', [login, verify], 1, { sends: true, then: 'wait' }],
  ['the same before the last', [verify, login], 0, { sends: true, then: 'next' }],
])('leaves %s', (_, steps, subStep, end) => {
  expect(endOfStep({ steps: steps as never[] }, subStep)).toEqual(end);
});

it('counts the preparation, the search and each step, of which there is always one', () => {
  // An empty list still counts as one step.
  expect(countSteps({ steps: [] })).toBe(1);
  const driver = { steps: [login, verify], pre_config: {}, find_devices_support: true };
  // One for the preparation, one for the search and two for the steps.
  expect(countSteps(driver as never)).toBe(4);
});
