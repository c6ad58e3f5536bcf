/*
 * Turns dashboard definitions into the tiles of the picker. Definitions are first reduced to one
 * per ident, then given texts and a summary of their items, and sorted by title last, so that the
 * replacement title counts in the order too.
 */
import type { LocalizationDictionary } from '../../assets/texts';
import type { DashboardDefinition } from '../../core/records/dashboards';

export interface DashboardPickerTile {
  ident: string;
  id: number;
  title: string;
  icon: string;
  description: string;
  /** The first kinds of things that are on it. */
  composition: string;
}

type PickerTexts = LocalizationDictionary['dashboardPicker'];

/**
 * Types that say nothing about the content; a board with only these reads as empty.
 */
const DECORATION = new Set(['border', 'logo', 'spacer']);
const KINDS = 3;

/**
 * Compares digits as numbers and ignores case, so 'hall 2' comes before 'Hall 10'.
 */
const TITLES = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });

function compositionOf({ items }: DashboardDefinition, texts: PickerTexts): string {
  const types = texts.types as Record<string, string>;
  // A type without its own text counts as a control; the own-key check keeps a type like
  // 'toString' from finding an inherited function.
  const kinds = items
    .filter((item) => item && !DECORATION.has(item.type))
    .map(({ type }) => (Object.hasOwn(types, type) ? types[type] : types['controls']));
  // Duplicates go before the cut, so three different kinds can show.
  return [...new Set(kinds)].slice(0, KINDS).join(' · ') || texts.empty;
}

/** The tiles of the picker by title; a dashboard that is declared twice has one. */
export function buildDashboardPickerItems(
  dashboards: readonly DashboardDefinition[],
  texts: PickerTexts,
): DashboardPickerTile[] {
  const byIdent = new Map<string, DashboardDefinition>();
  for (const dashboard of dashboards) {
    if (dashboard?.ident && !byIdent.has(dashboard.ident)) byIdent.set(dashboard.ident, dashboard);
  }
  return [...byIdent.values()]
    .map((dashboard) => {
      // The field is untyped; text of blanks only counts as none.
      const description = dashboard['description'];
      return {
        ident: dashboard.ident,
        id: dashboard.id,
        title: dashboard.title || texts.panel,
        icon: dashboard.icon || 'footer-dashboard',
        description: typeof description === 'string' && description.trim() ? description : '',
        composition: compositionOf(dashboard, texts),
      };
    })
    .sort((one, other) => TITLES.compare(one.title, other.title));
}
