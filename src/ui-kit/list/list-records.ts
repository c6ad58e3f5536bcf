/*
 * The records belong to whoever shows the list. The list reads the fields that its inputs name, and writes only where a
 * record is open or chosen: `visible`, `width` and `selected`.
 */

/** What a line with an action panel carries. */
export interface ListLine {
  /** The panel is revealed; of a category also: its rows are shown. */
  visible?: boolean;
  /** Of the panel while a finger or the mouse moves it, as "40px"; "0px" takes it away. */
  width?: string | null;
}

export interface ListCategory extends ListLine {
  /** Tells categories apart where they stand in columns of their own; else the name does, else the position. */
  id?: string | number | null;
  name?: string | null;
  /** Whether it rests open: closing all goes back to this. */
  expanded?: boolean;
  /** It is going; whoever owns the record takes it out. */
  hidden?: boolean;
  /** Makes a table of its rows. */
  itemFields?: ListColumn[] | null;
  itemMinWidth?: string | null;
  hideItemsVisibleIcon?: boolean;
  /** "status-marker-warning" or "status-marker-error": a dot on the counter. */
  statusMarker?: string | null;
  statusTitle?: string | null;
}

export interface ListItem extends ListLine {
  id?: unknown;
  /** Chosen in edit mode. */
  selected?: boolean;
  icon?: string | null;
  iconColor?: string | Record<string, boolean> | null;
  /** The same, or "status-marker-pending": something of it is on its way. */
  statusMarker?: string | null;
  statusTitle?: string | null;
}

export interface ListColumn {
  /** The field of a row that stands in this column. */
  key: string;
  name: string;
  width?: string | null;
}

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- rows are what the parent put into its categories
export interface ListClickEvent<Item = any> {
  item: Item;
  event: MouseEvent;
  element: HTMLElement;
}

export interface ListCategoryClickEvent<Category = ListCategory> extends ListClickEvent<Category> {
  /** Whether it was open before the click. Opening and closing is the answer of whoever hears this. */
  last_state: boolean | undefined;
  index: number;
}
