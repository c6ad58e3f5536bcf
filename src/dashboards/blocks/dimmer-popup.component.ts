/*
 * Draws the dimmer held by the shared DimmerPopup as a modal dialog and sends the ways of
 * dismissing it, a click outside the box, the layer's signal and the browser's cancel, to
 * closeDimmer(). The block appears once expandedDevice is set and goes when remove() clears it; in
 * between, isLeaving swaps the entering animation for the leaving one. Cancel is prevented because
 * the browser would otherwise shut the dialog at once, before that animation has run. A click
 * inside the box is stopped from bubbling, or it would reach the dialog and close it.
 */
import { Component, type ElementRef, inject, ViewChild } from '@angular/core';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { LayerDirective } from '../../ui-kit/layer/layer.directive';
import { DashboardDimmerComponent } from './dimmer.component';
import { DimmerPopup } from './dimmer-popup';

/** Everything of one dimmer, over the page: beside the pressed button, and whole in the lowest window. */
@Component({
  selector: 'app-dimmer-popup',
  imports: [DashboardDimmerComponent, LayerDirective],
  template: `
    @if (popup.expandedDevice; as device) {
      <dialog
        #dialog
        [class]="ui.getAnimationClasses(popup.isLeaving ? 'fadeOut' : 'fadeIn')"
        [attr.aria-label]="device.title"
        (click)="popup.closeDimmer()"
        (appLayer)="popup.closeDimmer()"
        (cancel)="$event.preventDefault(); popup.closeDimmer()"
        (touchstart)="$event.stopPropagation()"
        (touchend)="$event.stopPropagation()"
      >
        <div
          [class]="ui.getAnimationClasses(popup.isLeaving ? 'zoomOut' : 'fadeInDown', 'box')"
          [style.--left]="popup.expandedLeft"
          [style.--top]="popup.expandedTop"
          (click)="$event.stopPropagation()"
        >
          <app-dashboard-dimmer
            [item]="popup.expandedItem!"
            [device]="device"
            [room]="popup.expandedRoom!"
            [expanded]="true"
          />
        </div>
      </dialog>
    }
  `,
  styles: `
    :host {
      display: contents;
    }

    dialog {
      width: 100%;
      max-width: none;
      height: 100%;
      max-height: none;
      padding: 0;
      border: 0;
      background: var(--dialog-backdrop);
      color: var(--primary-color);
    }

    dialog::backdrop {
      background: none;
    }

    .box {
      --width: 150px;
      --height: min(350px, 100% - 2 * var(--space-2));

      position: absolute;
      top: clamp(var(--space-2), var(--top), 100% - var(--height) - var(--space-2));
      left: clamp(var(--space-2), var(--left), 100% - var(--width) - var(--space-2));
      width: var(--width);
      height: var(--height);
      padding: var(--space-3);
      border-radius: var(--radius-sheet);
      background: var(--secondary-background);
      box-shadow: var(--shadow-dialog);
    }

    app-dashboard-dimmer {
      height: 100%;
    }
  `,
})
export class DimmerPopupComponent extends BaseControlComponent {
  /**
   * The dashboard page provides this, so the dimmer that opens and the dialog that shows share one
   * instance.
   */
  protected readonly popup = inject(DimmerPopup);

  @ViewChild('dialog') protected set dialog(dialog: ElementRef<HTMLDialogElement> | undefined) {
    dialog?.nativeElement.showModal();
  }
}
