export type Language = 'ru' | 'en';

/** Stands between the two languages of one text. */
const MARK = '\u001f';

/** A text of the home in both languages; `speak` picks one on the way out. */
export function text(ru: string, en: string): string {
  return ru + MARK + en;
}

/** A deep copy in one language, so that nobody outside holds the home's own records. */
export function speak<T>(value: T, language: Language): T {
  if (typeof value === 'string') {
    const mark = value.indexOf(MARK);
    if (mark < 0) return value;
    return (language === 'ru' ? value.slice(0, mark) : value.slice(mark + 1)) as T;
  }
  if (Array.isArray(value)) return value.map((item: unknown) => speak(item, language)) as T;
  if (value === null || typeof value !== 'object') return value;
  const copy: Record<string, unknown> = {};
  for (const [key, item] of Object.entries(value)) {
    if (item !== undefined) copy[key] = speak(item, language);
  }
  return copy as T;
}
