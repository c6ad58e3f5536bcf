/*
 * Holds traits for the rest of the house: curtains, linking, single buttons, wall switches, a line
 * that tells how long a device has been on, a boiler and battery reports. Commands return the
 * fields they change; what follows from other fields is worked out in `settle`, and what changes
 * by itself in `drift`. `onFor` and `boiling` add no switch and read `power` from the status, so
 * they belong beside a trait that supplies it.
 */
import { model, SELF, type Status, type Trait } from '../device';
import { text } from '../text';
import { between, flag, nothing, oneOf } from '../values';
import { toggle } from './basics';

/**
 * Both states are above zero, which leaves 0 for the stop button. `move` relies on this: a stop is
 * falsy and changes no field, so the curtain keeps its last state.
 */
const CLOSED = 1;
const OPEN = 2;

/** Curtains and all that opens and closes; 0 stops them. */
export function curtain(open: boolean): Trait {
  const place = (state: unknown) => (state === OPEN ? text('Открыты', 'Open') : text('Закрыты', 'Closed'));
  return {
    status: { curtain: open ? OPEN : CLOSED },
    tile: {
      model: model('curtain'),
      valueOn: OPEN,
      valueOff: CLOSED,
      data: { command: 'move', ident: ':ident', value: ':value' },
    },
    functions: [
      {
        type: 'curtain',
        view: 'buttons',
        title: text('Положение', 'Position'),
        model: model('curtain'),
        buttons: [
          { value: CLOSED, title: text('Закрыть', 'Close') },
          { value: 0, title: text('Стоп', 'Stop') },
          { value: OPEN, title: text('Открыть', 'Open') },
        ],
        data: { command: 'move', ident: ':ident', value: ':curtain' },
      },
    ],
    readings: [
      { type: 'title', title: text('Положение', 'Position'), measure: 'title', model: model('place') },
    ],
    commands: { move: { check: oneOf(0, CLOSED, OPEN), run: (value) => (value ? { curtain: value } : {}) } },
    settle: (status) => ({ place: place(status['curtain']) }),
  };
}

/** Lets new devices in for a moment; the home sees to it that one comes. */
export function linking(): Trait {
  return toggle('linking', false, text('Подключение новых устройств', 'Linking new devices'));
}

/** Buttons that do one thing each: `effects` says which fields they set. */
export function press(titles: Record<string, string>, effects: Record<string, Status> = {}): Trait {
  // Titles and commands come from the same object, so the title at one place of the row belongs to
  // the command at the same place. The effects are spread after `last_command` and may overwrite
  // it.
  const commands = Object.keys(titles);
  return {
    functions: [
      {
        type: 'buttons',
        view: 'button',
        title: Object.values(titles),
        commands,
        data: { command: ':commands', ident: SELF },
      },
    ],
    commands: Object.fromEntries(
      commands.map((command) => [
        command,
        { check: nothing, run: () => ({ last_command: command, ...effects[command] }) },
      ]),
    ),
  };
}

interface Key {
  title: string;
  icon: string;
  on: boolean;
}

/** A wall switch whose keys are tiles of their own. */
export function keys(...list: Key[]): Trait {
  // The first key becomes the tile of the device and the others its further tiles. Numbers start
  // at 1, so the first key has the field 'power_1' and the command 'set_power_1', the names that
  // the status and commands below build again.
  const tiles = list.map(({ title, icon }, index) => {
    const field = `power_${index + 1}`;
    const command = `set_${field}`;
    return {
      identifier: `key-${index + 1}`,
      title,
      icon,
      model: model(field),
      valueOn: true,
      valueOff: false,
      data: { command, ident: ':ident', value: ':value' },
      functions: [
        {
          type: field,
          view: 'switcher' as const,
          title,
          model: model(field),
          buttons: [{ value: false }, { value: true }],
          data: { command, ident: ':ident', value: `:${field}` },
        },
      ],
    };
  });
  return {
    status: Object.fromEntries(list.map((key, index) => [`power_${index + 1}`, key.on])),
    tile: tiles[0],
    tiles: tiles.slice(1),
    commands: Object.fromEntries(
      list.map((_, index) => [
        `set_power_${index + 1}`,
        { check: flag, run: (value: unknown) => ({ [`power_${index + 1}`]: value }) },
      ]),
    ),
  };
}

/** Says since when the device is on, as a line under its switch. */
export function onFor(minutes: number): Trait {
  // Both variables live as long as the trait and belong to one device; a trait shared by two would
  // mix their times.
  let since = Date.now() - minutes * 60_000;
  let before: unknown;
  return {
    settle: (status: Status) => {
      // At the first look `before` is still undefined, so the given minutes stand; later each
      // change of the power starts the count again.
      if (before !== undefined && before !== status['power']) since = Date.now();
      before = status['power'];
      const passed = Math.floor((Date.now() - since) / 60_000);
      // 135 minutes become 2 hours and 15 minutes; below an hour only the minutes are told.
      const [hours, rest] = [Math.floor(passed / 60), passed % 60];
      const ru = (hours ? `${hours} ч ` : '') + `${rest} мин`;
      const en = (hours ? `${hours} h ` : '') + `${rest} min`;
      return {
        power_note: status['power']
          ? text(`Включена ${ru}`, `On for ${en}`)
          : text(`Выключена ${ru}`, `Off for ${en}`),
      };
    },
  };
}

/** Heats its water and switches itself off. */
export const boiling = (): Trait => ({
  drift: (status) => {
    if (!status['power']) return {};
    // With 100 wanted, 96 becomes 99, and the next step stops at exactly 100 and switches the
    // power off, since 102 would pass it.
    const [now, wanted] = [Number(status['water_temperature']), Number(status['water_target'])];
    return now + 3 < wanted ? { water_temperature: now + 3 } : { water_temperature: wanted, power: false };
  },
});

/** Takes the battery reports of the phones and panels that show the house. */
export function phoneBattery(): Trait {
  return {
    status: { battery_level: null, is_charging: null },
    tile: { hide_switch: true },
    commands: {
      range: {
        check: (value) => {
          // An empty message is read as an object without fields. The first complaint is the one
          // returned, and a null for charging is accepted.
          const { battery_level: level, is_charging: charging } = (value ?? {}) as Status;
          return between(0, 100)(level) ?? (charging === null ? null : flag(charging));
        },
        run: (value) => value as Status,
      },
    },
  };
}
