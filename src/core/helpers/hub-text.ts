/** A text of the hub, which it may give in several languages. */
export type HubText = string | { ru?: string; en?: string; fallback?: string };

/** The text in the user's language, else in the first one that the hub has; for the titles of settings. */
export function hubText(text: HubText | null | undefined, language: string): string {
  return firstText(text, [language, 'ru', 'en', 'fallback']) ?? '';
}

/** The name of a piece of climate equipment, which goes by its ident while it has none. */
export function equipmentTitle(title: HubText | null | undefined, language: string, ident: string): string {
  return firstText(title, [language === 'ru' ? 'ru' : 'en', 'en', 'ru']) ?? ident;
}

/**
 * What a dashboard item holds for the user's language; undefined when only the item's default is left.
 * Entries may be values of any kind, and a `fallback` counts even when it is empty.
 */
export function dashboardEntry(entries: Readonly<Record<string, unknown>>, language: string): unknown {
  const filled = (key: string) => (entries[key] === null || entries[key] === '' ? undefined : entries[key]);
  const own = filled(language);
  if (own !== undefined) return own;
  return 'fallback' in entries ? entries['fallback'] : (filled('en') ?? filled('ru'));
}

function firstText(text: HubText | null | undefined, order: readonly string[]): string | undefined {
  const entries = typeof text === 'object' && text ? (text as Record<string, unknown>) : undefined;
  return (entries ? order.map((key) => entries[key]) : [text]).find(
    (entry): entry is string => typeof entry === 'string' && entry !== '',
  );
}
