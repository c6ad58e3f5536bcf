import { Component, ViewChild } from '@angular/core';
import { BaseComponent } from '../ui-kit/base/base.component';
import { ActionsComponent } from './actions/actions.component';
import { ScriptsComponent } from './scripts/scripts.component';

type Page = 'actions' | 'scripts';

const isPage = (name: unknown): name is Page => name === 'actions' || name === 'scripts';

/** Rules or scenes, whichever the user had last. The menus open the two pages as views of their own. */
@Component({
  selector: 'app-automation',
  imports: [ActionsComponent, ScriptsComponent],
  template: `
    @if (active === 'actions') {
      <app-actions #page />
    } @else if (active === 'scripts') {
      <app-scripts #page />
    }
  `,
  styles: `
    :host {
      display: flex;
      flex: 1 1 auto;
      flex-direction: column;
      min-height: 0;
    }
  `,
})
export class AutomationComponent extends BaseComponent {
  @ViewChild('page') private page?: ActionsComponent | ScriptsComponent;

  /** None until it is known which one it was. */
  protected active?: Page;

  override onInit(): void {
    this.listen(this.frames.headerSub(), ({ ident }) => {
      if (!isPage(ident)) return;
      this.open(ident);
      void this.storage.set('automation-active', ident);
    });
    void this.start();
  }

  private async start(): Promise<void> {
    const stored = await this.storage.getString('automation-active').catch(() => undefined);
    if (this.active) return;
    let page: Page = isPage(stored) ? stored : 'actions';
    if (this.ui.checkServerVersion('>=1.1.201')) {
      if (page === 'actions' && !this.ui.checkUserRoleFunction('view_actions')) page = 'scripts';
      if (page === 'scripts' && !this.ui.checkUserRoleFunction('view_scripts')) page = 'actions';
    }
    this.open(page);
  }

  private open(page: Page): void {
    this.active = page;
    this.frames.setCurrent(page, null, this.ui.lcl.menu[page]);
  }

  /** One step back within the open page; false when there is none. */
  goBack(): boolean {
    return isPage(this.frames.getVisibleFrame()) && Boolean(this.page?.goBack());
  }
}
