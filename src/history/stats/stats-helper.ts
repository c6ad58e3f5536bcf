import { shuffleArray } from '../../core/helpers/arrays';
import { cssVar, cssVarList } from '../../core/helpers/css-vars';
import {
  OWN_COLOR,
  viewRules,
  type LegendRow,
  type Measure,
  type StatsMode,
  type StatsPoint,
  type StatsSeries,
  type StatsView,
} from './stats-records';

/** What the charts of one visit share, and the legend that follows from an answer. */
export class StatsHelper {
  measure: Measure[] = [];
  /** What the values of amounts are. */
  cost: StatsMode = 0;
  /** The entry whose parts are shown. */
  selected: StatsPoint | null = null;

  /** The colours of lines and bars are the theme's, in an order of their own for each visit. */
  private readonly order = shuffleArray(cssVarList('--chart-series').map((_, index) => index));

  colorAt(index: number): string {
    const colors = cssVarList('--chart-series');
    return colors[this.order[index % this.order.length] % colors.length];
  }

  measureOf(id: string | undefined): Measure | undefined {
    return this.measure.find((measure) => measure.id === id);
  }

  /** The rows of categories, periods and meters. */
  updateCurrentPoints(entries: readonly StatsPoint[], view: StatsView): LegendRow[] {
    if (viewRules(view).chart === 'doughnut') {
      const shown = this.selected ? (this.selected.items ?? []) : entries;
      return shown.map((entry, index) => ({
        ...row(entry),
        color: this.selected && entry.id !== OWN_COLOR ? this.colorAt(index) : entry.color,
      }));
    }
    const otherwise = cssVar('--primary-icon-color');
    return entries.flatMap((entry) =>
      view === 'counter' && (entry.items?.length ?? 0) > 1
        ? entry.items!.map((item, index) => ({
            ...row(item),
            id: entry.id,
            title: `${entry.title} / ${item.title}`,
            color: this.colorAt(index),
            icon: entry.icon,
          }))
        : [{ ...row(entry), color: entry.color || otherwise }],
    );
  }

  /** The rows of devices; one that comes twice has one row. */
  seriesRows(series: readonly (StatsSeries & { disabled?: boolean })[]): LegendRow[] {
    const rows = new Map<string, LegendRow>();
    series.forEach(({ ident, title, disabled }, index) => {
      if (!rows.has(ident))
        rows.set(ident, { id: ident, title, value: ident, color: this.colorAt(index), disabled });
    });
    return [...rows.values()];
  }
}

const row = ({ id, title, value, cost, color, icon }: StatsPoint): LegendRow => ({
  id,
  title,
  value,
  cost,
  color,
  icon,
});
