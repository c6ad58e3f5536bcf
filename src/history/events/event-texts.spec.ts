/*
 * Tests what a single event shows: its line, classes, icon, duration, details and raw description.
 * Most cases are rows of a table, built by laying a few fields over a bare event and compared with
 * the whole expected text. The texts are the real English ones, so a changed wording there can
 * fail the cases that spell it out.
 */
import { LOCALIZATION_EN } from '../../assets/texts/en';
import { eventClasses, eventIcon } from './event-kinds';
import type { EventRecord } from './event-records';
import { formatEventDuration, getDescription, getEvent, hasDetails } from './event-texts';

const { events: texts } = LOCALIZATION_EN;
const zones = [{ id: 1, name: 'Hall' }];
const lamp = { ident: 'lamp', name: 'Lamp', zone_id: 1 };
/**
 * The kind is 0, an action, unless a case names another; cases without a kind therefore take the
 * path of automatic actions.
 */
const event = (fields: Partial<EventRecord>): EventRecord => ({ id: 1, kind: 0, created_at: '', ...fields });
const payload = (fields: object): string => JSON.stringify(fields);

// In the first case "Lamp: on (Hall)" loses the zone at its end and the device at its start, and
// "on" gets "Hall, " in front. The blank in "E7 " belongs to the result: it stands before a
// description that critical events leave out.
it.each<[string, Partial<EventRecord>, string]>([
  [
    'a rule, without what the row says anyway',
    { device: lamp, description: payload({ schema: 'automation_event.v1', action: 'Lamp: on (Hall)' }) },
    'Hall, on',
  ],
  [
    'a lock by HomeKit',
    {
      state: '2',
      device_function: { code: 'mode', device: lamp },
      description: payload({ source: 'homekit', characteristic: 'LockTargetState' }),
    },
    `Hall, ${texts.command_unlock}, HomeKit`,
  ],
  ['a payload in the value', { value: payload({ message: 'Wet' }) }, 'Wet'],
  [
    'a payload of parts',
    { kind: 15, description: payload({ event: 'fall', object: 0, duration: 125, plugin: 'eye' }) },
    'fall, 0, 2 min 5 sec, eye',
  ],
  ['a list is no payload', { kind: 15, description: '[1]' }, '[1]'],
  [
    'a code with a text',
    { kind: 1, device_function: { code: 'power_on', device: lamp } },
    `Hall, ${texts.power_on}`,
  ],
  [
    'a code without',
    { kind: 1, state: '7', device_function: { code: 'x', name: 'Level', device: lamp } },
    'Hall, Level 7',
  ],
  [
    'a device called like its zone',
    { kind: 3, state: 'motion', device: { ...lamp, name: 'Hall' } },
    texts.motion,
  ],
  ['an error without a device', { kind: 2, state: 'E7', description: 'trace' }, 'E7 '],
  ['a plate', { kind: 7, description: payload({ text: 'A1' }) }, `${texts.vehicle}, A1`],
  ['a plate that cannot be read', { kind: 7, description: 'A1' }, `${texts.vehicle}, `],
])('says of %s what happened', (_, fields, line) => {
  expect(getEvent(event(fields), zones, texts)).toBe(line);
});

it('colours by what was judged, and draws what was seen', () => {
  // Vehicles have no class of their own, so one that was not judged falls back to "info".
  expect(eventClasses({ kind: 7 })).toEqual({ info: true });
  expect(eventClasses({ kind: 13, forbidden: true })).toEqual({ face: true, camera: true, forbidden: true });
  expect(eventClasses({ kind: 15, analyticsSeverity: 'warning' })).toEqual({
    analytics: true,
    analyticsWarning: true,
  });
  // A cat has no icon of its own and gets that of its kind; "car" counts for nothing in kind 3,
  // which has no pictures.
  expect([eventIcon(12, 'car'), eventIcon(12, 'cat'), eventIcon(3, 'car'), eventIcon(14, 'command')]).toEqual(
    ['vehicle', 'footer-events', 'footer-events', 'mic'],
  );
});

// 59.6 is below a minute before it is rounded, hence "60 sec"; 179.7 is rounded to 180 first,
// hence "3 min".
it.each([
  [59.6, '60 sec'],
  [120, '2 min'],
  [179.7, '3 min'],
  ['soon', 'soon'],
])('%s lasts %s', (value, text) => expect(formatEventDuration(value, texts)).toBe(text));

it.each<[Partial<EventRecord>, boolean]>([
  [{ description: payload({ schema: 'automation_event.v1' }) }, true],
  [{ description: 'plain' }, false],
  [{ description: 'plain', is_readable: true }, true],
  [{ kind: 1 }, true],
  [{ kind: 15 }, false],
])('%o has details: %s', (fields, has) => expect(hasDetails(event(fields))).toBe(has));

it('puts a changed address into its sentence, whatever characters it has', () => {
  // In a plain replacement text "$&" would insert the matched placeholder. The empty new value
  // leaves its placeholder standing.
  const change = payload({ type: 'ip_change', old_value: '$&', new_value: '' });
  expect(getDescription(event({ kind: 4, description: change }), texts)).toBe(
    'IP Changed. Old IP: $&. New IP: :new_value',
  );
  expect(getDescription(event({ kind: 4, description: 'odd' }), texts)).toBe('odd');
});
