import { LOCALIZATION_EN } from '../../assets/texts/en';
import { periodRange } from '../../core/helpers/period';
import { eventsQuery } from './event-filter';
import { eventDays, mergeEvents } from './event-merge';
import type { EventHolder, EventRecord } from './event-records';

const look = { texts: LOCALIZATION_EN, seconds: false };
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
  mergeEvents(page(event(3, at(1, 9)), kept), holder, look);
  expect(holder.events!.items.map(({ id }) => id)).toEqual([3, 1]);

  const unread = event(2, at(1, 12), { is_readable: true });
  mergeEvents({ ...page(event(1, at(2, 9), { state: 'new', device: null }), unread), page: 2 }, holder, look);
  const { items, page: number } = holder.events!;
  expect(items.map(({ id }) => id)).toEqual([2, 1, 3]);
  expect(items[1]).toBe(kept);
  expect([kept.state, kept.deviceName, number]).toEqual(['new', 'Door', 2]);
  expect(eventDays(items).map(({ key, events }) => [key, events.length])).toEqual([
    ['01.05.2020 1', 1],
    ['02.05.2020 1', 1],
    ['01.05.2020 2', 1],
  ]);
  expect(items.map(({ delay }) => delay)).toEqual(['0s', '0.05s', '0s']);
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
  expect(eventsQuery(filter, new Date(2020, 4, 2, 15))).toBe(query);
});
