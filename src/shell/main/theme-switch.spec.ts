/*
 * Drives the theme switch with a fake clock and a sun that rises at 6:00 and sets at 18:00. The
 * storage is a bare object around one settings object, which the tests change and read directly.
 * The announce callback leads back into setTheme, so a switch by timer also puts on the new theme
 * and remembers a dark one. Planned changes happen only when a test moves the clock.
 */
import { ClientSettings, defaultSettings, THEMES } from '../../core/settings/client-settings';
import type { StorageService } from '../../core/store/storage.service';
import { ThemeSwitch } from './theme-switch';

const HOUR = 3_600_000;

describe('ThemeSwitch', () => {
  let settings: ClientSettings;
  let themes: ThemeSwitch;
  const sun = (hour: number) => themes.followSun({ sunrise: 6 * HOUR, sunset: 18 * HOUR, date: hour * HOUR });

  beforeEach(() => {
    vi.useFakeTimers();
    settings = { ...defaultSettings('en'), themeChange: true };
    const storage = { settings, availableThemes: THEMES, defaultTheme: 'dark', saveSettings: async () => {} };
    themes = new ThemeSwitch(
      storage as unknown as StorageService,
      () => {},
      () => themes.setTheme(),
    );
  });

  afterEach(() => {
    themes.end();
    vi.useRealTimers();
    document.body.classList.remove(...THEMES);
  });

  it.each([
    ['light', 14, 4, 'dark'],
    ['dark', 3, 3, 'light'],
    ['dark', 12, 0, 'light'],
    ['light', 20, 0, 'dark'],
    ['light', 3, 0, 'dark'],
    ['green', 12, 24, 'green'],
  ])('%s at %i:00 turns after %i hours into %s', (theme, hour, wait, next) => {
    settings.theme = theme;
    sun(hour);
    // Stops one millisecond short to prove that nothing changes early. With no wait, advancing by
    // 0 already runs the timer, so the old theme is checked only for longer waits.
    vi.advanceTimersByTime(Math.max(0, wait * HOUR - 1));
    if (wait > 0) expect(settings.theme).toBe(theme);
    vi.advanceTimersByTime(1);
    expect(settings.theme).toBe(next);
  });

  it.each([{ themeChange: false }, { theme: 'green' }])('leaves %o alone at sunset', (choice) => {
    settings.theme = 'light';
    sun(14);
    Object.assign(settings, choice);
    vi.runAllTimers();
    expect(settings.theme).toBe(choice.theme ?? 'light');
  });

  it('looks out of the window as soon as it is switched on', () => {
    Object.assign(settings, { theme: 'dark', themeChange: false });
    themes.setTheme();
    // Remembered but not planned, as the automatic change is off. An hour later it counts as 6.9,
    // past sunrise, so setTheme plans the light theme without delay.
    sun(5.9);
    vi.advanceTimersByTime(HOUR);
    settings.themeChange = true;
    themes.setTheme();
    vi.advanceTimersByTime(0);
    expect(settings.theme).toBe('light');
  });

  it('comes back to the dark theme that was used last', () => {
    settings.theme = 'dark-classic';
    // This stores dark-classic as nightTheme, which the switch at 20:00 reads back.
    themes.setTheme();
    expect([...document.body.classList]).toEqual(expect.arrayContaining(['dark', 'dark-classic']));
    sun(12);
    vi.runAllTimers();
    expect(settings.theme).toBe('light');
    sun(20);
    vi.runAllTimers();
    expect(settings.theme).toBe('dark-classic');
  });
});
