/*
 * Builds a doughnut chart from the page's points and steers what stands out in it. `draw` makes a
 * new chart and `refresh` puts new values into the present one, while pointer and legend both end
 * in `setDoughnutPreview`, which fills a second dataset with the parts of one slice. `preview`
 * remembers that slice, and the plugin's hooks read it to fade the rest and to write the middle.
 * All of this relies on a slice having the same index in the first dataset as in `doughnutPoints`.
 */
import type {
  ActiveElement,
  ArcElement,
  Chart,
  ChartData,
  ChartDataset,
  ChartOptions,
  Plugin,
} from 'chart.js';
import { cssVarList } from '../../core/helpers/css-vars';
import type { ChartComponent } from '../chart/chart.component';
import { drawHole, type Focus, type HoleText } from './doughnut-hole';
import { hasSlice, type LegendRow, type StatsPoint } from './stats-records';

/** Room for the inner ring, and a pointer that can rest on a slice. */
const RING = '(min-width: 1280px) and (hover: hover) and (pointer: fine)';
/** The hole with the ring, and without. */
const CUTOUT = { ring: 52, plain: 68 };
const FADED = 0.24;
/** A smaller hole says nothing. */
const LEAST_HOLE = 35;

const slicesOf = (chart: Chart, dataset = 0): ArcElement[] =>
  (chart.getDatasetMeta(dataset)?.data ?? []) as unknown as ArcElement[];

/** What it reads of the page. */
export interface DoughnutPage {
  readonly points: readonly StatsPoint[];
  /** The parts of one entry are shown. */
  readonly drilled: boolean;
  readonly chart: ChartComponent;
  holeText(focus: Focus | null, shown: readonly StatsPoint[]): HoleText;
}

/** The doughnut: its slices, the ring with the parts of one of them, and the text in the middle. */
export class StatsDoughnut {
  /**
   * The query is live, so each read of `matches` tells the present state; the datasets follow only
   * when `resizeDoughnutPreview` is called.
   */
  private readonly ringQuery = matchMedia(RING);
  private preview: { parent: StatsPoint | null; items: StatsPoint[] } = { parent: null, items: [] };

  constructor(private readonly page: DoughnutPage) {}

  /**
   * Filtered anew on each read. The order is that of the slices, so an index from the chart can be
   * used here directly.
   */
  get doughnutPoints(): StatsPoint[] {
    return this.page.points.filter(hasSlice);
  }

  get canPreviewDoughnut(): boolean {
    return !this.page.drilled && this.ringQuery.matches;
  }

  data(): ChartData<'doughnut'> {
    const points = this.doughnutPoints;
    const hasRing = this.canPreviewDoughnut;
    const slices: ChartDataset<'doughnut'> = {
      data: points.map(({ value }) => Number(value) || 0),
      backgroundColor: points.map((_, index) => this.colorAt(index)),
      hoverBackgroundColor: points.map((_, index) => this.colorAt(index)),
      hoverOffset: 6,
      borderWidth: 0,
      borderRadius: 6,
      spacing: 3,
      weight: hasRing ? 2 : 1,
    };
    // The ring exists from the start, though empty: `setDoughnutPreview` can fill it but does not
    // add it.
    const ring: ChartDataset<'doughnut'> = {
      data: [],
      backgroundColor: [],
      borderWidth: 0,
      borderRadius: 3,
      spacing: 2,
      hoverOffset: 2,
      weight: 1,
    };
    return { labels: points.map(({ title }) => title), datasets: hasRing ? [slices, ring] : [slices] };
  }

  options(): ChartOptions<'doughnut'> {
    return {
      responsive: true,
      cutout: `${this.canPreviewDoughnut ? CUTOUT.ring : CUTOUT.plain}%`,
      radius: '94%',
      layout: { padding: 10 },
      plugins: { legend: { display: false }, tooltip: { enabled: false } },
    };
  }

  /** A new chart starts without a preview. */
  draw(): void {
    this.preview = { parent: null, items: [] };
    this.page.chart.reset('doughnut', this.data(), this.options() as ChartOptions);
  }

  /** New values for the same slices; the ring stays on its one. */
  refresh(): void {
    const chart = this.page.chart.chart;
    if (!chart) return;
    const { labels, datasets } = this.data();
    chart.data.labels = labels;
    Object.assign(chart.data.datasets[0], {
      data: datasets[0].data,
      backgroundColor: datasets[0].backgroundColor,
      hoverBackgroundColor: datasets[0].backgroundColor,
    });
    // Has to come before the preview, which reads the angles of the slices to place the ring.
    chart.update('none');
    // Looked up by id, as the points may be new objects. The update is forced because the same id
    // would otherwise count as no change and leave the old parts standing; if the slice is gone,
    // the ring is emptied.
    const parent = this.doughnutPoints.find(({ id }) => id === this.preview.parent?.id) ?? null;
    this.setDoughnutPreview(chart, parent, true);
  }

  /** Rows that stand for a slice take its colour. */
  color(rows: readonly LegendRow[]): void {
    this.doughnutPoints.forEach(({ id }, index) => {
      const row = rows.find((other) => other.id === id);
      if (row) row.color = this.colorAt(index);
    });
  }

  /** The pointer is on a row of the legend, or has left it. */
  highlightDoughnut(row: LegendRow | null): void {
    const chart = this.page.chart.chart;
    if (!chart) return;
    const index = row ? this.doughnutPoints.findIndex(({ id }) => id === row.id) : -1;
    chart.setActiveElements(index < 0 ? [] : [{ datasetIndex: 0, index }]);
    this.setDoughnutPreview(chart, this.doughnutPoints[index] ?? null);
    // Needed even after the preview, which returns without an update when its slice is the same or
    // has no parts.
    chart.render();
  }

  /** The window may have got room for the ring, or lost it. */
  resizeDoughnutPreview(): void {
    const chart = this.page.chart.chart;
    // The comparison with 1 binds first: a chart with two datasets in a window that no longer has
    // room is `false !== true`, and is drawn anew.
    if (chart && this.canPreviewDoughnut !== chart.data.datasets.length > 1) this.draw();
  }

  readonly plugin: Plugin = {
    id: 'stats-doughnut-center',
    // The saved state is restored in `afterDatasetDraw`. Both hooks begin with the same check,
    // which keeps the pair balanced; a condition added to one belongs in the other too.
    beforeDatasetDraw: (chart, { index }) => {
      if (!isDoughnut(chart)) return;
      chart.ctx.save();
      if (this.focusedDoughnutArc(chart, index) !== null) chart.ctx.globalAlpha *= FADED;
    },
    afterDatasetDraw: (chart, { index }) => {
      if (!isDoughnut(chart)) return;
      chart.ctx.restore();
      // The whole dataset was drawn faded, so the focused slice is drawn once more on top in full
      // strength, unless it is hidden.
      const focused = this.focusedDoughnutArc(chart, index);
      if (focused !== null && chart.getDataVisibility(focused))
        slicesOf(chart, index)[focused]?.draw(chart.ctx);
    },
    afterDraw: (chart) => {
      if (isDoughnut(chart)) this.drawDoughnutCenter(chart);
    },
    afterEvent: (chart, { event, replay }) => {
      // Chart.js replays the last event during an update. Acting on it would start another update
      // from within the first.
      if (!isDoughnut(chart) || replay) return;
      const [active] = chart.getActiveElements();
      // Moving onto the inner ring or into the hole matches neither case, so the parts stay while
      // the pointer travels to them.
      if (event.type === 'mouseout') this.setDoughnutPreview(chart, null);
      else if (active?.datasetIndex === 0)
        this.setDoughnutPreview(chart, this.doughnutPoints[active.index] ?? null);
    },
  };

  private colorAt(index: number): string {
    const colors = cssVarList('--chart-doughnut-series');
    return colors[index % colors.length];
  }

  private setDoughnutPreview(chart: Chart, point: StatsPoint | null, force = false): void {
    const ring = chart.data.datasets[1];
    if (!this.canPreviewDoughnut || !ring) return;
    const items = ringItems(point);
    const parent = items.length ? point : null;
    const { preview } = this;
    // Nothing was shown and nothing will be: this spares an update for slices without parts.
    if (!parent && !preview.parent && !ring.data.length) return;
    if (!force && parent?.id === preview.parent?.id) return;
    this.preview = { parent, items };
    ring.data = items.map(({ value }) => Math.abs(Number(value)));
    if (parent) {
      // Found by identity, so the point must be one of the objects in `doughnutPoints`, not a
      // copy.
      const index = this.doughnutPoints.indexOf(parent);
      const slice = slicesOf(chart)[index];
      if (!slice) return;
      // The ring spans just the angle of its slice. Arcs are measured in radians from the right,
      // `rotation` in degrees from the top, hence the added quarter turn: a slice from -π/2 to 0
      // gives a rotation of 0 and a circumference of 90. `true` asks for the final angles, not
      // those in the middle of an animation.
      const { startAngle, endAngle } = slice.getProps(['startAngle', 'endAngle'], true);
      Object.assign(ring, {
        rotation: ((startAngle + Math.PI / 2) * 180) / Math.PI,
        circumference: ((endAngle - startAngle) * 180) / Math.PI,
        backgroundColor: shades(this.colorAt(index), items.length),
        hoverBackgroundColor: shades(this.colorAt(index), items.length),
      });
    }
    chart.update('none');
  }

  /** What stands out of a ring while the rest of it fades. */
  private focusedDoughnutArc(chart: Chart, dataset: number): number | null {
    const active = chart.getActiveElements().find(({ datasetIndex }) => datasetIndex === dataset);
    if (active) return active.index;
    // With the pointer on a part, the outer dataset has no active element; its slice still stands
    // out through the preview.
    const parent = dataset === 0 && this.preview.parent;
    const index = parent ? this.doughnutPoints.findIndex(({ id }) => id === parent.id) : -1;
    return index < 0 ? null : index;
  }

  private focusOf([active]: ActiveElement[]): Focus | null {
    const { parent, items } = this.preview;
    if (active?.datasetIndex === 1) {
      const point = items[active.index];
      return point ? { point, parent: parent ?? undefined } : null;
    }
    // With nothing active, the previewed slice keeps the text; without one, the focus is null and
    // the hole shows the sum.
    const point = active ? this.doughnutPoints[active.index] : parent;
    return point ? { point } : null;
  }

  private drawDoughnutCenter(chart: Chart): void {
    const [slice] = slicesOf(chart);
    if (!slice) return;
    const { innerRadius, x, y } = slice.getProps(['innerRadius', 'x', 'y'], true);
    if (innerRadius < LEAST_HOLE || x === null || y === null) return;
    const shown = this.doughnutPoints.filter((_, index) => chart.getDataVisibility(index));
    const texts = this.page.holeText(this.focusOf(chart.getActiveElements()), shown);
    // With the ring, the slices end further out than the hole. They take two thirds of the 48%
    // between cutout and rim, so their inner edge is at 68%, and 52 / 68 of that leads back to the
    // hole at 52%. Changed weights or cutouts would break this match.
    const radius = innerRadius * (chart.data.datasets.length > 1 ? CUTOUT.ring / CUTOUT.plain : 1);
    drawHole(chart, texts, { x, y, radius });
  }
}

const isDoughnut = (chart: Chart): boolean => (chart.config as { type?: string }).type === 'doughnut';

/** The parts that the inner ring can show. */
export const ringItems = (point: StatsPoint | null): StatsPoint[] =>
  (point?.items ?? []).filter(
    (item) => hasSlice(item) && Number.isFinite(Number(item.value)) && Number(item.value),
  );

/** Shades of a slice's colour, from darker to lighter. */
export function shades(color: string, count: number): string[] {
  // Expects `#rrggbb`; a short or named colour would not give three numbers.
  const parts = [1, 3, 5].map((at) => parseInt(color.slice(at, at + 2), 16));
  return Array.from({ length: count }, (_, index) => {
    // Runs evenly from -0.35 to 0.25, and a single part keeps the colour. Three parts get -0.35,
    // -0.05 and 0.25, which turns a channel of 128 into 83, 122 and 160.
    const shift = count > 1 ? -0.35 + (index / (count - 1)) * 0.6 : 0;
    const shaded = parts.map((part) =>
      Math.round(shift < 0 ? part * (1 + shift) : part + (255 - part) * shift),
    );
    return `rgb(${shaded.join(',')})`;
  });
}
