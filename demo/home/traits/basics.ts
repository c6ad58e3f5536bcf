import type { FunctionButton } from '../../../src/core/records/home';
import type { Moment, Status, Trait } from '../device';
import { model } from '../device';
import { text } from '../text';
import { between, flag, oneOf } from '../values';

export const round = (value: number, digits = 1): number => Number(value.toFixed(digits));

/** A step towards a value, with a little noise. */
export function wander(value: number, target: number, pace: number, moment: Moment): number {
  return value + (target - value) * pace + (moment.random() - 0.5) * pace * 4;
}

/** An on and off switch: the tile's button, and a row of the device screen. */
export function power(on = false, title = text('Питание', 'Power')): Trait {
  return {
    status: { power: on },
    tile: {
      model: model('power'),
      valueOn: true,
      valueOff: false,
      data: { command: 'power', ident: ':ident', value: ':value' },
    },
    functions: [
      {
        type: 'power',
        view: 'switcher',
        title,
        model: model('power'),
        buttons: [{ value: false }, { value: true }],
        data: { command: 'power', ident: ':ident', value: ':power' },
      },
    ],
    commands: { power: { check: flag, run: (value) => ({ power: value }) } },
  };
}

export interface RangeOptions {
  title: string;
  min: number;
  max: number;
  step?: number;
  measure?: string;
  capability?: string;
  view?: 'slider' | 'slider_buttons' | 'ct';
  [field: string]: unknown;
}

/** A value between two bounds, set by the command "set_<type>". */
export function range(type: string, value: number, options: RangeOptions): Trait {
  const { min, max, step, capability, view, ...rest } = options;
  return {
    status: { [type]: value },
    functions: [
      {
        type,
        view: view ?? 'slider',
        model: model(type),
        valueMin: min,
        valueMax: max,
        valueStep: step,
        extra_capability: capability,
        data: { command: `set_${type}`, ident: ':ident', value: `:${type}` },
        ...rest,
      },
    ],
    commands: { [`set_${type}`]: { check: between(min, max), run: (next) => ({ [type]: next }) } },
  };
}

/** One of several modes, chosen on the device screen. */
export function choice(
  type: string,
  value: unknown,
  title: string,
  buttons: FunctionButton[],
  view: 'buttons' | 'select' | 'switcher' = 'buttons',
  more: Record<string, unknown> = {},
): Trait {
  return {
    status: { [type]: value },
    functions: [
      {
        type,
        view,
        title,
        model: model(type),
        buttons,
        data: { command: `set_${type}`, ident: ':ident', value: `:${type}` },
        ...more,
      },
    ],
    commands: {
      [`set_${type}`]: {
        check: oneOf(...buttons.map((button) => button.value)),
        run: (next) => ({ [type]: next }),
      },
    },
  };
}

/** A measured value that stays near where it is. */
export function reading(
  type: string,
  value: unknown,
  title: string,
  measure: string,
  more: { round?: number; drift?: number; settle?: (status: Status) => unknown } = {},
): Trait {
  const { settle, drift } = more;
  return {
    status: { [type]: value },
    readings: [{ type, title, measure, round: more.round }],
    settle: settle && ((status) => ({ [type]: settle(status) })),
    drift:
      drift === undefined
        ? undefined
        : (status, moment) => {
            const next = wander(Number(status[type]), Number(value), 0.05, moment);
            return moment.random() < 0.1 ? { [type]: round(next + (moment.random() - 0.5) * drift) } : {};
          },
  };
}
