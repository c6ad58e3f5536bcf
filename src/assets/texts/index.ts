import { loadFile } from '../load-file';
import type { NAMES_RU } from './names-ru';
import type { LocalizationDictionary } from './ru';

export { fillText, inOther, textOf } from './look-up';
export type { LocalizationDictionary };

const LOADERS = {
  ru: () =>
    loadFile(() => import('./ru')).then(
      ({ LOCALIZATION_RU, NAMES_RU }) => [LOCALIZATION_RU, NAMES_RU] as const,
    ),
  en: () =>
    loadFile(() => import('./en')).then(
      ({ LOCALIZATION_EN, NAMES_EN }) => [LOCALIZATION_EN, NAMES_EN] as const,
    ),
};
export type LanguageCode = keyof typeof LOADERS;

/** The dictionaries that have come. The first one is there before anything else starts. */
export const LOCALIZATIONS = {} as Record<LanguageCode, LocalizationDictionary>;
/** What icons without a text are called, and what else the interface says by itself. They come with the dictionaries. */
export const NAMES = {} as Record<LanguageCode, typeof NAMES_RU>;

const STORED = 'language';

/** "en" is English, everything else Russian. */
export const languageOf = (code: string | null | undefined): LanguageCode => (code === 'en' ? 'en' : 'ru');

/** What was spoken last time; on a new device what the system speaks. The page itself has found out. */
export const firstLanguage = (): LanguageCode => languageOf(document.documentElement.lang);

/** Comes as soon as the network lets it. */
export async function loadLanguage(code: LanguageCode): Promise<LocalizationDictionary> {
  if (!LOCALIZATIONS[code]) [LOCALIZATIONS[code], NAMES[code]] = await LOADERS[code]();
  return LOCALIZATIONS[code];
}

/** For the next start, which has to choose before the settings have been read. */
export function rememberLanguage(code: LanguageCode): void {
  try {
    localStorage.setItem(STORED, code);
  } catch {
    // The storage is full or closed: the next start asks the system.
  }
}
