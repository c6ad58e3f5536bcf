/*
 * Tests the journal without a hub: how pages are merged, sorted and cut into days, what the filter
 * asks for, and how the list grows. The merging tests pass hand-made pages to mergeEvents, which
 * changes the holder and its rows in place, so the later steps of a test build on the earlier
 * ones. The last test runs an EventList against an array that stands for the hub's journal.
 */
import { LOCALIZATION_EN } from '../../assets/texts/en';
import { periodRange } from '../../core/helpers/period';
import { eventsQuery } from './event-filter';
import { EventList } from './event-list';
import { eventDays, mergeEvents } from './event-merge';
import type { EventHolder, EventRecord } from './event-records';

const look = { texts: LOCALIZATION_EN, seconds: false };
/**
 * The day must have one digit, as the zero before it is fixed.
 */
const at = (day: number, hour: number): string => `2020-05-0${day}T${String(hour).padStart(2, '0')}:00:00`;
const event = (id: number, created_at: string, fields: Partial<EventRecord> = {}): EventRecord => ({
  id,
  kind: 3,
  created_at,
  ...fields,
});
const page = (...items: EventRecord[]) => ({ page: 1, pages: 2, items });

it('keeps the rows that it has, brings news to them, and puts what nobody has read first', () => {
  const holder: EventHolder = { events: null };
  const kept = event(1, at(2, 9), { state: 'old', device: { name: 'Door' } });
  // The first page is taken in the order it comes, so the older event 3 stays above event 1;
  // sorting starts with the second page.
  mergeEvents(page(event(3, at(1, 9)), kept), holder, look);
  expect(holder.events!.items.map(({ id }) => id)).toEqual([3, 1]);

  const unread = event(2, at(1, 12), { is_readable: true });
  // Event 1 comes again with a new state and no device: the state is taken over, the name "Door"
  // stays.
  mergeEvents({ ...page(event(1, at(2, 9), { state: 'new', device: null }), unread), page: 2 }, holder, look);
  const { items, page: number } = holder.events!;
  expect(items.map(({ id }) => id)).toEqual([2, 1, 3]);
  // It must be the same object, not an equal one: news is written into the row already held.
  expect(items[1]).toBe(kept);
  expect([kept.state, kept.deviceName, number]).toEqual(['new', 'Door', 2]);
  // The unread event of 1 May stands above 2 May, so that date comes twice and the number in the
  // key keeps the panels apart.
  expect(eventDays(items).map(({ key, events }) => [key, events.length])).toEqual([
    ['01.05.2020 1', 1],
    ['02.05.2020 1', 1],
    ['01.05.2020 2', 1],
  ]);
  // Rows keep the delay of their first merge: event 3 had 0s and event 1 0.05s, and event 2 starts
  // a new count at 0s.
  expect(items.map(({ delay }) => delay)).toEqual(['0s', '0.05s', '0s']);
});

it('names rooms and devices as they are called now', () => {
  const holder: EventHolder = { events: null };
  const told = (name: string, zone: string) => ({
    ...page(event(1, at(2, 9), { state: 'leak', device: { name, zone_id: 3 } })),
    zones: [{ id: 3, name: zone }],
  });
  mergeEvents(told('Leak', 'Bath'), holder, look);
  mergeEvents(told('Sensor', 'Bathroom'), holder, look);
  const [{ deviceName, desc }] = holder.events!.items;
  expect([deviceName, desc]).toEqual(['Sensor', 'Bathroom, Leak detected']);
});

it('shows the rest of a page that holds something damaged', () => {
  const holder: EventHolder = { events: null };
  mergeEvents(
    { ...page(null as never, event(1, at(1, 9), { device: {} })), zones: null as never },
    holder,
    look,
  );
  expect(eventDays(holder.events!.items).map(({ events }) => events.length)).toEqual([1]);
});

it.each([
  ['nothing', {}, ''],
  ['the kind 0 and an emptied list', { kind: 0, device_id: [], text: '' }, '&kind=0&device_id='],
  ['several devices', { device_id: [7, 8] }, '&device_id=7%2C8'],
  ['what is typed', { text: 'а1 &kind=2' }, '&text=%D0%B01%20%26kind%3D2'],
  ['the last hour of today', { hours: 24 }, '&start=2020-05-02%2023%3A00&finish=2020-05-03%2000%3A00'],
  ['days', { date: periodRange(1, new Date(2020, 4, 6)) }, '&start=2020-05-04&finish=2020-05-10'],
  [
    'an hour of the first day',
    { date: periodRange(1, new Date(2020, 4, 6)), hours: 1 },
    '&start=2020-05-04%2000%3A00&finish=2020-05-04%2001%3A00',
  ],
])('asks for %s', (_, filter, query) => {
  // The fixed clock makes "today" 2 May 2020, whatever day the tests run.
  expect(eventsQuery(filter, new Date(2020, 4, 2, 15))).toBe(query);
});

it('has no gaps, however much has happened, and goes on below the news', async () => {
  const happened: EventRecord[] = [];
  const happen = (count: number) => {
    // The newest goes first, and the padded count makes text order equal to age.
    while (count--) happened.unshift(event(happened.length + 1, String(happened.length).padStart(4, '0')));
  };
  const request = (page: number) => {
    // Copies, because merging writes into the records it is given.
    const items = happened.slice((page - 1) * 10, page * 10).map((item) => ({ ...item }));
    return Promise.resolve({ page, pages: Math.ceil(happened.length / 10), items });
  };
  const list = new EventList(request, () => look);
  const has = (from: number, to: number) => {
    const ids = Array.from({ length: from - to + 1 }, (_, index) => from - index);
    expect(list.events?.items.map(({ id }) => id)).toEqual(ids);
  };
  happen(35);
  await list.refresh();
  await list.grow();
  has(35, 16);
  // Each first page brings five new events and five known ones, so the list goes on instead of
  // beginning anew.
  for (let news = 0; news < 3; news++) {
    happen(5);
    await list.refresh();
  }
  has(50, 16);
  // Page 3 now holds 30 to 21, all known, so grow goes on to page 4, which adds 15 to 11.
  await list.grow();
  has(50, 11);
  // The first page is now 80 to 71 and meets nothing known, as 50 was the newest: the list begins
  // anew.
  happen(30);
  await list.refresh();
  has(80, 71);
  await list.grow();
  has(80, 61);
});
