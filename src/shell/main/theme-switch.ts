import type { SunTimes } from '../../core/records/live';
import { isDarkTheme, wearTheme } from '../../core/settings/client-settings';
import type { StorageService } from '../../core/store/storage.service';

/** Applies the chosen theme, and where the user wants it light by day and dark by night. */
export class ThemeSwitch {
  theme = '';
  private themeTimeout?: ReturnType<typeof setTimeout>;
  private sun?: SunTimes;
  private heard = 0;
  private isAutomatic = false;

  constructor(
    private readonly storage: StorageService,
    private readonly log: (...values: unknown[]) => void,
    private readonly announce: () => void,
  ) {}

  setTheme(): void {
    const { settings } = this.storage;
    this.log('setTheme1', settings.theme);
    this.theme = wearTheme(settings);
    this.log('setTheme2', this.theme);
    if (isDarkTheme(this.theme)) settings.nightTheme = this.theme;
    const { sun } = this;
    const isNew = settings.themeChange && !this.isAutomatic;
    this.isAutomatic = settings.themeChange;
    // Somebody has just switched it on: the hub's next word may be a minute away.
    if (isNew && sun) this.followSun({ ...sun, date: sun.date + Date.now() - this.heard });
  }

  /** The hub says when the sun rises and sets: the next change is planned anew each time. */
  followSun(sun: SunTimes): void {
    const { sunrise, sunset, date } = sun;
    [this.sun, this.heard] = [sun, Date.now()];
    const { settings } = this.storage;
    if (!settings.themeChange) return;
    clearTimeout(this.themeTimeout);
    const isLight = settings.theme === 'light';
    const isDark = isDarkTheme(settings.theme);
    // By day a hub may already name the next sunrise: that one comes after the sunset.
    const isNight = date >= sunset || (date < sunrise && sunrise < sunset);
    if (isLight) this.switchLater(this.nightTheme, isNight ? 0 : sunset - date);
    else if (isDark && !isNight) this.switchLater('light', 0);
    else if (isDark && sunrise > date) this.switchLater('light', sunrise - date);
  }

  end(): void {
    clearTimeout(this.themeTimeout);
  }

  private get nightTheme(): string {
    const { nightTheme } = this.storage.settings;
    return isDarkTheme(nightTheme) ? nightTheme! : 'dark';
  }

  private switchLater(theme: string, delay: number): void {
    const before = this.storage.settings.theme;
    this.themeTimeout = setTimeout(() => {
      const { settings } = this.storage;
      // Hours may have passed: whoever has chosen otherwise meanwhile is left alone.
      if (!settings.themeChange || settings.theme !== before) return;
      settings.theme = isDarkTheme(theme) ? this.nightTheme : theme;
      void this.storage.saveSettings();
      this.announce();
    }, delay);
  }
}
