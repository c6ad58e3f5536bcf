/*
 * Checks how the name is chosen: an own name first, unless blank, then the built-in counterpart,
 * else the title, also for an unknown language.
 */
import { localizedRoomName } from './room-name';

it.each([
  ['Кухня', 'en', undefined, 'Kitchen'],
  [' Laundry room ', 'ru', undefined, 'Постирочная'],
  ['Kitchen', 'en', { name_en: 'Galley' }, 'Galley'],
  ['Kitchen', 'ru', { name_en: 'Galley', name_ru: ' ' }, 'Кухня'],
  ['Логово', 'en', null, 'Логово'],
  ['Kitchen', 'de', null, 'Kitchen'],
])('%s is called in "%s" (own names: %j): %s', (title, code, params, expected) => {
  expect(localizedRoomName(title, code, params)).toBe(expected);
});
