/*
 * Turns the current state of the house into what a client displays: sensor strips for rooms, a
 * summary and a list of devices in trouble. The figures are read from the devices on every call;
 * the only thing remembered between calls is the last notable value of each room and measure, from
 * which the trend arrows come. The weather needs no device at all: temperature, sky and sun times
 * are worked out from the clock, so the same moment gives the same weather.
 */
import type { DeviceHealthUpdate } from '../../src/core/records/hub';
import type { RoomSensors, Summary, SummaryItem } from '../../src/core/records/live';
import type { DemoDevice, Status } from './device';
import type { House } from './house';
import { text } from './text';

/** The sensor strip of the room cards, in its order. */
const MEASURES: Record<string, { title: string; measure: string; rise: number }> = {
  temperature: { title: text('Температура', 'Temperature'), measure: '°C', rise: 0.2 },
  street_temperature: { title: text('Темп. на улице', 'Outside temp.'), measure: '°C', rise: 0.2 },
  humidity: { title: text('Влажность', 'Humidity'), measure: '%', rise: 1 },
  street_humidity: { title: text('Влаж. на улице', 'Outside humidity'), measure: '%', rise: 1 },
  co2: { title: 'CO₂', measure: 'ppm', rise: 15 },
  p2: { title: 'PM 2.5', measure: text('мкг/м³', 'µg/m³'), rise: 2 },
  motion_value: { title: text('Движение', 'Activity'), measure: '', rise: Infinity },
  power_load: { title: text('Тек. нагрузка', 'Load'), measure: text('Вт', 'W'), rise: Infinity },
  voltage: { title: text('Напряжение', 'Voltage'), measure: text('В', 'V'), rise: Infinity },
  floor_temperature: { title: text('Темп. пола', 'Floor temp.'), measure: '°C', rise: 0.3 },
  sound_level: { title: text('Уровень звука', 'Sound level'), measure: text('дБ', 'dB'), rise: Infinity },
};

/**
 * The limit itself counts as low: 20 gives a warning, 21 does not.
 */
const LOW_BATTERY = 20;

/** What the house as a whole reports: room sensors and the summary. */
export class Overview {
  /**
   * Keyed by room and measure, such as "12-co2". The value is the one at which the arrow was last
   * set, not the latest reading.
   */
  private readonly before = new Map<string, { value: number; trend?: string }>();

  constructor(
    private readonly house: House,
    private readonly weather: DemoDevice,
  ) {}

  /**
   * Not a pure read: each call moves the remembered trends on. Floors and rooms without a reading
   * are left out.
   */
  sensors(): RoomSensors {
    return {
      measures: Object.fromEntries(
        Object.entries(MEASURES).map(([kind, { title, measure }], index) => [
          kind,
          { title, measure, index },
        ]),
      ),
      items: this.house.zones
        .filter((zone) => !zone.is_parent)
        .map(({ id }) => ({ id, values: this.room(id) }))
        .filter((room) => room.values.length),
      force: true,
    };
  }

  private room(id: number) {
    const devices = this.house.devices.filter((device) => device.zone === id);
    return Object.keys(MEASURES).flatMap((kind) => {
      // A status that is missing or is not a number does not count as a measurement.
      const measuring = devices.filter((device) => typeof device.status[kind] === 'number');
      if (!measuring.length) return [];
      // Loads in a room add up, so lamps of 10 and 40 W show 50. Of the other measures the first
      // device found speaks for the room.
      const amount = kind === 'power_load' ? sum(measuring, kind) : Number(measuring[0].status[kind]);
      return [
        {
          kind,
          // Degrees always show their tenths, so that the figure keeps its width.
          value: kind.endsWith('temperature') ? amount.toFixed(1) : Math.round(amount),
          status: this.trend(`${id}-${kind}`, amount, MEASURES[kind].rise),
          updated_at: Math.max(...measuring.map((device) => device.heard)),
        },
      ];
    });
  }

  /** An arrow while a value moves; it stays until the value has turned. */
  private trend(key: string, value: number, rise: number): string | undefined {
    // The first reading is compared with itself, so it gives no arrow.
    const last = this.before.get(key) ?? { value };
    const moved = value - last.value;
    // Comparing with the last notable value lets slow changes add up. For CO₂ with a rise of 15,
    // 600 to 610 does nothing, 616 sets the arrow up, 605 keeps it, and 600 turns it down. A rise
    // of Infinity never gives an arrow.
    if (Math.abs(moved) >= rise) this.before.set(key, { value, trend: moved > 0 ? 'diff-up' : 'diff-down' });
    else this.before.set(key, last);
    return this.before.get(key)?.trend;
  }

  summary(): Summary {
    // Rooms of the floor with id 3 do not appear in the summary.
    const rooms = this.house.zones.filter((zone) => !zone.is_parent && zone.parent_id !== 3);
    const block = (id: string, index: number): SummaryItem => ({
      id,
      index,
      title: MEASURES[id].title,
      values: rooms.flatMap((zone) => {
        // One value for each room, from the first device that measures it, and passed on without
        // the rounding that sensors() does.
        const device = this.house.devices.find(
          (item) => item.zone === zone.id && typeof item.status[id] === 'number',
        );
        if (!device) return [];
        return [
          { title: zone.label, value: device.status[id], measure: MEASURES[id].measure, toolbar: true },
        ];
      }),
    });
    // The optional access is for devices without tiles, which can still qualify by their icon.
    const watched = this.house.devices.filter(
      (item) => item.tiles[0]?.['side_menu'] || item.icon === 'door_sensor',
    );
    return {
      info: [block('temperature', 0), block('humidity', 1), block('co2', 2), this.energy()],
      devices: watched.map((item, index) => ({
        id: item.id,
        index,
        ident: item.ident,
        title: item.name,
        icon: item.icon,
        model: `device.:ident.status.${'magnet' in item.status ? 'magnet' : 'power'}`,
        valueOn: true,
      })),
      weather: [{ id: this.weather.id, ident: this.weather.ident }],
    };
  }

  /** Devices that somebody should look after. */
  health(): DeviceHealthUpdate {
    const items = this.house.devices.flatMap(({ id, status }) => {
      // Tested first, and returning here means that a device out of reach gets one entry, without
      // a battery warning as well.
      if (!status['connected']) {
        const title = text('Нет связи', 'Offline');
        return [{ device_id: id, severity: 'error', title, description: title }];
      }
      // A device that reports no battery counts as full and is never listed for it.
      const charge = Number(status['battery'] ?? 100);
      if (charge > LOW_BATTERY) return [];
      return [
        {
          device_id: id,
          severity: 'warning',
          title: text('Батарея садится', 'Battery low'),
          description: text(`Осталось ${charge}%`, `${charge}% left`),
        },
      ];
    });
    return { full: true, items };
  }

  private energy(): SummaryItem {
    // Without such a meter the rows stay, with undefined values.
    const meter = this.house.devices.find((item) => item.ident === 'main_meter');
    return {
      id: 'energy',
      index: 3,
      title: text('Электричество', 'Electricity'),
      values: [
        { title: text('Сейчас', 'Now'), value: meter?.status['power_load'], measure: text('Вт', 'W') },
        { title: text('Напряжение', 'Voltage'), value: meter?.status['voltage'], measure: text('В', 'V') },
        {
          title: text('Ночной тариф', 'Night tariff'),
          value: meter?.status['energy_night'],
          measure: text('кВт·ч', 'kWh'),
        },
      ],
    };
  }
}

function sum(devices: DemoDevice[], field: string): number {
  // The field must be a number in each device, as room() ensures by its filter; a single missing
  // one would turn the total into NaN.
  return devices.reduce((total, device) => total + Number(device.status[field]), 0);
}

const SKIES: [icon: string, night: string, title: string][] = [
  ['weather-icon-cloudy', 'weather-icon-night-cloudy', text('Облачно', 'Cloudy')],
  [
    'weather-icon-partlysunny',
    'weather-icon-night-partlycloudy',
    text('Переменная облачность', 'Partly cloudy'),
  ],
  ['weather-icon-rain', 'weather-icon-night-chancerain', text('Дождь', 'Rain')],
  ['weather-icon-sunny', 'weather-icon-night-clear', text('Ясно', 'Clear')],
];

/** The weather of an ordinary autumn day, with the sun's times for today. */
export function weatherAt(now: number, place: string): Status {
  const { sunrise, sunset } = sun(now);
  const hour = 3600;
  // The next full three-hour step in seconds, counted in UTC: at 10:20 it is 12:00, and at exactly
  // 12:00 it stays 12:00.
  const start = Math.ceil(now / 1000 / hour / 3) * hour * 3;
  // A daily wave in local time: 11 degrees at 15:00, 7 at 9:00 and 21:00, 3 at 3:00.
  const degrees = (seconds: number) =>
    Math.round(7 + 4 * Math.cos(((new Date(seconds * 1000).getHours() - 15) / 12) * Math.PI));
  const sky = (seconds: number) => {
    // The sky changes every six hours and the four kinds repeat after a day, so two forecast steps
    // in a row can share one.
    const [day, night, descr] = SKIES[Math.floor(seconds / hour / 6) % SKIES.length];
    // The forecast reaches into tomorrow, so day or night is judged by the sun times of that date
    // and not of today.
    const that = sun(seconds * 1000);
    return { icon: seconds > that.sunrise && seconds < that.sunset ? day : night, descr };
  };
  // Eight steps three hours apart, the last one 21 hours after the first. Humidity runs through
  // 70, 74, 78, 82 and 86 per cent.
  const forecast: Status[] = Array.from({ length: 8 }, (_, index) => {
    const date = start + index * 3 * hour;
    return { date, ...sky(date), temperature: degrees(date), humidity: 70 + ((date / hour) % 5) * 4 };
  });
  // A sunrise or sunset that has passed moves on by 24 hours, so both lie ahead like the rest of
  // the forecast. The sort below then puts them between the steps.
  const turns = [
    { date: sunrise, icon: 'weather-icon-sunrise', descr: 'main.sunrise' },
    { date: sunset, icon: 'weather-icon-sunset', descr: 'main.sunset' },
  ].map((turn) => (turn.date > now / 1000 ? turn : { ...turn, date: turn.date + 86_400 }));
  return {
    location: place,
    temperature: degrees(now / 1000),
    humidity: 78,
    ...sky(now / 1000),
    forecast: [...forecast, ...turns].sort((left, right) => Number(left['date']) - Number(right['date'])),
    sunrise,
    sunset,
  };
}

/** Seconds since 1970 of today's sunrise and sunset, well enough for a house at 56 degrees north. */
export function sun(now: number): { sunrise: number; sunset: number } {
  // The middle of the day is taken as 12:30 local time; setHours returns milliseconds, hence the
  // division.
  const noon = new Date(now).setHours(12, 30, 0, 0) / 1000;
  const day = Math.floor((now - new Date(new Date(now).getFullYear(), 0, 1).getTime()) / 86_400_000);
  // Half the length of the day in seconds, swinging between 3.3 and 8.7 hours over the year. Day
  // 80 gives 6 hours, so sunrise at 6:30 and sunset at 18:30; around day 171 it is about 8.7, so
  // 3:48 and 21:12.
  const half = (6 + 2.7 * Math.sin(((day - 80) / 365) * 2 * Math.PI)) * 3600;
  return { sunrise: Math.round(noon - half), sunset: Math.round(noon + half) };
}
