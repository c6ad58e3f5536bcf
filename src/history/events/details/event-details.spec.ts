/*
 * Checks how event details are worded and how an action's form becomes the payload of a request,
 * with one known room and device.
 */
import { LOCALIZATION_EN } from '../../../assets/texts/en';
import type { Room } from '../../../core/records/home';
import { buildForm } from '../../../ui-kit/base/forms';
import { buildStructuredActionPayload, getStructuredActions, missingFields } from './event-actions';
import { getStructuredDeviceBlocks } from './event-details';
import { formatEventDetailValue, getEventDetailLabel } from './event-values';

const rooms = [{ id: 1, title: 'Hall', devices: [{ device_id: 7, ident: 'lamp', title: 'Lamp' }] }] as Room[];
const sources = { texts: LOCALIZATION_EN, rooms };

// Scores from 0 to 1 are shares, so 0.873 gives 87% and 5 stays 5. The same moment is given in
// seconds and in milliseconds and must read alike. Among the devices, the text '7' finds device_id
// 7, and 9 matches nothing.
it.each<[string, unknown, string]>([
  ['score', 0.873, '87%'],
  ['score', 5, '5'],
  ['requires_confirmation', 0, 'No'],
  ['start_time', new Date(2020, 4, 2, 3).getTime() / 1000, '03:00:00 02/05/2020'],
  ['start_time', new Date(2020, 4, 2, 3).getTime(), '03:00:00 02/05/2020'],
  ['end_time', 'never', 'never'],
  [
    'devices',
    ['7', { ident: 'lamp' }, { name: 'Door', room: 'Porch', description: 'open' }, 9],
    'Lamp (Hall)\nLamp (Hall)\nDoor (Porch): open\nUnknown device: 9',
  ],
  ['zones', ['a', 1], 'a\n1'],
  ['other', { a: 1 }, '{\n  "a": 1\n}'],
])('writes %s %o', (key, value, text) => expect(formatEventDetailValue(key, value, sources)).toBe(text));

it('names what it knows, and makes other keys readable', () => {
  expect(
    ['', 'reason', 'severity', 'door_left_open'].map((key) => getEventDetailLabel(key, sources)),
  ).toEqual(['Value', 'Reason', 'Severity', 'Door Left Open']);
  // The device has no severity, so the event's warn is taken and normalized; the zone goes into
  // the title, which leaves open as the one detail.
  const [block] = getStructuredDeviceBlocks(
    { severity: 'warn', devices: [{ title: 'Window', zone: 'Hall', open: true }] },
    sources,
  );
  expect(block).toEqual({
    title: 'Window (Hall)',
    severity: 'warning',
    details: [{ label: 'Open', value: 'true' }],
  });
});

it('sends what was typed; an empty number says nothing, and what is required is asked for', () => {
  // The last field has no name and must vanish, as there is no key to send its value under.
  const fields = [
    { name: 'minutes', kind: 'number', required: true },
    { name: 'level', kind: 'number', default: 3 },
    { name: 'quiet', kind: 'boolean' },
    { name: 'note' },
    { label: 'no name' },
  ];
  // An id of 0 counts as present, whereas the second action below is dropped for its empty title.
  const offered = {
    id: 0,
    title: 'Heat',
    payload: { minutes: 30, by: 'x', quiet: '1' },
    payload_schema: { fields },
  };
  const [action] = getStructuredActions({ actions: [offered, { id: 2, title: '' }] }, (inputs) =>
    buildForm(inputs, 'truthy'),
  );
  // The preset supplies minutes, the default supplies level, quiet turns from '1' into true, and
  // by passes through without a field.
  expect(buildStructuredActionPayload(action)).toEqual({
    minutes: 30,
    by: 'x',
    quiet: true,
    level: 3,
    note: '',
  });
  action.form.patchValue({ minutes: null, level: '21' });
  expect(missingFields(action)).toEqual(['minutes']);
  // The preset of 30 does not come back for the emptied minutes; the key is gone altogether.
  expect(buildStructuredActionPayload(action)).toEqual({ by: 'x', quiet: true, level: 21, note: '' });
});
