/*
 * Checks the range rules by tables: the kind of a function, its row on the device screen, its
 * value as text and the value a key leads to. A table row names only the fields that differ from
 * the default function.
 */
import type { DeviceFunction } from '../../core/records/home';
import { deviceKind, formattedValue, keyValue, kindFor, type RangeKind } from './range-rules';

/**
 * The type "level" matches no brightness name, so a kind has to come from the fields under test.
 */
const func = (fields: Partial<DeviceFunction>): DeviceFunction => ({
  type: 'level',
  view: 'slider',
  valueMin: 0,
  valueMax: 100,
  ...fields,
});

describe('range rules', () => {
  it.each<[Partial<DeviceFunction>, RangeKind | null]>([
    [{ type: 'Dimmer_2' }, 'brightness'],
    [{ type: 'gain_0x1f' }, 'brightness'],
    [{ type: 'brightness_a' }, null],
    [{ extra_capability: 'media_volume' }, 'volume'],
    [{ type: 'brightness', extra_capability: 'other' }, null],
  ])('takes %j as %s', (fields, kind) => expect(kindFor(func(fields))).toBe(kind));

  it.each<[Partial<DeviceFunction>, RangeKind | null]>([
    [{}, 'generic'],
    [{ view: 'ct' }, 'temperature'],
    [{ infoType: 'seconds' }, null],
    [{ valueMax: 0 }, null],
    [{ view: 'slider_buttons' }, null],
  ])('gives %j the row %s', (fields, kind) => expect(deviceKind(func(fields))).toBe(kind));

  // 30 of 255 is 11.76, written as 12%. A volume in dB keeps its number, while one in percent
  // shows its place in the range: 30 of 60 is 50%.
  it.each<[Partial<DeviceFunction>, RangeKind, string]>([
    [{ value: 30, valueMax: 255 }, 'brightness', '12%'],
    [{ value: 300, valueMax: 255 }, 'brightness', '100%'],
    [{ value: null }, 'brightness', '—'],
    [{ value: 4000, view: 'ct' }, 'temperature', '4000 K'],
    [{ value: 21.5, measure: '%' }, 'generic', '21.5 %'],
    [{ value: 12, valueMax: 60, measure: 'dB' }, 'volume', '12 dB'],
    [{ value: 30, valueMax: 60, measure: '%' }, 'volume', '50%'],
  ])('writes %j as a %s: %s', (fields, kind, text) => expect(formattedValue(func(fields), kind)).toBe(text));

  // From 1 in steps of 5 the grid runs 11, 16, 21: 12 plus 5 is 17, which snaps to 16.
  it.each<[Partial<DeviceFunction>, string, number | null]>([
    [{ value: 0.2, valueMax: 1, valueStep: 0.1 }, 'ArrowUp', 0.3],
    [{ value: 12, valueMin: 1, valueStep: 5 }, 'ArrowRight', 16],
    [{ value: 12, valueMin: 1, valueStep: 5 }, 'End', 100],
    [{ value: undefined }, 'ArrowLeft', null],
  ])('goes from %j with %s to %s', (fields, key, value) => expect(keyValue(func(fields), key)).toBe(value));
});
