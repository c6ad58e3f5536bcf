/*
 * Lays out a page where two frames, one for each room, surround the controls of that room, with
 * weather and a logo below. Items are keyed by name, plan() turns drawn lines into places under
 * the same names, and placed() joins the two, so a name must be spelt alike in the items and in
 * the three drawings. One drawing sets its items side by side and can't lay one over another; the
 * frames therefore get a plan() of their own, merged with the first.
 */
import { model } from '../device';
import { text } from '../text';
import { arrangement, panel, placed, plan, type Item } from './plan';

/**
 * One device can stand behind several items: wish(living, 'floor', ...) and wish(living,
 * 'heating', ...) differ in title and in the "control=" option.
 */
const wish = (ident: string, control: string, ru: string, en: string): Item => ({
  type: 'climate_control',
  ident,
  title: text(ru, en),
  options: `control=${control}`,
});

/** A frame round the controls of one room; its title shows the temperature there, and what is wrong. */
const frame = (zone_id: number, ident: string, ru: string, en: string): Item => ({
  type: 'border',
  zone_id,
  ident,
  title: text(`${ru} · $${model('temperature')}$ °C`, `${en} · $${model('temperature')}$ °C`),
  options: 'left_icon=temp_sensor',
});

/** Warmth and air, room by room. */
export function climateDashboard() {
  const living = 'living_climate';
  const bedroom = 'virtual_thermostat_ex_bedroom';
  // placed() keeps this order, so the frames come before the controls they surround. In their
  // titles the model path stands between two dollar signs, followed by the unit.
  const items = {
    living: frame(15, living, 'Гостиная', 'Living room'),
    bedroom: frame(16, bedroom, 'Спальня', 'Bedroom'),
    heating: wish(living, 'heating', 'Отопление', 'Heating'),
    floor: wish(living, 'floor', 'Тёплый пол', 'Floor'),
    cooling: wish(living, 'conditioner', 'Охлаждение', 'Cooling'),
    // No kind of control has this one: it is asked for by its type.
    air: {
      type: 'climate_control',
      ident: living,
      title: text('Воздух', 'Air'),
      options: 'capabilities=target_co2_6',
    },
    humidity: {
      type: 'climate_control',
      ident: 'living_humidifier',
      title: text('Влажность', 'Humidity'),
      options: 'control=humidifier',
    },
    curtains: { type: 'curtains', ident: 'living_curtains' },
    warmth: wish(bedroom, 'heating', 'Отопление', 'Heating'),
    moisture: wish(bedroom, 'humidifier', 'Влажность', 'Humidity'),
    thermostat: { type: 'thermostat', ident: bedroom },
    readings: { type: 'climate', ident: living },
    weather: { type: 'weather', title: text('Погода', 'Weather') },
    logo: { type: 'logo' },
  };
  // The heights 1 + 2 + 2 + 2 + 2 + 3 add up to the 12 rows of panel(24). The first row is left
  // empty for the titles of the frames, which are 9 rows high and end just above the weather. In
  // the narrowest layout the living room covers rows 1 to 5 and the bedroom 6 to 8, hence 38px for
  // rows 1 and 6. There rows must come after the spread, because arrangement() sets it to "auto".
  return {
    key: 'climate',
    title: text('Климат', 'Climate'),
    description: text('Тепло, влажность и воздух по комнатам', 'Warmth, humidity and air, room by room'),
    options: 'icon=temp_sensor autoselect=false',
    ...panel(24),
    items: placed(
      {
        ...plan(
          '1 .:24',
          '2 heating:6 floor:6 warmth:6 moisture:6',
          '2 cooling:6 air:6 thermostat:12',
          '2 humidity:6 curtains:6 thermostat:12',
          '2 readings:12 thermostat:12',
          '3 weather:16 logo:8',
        ),
        ...plan('9 living:12 bedroom:12'),
      },
      items,
    ),
    layouts: [
      {
        ...arrangement(
          2,
          { maxViewportWidth: 899 },
          {
            ...plan(
              '1 .:2',
              '1 heating floor',
              '1 cooling air',
              '1 humidity curtains',
              '1 readings:2',
              '1 .:2',
              '1 warmth moisture',
              '1 thermostat:2',
              '1 weather:2',
              '1 logo:2',
            ),
            ...plan('5 living:2', '3 bedroom:2'),
          },
        ),
        // The titles of the frames need lines of their own.
        rows: '38px auto auto auto auto 38px',
      },
      {
        ...arrangement(
          12,
          { maxViewportWidth: 1199 },
          {
            ...plan(
              '1 .:12',
              '1 heating:3 floor:3 warmth:3 moisture:3',
              '1 cooling:3 air:3 thermostat:6',
              '1 humidity:3 curtains:3 thermostat:6',
              '1 readings:6 thermostat:6',
              '1 weather:6 logo:6',
            ),
            ...plan('5 living:6 bedroom:6'),
          },
        ),
        rows: '38px auto',
      },
    ],
  };
}
