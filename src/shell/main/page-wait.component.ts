import { Component } from '@angular/core';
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

  /** Without an answer the browser would put its own error page in the place of the home. */
  protected async startAgain(): Promise<void> {
    this.asking = true;
    const answer = await fetch(document.baseURI, { method: 'HEAD', cache: 'no-store' }).catch(() => null);
    this.asking = false;
    if (answer?.ok) location.reload();
    else this.errors.onException('error', this.ui.lcl.errors.server_unavailable);
  }
}
