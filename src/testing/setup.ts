import { LOCALIZATIONS, NAMES } from '../assets/texts';
import { LOCALIZATION_EN } from '../assets/texts/en';
import { NAMES_EN } from '../assets/texts/names-en';
import { NAMES_RU } from '../assets/texts/names-ru';
import { LOCALIZATION_RU } from '../assets/texts/ru';

// Tests speak both languages from the start, and change them at once.
Object.assign(LOCALIZATIONS, { ru: LOCALIZATION_RU, en: LOCALIZATION_EN });
Object.assign(NAMES, { ru: NAMES_RU, en: NAMES_EN });

// Requests are caught in the page: a worker would send them past the tests.
navigator.serviceWorker.register = () => Promise.reject(new Error('No workers in tests'));
