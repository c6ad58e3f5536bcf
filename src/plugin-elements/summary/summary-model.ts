export type SummaryTone = 'neutral' | 'info' | 'success' | 'warning' | 'danger';

/** One tile of the summary card. */
export interface SummaryItem {
  id?: unknown;
  kind?: 'value' | 'ratio' | 'status' | 'alert';
  color?: SummaryTone;
  label?: string;
  value?: unknown;
  /** What a ratio is a part of. */
  total?: number;
  /** Where the bar of a ratio stands, if not at the value. */
  numericValue?: number;
  detail?: unknown;
  /** Makes the tile a button. */
  event?: string | { name: string; payload?: unknown };
  payload?: unknown;
}

export interface SummaryContextField {
  label?: unknown;
  value?: unknown;
  color?: SummaryTone;
}

export interface SummaryModel {
  title?: string;
  description?: string;
  descriptionPosition?: 'start' | 'end' | 'header';
  density?: 'compact' | 'default';
  items?: (SummaryItem | null)[];
  context?: (SummaryContextField | null)[];
}

/** What a tapped tile reports, as the detail of `vesk-summary-event`. */
export interface SummaryEventDetail {
  id: string | null;
  name: string;
  payload: unknown;
}

export interface SummaryElement extends HTMLElement {
  model: SummaryModel | null;
  render(): void;
}

declare global {
  interface HTMLElementTagNameMap {
    'vesk-summary': SummaryElement;
  }
}
