/*
 * Checks the grid functions directly, then drives a mounted calendar by clicks. `open` mounts it,
 * opens its sheet and records each emitted period as a pair of date strings, while the tests read
 * cells and labels back from the page. The page is rendered again after each click, so the next
 * lookup finds the new grid.
 */
import { TestBed } from '@angular/core/testing';
import type { PeriodRange } from '../../core/helpers/period';
import { addMonths, monthDays, monthsOfYear, weekdayNames, weeksUpTo } from './calendar-grid';
import { CalendarComponent } from './calendar.component';

const text = (date: Date) => date.toLocaleDateString('ru');

function open(period: number, date: Date) {
  const fixture = TestBed.createComponent(CalendarComponent);
  fixture.componentRef.setInput('period', period);
  fixture.componentRef.setInput('date', date);
  const picked: string[][] = [];
  // Subscribed before the first change detection, because a year is emitted while the component
  // initialises.
  fixture.componentInstance.onClick.subscribe(({ start, finish }: PeriodRange) =>
    picked.push([text(start), text(finish)]),
  );
  fixture.detectChanges();
  const host: HTMLElement = fixture.nativeElement;
  const click = (selector: string, index = 0) => {
    host.querySelectorAll<HTMLElement>(selector)[index].click();
    fixture.detectChanges();
  };
  click('.field');
  const all = (selector: string) =>
    [...host.querySelectorAll(selector)].map((cell) => cell.textContent?.trim());
  return { all, click, host, picked };
}

const [BACK, ON] = [0, 1];
const PAGE = '.navigation .field-icon';

beforeEach(() => void vi.spyOn(console, 'log').mockReturnValue(undefined));

it('lays a month out from Monday to Sunday', () => {
  const shape = (year: number, month: number) =>
    monthDays(new Date(year, month - 1, 15)).map((row) => row.length);
  // February 2021 fills exactly four weeks, so a row of one empty cell follows. October 2023
  // starts on a Sunday: 6 empty places and 31 days make 37, which already takes six rows.
  expect(shape(2021, 2)).toEqual([7, 7, 7, 7, 1]);
  expect(shape(2026, 9)).toEqual([7, 7, 7, 7, 7, 1]);
  expect(shape(2023, 10)).toEqual([7, 7, 7, 7, 7, 7]);
  expect(monthDays(new Date(2026, 8, 1))[0].map((cell) => cell.id)).toEqual([0, 1, 2, 3, 4, 5, 6]);
  expect(weekdayNames('en')[0]).toBe('Mon');
  expect(weekdayNames('ru')).toEqual(['пн', 'вт', 'ср', 'чт', 'пт', 'сб', 'вс']);
});

it('stays in the month that it moves to', () => {
  const moved = (months: number) => addMonths(new Date(2026, 0, 31, 22, 15), months).toLocaleString('ru');
  expect([moved(1), moved(-2), moved(25)]).toEqual([
    '28.02.2026, 22:15:00',
    '30.11.2025, 22:15:00',
    '29.02.2028, 22:15:00',
  ]);
  // Starting from the 31st, the day has to be set to 1 before the month changes, or February would
  // spill into March.
  expect(monthsOfYear(new Date(2026, 0, 31), 'en').map(({ title }) => title)).toEqual(
    'January February March April May June July August September October November December'.split(' '),
  );
});

it('ends the weeks before the next Monday, on a Monday with the week before', () => {
  // The 16th is a Wednesday, so the weeks end before Monday the 21st. The 14th is itself a Monday,
  // so its own week is left out.
  expect(weeksUpTo(new Date(2026, 8, 16)).at(-1)!.title).toBe('14.09 - 20.09');
  expect(weeksUpTo(new Date(2026, 8, 14)).at(-1)!.title).toBe('07.09 - 13.09');
});

it('pages back and forth through the same weeks, and marks a Sunday in its own', () => {
  const { all, click } = open(1, new Date(2026, 8, 20, 1));
  const weeks = all('.cell');
  expect([weeks.length, all('.cell.active')]).toEqual([15, ['14.09 - 20.09']]);
  // The first page starts on 8 June, and paging back ends before that Monday. Paging on adds 105
  // days to the new finish, 7 June, and lands on 20 September again.
  click(PAGE, BACK);
  expect(all('.cell').at(-1)).toBe('01.06 - 07.06');
  click(PAGE, ON);
  expect(all('.cell')).toEqual(weeks);
});

it('picks a day and closes; an empty place is no day', () => {
  const { all, click, host, picked } = open(0, new Date(2026, 0, 31));
  expect(all('.label')).toEqual(['December 2025', 'January 2026', 'February 2026']);
  // January 2026 starts on a Thursday, so the first three cells are empty. `button.cell` counts
  // only days, which makes index 4 the 5th.
  click('.cell', 0);
  expect([picked, host.querySelector('dialog')]).toEqual([[], expect.anything()]);
  click('button.cell', 4);
  expect(picked).toEqual([['05.01.2026', '05.01.2026']]);
  expect(host.querySelector('dialog')).toBeNull();
});

it.each([0, 1, 2, 3, 4])('goes on showing what was chosen after a look at other pages (%i)', (period) => {
  const { all, click } = open(period, new Date(2026, 8, 16));
  const before = [all('.current'), all('.cell')];
  click(PAGE, BACK);
  // From weeks this leads to the year, which must not be chosen merely by being shown. Closing
  // restores the period and grid kept at the last choice.
  click('.kind', (period + 2) % 5);
  click('.close');
  click('.field');
  expect([all('.current'), all('.cell')]).toEqual(before);
});

it('picks a range in any order and stays open', () => {
  const { all, click, picked } = open(4, new Date());
  const day = (date: number) => text(new Date(new Date().getFullYear(), new Date().getMonth(), date));
  click('button.cell', 19);
  // The second pick is earlier, so the two are swapped; days 6 to 19 then lie between them, 14
  // cells. A third pick starts a new range.
  click('button.cell', 4);
  expect(picked).toEqual([
    [day(20), day(20)],
    [day(5), day(20)],
  ]);
  expect([all('.active.cell'), all('.in-range').length]).toEqual([['5', '20'], 14]);
  click('button.cell', 9);
  expect(picked.at(-1)).toEqual([day(10), day(10)]);
});

it('tells the year when it is created, and with a tap on it', () => {
  const { click, picked } = open(3, new Date(2026, 5, 1));
  expect(picked).toEqual([['01.01.2026', '31.12.2026']]);
  // Only a step of 0 emits the year, so paging stays silent until the label is tapped.
  click(PAGE, BACK);
  expect(picked).toHaveLength(1);
  click('.label', 1);
  expect(picked.at(-1)).toEqual(['01.01.2025', '31.12.2025']);
});
