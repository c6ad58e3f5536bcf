/*
 * Checks which system languages start the client in Russian, which themes count as dark, and which
 * body classes a theme brings.
 */
import { defaultSettings, isDarkTheme, themeBodyClasses, THEMES } from './client-settings';

it('starts in Russian only where the system speaks it', () => {
  const languages = ['ru-RU', 'ru', 'en-GB', 'de', ''];
  expect(languages.map((language) => defaultSettings(language).localization)).toEqual([
    'ru',
    'ru',
    'en',
    'en',
    'en',
  ]);
});

it('knows the dark themes, and their classes', () => {
  expect(THEMES.filter(isDarkTheme)).toEqual(['dark', 'dark-classic']);
  // The one theme that brings a second class.
  expect(themeBodyClasses('dark-classic')).toEqual(['dark', 'dark-classic']);
  expect(themeBodyClasses('green')).toEqual(['green']);
});
