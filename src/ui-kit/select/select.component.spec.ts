/*
 * Drives the drop-down through its rendered DOM and checks what lands in the form, what is emitted
 * and what the user reads. Each component test gets its select from `open`, which sets the inputs,
 * runs the first change detection and returns helpers that act and then wait for the view to
 * settle. The form group stays in the test's hands, so its value can be compared with the shown
 * text. The table at the end needs no component: it checks the scroll arithmetic alone.
 */
import { TestBed } from '@angular/core/testing';
import { FormControl, FormGroup } from '@angular/forms';
import { SelectComponent } from './select.component';
import { shiftIntoBand } from './visible-band';

/**
 * The third option is hidden, so an unfiltered list of these shows two rows.
 */
const items = [
  { id: 'a', title: 'Альфа' },
  { id: 'b', title: 'Бета' },
  { id: 'c', title: 'Гамма', hidden2: true },
];

function open(inputs: Record<string, unknown>) {
  const fixture = TestBed.createComponent(SelectComponent);
  // `items` keeps its first place even when `inputs` replaces it, so its setter first runs before
  // there is a form to adjust.
  for (const [name, value] of Object.entries({ items, title: 'Select', ...inputs })) {
    fixture.componentRef.setInput(name, value);
  }
  const chosen = vi.fn();
  fixture.componentInstance.onSelect.subscribe(chosen);
  fixture.autoDetectChanges();
  const host: HTMLElement = fixture.nativeElement;
  const find = (selector: string) => host.querySelector<HTMLElement>(selector);
  const options = () => [...host.querySelectorAll('.option')].map((row) => row.textContent?.trim());
  return {
    host,
    chosen,
    find,
    options,
    replace: (options: unknown) => fixture.componentRef.setInput('items', options),
    settled: () => fixture.whenStable(),
    /** What the closed field says. */
    shown: () => find('.field .text')?.textContent?.trim(),
    toggle: async () => {
      find('.field')!.click();
      await fixture.whenStable();
    },
    // The index counts the rows as rendered: hidden and filtered options have none, while the row
    // that creates a text has one.
    pick: async (index: number) => {
      host.querySelectorAll<HTMLElement>('.option')[index].click();
      await fixture.whenStable();
    },
    type: async (text: string) => {
      const field = host.querySelector('input')!;
      field.value = text;
      field.dispatchEvent(new Event('input'));
      await fixture.whenStable();
    },
  };
}

const form = (value: unknown, manual = '') =>
  new FormGroup({ key: new FormControl<unknown>(value), manual: new FormControl<string | null>(manual) });

// `void` keeps the hook from returning the spy, since Vitest would call a returned function as
// cleanup.
beforeEach(() => void vi.spyOn(console, 'log').mockReturnValue(undefined));

it('chooses an option of a form and clears it', async () => {
  const group = form('a');
  const select = open({ form: group, key: 'key', modern: true });
  expect(select.shown()).toBe('Альфа');
  await select.toggle();
  expect(select.options()).toEqual(['Альфа', 'Бета']);
  await select.pick(1);
  expect([group.value.key, select.shown(), select.options()]).toEqual(['b', 'Бета', []]);
  select.find('.field-icon')!.click();
  expect(group.value.key).toBeNull();
  // A clear emits too, with undefined in place of an option.
  expect(select.chosen.mock.calls).toEqual([[items[1]], [undefined]]);
});

it('stores the value of an option that has no id with the first choice', async () => {
  const group = form(null);
  const option: Record<string, unknown> = { value: 0, title: 'Off' };
  const select = open({ form: group, key: 'key', items: [option] });
  await select.toggle();
  await select.pick(0);
  // The id is written onto the caller's own object, and 0 counts as a value although it is falsy.
  expect([group.value.key, option['id']]).toEqual([0, 0]);
});

it('takes several options, from whatever the form held', async () => {
  const group = form('a');
  const select = open({ form: group, key: 'key', multi: true });
  // The single 'a' was wrapped into a list when the select was initialised, before any click.
  expect([group.value.key, select.shown()]).toEqual([['a'], 'Альфа']);
  await select.toggle();
  await select.pick(1);
  // With `multi` a pick leaves the panel open, hence two rows still; picking a chosen row again
  // takes it out.
  expect([group.value.key, select.shown(), select.options().length]).toEqual([['a', 'b'], 'Альфа, Бета', 2]);
  await select.pick(0);
  expect(group.value.key).toEqual(['b']);
});

it('knows the stored choices among options that have no id yet', async () => {
  const group = form(1);
  const off = { value: 0, title: 0 };
  const select = open({
    form: group,
    key: 'key',
    multi: true,
    modern: true,
    items: [off, { value: 1, title: 'On' }],
  });
  expect(select.shown()).toBe('On');
  await select.toggle();
  expect(select.find('.option.active')?.textContent?.trim()).toBe('On');
  await select.pick(0);
  // The text follows the order of choosing, [1, 0], and not that of the list; the numeric title 0
  // becomes '0' before empty titles are dropped.
  expect([group.value.key, select.shown(), select.options()]).toEqual([[1, 0], 'On, 0', ['0', 'On']]);
});

it('takes out of the form what is no choice any more', async () => {
  const left = async (value: unknown, inputs = {}) => {
    const group = form(value);
    const select = open({ form: group, key: 'key', modern: true, ...inputs });
    // The list is asked for anew.
    for (const options of [[], items.slice(1)]) {
      // The empty list must not count as the last offer: 'a' is dropped only when a filled list
      // arrives without it, and 'b' has to survive the gap in between.
      select.replace(options);
      await select.settled();
    }
    return group.value.key;
  };
  expect([await left('a'), await left('b')]).toEqual([null, 'b']);
  // One that never was a choice may be offered later.
  expect(await left(['a', 'b', 'new'], { multi: true })).toEqual(['b', 'new']);
});

it('keeps the focus on an option while the options come anew', async () => {
  const select = open({ form: form(null), key: 'key', modern: true });
  await select.toggle();
  select.host.querySelectorAll<HTMLElement>('.option')[1].focus();
  // Cloned options share no identity with the old ones and the new first row moves every index, so
  // only the id can tie the focused row to its option.
  select.replace(structuredClone([{ id: 'new', title: 'Новая' }, ...items]));
  await select.settled();
  expect(document.activeElement?.textContent?.trim()).toBe('Бета');
});

it('takes free text as it is typed, and only then', async () => {
  const group = form('a');
  const select = open({ form: group, key: 'key', modern: true, manualInput: { id: 'manual' } });
  await select.toggle();
  expect(group.value).toEqual({ key: 'a', manual: '' });
  await select.type('бе ');
  expect(group.value).toEqual({ key: null, manual: 'бе' });
  // The search keeps the trailing space, so 'БЕ ' is not found in 'БЕТА' and only the row for
  // creating remains; the form gets the trimmed text.
  expect(select.options()).toEqual(['Создать "бе"']);
  await select.pick(0);
  expect(select.chosen).toHaveBeenCalledWith({ id: null, title: 'бе' });
  expect([group.value, select.shown()]).toEqual([{ key: null, manual: 'бе' }, 'бе']);

  await select.toggle();
  // Reopening puts the stored text back into the search field; it has to be emptied before both
  // options are listed again.
  expect(select.host.querySelector('input')!.value).toBe('бе');
  await select.type('');
  await select.pick(1);
  expect(group.value).toEqual({ key: 'b', manual: '' });
});

it('offers a search among more than twenty options', async () => {
  const many = (count: number) =>
    Array.from({ length: count }, (_, id) => ({ id, title: id === 7 ? 7 : `Option ${id}` }));
  const few = open({ items: many(20) });
  await few.toggle();
  expect(few.find('input')).toBeNull();
  const select = open({ items: many(21) });
  await select.toggle();
  await select.type('OPTION 2');
  // Case is ignored, and the numeric title among the options must not break the search.
  expect(select.options()).toEqual(['Option 2', 'Option 20']);
  await select.pick(1);
  await select.toggle();
  // Each opening starts with an empty search, so the earlier text no longer filters.
  expect(select.options()).toHaveLength(21);
});

it.each([
  ['a press elsewhere', () => document.body, new PointerEvent('pointerdown', { bubbles: true })],
  ['Escape', (field: Node) => field, new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })],
])('is closed by %s in the modern look only', async (_, targetOf, event) => {
  // One event object serves both rounds, which works because each dispatch has ended before the
  // next begins.
  for (const modern of [true, false]) {
    const select = open({ modern });
    await select.toggle();
    targetOf(select.find('.field')!).dispatchEvent(event);
    await select.settled();
    expect(select.options()).toHaveLength(modern ? 0 : 2);
  }
});

it('holds no control inside another one, open or closed', async () => {
  const select = open({ form: form('a'), key: 'key', modern: true, manualInput: { id: 'manual' } });
  const nested = () => select.host.querySelectorAll('[role=button] :is(button, input)').length;
  // The first number proves that a control is rendered at all; without it, zero nested ones would
  // prove nothing.
  expect([select.host.querySelectorAll('button').length, nested()]).toEqual([1, 0]);
  await select.toggle();
  expect([select.host.querySelectorAll('input').length, nested()]).toEqual([1, 0]);
});

it('neither opens nor clears when it is read-only', async () => {
  const select = open({ value: 'a', readOnly: true });
  await select.toggle();
  select.find('.field-icon')!.click();
  expect([select.options(), select.chosen.mock.calls]).toEqual([[], []]);
});

it('scrolls the opened panel into what is visible of its page', async () => {
  const page = document.createElement('div');
  page.style.cssText = 'height: 300px; overflow: auto';
  const space = document.createElement('div');
  space.style.height = '240px';
  const select = open({ settings: true, modern: true });
  select.host.replaceWith(page);
  // The space above pushes the select towards the lower edge of the page, and its copy below
  // leaves room to scroll.
  page.append(space, select.host, space.cloneNode());
  await select.toggle();
  // Scrolling may be animated, so the position is polled until the panel ends 12 pixels above the
  // lower edge, the margin of the band.
  await vi.waitFor(() => {
    const panel = select.find('.options')!.getBoundingClientRect();
    expect(Math.round(page.getBoundingClientRect().bottom - panel.bottom)).toBe(12);
  });
  page.remove();
});

// Positive shifts scroll down. Below: 350 - 300 + 12 = 62. Above: 50 - 100 - 12 = -62. A box of
// 300 cannot fit a band of 200, so its top counts: 200 - 100 - 12 = 88.
it.each([
  ['inside', { top: 120, bottom: 180 }, 0],
  ['below', { top: 250, bottom: 350 }, 62],
  ['above', { top: 50, bottom: 150 }, -62],
  ['too tall', { top: 200, bottom: 500 }, 88],
])('a panel %s its band', (_, box, shift) => {
  expect(shiftIntoBand(box, { top: 100, bottom: 300 })).toBe(shift);
});
