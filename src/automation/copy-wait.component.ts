/*
 * Shows a loader while anything is loading, and after that the reason why there is no list: a
 * refusal first, else a failure. With neither it shows nothing, and display: contents keeps the
 * host itself out of the layout.
 */
import { Component, Input } from '@angular/core';
import { BaseControlComponent } from '../ui-kit/base/base-control.component';
import { LoaderComponent } from '../ui-kit/loader/loader.component';
import type { HubCopy } from './hub-copy';

/** Stands where a list has not come yet, or says why it does not. */
@Component({
  selector: 'app-copy-wait',
  imports: [LoaderComponent],
  template: `
    @if (ui.loading > 0) {
      <app-loader />
    } @else if (copy.refused) {
      <p>{{ ui.names.notAllowed }}</p>
    } @else if (copy.failed) {
      <p>{{ ui.lcl.errors.server_unavailable }}</p>
    }
  `,
  styles: `
    :host {
      display: contents;
    }

    p {
      position: absolute;
      inset: 0;
      display: grid;
      place-content: center;
      padding: var(--page-gutter);
      color: var(--primary-shaded-color);
      text-align: center;
    }
  `,
})
export class CopyWaitComponent extends BaseControlComponent {
  /**
   * Just the two flags are read, so anything that has them will do.
   */
  @Input({ required: true }) copy!: Pick<HubCopy<object>, 'refused' | 'failed'>;
}
