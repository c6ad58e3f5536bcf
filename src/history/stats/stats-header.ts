import type { UiService } from '../../core/ui/ui.service';
import { deviceOptions } from './stats-filter';
import type { StatsFilter } from './stats-records';

/** What the header says and offers while the statistics are open. */
export class StatsHeader {
  constructor(private readonly ui: UiService) {}

  /** Parts of an entry, and the filter, are left by the header's button. */
  setButtons(flags: { back: boolean; filter: boolean }): void {
    const entry = this.ui.frames.table.stats.stats;
    Object.assign(entry, flags);
    this.ui.frames.frameSubject.next(entry);
  }

  setTitle({ view, device }: StatsFilter): void {
    const { stats } = this.ui.lcl;
    if (view === 'counter') {
      const options = deviceOptions(view, this.ui);
      const titles = (device ?? []).map((ident) => options.find(({ id }) => id === ident)?.title ?? '');
      this.ui.frames.title = titles.join(',') || stats.counter;
    } else {
      const isUsage = view === 'electricity' || view === 'electricity_columns';
      this.ui.frames.title = isUsage ? stats.electricity_ : stats[view];
    }
  }

  /** On wide windows the bar under the header says what the values are; without texts it is gone. */
  setValues(texts: { type: string; mode: string } | null): void {
    const { frames } = this.ui;
    const items = texts && [
      { id: 0, title: texts.type, class: 'toolbar-extension-item-name' },
      { id: 1, title: texts.mode, class: 'toolbar-extension-item-value' },
    ];
    const shown = frames.headerItemsEx?.items.map(({ title }) => title).join('\n');
    if (shown !== items?.map(({ title }) => title).join('\n'))
      frames.updateHeaderItemsEx(items && { class: {}, items });
  }

  /** As the next visit finds it. */
  end(): void {
    Object.assign(this.ui.frames.table.stats.stats, { filter: true, back: true });
  }
}
