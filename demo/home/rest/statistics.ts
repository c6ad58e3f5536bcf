/*
 * Answers the requests for electricity, water and sensor charts from the devices of the house,
 * along with the lists of measures and purposes that label them. Both kinds of stats request first
 * turn their dates into a start and a number of days with span. Amounts then go to grouped, which
 * sums consumption by room or purpose, or to bars, which cuts the span into steps and totals each
 * one. These results are all built by point, so rounding and cost follow one rule. Levels return
 * the history series of the chosen devices instead. No result is stored here between requests.
 */
import { HubError } from '../../contract';
import { isConsumer, usedOn } from '../consumption';
import type { DemoDevice } from '../device';
import type { HomeParts } from '../parts';
import { history } from '../series';
import { text } from '../text';
import { voltages } from '../voltages';
import { get, type Call, type Route } from './router';

/**
 * Milliseconds in a day of 24 hours. A day on which the clocks change is an hour longer or
 * shorter, which the rounding in span absorbs.
 */
const DAY = 86_400_000;
/** Roubles for a kilowatt-hour. */
export const TARIFF = 6.1;

const MEASURES = [
  { id: 'electricity', title: text('кВт·ч', 'kWh') },
  { id: 'power_load', title: text('Вт', 'W') },
  { id: 'temperature', title: '°C' },
  { id: 'humidity', title: '%' },
  { id: 'co2', title: 'ppm' },
  { id: 'connected', title: '%' },
  { id: 'water_usage', title: text('м³', 'm³') },
  { id: 'cost', title: '₽' },
];

/**
 * Groups by purpose come out in this order, not by id. An id that the tables below use must exist
 * here, or its devices would fall into no group.
 */
const PURPOSES = [
  { id: 2, title: text('Климат', 'Climate'), icon: 'ac_unit' },
  { id: 5, title: text('Нагрев воды', 'Water heating'), icon: 'humidity_sensor' },
  { id: 6, title: text('Зарядка автомобиля', 'Car charging'), icon: 'room-garage' },
  { id: 3, title: text('Приборы', 'Appliances'), icon: 'washing_machine' },
  { id: 1, title: text('Свет', 'Lighting'), icon: 'light' },
  { id: 4, title: text('Мультимедиа', 'Multimedia'), icon: 'tv' },
];

/** What the power of a device is for: by its ident or icon, else by the driver type of the catalogue. */
const PURPOSE_BY_NAME: Record<string, number> = {
  boiler: 5,
  garage_charger: 6,
  floor_heater: 2,
  fan: 2,
  exhaust_hood: 3,
  music_note: 4,
};
const PURPOSE_BY_TYPE: Record<number, number> = { 1: 1, 2: 2, 5: 4 };

/**
 * Points nest: a column holds purposes, a purpose or room holds devices, and the items of a device
 * are empty.
 */
interface Point {
  id: number;
  title: string;
  value: number;
  cost: number;
  days: number;
  items: Point[];
  icon?: string;
}

const two = (value: number) => Number(value.toFixed(2));

export function statistics({ house }: HomeParts): Route[] {
  // The ident wins over the icon, and the icon over the driver type. The garage charger has the
  // icon "socket" but its ident makes it 6, and a device that matches nothing becomes 3,
  // Appliances.
  const purposeOf = (item: DemoDevice) =>
    PURPOSE_BY_NAME[item.ident] ??
    PURPOSE_BY_NAME[item.icon] ??
    PURPOSE_BY_TYPE[house.driver(item)?.driver_type ?? 0] ??
    3;
  // The cost is taken from the value before rounding: 0.124 gives a value of 0.12 and a cost of
  // 0.76, while 0.12 times the tariff would give 0.73.
  const point = (id: number, title: string, value: number, days: number, items: Point[] = []): Point => ({
    id,
    title,
    value: two(value),
    cost: two(value * TARIFF),
    days,
    items,
  });
  /** Kilowatt-hours of a device in some days, always the same for the same days. */
  const used = (item: DemoDevice, start: number, days: number) =>
    Array.from({ length: days }, (_, index) => usedOn(item, start + index * DAY)).reduce(
      (sum, day) => sum + day,
      0,
    );
  /** The devices sorted into rooms or into purposes. */
  const grouped = (type: string, days: number, amount: (item: DemoDevice) => number): Point[] => {
    // Rooms and purposes are brought to one shape with a membership test, so the summing below
    // serves both. A type other than "rooms" means purposes.
    const groups =
      type === 'rooms'
        ? house.zones
            .filter((zone) => !zone.is_parent)
            .map(({ id, label }) => ({
              id,
              title: label,
              icon: undefined,
              in: (item: DemoDevice) => item.zone === id,
            }))
        : PURPOSES.map(({ id, title, icon }) => ({
            id,
            title,
            icon,
            in: (item: DemoDevice) => purposeOf(item) === id,
          }));
    return groups
      .map((group) => {
        const items = house.devices
          .filter((item) => isConsumer(item) && group.in(item))
          .map((item) => ({ ...point(item.id, item.name, amount(item), days), icon: item.icon }))
          .sort((a, b) => b.value - a.value);
        // Adds the rounded values, so a group equals the sum of the devices listed under it: 0.124
        // twice gives 0.24, not 0.25.
        const total = items.reduce((sum, item) => sum + item.value, 0);
        return { ...point(group.id, group.title, total, days, items), icon: group.icon };
      })
      .filter((group) => group.items.length);
  };
  const span = ({ query }: Call) => {
    // With a time but no zone the text is read as local midnight; a bare date would be read as
    // UTC. A missing parameter becomes an invalid date, which is refused below.
    const day = (name: string) => new Date(`${query.get(name)}T00:00`).getTime();
    const [start, end] = [day('start_date'), day('end_date')];
    if (Number.isNaN(start) || Number.isNaN(end))
      throw new HubError('start_date and end_date must be days', 'WRONG_VALUE');
    // Nothing has been used tomorrow.
    const last = Math.min(end, new Date().setHours(0, 0, 0, 0));
    // Both ends count, so the 1st to the 7th is 6 + 1 = 7 days. A start later than the last day
    // still gives 1.
    return { start, days: Math.max(1, Math.round((last - start) / DAY) + 1) };
  };
  /** Whoever has chosen none gets all that have such a chart. */
  const chosen = ({ query }: Call) => {
    const idents = (query.get('devices') ?? '').split(',').filter((ident) => ident && ident !== 'null');
    const field = query.get('kind') === 'counter' ? 'water_usage' : query.get('kind');
    const hasChart = ({ tiles }: DemoDevice) =>
      tiles.some(({ functions }) => functions?.some((func) => func.view === 'graph' && func.ident === field));
    // Devices named by ident are taken as they are, without a check that they have the chart.
    return house.devices.filter((item) => (idents.length ? idents.includes(item.ident) : hasChart(item)));
  };
  /** One bar for each day, week or month. */
  const bars = (call: Call, total: (start: number, days: number) => Point): Point[] => {
    const { start, days } = span(call);
    const step = { day: 1, week: 7, month: 30 }[call.query.get('type') ?? 'week'] ?? 7;
    // The last bar gets what is left over: 10 days by week make two bars, of 7 and 3 days.
    return Array.from({ length: Math.ceil(days / step) }, (_, index) => {
      const from = start + index * step * DAY;
      const title = new Date(from).toLocaleDateString('ru-RU', { day: '2-digit', month: '2-digit' });
      // The id and title come after the spread because the callbacks fill them only with 0 and an
      // empty text.
      return { ...total(from, Math.min(step, days - index * step)), id: index + 1, title };
    });
  };

  const amounts = (call: Call): unknown => {
    const { start, days } = span(call);
    switch (call.query.get('kind')) {
      case 'electricity':
        return grouped(call.query.get('type') ?? 'types', days, (item) => used(item, start, days));
      case 'electricity_columns':
        return bars(call, (from, length) => {
          const items = grouped('types', length, (item) => used(item, from, length));
          return point(
            0,
            '',
            items.reduce((sum, item) => sum + item.value, 0),
            length,
            items,
          );
        });
      case 'counter':
        return bars(call, (from, length) => {
          const water = chosen(call).flatMap(
            (item) => history(item, 'water_usage', from, from + length * DAY).values,
          );
          return point(
            0,
            '',
            water.reduce((sum, value) => sum + value, 0),
            length,
          );
        });
      default:
        throw new HubError(`There are no amounts of "${call.query.get('kind')}"`, 'WRONG_VALUE');
    }
  };
  const levels = (call: Call): unknown => {
    const { start, days } = span(call);
    const kind = call.query.get('kind') ?? '';
    // Grouping by days covers at least 3 days, and otherwise at most 2 from the start, so a week
    // without that grouping is cut to its first 2 days.
    const end =
      call.query.get('group') === 'days' ? start + Math.max(3, days) * DAY : start + Math.min(2, days) * DAY;
    return chosen(call).map((item) => ({
      ident: item.ident,
      title: house.zones.find(({ id }) => id === item.zone)?.label ?? item.name,
      deviceName: item.name,
      ...history(item, kind, start, end),
    }));
  };

  return [
    get('/api/v2/refs/measure', () => MEASURES),
    get('/api/v2/refs/power_purpose', () => PURPOSES.map(({ id, title }) => ({ id, title }))),
    get('/api/v4/stats', amounts),
    get('/api/v3/stats', levels),
    get('/api/electricity/load', () => grouped('types', 1, (item) => Number(item.status['power_load'] ?? 0))),
    get('/api/voltage', ({ query }) => voltages(house.devices, query)),
  ];
}
