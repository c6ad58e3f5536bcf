import type { FunctionButton } from '../../../src/core/records/home';
import type { Status, Trait } from '../device';
import { model } from '../device';
import { text } from '../text';
import { between, flag, oneOf } from '../values';

export const round = (value: number, digits = 1): number => Number(value.toFixed(digits));

/** An on and off switch: the tile's button, and a row of the device screen. */
export function power(
  on = false,
  title = text('Питание', 'Power'),
  more: Record<string, unknown> = {},
): Trait {
  return {
    status: { power: on },
    tile: {
      model: model('power'),
      valueOn: true,
      valueOff: false,
      data: { command: 'power', ident: ':ident', value: ':value' },
    },
    functions: [{ ...toggleRow('power', title, 'power'), ...more }],
    commands: { power: { check: flag, run: (value) => ({ power: value }) } },
  };
}

/** A switch besides the power: a row of the device screen alone. */
export function toggle(type: string, on: boolean, title: string, more: Record<string, unknown> = {}): Trait {
  const command = `set_${type}`;
  return {
    status: { [type]: on },
    functions: [{ ...toggleRow(type, title, command), ...more }],
    commands: { [command]: { check: flag, run: (value) => ({ [type]: value }) } },
  };
}

/** The row of a switch on the device screen. */
export function toggleRow(type: string, title: string, command: string) {
  return {
    type,
    view: 'switcher' as const,
    title,
    model: model(type),
    buttons: [{ value: false }, { value: true }],
    data: { command, ident: ':ident', value: `:${type}` },
  };
}

export interface RangeOptions {
  title: string;
  min: number;
  max: number;
  step?: number;
  capability?: string;
  view?: 'slider' | 'slider_buttons' | 'ct';
  [field: string]: unknown;
}

/** A value between two bounds, set by the command "set_<type>". */
export function range(type: string, value: number, options: RangeOptions): Trait {
  const { min, max, step, capability, view, ...rest } = options;
  const command = `set_${type}`;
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
        data: { command, ident: ':ident', value: `:${type}` },
        ...rest,
      },
    ],
    commands: { [command]: { check: between(min, max), run: (next) => ({ [type]: next }) } },
  };
}

/** A stepper with an "off" button beside it; stepping it switches it on again. */
export function stepper(type: string, value: number, options: RangeOptions & { off: string }): Trait {
  const { off, ...rest } = options;
  const trait = range(type, value, {
    view: 'slider_buttons',
    offPowerModel: model(`${type}_off`),
    offPowerCommand: `force_off_${type}`,
    offTitle: off,
    ...rest,
  });
  return {
    ...trait,
    status: { ...trait.status, [`${type}_off`]: false },
    commands: {
      ...trait.commands,
      [`force_off_${type}`]: { check: flag, run: (next) => ({ [`${type}_off`]: next }) },
    },
  };
}

/** One of several modes, chosen on the device screen. */
export function choice(
  type: string,
  value: unknown,
  title: string,
  buttons: FunctionButton[],
  more: Record<string, unknown> = {},
): Trait {
  const command = `set_${type}`;
  return {
    status: { [type]: value },
    functions: [
      {
        type,
        view: 'buttons',
        title,
        model: model(type),
        buttons,
        data: { command, ident: ':ident', value: `:${type}` },
        ...more,
      },
    ],
    commands: {
      [command]: {
        check: oneOf(...buttons.map((button) => button.value)),
        run: (next) => ({ [type]: next }),
      },
    },
  };
}

export interface ReadingOptions {
  round?: number;
  /** How far it strays from its first value. */
  drift?: number;
  /** For a value that follows from the rest of the status. */
  settle?(status: Status): unknown;
  /** The status field, when the same kind is measured twice. */
  field?: string;
}

/** A measured value that stays near where it was. */
export function reading(
  type: string,
  value: unknown,
  title: string,
  measure: string,
  options: ReadingOptions = {},
): Trait {
  const { settle, drift, field = type } = options;
  return {
    status: { [field]: value },
    readings: [{ type, title, measure, round: options.round, model: model(field) }],
    settle: settle && ((status) => ({ [field]: settle(status) })),
    drift:
      drift === undefined
        ? undefined
        : (status, { random }) => {
            if (random() > 0.05) return {};
            const back = (Number(value) - Number(status[field])) / 5;
            const next = Number(status[field]) + back + ((random() - 0.5) * drift) / 2;
            return { [field]: round(next, options.round ?? 1) };
          },
  };
}

/** For a device that refuses: every command fails with the reason. */
export function refusing(reason: string): Trait {
  return { refusal: reason };
}

/** Out of reach since some minutes. */
export function offline(minutes: number): Trait {
  return { silent: minutes };
}

/** Fields of the tile that nothing but the tile needs. */
export const tile = (fields: NonNullable<Trait['tile']>): Trait => ({ tile: fields });
