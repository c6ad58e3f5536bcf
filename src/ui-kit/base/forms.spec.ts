/*
 * Checks the e-mail pattern, the starting values under both default rules, and which validators
 * object to a value.
 */
import { FormArray } from '@angular/forms';
import { buildForm, buildInput, EMAIL_PATTERN } from './forms';

it.each([
  ['a.b@c-d.org', true],
  ['"a b"@c.org', true],
  ['a@[10.0.0.1]', true],
  ['a@localhost', false],
  ['a..b@c.org', false],
  ['a@c.o', false],
  ['a b@c.org', false],
])('e-mail address %s: %s', (text, expected) => {
  expect(EMAIL_PATTERN.test(text)).toBe(expected);
});

it('starts with the defaults that the screen, or the control, takes for such', () => {
  // "none" comes twice, and the later input replaces the earlier. The grouped one ignores its
  // default 1 and starts as an empty list.
  const inputs = [
    { name: 'zero', defaultValue: 0 },
    { name: 'none' },
    { name: 'rooms', group: 'rooms', defaultValue: 1 },
    { name: 'none', defaultValue: 'later' },
  ];
  expect(buildForm(inputs, 'defined').value).toEqual({ zero: 0, none: 'later', rooms: [] });
  // 0 is defined but not truthy, so here it gives way to an empty string.
  expect(buildForm(inputs, 'truthy').value).toEqual({ zero: '', none: 'later', rooms: [] });
  expect(buildForm(inputs, 'truthy').controls['rooms']).toBeInstanceOf(FormArray);
});

// On an empty text only `required` objects; length and pattern let it pass.
it.each([
  ['', { required: true, minLength: 2, number: true }, ['required']],
  ['', { minLength: 2, email: true }, null],
  ['x', { minLength: 2, number: true }, ['minlength', 'pattern']],
  ['007', { maxLength: 2, number: true }, ['maxlength']],
])('checks "%s" against %o', (defaultValue, rules, errors) => {
  const control = buildInput({ name: 'x', defaultValue, ...rules }, 'defined');
  // A valid control has null for errors, which passes through. The names come in the order in
  // which `buildInput` adds the validators.
  expect(control.errors && Object.keys(control.errors)).toEqual(errors);
});
