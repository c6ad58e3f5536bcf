/*
 * Runs the tile rules on plain device records with the English texts, so expected words such as
 * "Off" come from that dictionary. Small builders make the device and its functions, and shown()
 * reduces a tile's state to "title: value" lines, which lets one comparison check both the choice
 * of readings and their order.
 */
import { LOCALIZATIONS } from '../../assets/texts';
import type { DeviceFunction, RoomDevice } from '../../core/records/home';
import { canToggle, hasMultiSwitch, isReadOnly, tileState } from './tile-state';

const device = (fields: Partial<RoomDevice>): RoomDevice => ({
  device_id: 1,
  ident: 'd',
  title: 'D',
  ...fields,
});
const data = { command: 'power' };
/**
 * The value 100 between 0 and 200 is what makes the "50%" expected further down.
 */
const level: DeviceFunction = {
  type: 'brightness',
  view: 'slider',
  model: 'device.:ident.status.brightness',
  data: { command: 'dim' },
  valueMin: 0,
  valueMax: 200,
  value: 100,
};
/**
 * Each tuple is one reading, split here into arrays that share an index. A title left out becomes
 * an empty string, and the reading then takes its name from the dictionary.
 */
const info = (
  ...readings: [type: string, value: unknown, measure?: string, title?: string][]
): DeviceFunction => ({
  type: 'info',
  view: 'info',
  types: readings.map(([type]) => type),
  values: readings.map(([, value]) => value),
  measures: readings.map(([, , measure]) => measure ?? ''),
  titles: readings.map(([, , , title]) => title ?? ''),
});
/**
 * The device is always passed as connected and on; only the room card flag varies.
 */
const shown = (tile: RoomDevice, roomCard = false): string[] =>
  tileState(tile, true, true, roomCard, LOCALIZATIONS.en).characteristics.map(
    ({ title, value }) => `${title}: ${value}`,
  );

describe('a tile', () => {
  // Two buttons still make a plain on and off; the third turns them into a mode switch. Without a
  // command in data there is neither.
  it.each([
    [{ data }, true, false],
    [{ data, buttons: [{ value: 0 }, { value: 1 }] }, true, false],
    [{ data, buttons: [{ value: 0 }, { value: 1 }, { value: 2 }] }, false, true],
    [{ data, hide_switch: true }, false, false],
    [{}, false, false],
  ])('with %j has a power button: %s, a mode switch: %s', (fields, power, modes) => {
    expect([canToggle(device(fields)), hasMultiSwitch(device(fields))]).toEqual([power, modes]);
  });

  it('is read-only with the function that sends the same command', () => {
    const locked: DeviceFunction = { type: 'power', view: 'switcher', readOnly: true, data };
    expect(isReadOnly(device({ data, functions: [locked] }))).toBe(true);
    // With no data on either side there is no command to match, so the function's own readOnly
    // does not lock the device.
    expect(isReadOnly(device({ functions: [{ ...locked, data: undefined }] }))).toBe(false);
  });

  it('ranks its readings and leaves out what says nothing', () => {
    // Voltage has no rank and the co2 value is null, so both drop out. The number in temperature_2
    // is ignored for ranking, which ties it with temperature, and it stays ahead because it comes
    // first here.
    const readings = info(
      ['voltage', 230, 'V', 'Voltage'],
      ['humidity', 45, '%'],
      ['temperature_2', 21.5, '°C', 'Floor'],
      ['lastLeak', 0, 'boolean', 'Leak'],
      ['co2', null, 'ppm'],
      ['cpu_temperature', 50, '°C'],
      ['temperature', 22, '°C'],
    );
    expect(shown(device({ functions: [readings] }))).toEqual([
      'Floor: 21.5 °C',
      'Temperature: 22 °C',
      'Humidity: 45 %',
      'Leak: Off',
    ]);
  });

  it('puts its ranges before its readings in the room', () => {
    // All three can be read, yet on a room card the range takes the first of three places and co2,
    // the lowest in rank, falls out.
    const readings = info(['temperature', 22, '°C'], ['humidity', 45, '%'], ['co2', 600, 'ppm']);
    expect(shown(device({ functions: [readings, level] }), true)).toEqual([
      'Brightness: 50%',
      'Temperature: 22 °C',
      'Humidity: 45 %',
    ]);
  });

  it('counts any mark of a failure, 0 and false too', () => {
    // The mark is 0, which a plain truth test would take for no failure at all.
    const failed = tileState(device({ error: 0 }), true, true, false, LOCALIZATIONS.en);
    expect(failed.commandError).toBe('Command failed');
  });
});
