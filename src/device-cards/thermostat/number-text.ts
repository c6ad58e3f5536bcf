import { numberOf } from './channels';

/** Making one costs more than using it a thousand times. */
const formatters = new Map<string, Intl.NumberFormat>();

/** A value as people of the language write it: temperatures with a decimal, everything else whole. */
export function numberText(value: unknown, unit: string, language: 'ru' | 'en'): string {
  const number = numberOf(value);
  if (number === null) return '—';
  const digits = unit === '°C' ? 1 : 0;
  const key = `${language} ${digits}`;
  let formatter = formatters.get(key);
  if (!formatter) {
    formatter = new Intl.NumberFormat(language === 'ru' ? 'ru-RU' : 'en-US', {
      minimumFractionDigits: digits,
      maximumFractionDigits: digits,
    });
    formatters.set(key, formatter);
  }
  const text = formatter.format(number);
  return unit ? `${text} ${unit}` : text;
}
