/** A card: its values stand beside these, by the ids of the page's fields. */
export interface CustomItem {
  id?: number | string | null;
  name?: string;
  /** Says what it is where a card has to be named here. */
  type?: unknown;
  description?: string;
  icon?: unknown;
  disabled?: boolean;
  // The list's: its action panel is open, it is chosen, how far it was swiped.
  visible?: boolean;
  selected?: boolean;
  width?: string | null;
  statusMarker?: string;
  statusTitle?: string;
  [field: string]: unknown;
}

export interface CustomCategory {
  id?: number | string | null;
  name?: string;
  icon?: unknown;
  expanded?: boolean;
  disabled?: boolean;
  items?: CustomItem[];
  // The list's: it is open, how far it was swiped.
  visible?: boolean;
  width?: string | null;
  [field: string]: unknown;
}

/** One page of a list, as the hub sends it. */
export interface CustomPageData {
  categories?: CustomCategory[];
  pages?: number;
  fullWidth?: boolean;
  [field: string]: unknown;
}

/** Which part of a list: the JSON text of the filter, and the page counted from 1. */
export interface CustomPageQuery {
  filter: string;
  page: number;
}

export interface CustomDataSaveRequest {
  ident: string;
  value: {
    /** A new card has none: absent when it is sent at once, null when it was made without a connection. */
    id?: number | string | null;
    custom_data_id: number | string;
    data: Record<string, unknown>;
  };
}

export interface CustomDataCommandRequest {
  ident: string;
  value: { command: string; items: unknown[] };
}

/** A button of the selection mode. */
export interface CustomFooterCommand {
  ident: string;
  title: string;
}

export const itemsOf = (page: CustomPageData | null | undefined): CustomItem[] =>
  Array.isArray(page?.categories) ? page.categories.flatMap((category) => category.items ?? []) : [];

/** Numbers and the same digits as text name the same card. */
export const sameId = (a: unknown, b: unknown): boolean => String(a) === String(b);

/** A plain copy; null and nothing stay what they are. */
export const deepClone = <T>(value: T): T =>
  value === undefined || value === null ? value : (JSON.parse(JSON.stringify(value)) as T);

/** The field that says what a card is about; `first` are fields that say it better than its texts. */
export function namingField(card: Record<string, unknown>, ...first: string[]): string | undefined {
  const names = [...first, 'name', 'title', 'product_name', 'product_name_new', 'list_name'];
  const isText = (field: string) => field !== 'type' && typeof card[field] === 'string' && card[field];
  return names.find((field) => card[field]) ?? Object.keys(card).find(isText);
}
