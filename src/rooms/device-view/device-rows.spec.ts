/*
 * Checks which functions of a device become rows, which control draws each, and how a security
 * switch is recognised and labelled. The devices and functions are built from small defaults, so
 * each case names only the fields it is about.
 */
import type { DeviceFunction, RoomDevice } from '../../core/records/home';
import { LOCALIZATIONS } from '../../assets/texts';
import { displayedFunctions, hasRow, isSecuritySwitcher, rowKind, SwitcherButtons } from './device-rows';

/**
 * The given fields come last, so even an explicit `undefined` replaces the default type; the alarm
 * test below relies on it.
 */
const func = (fields: Partial<DeviceFunction>): DeviceFunction => ({ type: 't', view: 'button', ...fields });
const device = (fields: Partial<RoomDevice>): RoomDevice => ({
  device_id: 1,
  ident: 'd',
  title: 'D',
  ...fields,
});

describe('the rows of the device screen', () => {
  // With both limits a slider or `ct` becomes a range, but a slider in seconds stays a slider.
  it.each([
    [{ view: 'slider', valueMin: 0, valueMax: 9 }, 'device_range'],
    [{ view: 'slider', valueMin: 0, valueMax: 9, infoType: 'seconds' }, 'slider'],
    [{ view: 'ct', valueMin: 2000, valueMax: 6000 }, 'device_range'],
    [{ view: 'ct' }, 'ct'],
    [{ view: 'rgb' }, 'rgb'],
    [{ view: 'camera-hls' }, 'camera'],
    [{ view: 'station_controls' }, 'text'],
  ] as const)('%j is drawn as %s', (fields, kind) => expect(rowKind(func(fields))).toBe(kind));

  it('shows a row while its header item is chosen', () => {
    const row = func({ active_headers: ['a'] });
    expect([hasRow(row, 'a', false), hasRow(row, 'b', false), hasRow(row, null, false)]).toEqual([
      true,
      false,
      false,
    ]);
    // No header restricts this one; its view alone keeps it from having a row.
    expect(hasRow(func({ view: 'info' }), null, false)).toBe(false);
  });

  it('leaves to the media card what it operates', () => {
    const power = func({ view: 'switcher', type: 'power' });
    // The select and the volume slider are media functions, the power switch is not, so it alone
    // stays among the rows.
    const player = device({
      functions: [power, func({ view: 'select' }), func({ view: 'slider', type: 'volume' })],
    });
    expect(displayedFunctions(player, { media: true, thermostat: false })).toEqual([power]);
  });

  it('names the two states of an alarm, and keeps the list', () => {
    const alarm = device({ switch_type: 1 });
    const power = func({ view: 'switcher', type: 'power_1' });
    expect(isSecuritySwitcher(alarm, power)).toBe(true);
    // A type that merely begins with `power` is not enough, and a missing one must not throw.
    expect(isSecuritySwitcher(alarm, func({ type: 'powerful' }))).toBe(false);
    expect(isSecuritySwitcher(alarm, func({ type: undefined }))).toBe(false);
    const buttons = new SwitcherButtons();
    const made = buttons.of(power, true, LOCALIZATIONS.en);
    expect(made.map(({ title }) => title)).toEqual(['Disarmed', 'Armed']);
    // `toBe` asks for the very same array, not an equal one: unchanged arguments must not build a
    // new list.
    expect(buttons.of(power, true, LOCALIZATIONS.en)).toBe(made);
  });
});
