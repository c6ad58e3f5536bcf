import { Component, inject } from '@angular/core';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { DashboardDimmerComponent } from './dimmer.component';
import { DimmerPopup, POPUP } from './dimmer-popup';

/** Everything of one dimmer, over the dashboard. */
@Component({
  selector: 'app-dimmer-popup',
  imports: [DashboardDimmerComponent],
  template: `
    @if (popup.expandedDevice; as device) {
      <div
        role="presentation"
        [class]="ui.getAnimationClasses(popup.isLeaving ? 'fadeOut' : 'fadeIn', 'backdrop')"
        (click)="popup.closeDimmer()"
      ></div>
      <div
        role="dialog"
        [class]="ui.getAnimationClasses(popup.isLeaving ? 'zoomOut' : 'fadeInDown', 'box')"
        [attr.aria-label]="device.title"
        [style.left]="popup.expandedLeft"
        [style.top]="popup.expandedTop"
        [style.width.px]="size.width"
        [style.height.px]="size.height"
        (keydown.escape)="popup.closeDimmer()"
      >
        <app-dashboard-dimmer
          [item]="popup.expandedItem!"
          [device]="device"
          [room]="popup.expandedRoom!"
          [expanded]="true"
        />
      </div>
    }
  `,
  styles: `
    .backdrop {
      position: fixed;
      inset: 0;
      z-index: 3;
      background: var(--dialog-backdrop);
    }

    .box {
      position: absolute;
      z-index: 4;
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
  protected readonly popup = inject(DimmerPopup);
  protected readonly size = POPUP;
  private wasOpen = false;

  override onAfterViewChecked(): void {
    const isOpen = this.popup.expandedDevice !== null;
    if (isOpen && !this.wasOpen)
      this.element.nativeElement.querySelector<HTMLElement>('.box button')?.focus();
    this.wasOpen = isOpen;
  }
}
