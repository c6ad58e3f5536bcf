/*
 * Pins down what the checks accept, what they refuse and with which message. Tables apply small
 * changes to one sound value, while longer cases feed in whole stored pages and zone lists.
 * Parsers must throw on a bad value, whereas normalizers must drop the bad part and keep the rest.
 */
import {
  checkCameraViewKey,
  checkPluginConfiguration,
  normalizeCameraViews,
  normalizeCameraViewState,
  parseCameraView,
  parseFloorSelection,
  zonesToPluginFloors,
  zonesToPluginRooms,
} from './page-checks';

/**
 * Azimuth, elevation, distance and one target place sit exactly on their limits, so accepting this
 * view also proves that the limits are inclusive.
 */
const view = { version: 1, azimuth: -360, elevation: 85, distance: 10_000, target: [0, -2000, 2.5] };
const none = { version: 1, fullscreen: false, cameraLocked: false, selection: null };

it.each([
  [{ floorId: null, zoneId: null }, true],
  [{ floorId: 'f.1_a-', zoneId: 7, more: 1 }, true],
  [{ floorId: 'f1' }, false],
  [{ floorId: 'a b', zoneId: 1 }, false],
  [{ floorId: 'f', zoneId: 1.5 }, false],
  [[null, null], false],
  [null, false],
])('floor selection %j: %s', (value, valid) => {
  // Looking at the keys shows that the extra field "more" was left behind.
  if (valid) expect(Object.keys(parseFloorSelection(value))).toEqual(['floorId', 'zoneId']);
  else expect(() => parseFloorSelection(value)).toThrow('Некорректный выбранный этаж');
});

it.each([
  [{}, true],
  [{ version: '1' }, false],
  [{ azimuth: 360.5 }, false],
  [{ elevation: 0.5 }, false],
  [{ elevation: NaN }, false],
  [{ distance: 0.001 }, false],
  [{ target: [1, 2] }, false],
  // A list with a hole in it.
  [{ target: Object.assign(new Array(3), { 0: 1, 2: 1 }) }, false],
])('camera view with %j: %s', (changes, valid) => {
  const value = { ...view, ...changes };
  if (valid) expect(parseCameraView({ ...value, more: 1 })).toEqual(view);
  else expect(() => parseCameraView(value)).toThrow('Некорректное положение камеры');
});

it.each([
  ['floor:1', true],
  ['demo:home', true],
  ['demo:garden', false],
  ['floor:', false],
  [`floor:${'x'.repeat(65)}`, false],
  ['__proto__', false],
])('camera view key "%s": %s', (key, valid) => {
  if (valid) expect(checkCameraViewKey(key)).toBe(key);
  else expect(() => checkCameraViewKey(key)).toThrow('Некорректный ключ вида камеры');
});

it('keeps what is sound of a stored page', () => {
  const stored = Object.fromEntries(Array.from({ length: 70 }, (_, index) => [`floor:${index}`, view]));
  // The limit of 64 applies before the checks: floor:0 to floor:63 are taken, then the broken
  // floor:3 falls out, which leaves 63.
  expect(Object.keys(normalizeCameraViews({ ...stored, 'floor:3': {} }))).toHaveLength(63);
  expect(normalizeCameraViews([view])).toEqual({});

  const state = { version: 1, fullscreen: 'true', cameraLocked: true, selection: { floorId: 1 } };
  // The text 'true' does not count as true, and a selection without zoneId becomes null, yet
  // cameraLocked survives both.
  expect(normalizeCameraViewState(state)).toEqual({ ...none, cameraLocked: true });
  expect(normalizeCameraViewState({ ...state, version: 2 })).toEqual(none);
  expect(normalizeCameraViewState(undefined)).toEqual(none);
});

it('makes floors and rooms of the zones', () => {
  const zones = [
    { id: '1', name: ' Ground ', is_parent: 1 },
    { id: 1, name: 'Again', is_parent: true },
    { id: 2, name: '  ', is_parent: true },
    null,
    { id: 15, name: 'Гостиная', parent_id: 1, position: '3' },
    { id: 16, name: 'Den', parent_id: '0', position: '', params: { name_ru: 'Берлога', name_en: ' ' } },
    { id: 17, name: 'Neither', is_parent: '1' },
    { id: 'x', name: 'No id' },
  ];
  // Zone 1 comes twice, once with its id as text, and the first is kept with its name trimmed.
  // Zone 2 has a blank name and is dropped.
  expect(zonesToPluginFloors(zones)).toEqual([{ id: 1, name: 'Ground' }]);
  // Parent '0' and an empty position both become null, and the blank English name adds nothing.
  // Zone 17 is neither floor nor room, because its is_parent is the text '1'.
  expect(zonesToPluginRooms(zones)).toEqual([
    { id: 15, name: 'Гостиная', names: ['Гостиная', 'Living room'], parentId: 1, position: 3 },
    { id: 16, name: 'Den', names: ['Den', 'Берлога'], parentId: null, position: null },
  ]);
  expect(() => zonesToPluginFloors({})).toThrow('Не удалось прочитать зоны Веск');
  expect(() => zonesToPluginRooms(null)).toThrow('Не удалось прочитать комнаты Веск');
});

it('takes a configuration of 512 KiB and not a byte more', () => {
  // The JSON around the value takes 8 characters, so the whole text has exactly the given length.
  const text = (length: number, first = 'x') => `{"a":"${first.padEnd(length - 8, 'x')}"}`;
  const most = 512 * 1024;
  expect(checkPluginConfiguration(text(most))).toBe(text(most));
  // The second text has the permitted number of characters, but its one Cyrillic letter takes two
  // bytes and puts it one byte over.
  for (const tooMuch of [text(most + 1), text(most, 'ж'), 7]) {
    expect(() => checkPluginConfiguration(tooMuch)).toThrow('Слишком большой файл конфигурации');
  }
  for (const other of ['[]', 'null']) {
    expect(() => checkPluginConfiguration(other)).toThrow('Конфигурация должна быть JSON-объектом');
  }
  expect(() => checkPluginConfiguration('{')).toThrow(SyntaxError);
});
