import { Component } from '@angular/core';
import { programAnswers, reloadProgram } from '../../core/platform/program-server';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { LoaderComponent } from '../../ui-kit/loader/loader.component';

const LONG = 4000;

/**
 * Stands where a page should be whose file has not come. On a slow line it will; after a failure, or when the server has
 * a newer program by now, only a new start helps.
 */
@Component({
  selector: 'app-page-wait',
  imports: [ButtonComponent, LoaderComponent],
  template: `
    <app-loader position="static" />
    @if (long) {
      <p role="status">{{ ui.names.pageNotLoaded }}</p>
      <app-button
        class="primary"
        presentation="settings"
        [title]="ui.names.startAgain"
        [loading]="asking"
        (onClick)="startAgain()"
      />
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 16px;
      place-items: center;
      margin: auto;
      padding: 16px;
      text-align: center;
    }

    app-loader {
      height: 64px;
    }
  `,
})
export class PageWaitComponent extends BaseControlComponent {
  protected long = false;
  protected asking = false;

  override onInit(): void {
    this.after(LONG, () => (this.long = true));
  }

  protected async startAgain(): Promise<void> {
    this.asking = true;
    const isThere = await programAnswers();
    this.asking = false;
    if (isThere) reloadProgram();
    else this.errors.onException('error', this.ui.lcl.errors.server_unavailable);
  }
}
