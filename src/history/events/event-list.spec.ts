import { LOCALIZATION_EN } from '../../assets/texts/en';
import { periodRange } from '../../core/helpers/period';
import { Dice } from '../../testing/dice';
import { eventsQuery } from './event-filter';
import { EventList } from './event-list';
import { eventDays, mergeEvents } from './event-merge';
import type { EventHolder, EventPage, EventRecord } from './event-records';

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
  expect(eventsQuery(filter, new Date(2020, 4, 2, 15))).toBe(query);
});

it('begins anew when a restored hub gives the ids of lost events to others', async () => {
  let items = [event(3, '03'), event(2, '02'), event(1, '01')];
  const list = new EventList(
    () => Promise.resolve({ page: 1, pages: 1, items: structuredClone(items) }),
    () => look,
    new Set(),
  );
  await list.refresh();
  items = [event(2, '04'), event(1, '01')];
  await list.refresh();
  expect(list.events?.items.map(({ id, created_at }) => [id, created_at])).toEqual([
    [2, '04'],
    [1, '01'],
  ]);
});

/** A hub in which things happen, and a line on which answers come late, in any order, or never. */
function walk(seed: number) {
  const dice = new Dice(seed);
  let now = 0;
  vi.spyOn(Date, 'now').mockImplementation(() => now);
  const size = 10;
  const read = new Set<number>();
  const happened: EventRecord[] = [];
  const waiting: (() => void)[] = [];
  const happen = (count: number) => {
    for (; count > 0; count--) {
      const id = happened.length + 1;
      happened.unshift(event(id, String(id).padStart(6, '0'), { is_readable: id % 3 === 0, is_read: false }));
    }
  };
  const request = (page: number) =>
    new Promise<EventPage>((resolve, reject) => {
      const items = happened.slice((page - 1) * size, page * size).map((item) => ({ ...item }));
      const answer = { page, pages: Math.ceil(happened.length / size), items };
      const fate = dice.roll(10);
      if (fate > 0) waiting.push(() => (fate > 1 ? resolve(answer) : reject(new Error('refused'))));
    });
  const list = new EventList(request, () => look, read);
  const settle = async () => {
    for (let turn = 0; turn < 20; turn++) await null;
  };
  const readOne = () => {
    const listed = dice.oneOf(list.events?.items ?? []);
    if (!listed?.is_readable) return;
    read.add(listed.id);
    listed.is_read = true;
    happened.find(({ id }) => id === listed.id)!.is_read = true;
  };
  const steps = [
    () => happen(dice.oneOf([1, 2, 3, 15, 80])),
    () => void list.refresh().catch(() => {}),
    () => void list.grow().catch(() => {}),
    () => waiting.splice(dice.roll(waiting.length), 1)[0]?.(),
    () => waiting.splice(dice.roll(waiting.length), 1)[0]?.(),
    () => (now += dice.roll(10_000)),
    readOne,
  ];
  return { list, read, happened, waiting, happen, settle, step: () => dice.oneOf(steps)() };
}

it('has no gaps and no doubles, and what was read stays read, whatever comes between', async () => {
  for (let seed = 1; seed <= 100; seed++) {
    const { list, read, happened, waiting, happen, settle, step } = walk(seed);
    happen(35);
    const check = () => {
      const items = list.events?.items ?? [];
      const ids = items.map(({ id }) => id).sort((a, b) => b - a);
      expect(ids, `seed ${seed}`).toEqual(ids.map((_, index) => ids[0] - index));
      const forgotten = items.filter(({ id, is_read }) => read.has(id) && !is_read);
      expect(forgotten, `seed ${seed}`).toEqual([]);
    };
    for (let count = 0; count < 80; count++) {
      step();
      await settle();
      check();
    }
    // In the end somebody asks until there is an answer.
    for (let tries = 0; list.events?.items.every(({ id }) => id < happened.length) ?? true; tries++) {
      expect(tries, `seed ${seed}`).toBeLessThan(40);
      void list.refresh().catch(() => {});
      for (let page = 0; page < 6; page++) {
        waiting.splice(0).forEach((answer) => answer());
        await settle();
      }
    }
    check();
  }
  vi.restoreAllMocks();
});
