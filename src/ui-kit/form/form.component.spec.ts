/*
 * Checks the form from its visibility rules up to the drawn rows, errors, focus and calendars.
 * Most tests go through `open`, which draws a descriptor list against a form group, either built
 * from that list or handed over by the test. Errors live in the shared `UiService` and are found
 * by field name, so two forms in one test see the same ones. The rule tests call
 * `updateVisibility` directly and need no component.
 */
import { TestBed } from '@angular/core/testing';
import { FormControl, FormGroup } from '@angular/forms';
import { periodRange } from '../../core/helpers/period';
import { UiService } from '../../core/ui/ui.service';
import { buildForm, type InputDescriptor } from '../base/forms';
import { FormComponent } from './form.component';
import { updateVisibility } from './visibility';

/**
 * A test passes its own form when a second component is to go on with the values or errors of a
 * first one.
 */
function open(inputs: InputDescriptor[], form = buildForm(inputs, 'defined')) {
  const fixture = TestBed.createComponent(FormComponent);
  for (const [name, value] of Object.entries({ inputs, form, modern: true })) {
    fixture.componentRef.setInput(name, value);
  }
  fixture.autoDetectChanges();
  const host: HTMLElement = fixture.nativeElement;
  return { fixture, form, host, ui: TestBed.inject(UiService) };
}

// Keeps the log out of the test output.
beforeEach(() => void vi.spyOn(console, 'log').mockReturnValue(undefined));

// Each row gives the rule, the value that `mode` holds and whether the input is shown. The
// comparison is strict, so the number 1 does not match the text "1". Where an empty value is
// wanted, 0 counts as empty, and a `visibleFieldValue` beside that rule is not looked at.
it.each<[string, Partial<InputDescriptor>, unknown, boolean]>([
  ['the wanted value', { visibleFieldValue: 'auto' }, 'auto', true],
  ['another value', { visibleFieldValue: 'auto' }, 'manual', false],
  ['a number for a text', { visibleFieldValue: '1' }, 1, false],
  ['some value', {}, 'x', true],
  ['no value', {}, '', false],
  ['no value where none is wanted', { visibleFieldEmptyValue: true }, 0, true],
  ['a value where none is wanted', { visibleFieldEmptyValue: true, visibleFieldValue: 'x' }, 'x', false],
])('an input that depends on %s', (_, rule, value, shown) => {
  const input: InputDescriptor = { name: 'a', visibleField: 'mode', ...rule };
  updateVisibility([input], new FormGroup({ mode: new FormControl(value) }));
  expect(input.hidden2).toBe(!shown);
});

// The two kinds of rule differ when the control is missing: an input is hidden, as if the value
// were null, while an option is left as it was. An option whose wanted value is 0 is left alone
// too, because only a truthy one counts as a rule.
it('hides what depends on a missing control, and options by their own rule', () => {
  const option = { id: 1, visibleField: 'mode', visibleFieldValue: 'auto' };
  const stray = { id: 2, visibleField: 'nowhere', visibleFieldValue: 'auto' };
  const zero = { id: 3, visibleField: 'mode', visibleFieldValue: 0 };
  const inputs: InputDescriptor[] = [
    { name: 'a', visibleField: 'nowhere' },
    { name: 'b', type: 'select', items: { x: option, y: stray, z: zero } },
  ];
  updateVisibility(inputs, new FormGroup({ mode: new FormControl('manual') }));
  expect([inputs[0], option, stray, zero].map((item) => (item as InputDescriptor).hidden2)).toEqual([
    true,
    true,
    undefined,
    undefined,
  ]);
});

// At first `mode` is empty, so two of the three rows are drawn. Setting the control stands for
// typing and changes no row; the tap on the switch runs the rule again, which then finds "x" and
// shows the third.
it('shows and hides rows after a choice, not while somebody types', async () => {
  const { fixture, form, host } = open([
    { name: 'mode', defaultValue: '' },
    { name: 'dependent', title: 'Dependent', visibleField: 'mode' },
    { name: 'on', type: 'checkbox', title: 'On' },
  ]);
  const rows = async () => {
    await fixture.whenStable();
    return host.querySelectorAll('.settings-field-row').length;
  };
  expect(await rows()).toBe(2);
  form.controls['mode'].setValue('x');
  fixture.detectChanges();
  expect(await rows()).toBe(2);
  host.querySelector<HTMLElement>('[role=switch]')!.click();
  expect(await rows()).toBe(3);
});

it('says what is wrong at the field, which takes the focus, and leaves no errors behind', async () => {
  const inputs: InputDescriptor[] = [{ name: 'id' }, { name: 'name', required: true }, { name: 'note' }];
  const { fixture, form, host, ui } = open(inputs);
  // An element can take the focus, and be found by its id, only while it is in the document.
  document.body.append(host);
  // The text that a screen reader would add to the focused field; it has to be the error itself.
  const describedBy = () => {
    const ids = document.activeElement?.getAttribute('aria-describedby');
    return ids && document.getElementById(ids)?.textContent;
  };
  ui.checkErrors(form, inputs);
  fixture.detectChanges();
  // The focus moves in a later turn, after the view was checked, so the test has to wait for it.
  await vi.waitFor(() => expect(describedBy()).toBe(ui.lcl.errors.required));
  expect(document.activeElement?.closest('.row')).toBe(host.querySelectorAll('.row')[1]);
  // The field says it already, so the form does not say it a second time.
  expect(host.querySelector('.message')).toBeNull();

  // A message that belongs to no field goes to the form's own line.
  ui.errors = { message: 'The cloud is asleep' };
  fixture.detectChanges();
  expect(host.querySelector('.message')?.textContent).toBe('The cloud is asleep');
  // A form with no input on show has no line for a message either.
  for (const input of inputs) input.hidden = true;
  fixture.detectChanges();
  expect(host.querySelector('.message')).toBeNull();
  // The form has seen these errors while it was drawn, so it takes them along when it ends.
  fixture.destroy();
  expect(ui.errors).toEqual({});
});

it('hands errors on to the form that takes its place, whose field takes the focus', async () => {
  const before = open([{ name: 'name' }]);
  const inputs: InputDescriptor[] = [{ name: 'note', required: true }];
  const form = buildForm(inputs, 'defined');
  before.ui.checkErrors(form, inputs);
  // Destroyed before it is drawn again, the old form has not seen the new errors. It clears only
  // the ones it has seen, so these stay for the next form.
  before.fixture.destroy();
  const { host } = open(inputs, form);
  document.body.append(host);
  await vi.waitFor(() =>
    expect(host.querySelector('.input-error')?.contains(document.activeElement)).toBe(true),
  );
});

// Both forms have a field `name`, and the one error is stored under that name. "Required" cannot
// be meant for the field that holds "Attic", so only the empty one is marked.
it('means the empty one of two forms that ask for a name', async () => {
  const inputs: InputDescriptor[] = [{ name: 'name', required: true }];
  const floor = open([{ ...inputs[0], defaultValue: 'Attic' }]);
  const room = open(inputs);
  room.ui.checkErrors(room.form, inputs);
  for (const { fixture } of [floor, room]) fixture.detectChanges();
  const marked = [floor, room].map(({ host }) => host.querySelectorAll('.input-error, .message').length);
  expect(marked).toEqual([0, 1]);
});

it('keeps the period of a calendar for the next form', async () => {
  const inputs: InputDescriptor[] = [{ name: 'date', type: 'calendar' }];
  const { fixture, form, host } = open(inputs);
  const field = () => host.querySelector('app-calendar .field')!.textContent?.trim();
  host.querySelector<HTMLElement>('app-calendar .field')!.click();
  await fixture.whenStable();
  // The third kind is period 2, where a cell is a month; the second cell is then February, month 1
  // for `Date`.
  host.querySelectorAll<HTMLElement>('.kind')[2].click();
  await fixture.whenStable();
  host.querySelectorAll<HTMLElement>('.cell')[1].click();
  const year = new Date().getFullYear();
  expect(form.value.date).toMatchObject({ period: 2, start: new Date(year, 1, 1) });
  const shown = field();
  // A new component on the same form group has nothing but the control's value to draw the period
  // from.
  const again = open(inputs, form).host.querySelector('app-calendar .field')!.textContent?.trim();
  expect(again).toBe(shown);
});

it('opens a calendar that was emptied on the days of this month', async () => {
  const { fixture, form, host } = open([
    { name: 'date', type: 'calendar', optional: true, defaultValue: periodRange(1, new Date(2020, 1, 5)) },
  ]);
  // The icon in the field empties the control. With no date left to start from, the calendar falls
  // back to today instead of the February 2020 it was made with.
  host.querySelector<HTMLElement>('app-calendar .field-icon')!.click();
  await fixture.whenStable();
  host.querySelector<HTMLElement>('app-calendar .field')!.click();
  await fixture.whenStable();
  host.querySelector<HTMLElement>('button.cell')!.click();
  const today = new Date();
  expect(form.value.date.start).toEqual(new Date(today.getFullYear(), today.getMonth(), 1));
});

it('shows markup of the hub without what could run', () => {
  // Angular warns on the console when its sanitizer drops something, as it does here.
  vi.spyOn(console, 'warn').mockReturnValue(undefined);
  const text = '<b>Step</b><img src="x" onerror="alert(1)">';
  const { host } = open([{ name: 'help', type: 'html', text }]);
  // The handler attribute is gone, while the tags and the image's source stay.
  expect(host.querySelector('.text')!.innerHTML).toBe('<b>Step</b><img src="x">');
});
