import { LOCALIZATION_EN } from './en';
import { LOCALIZATION_RU } from './ru';

export { fillText, textOf } from './look-up';
export type { LocalizationDictionary } from './ru';
export { LOCALIZATION_EN, LOCALIZATION_RU };

/** The dictionaries by language code. */
export const LOCALIZATIONS = { ru: LOCALIZATION_RU, en: LOCALIZATION_EN };
export type LanguageCode = keyof typeof LOCALIZATIONS;
