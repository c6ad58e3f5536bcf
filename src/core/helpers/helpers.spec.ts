/*
 * Runs small helpers on fixed inputs, many of them at an edge: empty values, ties, places past the
 * end. Two cases touch more than their own values: one replaces `console.log` for a single call,
 * the other sets a style on the body and removes it at the end.
 */
import { arrayBufferToBase64 } from './bytes';
import { copyFields } from './copy-fields';
import { cssVar, cssVarList } from './css-vars';
import { dateText } from './dates';
import { moveArrayItem, shuffleArray } from './arrays';
import { swipeDirection } from './gestures';
import { jsonStringify } from './json';
import { redactAddress, redactField } from './redact';
import { roomColorClass } from './room-color';
import { sortByZoneThenTitle } from './sort';

it('writes no JSON for a value that has none', () => {
  // The circle makes `JSON.stringify` throw, which the helper logs; this keeps that one message
  // out of the test output.
  vi.spyOn(console, 'log').mockReturnValueOnce(undefined);
  const circle: Record<string, unknown> = {};
  circle['self'] = circle;
  expect(jsonStringify(circle)).toBe('');
  expect(jsonStringify(undefined)).toBe('');
});

it('moves within a list, and past its end', () => {
  expect(moveArrayItem(['a', 'b', 'c'], 2, 0)).toEqual(['c', 'a', 'b']);
  // The list first grows to six places; then "a" is taken out, the rest moves down by one, and "a"
  // goes in at 5.
  expect(moveArrayItem(['a', 'b', 'c'], 0, 5)).toEqual(['b', 'c', undefined, undefined, undefined, 'a']);
});

it('shuffles without losing anything', () => {
  const list = Array.from({ length: 50 }, (_, at) => at);
  const shuffled = shuffleArray([...list]);
  expect(shuffled).not.toEqual(list);
  // `sort` works in place, so this must come after the check that the order has changed.
  expect(shuffled.sort((a, b) => a - b)).toEqual(list);
});

// With the threshold of 50, a way of exactly 50 is no swipe. 60 against 60 is a tie and counts as
// vertical; 61 against 60 is horizontal.
it.each([
  [60, 0, 0, 60, 'down'],
  [60, 0, 60, 0, 'up'],
  [61, 0, 0, 60, 'left'],
  [0, 61, 0, 60, 'right'],
  [50, 0, 0, 0, 'none'],
] as const)('swipes %i→%i, %i→%i: %s', (startX, endX, startY, endY, direction) => {
  expect(swipeDirection(startX, endX, startY, endY)).toBe(direction);
});

it.each([
  [6, false, 'room-1-inactive'],
  [5, true, 'room-6-active'],
  [0, false, 'room-0-active'],
  [-1, true, 'room-6-active'],
])('colours room %i (%s) as %s', (id, active, name) => {
  expect(roomColorClass(id, active)).toEqual({ [name]: true });
});

it('sorts by zone, then title; what is in no zone first', () => {
  const items = [
    { title: 'b', zone_id: 1 },
    { title: 'a', zone_id: 1 },
    { title: 'lost', zone_id: 9 },
    { title: 'z', zone_id: 2 },
  ];
  // No zone has the id 9, so "lost" counts as being in none. Zones go by name, not by id: zone 2
  // comes before zone 1.
  const zones = [
    { id: 1, name: 'Кухня' },
    { id: 2, name: 'Ёлка' },
  ];
  expect(sortByZoneThenTitle(items, zones).map((item) => item.title)).toEqual(['lost', 'z', 'a', 'b']);
  const named = [{ title: 'a', zone_name: 'Hall' }, { title: 'b' }];
  expect(sortByZoneThenTitle(named).map((item) => item.title)).toEqual(['b', 'a']);
});

it('copies fields from outside, but nothing that changes what the object is', () => {
  class Record {
    name = '';
    get address() {
      return 'computed';
    }
  }
  // `JSON.parse` makes `__proto__` an ordinary field of its own; in an object literal it would set
  // the prototype, and the case would test nothing.
  const outside = JSON.parse(
    '{"name":"x","extra":1,"address":"y","constructor":2,"__proto__":{"admin":true}}',
  );
  const record = copyFields(new Record(), outside);
  expect({ ...record }).toEqual({ name: 'x', extra: 1 });
  expect(record.address).toBe('computed');
  expect(record).toBeInstanceOf(Record);
  expect(record).not.toHaveProperty('admin');
});

it('reads theme values', () => {
  document.body.style.setProperty('--list', ' rgb(1, 2, calc(1, 2)) ,, #fff ');
  expect(cssVarList('--list')).toEqual(['rgb(1, 2, calc(1, 2))', '#fff']);
  expect(cssVar('--nowhere')).toBe('');
  expect(cssVarList('--nowhere')).toEqual([]);
  document.body.removeAttribute('style');
});

it('writes bytes as base64, however many', () => {
  expect(arrayBufferToBase64(new Uint8Array([255, 0]).buffer)).toBe('/wA=');
  // 200,001 bytes are 66,667 groups of three, each giving four characters, with no padding.
  expect(arrayBufferToBase64(new Uint8Array(200_001))).toHaveLength(266_668);
});

it('writes dates in digits', () => {
  // Months count from 0 in a `Date`, so 1 is February.
  expect(dateText(new Date(2024, 1, 3, 4, 5, 6), 'dd.MM.yyyy HH:mm:ss, yy')).toBe('03.02.2024 04:05:06, 24');
});

it('masks secrets', () => {
  expect(redactAddress('GET (https://h/a?token=a.b-c&server_id=vesk-1&session=2&page=2): failed')).toBe(
    'GET (https://h/a?token=<<<TOKEN>>>&server_id=<<<SERVER_ID>>>&session=<<<SESSION>>>&page=2): failed',
  );
  expect(redactAddress(`{"params":"{\\"key\\":\\"${'ab'.repeat(32)}\\"}"}`)).toBe(
    '{"params":"{\\"key\\":\\"***\\"}"}',
  );
  // The empty password stays empty instead of being masked.
  const record = { token: 't', key: 'ab'.repeat(32), name: 'Home', empty: { password: '' } };
  expect(jsonStringify(record, redactField)).toBe(
    '{"token":"***","key":"***","name":"Home","empty":{"password":""}}',
  );
});
