import { Component } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';
import { ClientLogsComponent } from './client-logs.component';
import { ServerLogsComponent } from './server-logs.component';

const TABS = ['client_logs', 'server_logs'] as const;
type Tab = (typeof TABS)[number];
const STORED = 'logs-active';

const isTab = (ident: unknown): ident is Tab => TABS.includes(ident as Tab);

/** The log of this client or of the hub, whichever was looked at last. */
@Component({
  selector: 'app-logs',
  imports: [ClientLogsComponent, ServerLogsComponent],
  template: `
    @switch (active) {
      @case ('client_logs') {
        <app-client-logs />
      }
      @case ('server_logs') {
        <app-server-logs />
      }
    }
  `,
  styles: `
    :host {
      display: block;
      height: calc(100dvh - 240px);
      min-height: 240px;
    }
  `,
})
export class LogsComponent extends BaseComponent {
  protected active?: Tab;

  override onInit(): void {
    this.listen(this.frames.headerSub(), ({ ident }) => {
      if (!isTab(ident)) return;
      this.show(ident);
      void this.storage.set(STORED, ident);
    });
    // On wide screens the menu beside the log leads here once more.
    this.listen(this.frames.frameSub(), () => {
      if (this.active && this.frames.subFrameCurrent === 'logs') this.show(this.active);
    });
    void this.storage.getString(STORED).then((stored) => {
      // Whoever has gone on meanwhile is not fetched back.
      if (this.frames.subFrameCurrent === 'logs') this.show(isTab(stored) ? stored : 'client_logs');
    });
  }

  private show(tab: Tab): void {
    this.active = tab;
    this.frames.setCurrent('settings', tab, this.ui.lcl.menu[tab]);
  }
}
