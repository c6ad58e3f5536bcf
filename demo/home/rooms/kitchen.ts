/*
 * Builds the demo kitchen: `kitchen` hands `room` a list of devices, and each `device` call joins
 * an identity record with the traits that give it its switches, values and charts. Traits meet
 * through plain names: in the kettle `model('has_water')` points at the reading `has_water`, in
 * the fridge `model('unlocked')` at the `unlocked` status, so both ends have to be renamed
 * together. Where a device needs a single odd setting, a bare object such as `{ status: … }` or `{
 * info: … }` stands among the traits. The list is put together anew at each call.
 */
import { device, model } from '../device';
import { text } from '../text';
import { power, range, reading, tile } from '../traits/basics';
import { chart } from '../traits/charts';
import { co2, dust, fanSpeed, humidity, temperature } from '../traits/climate';
import { boiling, press } from '../traits/house';
import { brightness, load, whiteness } from '../traits/light';
import { station, volume } from '../traits/media';
import { battery, smoke } from '../traits/sensors';
import { room } from './room';

/**
 * Passed without `text`, since the sign is the same in both languages.
 */
const celsius = '°C';

/**
 * The two records given to the kettle's `press` share their keys: the first names the buttons, the
 * second holds the fields that each one sets. A preset has to fit the `water_target` range of 40
 * to 100 in steps of 5: tea asks for 80, which is 40 plus eight steps, while baby food sits at the
 * lower end and boiling at the upper. Each preset also sets `power`, so one press picks the
 * temperature and starts the kettle. The id 13 leaves 1 when divided by six, which decides the
 * colour.
 */
export const kitchen = () =>
  room(13, text('Кухня', 'Kitchen'), [
    device(
      { ident: 'kitchen_island', name: text('Остров', 'Island'), icon: 'spotlight', driver: 'dali.light' },
      power(true),
      brightness(70),
      load(45),
    ),
    device(
      { ident: 'kitchen_worktop', name: text('Фартук', 'Worktop'), icon: 'rgb_strip', driver: 'dali.light' },
      power(true),
      brightness(100),
      whiteness(4000, 'ct'),
      load(18),
    ),
    device(
      { ident: 'kitchen_hood', name: text('Вытяжка', 'Hood'), icon: 'exhaust_hood', driver: 'relay' },
      power(false),
      fanSpeed(0, 3),
      load(120),
    ),
    device(
      { ident: 'kitchen_kettle', name: text('Чайник', 'Kettle'), icon: 'kettle', driver: 'wifi.kettle' },
      power(false),
      range('water_target', 100, {
        title: text('Нагреть до', 'Heat to'),
        min: 40,
        max: 100,
        step: 5,
        measure: celsius,
        availableModel: model('has_water'),
      }),
      press(
        {
          boil: text('Кипяток', 'Boil'),
          tea: text('Зелёный чай', 'Green tea'),
          baby: text('Детская смесь', 'Baby food'),
        },
        {
          boil: { water_target: 100, power: true },
          tea: { water_target: 80, power: true },
          baby: { water_target: 40, power: true },
        },
      ),
      reading('has_water', true, text('Вода есть', 'Has water'), 'boolean'),
      reading('temperature', 38, text('Вода', 'Water'), celsius, {
        round: 0,
        drift: 2,
        field: 'water_temperature',
      }),
      boiling(),
      load(2200),
    ),
    device(
      { ident: 'kitchen_fridge', name: text('Холодильник', 'Fridge'), icon: 'fridge', driver: 'wifi.fridge' },
      tile({ iconTitle: text('Холод.', 'Fridge') }),
      // Nobody switches a fridge off by mistake.
      { status: { unlocked: false } },
      power(true, undefined, { readOnlyBase: true, availableModel: model('unlocked') }),
      reading('temperature', 4.2, text('Внутри', 'Inside'), celsius, {
        round: 1,
        drift: 0.6,
        field: 'inside',
      }),
      range('chamber', 4, {
        title: text('Холодильная камера', 'Fridge compartment'),
        view: 'slider_buttons',
        min: 2,
        max: 8,
        step: 1,
        measure: celsius,
      }),
      range('freezer', -18, {
        title: text('Морозильная камера', 'Freezer'),
        view: 'slider_buttons',
        min: -24,
        max: -14,
        step: 1,
        measure: celsius,
      }),
      load(88),
    ),
    device(
      { ident: 'kitchen_air', name: text('Воздух', 'Air'), icon: 'multisensor', driver: 'zigbee.sensor' },
      tile({ hide_switch: true }),
      temperature(23.1),
      humidity(48),
      co2(705),
      dust(11),
      chart('temperature', text('Температура', 'Temperature'), celsius),
      chart('humidity', text('Влажность', 'Humidity'), '%'),
      { info: { type: 'air' } },
    ),
    device(
      {
        ident: 'kitchen_station',
        name: text('Станция', 'Station'),
        icon: 'speaker',
        driver: 'media.station',
        path: 'media',
      },
      power(true),
      station(),
      volume(35),
    ),
    device(
      {
        ident: 'kitchen_smoke',
        name: text('Датчик дыма', 'Smoke detector'),
        icon: 'smoke',
        driver: 'zigbee.sensor',
      },
      smoke(),
      battery(91),
    ),
  ]);
