/*
 * Describes what a lamp can do: brightness, white tone, colour and the power it draws. The
 * controls each own one status field, while `load` only derives its value from `power` and
 * `brightness`.
 */
import { model, type Status, type Trait } from '../device';
import { text } from '../text';
import { between, colour as isColour } from '../values';
import { range, reading, round } from './basics';

export function brightness(value: number, max = 100): Trait {
  return range('brightness', value, {
    title: text('Яркость', 'Brightness'),
    min: 0,
    max,
    capability: 'light_brightness',
  });
}

/** From candle light to daylight, in Kelvin. */
export function whiteness(value: number, view: 'slider' | 'ct' = 'slider'): Trait {
  // Only the slider view carries a capability; with 'ct' the field is left undefined.
  return range('color_temperature', value, {
    title: text('Цветовая температура', 'Color temperature'),
    min: 2200,
    max: 6500,
    step: 100,
    capability: view === 'slider' ? 'light_color_temperature' : undefined,
    view,
    measure: 'K',
  });
}

/** A lamp that does not tell its bounds: people get the whole scale. */
export function anyWhiteness(value: number): Trait {
  // The row loses both bounds, and the command is replaced too: with the one from `whiteness`,
  // values outside 2200 to 6500 would still be refused.
  const { functions, ...trait } = whiteness(value, 'ct');
  return {
    ...trait,
    functions: functions?.map(({ valueMin: _min, valueMax: _max, ...func }) => func),
    commands: {
      set_color_temperature: { check: between(1000, 10_000), run: (next) => ({ color_temperature: next }) },
    },
  };
}

export function colour(red: number, green: number, blue: number): Trait {
  return {
    status: { rgb: { red, green, blue } },
    functions: [
      {
        type: 'rgb',
        view: 'rgb',
        title: text('Цвет', 'Color'),
        model: model('rgb'),
        data: { command: 'set_rgb', ident: ':ident', value: ':rgb' },
      },
    ],
    commands: { set_rgb: { check: isColour, run: (value) => ({ rgb: value }) } },
  };
}

/** The power that a device takes: nothing while it is off, less while it is dimmed. */
export function load(watts: number, standby = 0): Trait {
  // A device without brightness counts as fully lit. A lamp of 60 watts at brightness 50 shows 30;
  // switched off, it shows `standby`.
  const level = (status: Status) => Number(status['brightness'] ?? 100) / 100;
  return reading('power_load', 0, text('Тек. нагрузка', 'Load'), text('Вт', 'W'), {
    settle: (status) => (status['power'] ? round(watts * level(status), 0) : standby),
  });
}
