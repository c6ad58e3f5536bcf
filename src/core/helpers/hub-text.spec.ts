/*
 * Checks which language wins when a text of the hub lacks the wanted one. The three functions fall
 * back differently, so each has its own table.
 */
import { dashboardEntry, equipmentTitle, hubText } from './hub-text';

describe('texts of the hub', () => {
  const both = { ru: 'Свет', en: 'Light', fallback: 'F' };

  it.each([
    ['Light', 'ru', 'Light'],
    [both, 'en', 'Light'],
    [{ ...both, en: '' }, 'en', 'Свет'],
    [{ ru: '', fallback: 'F' }, 'ru', 'F'],
    [null, 'ru', ''],
  ])('title of a setting: %j in %s', (text, language, shown) => {
    expect(hubText(text, language)).toBe(shown);
  });

  // The `fallback` entry is not looked at here: with nothing else, the ident is shown.
  it.each([
    [both, 'de', 'Light'],
    [{ ru: 'Свет', fallback: 'F' }, 'en', 'Свет'],
    [{ fallback: 'F' }, 'en', 'valve-1'],
    ['', 'en', 'valve-1'],
  ])('name of equipment: %j in %s', (title, language, shown) => {
    expect(equipmentTitle(title, language, 'valve-1')).toBe(shown);
  });

  // An empty `fallback` still beats a filled `ru`, because its presence decides; 0 counts as
  // filled, null does not.
  it.each([
    [both, 'en', 'Light'],
    [{ ...both, en: '' }, 'en', 'F'],
    [{ ru: 'Свет', en: '', fallback: '' }, 'en', ''],
    [{ ru: 'Свет', en: '' }, 'en', 'Свет'],
    [{ en: 0, ru: 1 }, 'en', 0],
    [{ en: null }, 'en', undefined],
  ])('entry of a dashboard item: %j in %s', (entries, language, shown) => {
    expect(dashboardEntry(entries, language)).toBe(shown);
  });
});
