import { LOCALIZATIONS } from '../assets/texts';
import { LOCALIZATION_EN } from '../assets/texts/en';
import { LOCALIZATION_RU } from '../assets/texts/ru';

// Tests speak both languages from the start, and change them at once.
Object.assign(LOCALIZATIONS, { ru: LOCALIZATION_RU, en: LOCALIZATION_EN });

// Requests are caught in the page: a worker would send them past the tests.
navigator.serviceWorker.register = () => Promise.reject(new Error('No workers in tests'));
