export const THEMES = ['dark', 'dark-classic', 'light', 'green'];

export const DEFAULT_THEME = 'dark';

/** What the user chose for this client. Screens change it in place and save it with the store's `saveSettings`. */
export class ClientSettings {
  localization!: string;
  theme!: string;
  /** Light by day, dark by night. */
  themeChange!: boolean;
  animation!: boolean;
  cloudSyncDisconnected!: boolean;
  /** The password that seals the cloud copies of saved connections. */
  cloudSyncKey!: string;
  /** The dark theme last applied: the automatic change comes back to it. */
  nightTheme?: string;
  /** Of older versions: a door's code stands in the saved connection now. */
  intercomCodes?: Record<string, string>;
}

export const defaultSettings = (systemLanguage: string): ClientSettings => ({
  localization: ['ru-RU', 'ru'].includes(systemLanguage) ? 'ru' : 'en',
  theme: DEFAULT_THEME,
  themeChange: false,
  animation: true,
  cloudSyncDisconnected: false,
  cloudSyncKey: '',
});

export const isDarkTheme = (theme: string | undefined): boolean =>
  theme === 'dark' || theme === 'dark-classic';

/** The classes of the document's body. Remove all of `THEMES` before you add them. */
export const themeBodyClasses = (theme: string): string[] =>
  theme === 'dark-classic' ? ['dark', 'dark-classic'] : [theme];

/** Dresses the page in the chosen theme, and says which one that is. */
export function wearTheme({ theme, animation }: Pick<ClientSettings, 'theme' | 'animation'>): string {
  const worn = THEMES.includes(theme) ? theme : DEFAULT_THEME;
  const classes = themeBodyClasses(worn);
  document.body.classList.remove(...THEMES);
  document.body.classList.add(...classes);
  document.body.classList.toggle('still', !animation);
  try {
    // The next time the page wears it from its first bytes on.
    localStorage.setItem('theme', classes.concat(animation ? [] : 'still').join(' '));
  } catch {
    // The storage is full or closed: the page starts dark.
  }
  return worn;
}
