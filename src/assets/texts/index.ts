import { LOCALIZATION_EN } from './en';
import { LOCALIZATION_RU, type LocalizationDictionary } from './ru';

export { LOCALIZATION_EN, LOCALIZATION_RU, type LocalizationDictionary };

/** The dictionaries by language code. */
export const LOCALIZATIONS = { ru: LOCALIZATION_RU, en: LOCALIZATION_EN };
export type LanguageCode = keyof typeof LOCALIZATIONS;
