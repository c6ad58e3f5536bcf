/*
 * Loads voltages, sorts them into panels by purpose and draws the selected one as lines, with its
 * tabs placed in the header that the whole app shares. An answer passes through load, take, select
 * and updateTabs, and after the view has been rendered draw hands it to the chart. Choosing a tab,
 * hiding a channel or changing the theme only draws again from the kept response. In live mode a
 * timer repeats the load, and after a failure a new sign-in to the hub does.
 */
import { ChangeDetectorRef, Component, ElementRef, inject, Input, ViewChild } from '@angular/core';
import type { LocalizationDictionary } from '../../../assets/texts';
import { cssVarList } from '../../../core/helpers/css-vars';
import { soundRecords } from '../../../core/records/intake';
import type { HeaderItem } from '../../../core/ui/frames.service';
import { BaseComponent } from '../../../ui-kit/base/base.component';
import { ChartComponent } from '../../chart/chart.component';
import { ThemeWatch } from '../../chart/theme-watch';
import { seriesSummary } from '../summary';
import {
  voltageData,
  voltageOptions,
  voltagePanels,
  voltageQuery,
  type VoltageChannel,
  type VoltagePanel,
  type VoltagePoint,
  type VoltagePurpose,
  type VoltageQuery,
  type VoltageResponse,
} from './voltage';

/**
 * Milliseconds between one live answer and the next question; the limit below is how long such a
 * question may take.
 */
const LIVE_PACE = 5000;
const LIVE_LIMIT = 10_000;
const SHORT_MOMENT = new Intl.DateTimeFormat(undefined, { dateStyle: 'short', timeStyle: 'short' });

/** The voltages of the house, live or of a period: a tab for each kind of circuit, a line for each channel. */
@Component({
  selector: 'app-voltage-stats',
  imports: [ChartComponent],
  templateUrl: './voltage-stats.component.html',
  styleUrl: './voltage-stats.component.css',
})
export class VoltageStatsComponent extends BaseComponent {
  private readonly changes = inject(ChangeDetectorRef);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef);

  /** Another one needs another panel. */
  @Input({ required: true }) query!: VoltageQuery;
  @Input({ required: true }) labels!: LocalizationDictionary['stats'];
  @Input() unit = '';

  @ViewChild(ChartComponent) private chart?: ChartComponent;

  protected loading = true;
  protected failed = false;
  protected selectedPanel: VoltagePanel | null = null;
  protected summary = '';
  /**
   * Kept by id and not on the channel, because every answer brings new channel objects.
   */
  protected readonly hidden = new Set<VoltageChannel['id']>();

  private panels: VoltagePanel[] = [];
  /**
   * Outlives the panels: it is handed to select again after each answer, so that a refresh does
   * not throw the user back to the first tab.
   */
  private selectedPurpose?: VoltagePurpose;
  private response: VoltageResponse | null = null;
  private headerItems: (HeaderItem & { purpose: VoltagePurpose })[] = [];
  /** Tabs that somebody else had there: they come back. */
  private replaced: HeaderItem[] | null = null;
  /**
   * Entries are never removed. The first channel seen gets 0, the next 1, and one that returns
   * after an absence finds its old number.
   */
  private readonly places = new Map<VoltageChannel['id'], number>();
  private readonly number = new Intl.NumberFormat(undefined, { maximumFractionDigits: 3 });
  private closed = false;
  private themes?: ThemeWatch<string[]>;

  override onInit(): void {
    // The header reports other pages' items too, so only idents of our own tabs count, and the tab
    // already open is not drawn again.
    this.listen(this.frames.headerSub(), ({ ident }) => {
      const tab = this.headerItems.find((item) => item.ident === ident);
      if (!tab || tab.purpose === this.selectedPurpose) return;
      this.select(tab.purpose);
      this.draw();
    });
    // A sign-in after a good answer asks for nothing.
    this.listen(this.socket.authSub(), () => {
      if (this.failed) void this.load();
    });
    const read = () => cssVarList('--chart-doughnut-series');
    this.themes = new ThemeWatch(this.element.nativeElement, read, () => this.draw());
    void this.load();
    if (this.query.live) this.refreshLater();
  }

  override onDestroy(): void {
    this.closed = true;
    this.themes?.end();
    // With no panels left, the later updateTabs sees no purposes and puts the replaced tabs back,
    // unless the entry holds somebody else's by then.
    this.panels = [];
    setTimeout(() => this.updateTabs());
  }

  /** Colours stay with their channels, whoever comes or goes. */
  protected colorOf({ id }: VoltageChannel): string {
    // The palette repeats when there are more channels than colours: with 7 colours, place 8 takes
    // colour 1.
    const colors = this.themes?.palette ?? [];
    return colors[(this.places.get(id) ?? 0) % colors.length];
  }

  protected reading = (volts: number): string => `${this.number.format(volts)} ${this.unit}`;

  protected lastOf(channel: VoltageChannel): VoltagePoint | null {
    return (this.query.live ? channel.last : channel.points.at(-1)) ?? null;
  }

  protected machineTime({ x }: VoltagePoint): string {
    return new Date(x).toISOString();
  }

  protected momentText({ x }: VoltagePoint): string {
    return SHORT_MOMENT.format(x);
  }

  protected toggle({ id }: VoltageChannel): void {
    // delete tells whether the id was there, so one call both shows a hidden channel and finds out
    // that a visible one has to be hidden.
    if (!this.hidden.delete(id)) this.hidden.add(id);
    this.draw();
  }

  private async load(): Promise<void> {
    const { query } = this;
    const options = query.live ? { timeout: LIVE_LIMIT } : undefined;
    const path = `/api/voltage?${voltageQuery(query)}`;
    // A failed request becomes null instead of an error. The earlier response and panels stay as
    // they are, and only the failed flag changes.
    const response = await this.socket
      .sendRequest<VoltageResponse>('get', path, undefined, options)
      .catch(() => null);
    // An answer after onDestroy must be dropped, or take would put tabs into the header for a
    // panel that is gone.
    if (this.closed) return;
    this.loading = false;
    this.failed = !response;
    if (response) this.take(response);
    // The chart needs its place on the page.
    this.changes.detectChanges();
    this.draw();
  }

  /** While somebody looks; an answer that was lost ends nothing. */
  private refreshLater(): void {
    // The pause starts anew only when the load has ended, so a slow hub is not asked twice at
    // once: an answer that takes 2 seconds makes the questions 7 seconds apart.
    this.after(LIVE_PACE, async () => {
      // A page in the background skips the question but keeps the timer, so readings resume within
      // one pause of its return.
      if (!document.hidden) await this.load();
      this.refreshLater();
    });
  }

  private take(response: VoltageResponse): void {
    this.response = response;
    // Records are sifted before anything is derived from them; missing points become an empty
    // list, which the code below relies on.
    response.series = soundRecords(response.series);
    for (const channel of response.series) {
      channel.points = soundRecords(channel.points ?? []);
      // The size is read before the entry is added, so places count from 0 without gaps.
      if (!this.places.has(channel.id)) this.places.set(channel.id, this.places.size);
    }
    this.panels = voltagePanels(response.series);
    this.select(this.selectedPurpose);
    this.updateTabs();
  }

  private select(purpose?: VoltagePurpose): void {
    // Falls back to the first panel when the wanted purpose has no channels now, and to null when
    // there are no panels.
    this.selectedPanel = this.panels.find((panel) => panel.purpose === purpose) ?? this.panels[0] ?? null;
    // An empty answer keeps the last purpose, so the same tab opens when its channels come back.
    this.selectedPurpose = this.selectedPanel?.purpose ?? this.selectedPurpose;
  }

  private updateTabs(): void {
    const purposes = this.panels.map(({ purpose }) => purpose);
    // The same purposes in the same order leave the header alone, so most live answers end here.
    if (purposes.join() === this.headerItems.map(({ purpose }) => purpose).join()) return;
    const entry = this.frames.table.stats.stats;
    const before = this.headerItems;
    this.headerItems = purposes.map((purpose) => ({
      ident: `stats-${purpose}`,
      purpose,
      title: () => this.labels[purpose],
      // Asked at display time, so a change of tab needs no new items.
      active: () => purpose === this.selectedPurpose,
    }));
    // Remembered only when we had no tabs before; otherwise our own earlier ones would be taken
    // for somebody else's.
    if (!before.length) this.replaced = entry.headerItems ?? null;
    if (this.headerItems.length) entry.headerItems = this.headerItems;
    else if (entry.headerItems === before) entry.headerItems = this.replaced;
    // The table entry is changed in any case, but the header is refreshed only while it shows this
    // page.
    if (this.frames.frameCurrent === 'stats' && this.frames.subFrameCurrent === 'stats')
      this.frames.updateHeaderItems();
  }

  private draw(): void {
    const { chart, query, response, selectedPanel } = this;
    if (!chart || !response || !selectedPanel) return;
    // Copies, so that colour and visibility do not end up in the kept response.
    const channels = selectedPanel.channels.map((channel) => ({
      ...channel,
      color: this.colorOf(channel),
      hidden: this.hidden.has(channel.id),
    }));
    const data = voltageData(channels, query.live, response.end);
    const options = voltageOptions(response, query.group, this.reading);
    // The first drawing creates the chart; later ones update it in place.
    if (chart.chart) chart.update(data, options);
    else chart.reset('line', data, options);
    const read = channels.map(({ title, points }) => ({ title, values: points.map(({ y }) => y) }));
    this.summary = seriesSummary(this.labels[selectedPanel.purpose], read, this.unit, this.ui.lc_code);
  }
}
