/*
 * Draws the list inside a host component and checks what clicks, touches and timers leave behind.
 * A test hands zones to `show`, acts on the DOM and then reads the host's `events`, filled by
 * `note`, or the record objects themselves, because the list writes `visible`, `width` and
 * `selected` straight into them. Fixture, host and element are shared and made anew before each
 * test. The clock is fake, so a hold or a delayed event comes when the test advances it. The last
 * test asks the column split directly, without the DOM.
 */
import { Component, ViewChild } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { animationClasses } from '../../core/ui/animation-classes';
import { kitProviders } from '../../testing/kit';
import { touch } from '../../testing/touch';
import { IndependentColumns } from './independent-columns';
import { ListComponent } from './list.component';
import type { ListCategory, ListItem } from './list-records';

/**
 * The list knows these fields by the strings in the host's template: `devices` as `itemsName`,
 * `desc` as `categoryDesc`, `ready` as `itemActionsVisible`. Rename them in both places.
 */
interface Zone extends ListCategory {
  barred?: boolean;
  desc?: string;
  devices?: (ListItem & { name: string; ready?: boolean })[];
}

/**
 * Listening to `onLongClick` matters, as the hold timer does nothing while nobody observes it. The
 * width leaves room for a touch that starts 300 px before the end of a row.
 */
@Component({
  imports: [ListComponent],
  template: `
    <app-list
      itemsName="devices"
      categoryDesc="desc"
      itemActionsVisible="ready"
      [categories]="zones"
      [editMode]="editing"
      [addTitle]="addTitle"
      [categoryLeftIcon]="'edit'"
      [itemsVisibleCheck]="true"
      [icon]="icon"
      [independentColumns]="inColumns"
      (onClick)="note('click', $event)"
      (onSelectCategory)="note('select', $event)"
      (onLongClick)="note('hold', $event)"
      (onEdit)="note('edit', { item: $event })"
      (onDelete)="note('delete', { item: $event })"
      (onAdd)="note('add')"
    />
  `,
  styles: ':host { display: block; width: 400px }',
})
class HostComponent {
  @ViewChild(ListComponent) list!: ListComponent<Zone>;
  zones: Zone[] = [];
  editing = false;
  inColumns = false;
  icon = true;
  addTitle = '';
  readonly events: string[] = [];

  /**
   * Looks for the presence of `last_state`, not its value: a header not opened before logs `select
   * Hall undefined`, a row just `click lamp`.
   */
  note(what: string, event?: { item: { name?: string | null }; last_state?: boolean }): void {
    const state = event && 'last_state' in event ? ` ${event.last_state}` : '';
    this.events.push(`${what} ${event?.item.name ?? ''}${state}`.trim());
  }
}

let fixture: ComponentFixture<HostComponent>;
let host: HostComponent;
let element: HTMLElement;

beforeEach(() => {
  vi.useFakeTimers();
  TestBed.configureTestingModule({
    providers: kitProviders({
      // Calls the real class builder, because the test of the counts looks for
      // `animate__fadeInRight` in the DOM.
      getAnimationClasses: (name = '', extra: string | Record<string, unknown> = '') =>
        animationClasses(true, name, extra),
    }),
  });
  fixture = TestBed.createComponent(HostComponent);
  host = fixture.componentInstance;
  element = fixture.nativeElement;
});

afterEach(() => vi.useRealTimers());

/**
 * Runs the timers that are due at once between two passes, so that what the first pass put off by
 * a zero timeout is drawn as well.
 */
function show(zones: Zone[]): void {
  host.zones = zones;
  fixture.detectChanges();
  vi.advanceTimersByTime(0);
  fixture.detectChanges();
}

const many = (count: number): Zone[] => Array.from({ length: count }, (_, id) => ({ id, name: `${id}` }));
const texts = (selector: string): string[] =>
  [...element.querySelectorAll(selector)].map((one) => one.textContent.trim());

// The counts stand in pairs on both sides of a limit: from 11 on there is a second add button,
// from 50 on no animation, from 101 on a scroll bar.
it.each([
  [10, { adds: 1, animated: true, scrollBar: false }],
  [11, { adds: 2, animated: true, scrollBar: false }],
  [49, { adds: 2, animated: true, scrollBar: false }],
  [50, { adds: 2, animated: false, scrollBar: false }],
  [100, { adds: 2, animated: false, scrollBar: false }],
  [101, { adds: 2, animated: false, scrollBar: true }],
])('%i categories', (count, expected) => {
  host.addTitle = 'Add';
  show(many(count));
  const adds = element.querySelectorAll('.add').length;
  const animated = element.querySelector('.category.md6.animate__fadeInRight') !== null;
  const scrollBar = element.querySelector('app-perfect-scrollbar.active') !== null;
  expect({ adds, animated, scrollBar }).toEqual(expected);
});

// The last `.add` is the one below the categories. Its delay must not grow with their number, or
// it would appear long after the rest.
it('shows what stands below 200 categories as soon as what stands below ten', () => {
  host.addTitle = 'Add';
  show(many(200));
  expect([...element.querySelectorAll<HTMLElement>('.add')].at(-1)!.style.animationDelay).toBe('0.5s');
});

it('stands every value of a table below its heading', () => {
  const itemFields = ['name', 'value', 'date'].map((key) => ({ key, name: key }));
  // One value is far too long for its column and one is empty: cells sized by their content would
  // drift away from the headings. Both icon settings are tried, since an icon takes room at the
  // start of a row.
  const row = { name: 'Electricity, day and night together, with the garage', value: '20 418 kWh', date: '' };
  for (const icon of [true, false]) {
    host.icon = icon;
    show([{ name: 'Meters', expanded: true, itemFields, devices: [row] }]);
    const places = (line: string) =>
      [...element.querySelectorAll(`${line} .cell`)].map((cell) => cell.getBoundingClientRect().left);
    expect(places('.headings')).toEqual(places('.row'));
  }
});

describe('a row', () => {
  let rows: NonNullable<Zone['devices']>;
  let lines: HTMLElement[];

  // The tests keep these same row objects, so they can read what a gesture wrote without asking
  // the list.
  beforeEach(() => {
    rows = [
      { name: 'lamp', ready: true },
      { name: 'fan', ready: true },
      { name: 'gate', ready: false },
    ];
    show([{ name: 'Kitchen', expanded: true, devices: rows }]);
    lines = [...element.querySelectorAll<HTMLElement>('.row')];
  });

  /** From 50 px before the end of a row; returns how wide the panel was under the finger. */
  function swipe(row: number, dx: number, dy = 0, from = 50): string | null | undefined {
    const { right, top } = lines[row].getBoundingClientRect();
    const [x, y] = [right - from, top + 20];
    touch('touchstart', lines[row], x, y);
    touch('touchmove', lines[row], x + dx, y + dy);
    // Must be read before the release: both settling and cancelling set `width` back to null.
    const { width } = rows[row];
    touch('touchend', lines[row], x + dx, y + dy);
    fixture.detectChanges();
    return width;
  }

  // Two buttons make a full width of 130 px, so a pull of 200 stops there. A release opens the
  // panel with more than 30 px across and less than 30 up or down, so -30 and a drop of 30 both
  // just fail. Pulling 40 while going down 60 counts as scrolling and sets no width. A start 101
  // px from the end lies outside the pull area of 100.
  it.each([
    ['far to the left', -200, 0, 50, '130px', true],
    ['a little', -40, 0, 50, '40px', true],
    ['too little', -30, 0, 50, '30px', false],
    ['across', -60, 30, 50, '60px', false],
    ['downwards', -40, 60, 50, undefined, false],
    ['to the right', 40, 0, 50, '0px', false],
    ['from its middle', -40, 0, 101, undefined, false],
  ])('swiped %s', (_name, dx, dy, from, width, open) => {
    expect(swipe(0, dx, dy, from) ?? undefined).toBe(width);
    expect([Boolean(rows[0].visible), rows[0].width ?? null]).toEqual([open, null]);
    expect(element.querySelectorAll('app-list-actions app-button').length).toBe(open ? 2 : 0);
  });

  // The removed icon no longer bubbles its events to the list, so the end must be heard on the
  // touched element. If it were lost, the hold timer would fire within the second and the click on
  // the fan would be swallowed.
  it('hears the end of a touch whose place was drawn anew', () => {
    const place = lines[0].querySelector('.icon')!;
    const { right } = lines[0].getBoundingClientRect();
    touch('touchstart', place, right - 10, 10);
    place.remove();
    touch('touchend', place, right - 10, 10);
    vi.advanceTimersByTime(1000);
    lines[1].click();
    expect(host.events).toEqual(['click fan']);
  });

  it('closes by a swipe back from anywhere, and when another one opens', () => {
    swipe(0, -60);
    // An open panel starts from its full width: 130 - 40 = 90 px. While the last pressed record is
    // open, the pull area does not apply, hence the start at 300.
    expect(swipe(0, 40, 0, 300)).toBe('90px');
    expect(rows[0].visible).toBe(false);
    swipe(0, -60);
    swipe(1, -60);
    // The gate is not ready, so nothing opens, yet the fan closes: `settle` closes the others
    // before it asks whether the actions are barred.
    swipe(2, -60);
    expect(rows.map(({ visible }) => Boolean(visible))).toEqual([false, false, false]);
  });

  it('opens and closes with the right button and the menu key too', () => {
    const ask = (row: number, pointerType = '') => {
      const event = new PointerEvent('contextmenu', { bubbles: true, cancelable: true, pointerType });
      lines[row].querySelector('.title')!.dispatchEvent(event);
      return [event.defaultPrevented, ...rows.map(({ visible }) => Boolean(visible))];
    };
    expect(ask(0, 'mouse')).toEqual([true, true, false, false]);
    expect(ask(1)).toEqual([true, false, true, false]);
    expect(ask(1)).toEqual([true, false, false, false]);
    // A touch that is held also brings up `contextmenu`; it is left alone, as fingers have the
    // swipe. For the barred gate below, the browser likewise keeps its own menu.
    expect(ask(0, 'touch')).toEqual([false, false, false, false]);
    expect(ask(2, 'mouse')).toEqual([false, false, false, false]);
  });

  // The first click only uses up `suppressClick`, which the end of the swipe has set; the second
  // one counts.
  it('takes the tap after a swipe for its end', () => {
    swipe(0, -60);
    lines[1].click();
    expect(host.events).toEqual([]);
    lines[1].click();
    expect(host.events).toEqual(['click fan']);
    // The pressed row keeps its panel; that of others closes.
    expect(rows[0].visible).toBe(true);
  });

  it('is held for a second', () => {
    const { right } = lines[0].getBoundingClientRect();
    touch('touchstart', lines[0], right - 10, 10);
    vi.advanceTimersByTime(1000);
    touch('touchend', lines[0], right - 10, 10);
    lines[0].click();
    // The hold is told 100 ms after the release. Until then `longClick` stays set, and the click
    // that follows the release is dropped.
    expect(host.events).toEqual([]);
    vi.advanceTimersByTime(100);
    lines[0].click();
    expect(host.events).toEqual(['hold lamp', 'click lamp']);

    // The browser took the finger to scroll: neither a hold nor a block for later clicks.
    touch('touchstart', lines[0], right - 10, 10);
    vi.advanceTimersByTime(1000);
    touch('touchcancel', lines[0], right - 10, 10);
    vi.advanceTimersByTime(100);
    lines[0].click();
    expect(host.events).toEqual(['hold lamp', 'click lamp', 'click lamp']);
  });

  it('is chosen in edit mode; otherwise a click puts all categories back', () => {
    host.editing = true;
    fixture.detectChanges();
    lines[1].click();
    lines[1].click();
    lines[0].click();
    // Two clicks choose the fan and let it go again, which leaves false; the gate was never
    // touched and stays undefined.
    expect(rows.map(({ selected }) => selected)).toEqual([true, false, undefined]);
    host.editing = false;
    host.zones.push({ name: 'Hall', visible: true, devices: [] });
    fixture.detectChanges();
    lines[0].click();
    // Hall goes back to its `expanded`, which it does not have, so the result is undefined and not
    // false.
    expect(host.zones[1].visible).toBeUndefined();
  });
});

it('tells a click on a header and leaves the opening to its parent', () => {
  show([{ name: 'Hall', desc: '<b>3</b><img src="x" onerror="alert(1)">', devices: [{ name: 'lamp' }] }]);
  expect(element.querySelector('.description')!.innerHTML).toBe('<b>3</b><img src="x">');
  element.querySelector<HTMLElement>('.trailing')!.click();
  expect([host.events, texts('.row')]).toEqual([['select Hall undefined'], []]);
  host.zones[0].visible = true;
  fixture.detectChanges();
  expect(texts('.row')).toEqual(['lamp']);

  // While nobody listened to `onIconCategory`, a click on the trailing part counted as one on the
  // header. From here on it has an event of its own, and the title still selects.
  host.list.onIconCategory.subscribe((zone) => host.events.push(`icon ${zone.name}`));
  fixture.detectChanges();
  element.querySelector<HTMLElement>('.trailing')!.click();
  element.querySelector<HTMLElement>('.title')!.click();
  expect(host.events).toEqual(['select Hall undefined', 'icon Hall', 'select Hall true']);
});

it('closes what its columns still show of a page that was loaded again', () => {
  const loaded = (): Zone[] => [{ id: 1, expanded: true, devices: [{ name: 'lamp' }, { name: 'fan' }] }];
  const shown = loaded();
  host.inColumns = true;
  show(shown);
  // The new records have the same id, so the cached columns are kept and the rows on screen still
  // belong to `shown`, not to `host.zones`. Closing must reach those drawn records, or the lamp's
  // panel would stay open.
  show(loaded());
  shown[0].devices![0].visible = true;
  element.querySelectorAll<HTMLElement>('.row')[1].click();
  expect([host.events, shown[0].devices![0].visible]).toEqual([['click fan'], false]);
});

it('keeps categories in their columns while their page is loaded again', () => {
  const width = vi.spyOn(window, 'innerWidth', 'get');
  const columns = new IndependentColumns<ListCategory>();
  const first = ['a', 'b', 'c', 'd', 'e'].map((id) => ({ id }));
  const drawn = () =>
    columns.independentCategoryColumns(first).map((one) => one.map((it) => it.category.id).join(''));

  // The widths are the limits of `columnCount`, with 959 just below the first. Categories are
  // dealt out by index modulo the count: with three columns, e has index 4 and 4 % 3 = 1, so it
  // lands under b.
  for (const [pixels, expected] of [
    [959, ['abcde']],
    [960, ['ace', 'bd']],
    [1281, ['ad', 'be', 'c']],
    [1904, ['ae', 'b', 'c', 'd']],
  ] as const) {
    width.mockReturnValue(pixels);
    columns.updateIndependentColumnCount();
    expect(drawn()).toEqual(expected);
  }
  // New objects with equal ids give the same cache key, so the first objects come back; `toBe`
  // checks identity, not likeness.
  const again = first.map(({ id }) => ({ id }));
  expect(columns.independentCategoryColumns(again)[0][0].category).toBe(first[0]);
  width.mockRestore();
});
