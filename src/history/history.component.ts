import { Component, ViewChild } from '@angular/core';
import type { HeaderItem } from '../core/ui/frames.service';
import { BaseComponent } from '../ui-kit/base/base.component';
import { EventsComponent } from './events/events.component';
import { StatsComponent } from './stats/stats.component';

type Page = 'events' | 'stats';

const KEY = 'history-active';
/** From here on the hub knows what each user may see. */
const HAS_ROLES = '>=1.1.201';

const isPage = (ident: unknown): ident is Page => ident === 'events' || ident === 'stats';

/** The journal and the statistics as two tabs of one view. It opens with the one that was looked at last. */
@Component({
  selector: 'app-history',
  imports: [EventsComponent, StatsComponent],
  template: `
    @switch (active) {
      @case ('events') {
        <app-events #page />
      }
      @case ('stats') {
        <app-stats #page />
      }
    }
  `,
  styles: `
    :host {
      display: flex;
      flex: 1;
      flex-direction: column;
      min-height: 0;
    }
  `,
})
export class HistoryComponent extends BaseComponent {
  @ViewChild('page') private page?: EventsComponent | StatsComponent;

  /** Nothing until the stored choice has been read. */
  active: Page | null = null;

  private readonly tabs = (['events', 'stats'] as const).map((ident): HeaderItem => ({
    ident,
    title: () => this.ui.lcl.menu[ident],
    active: () => this.active === ident,
  }));
  private closed = false;

  override onInit(): void {
    this.showTabs(this.tabs);
    this.listen(this.frames.headerSub(), ({ ident }) => {
      if (!isPage(ident) || ident === this.active) return;
      this.open(ident);
      void this.storage.set(KEY, ident);
    });
    void this.start();
  }

  override onDestroy(): void {
    this.closed = true;
    this.showTabs(null);
  }

  /** One step back within the open page; false when there is none. */
  goBack(): boolean {
    return this.page?.goBack() ?? false;
  }

  private async start(): Promise<void> {
    const stored = await this.storage.getString(KEY).catch(() => null);
    if (!this.closed && !this.active) this.open(this.allowed(isPage(stored) ? stored : 'events'));
  }

  private allowed(page: Page): Page {
    if (!this.ui.checkServerVersion(HAS_ROLES)) return page;
    const mayRead = this.ui.checkUserRoleFunction(['view_events', 'view_events_user']);
    if (page === 'stats' && !this.ui.checkUserRoleFunction('view_stats')) page = 'events';
    return page === 'events' && !mayRead ? 'stats' : page;
  }

  private open(page: Page): void {
    this.active = page;
    this.frames.setCurrent(page, null, this.ui.lcl.menu[page]);
  }

  private showTabs(tabs: HeaderItem[] | null): void {
    this.frames.table.events.events.headerItems = tabs;
    this.frames.table.stats.stats.headerItems = tabs;
  }
}
