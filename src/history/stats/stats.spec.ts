/*
 * Checks the statistics from the bottom up: first the plain functions that turn points into
 * percentages, texts, rings and chart lines, then the component that asks the hub for them. The
 * function tests share only the fixed month and the small point factory, so they can run in any
 * order. The last test replaces storage, rooms and socket with spies and follows a stored filter
 * through the form to the request. Expected numbers are literal, so a change in rounding or order
 * shows up here.
 */
import { TestBed } from '@angular/core/testing';
import { LOCALIZATION_EN } from '../../assets/texts/en';
import { periodRange } from '../../core/helpers/period';
import { SocketService } from '../../core/link/socket.service';
import type { Room } from '../../core/records/home';
import { StorageService } from '../../core/store/storage.service';
import { UiService } from '../../core/ui/ui.service';
import { lineData } from './axis-charts';
import { ringItems, shades } from './doughnut';
import { holeText, wrapTitle } from './doughnut-hole';
import { compare, daysBefore, daysOf, nextMode, share, valueText } from './stats-figures';
import { StatsHelper } from './stats-helper';
import { StatsComponent } from './stats.component';
import type { LegendRow, StatsPoint } from './stats-records';
import { voltagePanels, voltageQuery } from './voltage/voltage';

/**
 * Month index 2 counts from 0, so this is March 2019, which the first test reads back as the 1st
 * to the 31st.
 */
const march = periodRange(2, new Date(2019, 2, 5));
/**
 * The title follows from the id, which is why later rows are expected to read like "#4 / #1".
 */
const point = (id: number, fields: Partial<StatsPoint> = {}): StatsPoint => ({
  id,
  title: `#${id}`,
  ...fields,
});

it('compares a period with the half year before it; a new category has no figures', () => {
  expect(daysOf(march)).toEqual({ start: '2019-03-01', end: '2019-03-31' });
  expect(daysBefore(march)).toEqual({ start: '2018-09-01', end: '2019-02-28' });
  // Per day these make 1, 2 and 5; the days differ on purpose, so that totals alone would give the
  // wrong comparison.
  const points = [
    point(1, { value: 31, days: 31 }),
    point(2, { value: 20, days: 10 }),
    point(3, { value: 5, days: 1 }),
  ];
  // September to February has 30+31+30+31+31+28 = 181 days, so the first two used 1 a day. The
  // third used nothing, which leaves nothing to compare with.
  const before = [
    point(1, { value: 181, days: 181 }),
    point(2, { value: 181, days: 181 }),
    point(3, { value: 0, days: 181 }),
  ];
  const rows: LegendRow[] = points.map(({ id, title }) => ({ id, title }));
  // The rows are filled in place. Row 2 gets 20 / 31 = 64.5 as its part of the largest value, and
  // 100 as its change, because 2 a day is twice the earlier 1.
  compare(rows, points, before, march);
  expect(rows.map(({ percent, percent1 }) => [percent, percent1])).toEqual([
    [100, 0],
    [64.5, 100],
    [undefined, undefined],
  ]);
});

it('says what was used, what it cost and how it differs; 0 is a value', () => {
  // Modes 0, 1 and 2 read value, cost and change in turn: a value of 0 is written out, a null cost
  // becomes a dash, and -7 loses its sign.
  const row: LegendRow = { id: 1, title: '', value: 0, cost: null, percent1: -7 };
  const units = { measure: 'kWh', cost: '₽' };
  expect(([0, 1, 2] as const).map((mode) => valueText(row, mode, units))).toEqual(['0 kWh', '-', '7%']);
  // This id gets no text at all, even though the row has a value.
  expect(valueText({ ...row, id: -100 }, 0, units)).toBeUndefined();
  // The modes go round 0, 1, 2, 0; with false as the second argument, mode 2 is left out and 1
  // leads straight back to 0.
  expect([nextMode(0, true), nextMode(1, true), nextMode(1, false), nextMode(2, true)]).toEqual([1, 2, 0, 0]);
  // Above 100 the bar shows only the excess: 130 gives 30, and 350 would give 250 but stops at the
  // full width of 100. Zero gives no bar.
  expect([share(100), share(130), share(350), share(0)]).toEqual([
    { width: 100, over: false },
    { width: 30, over: true },
    { width: 100, over: true },
    null,
  ]);
});

it('has a row for each part of a meter, and for each device once', () => {
  const helper = new StatsHelper();
  // The meter itself gets no row. Both of its parts carry the meter's id 4, so here the id alone
  // does not tell rows apart.
  const meter = point(4, { items: [point(1), point(2)] });
  expect(helper.updateCurrentPoints([meter], 'counter').map(({ id, title }) => [id, title])).toEqual([
    [4, '#4 / #1'],
    [4, '#4 / #2'],
  ]);
  const series = { ident: 'a', title: 'A', times: [], values: [] };
  expect(helper.seriesRows([series, series])).toHaveLength(1);
});

it('sums up what is visible, or what the pointer is on', () => {
  // The visible values add up to 40, and only the first point has a cost; the shares and figures
  // below rest on that.
  const shown = [point(1, { value: 30, cost: 100.5 }), point(2, { value: 10 })];
  const sources = {
    shown,
    units: { measure: 'kWh', cost: '₽' },
    language: 'en',
    texts: LOCALIZATION_EN.stats,
    isLoad: false,
  };
  expect(holeText({ ...sources, focus: null, mode: 1 })).toMatchObject({
    figure: '100.5',
    unit: '₽',
    share: '',
  });
  // 10 of the visible 40 is 25%.
  expect(holeText({ ...sources, focus: { point: shown[1] }, mode: 0 }).share).toBe('25% of total');
  // The second point has no cost, so the hole shows a dash instead of 0.
  expect(holeText({ ...sources, focus: { point: shown[1] }, mode: 1 }).figure).toBe('—');
  // With a parent the share is taken of that parent and not of the total: 3 of 30 is 10%.
  const focus = { point: point(5, { value: 3 }), parent: shown[0] };
  expect(holeText({ ...sources, focus, mode: 0 }).share).toBe('10% of category');
  // Just one of the three items has a value above 0, and one is expected to remain.
  expect(
    ringItems(
      point(1, { items: [point(-2, { value: 1 }), point(3, { value: 0 }), point(4, { value: -1 })] }),
    ),
  ).toHaveLength(1);
  // #808080 is 128 in each channel. A single shade is the colour itself, while two run from a
  // darker to a lighter one.
  expect([shades('#808080', 1), shades('#808080', 2)]).toEqual([
    ['rgb(128,128,128)'],
    ['rgb(83,83,83)', 'rgb(160,160,160)'],
  ]);
  // A line fits here with up to three characters. "aa bb" has five, so the second title needs
  // three lines; it gets two, and the mark at the end shows that a word was dropped.
  expect(wrapTitle('a b c d', (line) => line.length < 4)).toEqual(['a b', 'c d']);
  expect(wrapTitle('aa bb cc', (line) => line.length < 4)).toEqual(['aa', 'bb…']);
});

it('puts every series on the times of all', () => {
  const series = (ident: string, times: string[], values: number[]) => ({
    ident,
    title: ident,
    times,
    values,
    color: '#fff',
  });
  const { labels, datasets } = lineData([
    series('a', ['1', '2', '3'], [1, 2, 3]),
    series('b', ['3', '4'], [7, 8]),
  ]);
  // The shared "3" appears once, and the second series is padded with null before it, so its 7
  // stands under the same label as the first one's 3.
  expect(labels).toEqual(['1', '2', '3', '4']);
  expect(datasets[1].data).toEqual([null, null, 7, 8]);

  // The second device is older, and was away for a day.
  const older = lineData([
    series('a', ['31.3', '1.4', '2.4'], [1, 2, 3]),
    series('b', ['30.3', '31.3', '2.4'], [5, 6, 8]),
  ]);
  // Order comes from the sequences and not from the text, by which "1.4" would stand before
  // "30.3". The missing day stays null, so that 8 is not moved to the wrong date.
  expect(older.labels).toEqual(['30.3', '31.3', '1.4', '2.4']);
  expect(older.datasets.map(({ data }) => data)).toEqual([
    [null, 1, 2, 3],
    [5, 6, null, 8],
  ]);

  // By hours, two days have the same texts.
  const hours = lineData([
    series('a', ['10', '11', '10', '11'], [1, 2, 3, 4]),
    series('b', ['11', '10'], [5, 6]),
  ]);
  // Equal labels must not be merged. The second series begins at the first "11", and its "10" is
  // the next one after that, not the one at the start.
  expect([hours.labels, hours.datasets.map(({ data }) => data)]).toEqual([
    ['10', '11', '10', '11'],
    [
      [1, 2, 3, 4],
      [null, 5, 6, null],
    ],
  ]);
});

it('sorts voltages by circuit, and asks for them as a form does', () => {
  const channel = (id: number, purpose: string) => ({ id, title: '', purpose, points: [] });
  // "solar" is no known purpose and lands in the last panel, although its channel came first.
  const panels = voltagePanels([channel(1, 'solar'), channel(2, 'voltage_battery')]);
  expect(panels.map(({ purpose }) => purpose)).toEqual(['voltage_battery', 'voltage_unknown']);
  const query = { startDate: 'a', endDate: 'b', devices: ['x', 'y'], group: 'days' };
  // A live query ignores the dates and devices it was given; in the other, the comma between
  // devices is escaped.
  expect([voltageQuery({ ...query, live: true }), voltageQuery({ ...query, live: false })]).toEqual([
    'live=true',
    'start_date=a&end_date=b&devices=x%2Cy&group=days',
  ]);
});

it('asks for the devices of the last visit that are still there', async () => {
  vi.spyOn(console, 'log').mockReturnValue(undefined);
  const device = (ident: string) => ({ ident, title: ident, functions: [{ view: 'graph', kind: 1 }] });
  const rooms = [{ id: 1, title: 'Hall', devices: [device('new')] }] as unknown as Room[];
  vi.spyOn(TestBed.inject(UiService), 'rooms', 'get').mockReturnValue(rooms);
  // "gone" is in no room, so it has to disappear between the stored filter and the request.
  const stored: Record<string, unknown> = { view: 'temperature', device: ['gone', 'new'] };
  vi.spyOn(TestBed.inject(StorageService), 'getServerObject').mockImplementation((key) =>
    Promise.resolve(stored[key.replace('stats_filter_', '')] as never),
  );
  const socket = TestBed.inject(SocketService);
  vi.spyOn(socket, 'connected', 'get').mockReturnValue(true);
  vi.spyOn(socket, 'getRefMeasure').mockResolvedValue([]);
  const asked = vi.spyOn(socket, 'getStatsNew').mockResolvedValue([]);
  // The spies have to be in place by now: the component begins to read the stored filter as soon
  // as it is initialised.
  TestBed.createComponent(StatsComponent).autoDetectChanges();
  await vi.waitFor(() => expect(asked).toHaveBeenCalled());
  // The fifth argument of the request holds the devices.
  expect(asked.mock.calls[0][4]).toEqual(['new']);
});
