import { isEmpty } from '../../core/helpers/is-empty';
import type { DashboardDefinition, DashboardItem } from '../../core/records/dashboards';

type Length = string | number | null;

/** The place of an item: grid lines, the first being 1. */
export interface Place {
  colStart?: unknown;
  colEnd?: unknown;
  rowStart?: unknown;
  rowEnd?: unknown;
}

/** Another place for an item, which is named by its key or by its position in the dashboard's list. */
export interface DashboardLayoutItem extends Place {
  key?: string | number;
  index?: number;
}

export interface GridFields {
  columns?: string;
  rows?: string;
  marginTop?: Length;
  marginBottom?: Length;
  marginLeft?: Length;
  marginRight?: Length;
  rowGap?: Length;
  columnGap?: Length;
  maxWidth?: Length;
  minWidth?: Length;
  minHeight?: Length;
}

/** Another arrangement of a dashboard, for certain sizes of the window and certain tabs. */
export interface DashboardLayout extends GridFields {
  active_headers?: string[];
  minViewportWidth?: Length;
  maxViewportWidth?: Length;
  minViewportHeight?: Length;
  maxViewportHeight?: Length;
  /** "auto": as high as its content. */
  height?: Length;
  items?: (DashboardLayoutItem | null)[] | Record<string, DashboardLayoutItem>;
}

export interface Area {
  width: number;
  height: number;
}

export interface DashboardSizing {
  layout: DashboardLayout | null;
  autoHeight: boolean;
  maxWidth: string;
  styles: Record<string, unknown>;
}

/** The room that a dashboard has: of the page, before the dashboard's own greatest width narrows it. */
export function measureArea(page: HTMLElement): Area {
  const { documentElement: root } = document;
  return {
    width: page.clientWidth || root.clientWidth || innerWidth || 0,
    height: page.clientHeight || root.clientHeight || innerHeight || 0,
  };
}

/** The number in a bound such as 600 or "600px"; null for none. */
export function parseDashboardLayoutBreakpoint(bound: unknown): number | null {
  if (isEmpty(bound)) return null;
  if (typeof bound === 'number') return bound;
  const pixels = parseInt(String(bound).replace('px', ''), 10);
  return Number.isNaN(pixels) ? null : pixels;
}

export function dashboardLayoutMatches(layout: DashboardLayout, area: Area, activeHeader: unknown): boolean {
  const within = (size: number, least: unknown, most: unknown): boolean =>
    size >= (parseDashboardLayoutBreakpoint(least) ?? -Infinity) &&
    size <= (parseDashboardLayoutBreakpoint(most) ?? Infinity);
  return (
    (!layout.active_headers || layout.active_headers.includes(activeHeader as string)) &&
    within(area.width, layout.minViewportWidth, layout.maxViewportWidth) &&
    within(area.height, layout.minViewportHeight, layout.maxViewportHeight)
  );
}

/** The first layout that fits; null leaves the dashboard as it is. */
export function activeDashboardLayout(dashboard: DashboardDefinition, area: Area): DashboardLayout | null {
  const layouts = dashboard.layouts as (DashboardLayout | null)[];
  return (
    layouts.find((layout) => layout && dashboardLayoutMatches(layout, area, dashboard['active_header'])) ??
    null
  );
}

/** Of the tracks and sizes an empty value of the layout says nothing. */
export const trackList = (
  dashboard: DashboardDefinition,
  layout: DashboardLayout | null,
  field: 'columns' | 'rows',
): string | undefined => layout?.[field] || (dashboard as GridFields)[field];

export function getDashboardSizing(
  dashboard: DashboardDefinition,
  layout: DashboardLayout | null,
  isStandalone = false,
): DashboardSizing {
  const own = dashboard as GridFields;
  const size = (field: 'maxWidth' | 'minWidth' | 'minHeight') => String(layout?.[field] || own[field] || '');
  /** Of margins and gaps an empty value means none, and a bare number pixels. */
  const space = (
    field: 'marginTop' | 'marginBottom' | 'marginLeft' | 'marginRight' | 'rowGap' | 'columnGap',
  ) => {
    const length = layout?.[field] !== undefined ? layout[field] : own[field];
    return length === '' || isNaN(Number(length ?? NaN)) ? length : `${length}px`;
  };

  const [top, bottom] = [space('marginTop'), space('marginBottom')];
  const margins = [bottom, top].filter(Boolean).map((margin) => ` - ${margin}`);
  return {
    layout,
    autoHeight: layout?.height === 'auto',
    maxWidth: size('maxWidth'),
    styles: {
      'grid-template-columns': trackList(dashboard, layout, 'columns'),
      'grid-template-rows': trackList(dashboard, layout, 'rows'),
      'padding-top': top,
      'padding-bottom': bottom,
      'padding-left': space('marginLeft'),
      'padding-right': space('marginRight'),
      'row-gap': space('rowGap'),
      'column-gap': space('columnGap'),
      'min-width': size('minWidth'),
      'min-height': size('minHeight'),
      height: isStandalone ? '100%' : (layout?.height ?? `calc(100%${margins.join('')})`),
    },
  };
}

/** What the layout says about the item's place; null when it leaves the item where it is. */
export function getDashboardLayoutItem(
  item: DashboardItem,
  index: number,
  layout: DashboardLayout | null,
): DashboardLayoutItem | null {
  const places = layout?.items;
  if (!places) return null;
  const key = String(item['key'] || item['id'] || item.type || '');
  if (Array.isArray(places)) {
    const isNamed = (place: DashboardLayoutItem) => key && String(place.key ?? '') === key;
    return places.find((place) => place && (isNamed(place) || place.index === index)) ?? null;
  }
  return key && Object.hasOwn(places, key) ? places[key] : null;
}

export function getDashboardLayoutItemValue(
  item: DashboardItem,
  index: number,
  field: keyof Place,
  layout: DashboardLayout | null,
): unknown {
  const place = getDashboardLayoutItem(item, index, layout);
  return place?.[field] !== undefined ? place[field] : (item as Place)[field];
}
