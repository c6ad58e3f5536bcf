/*
 * Draws a panel of entries over a shade and reports what the user does with it, while the state
 * stays with the parent. Shade and panel remain in the DOM whether open or not, and only the
 * hidden layer marker comes and goes with the flag. A click on the shade or a call from the layer
 * asks for closing.
 */
import { CdkTrapFocus } from '@angular/cdk/a11y';
import { Component, EventEmitter, Input, Output } from '@angular/core';
import type { HubListItem } from '../../core/ui/ui-menu.service';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { LayerDirective } from '../../ui-kit/layer/layer.directive';

/** The list under the title: saved hubs, or the media devices of a page. */
@Component({
  selector: 'app-hub-menu',
  imports: [CdkTrapFocus, LayerDirective, SvgIconComponent],
  template: `
    <div class="shade" [class.open]="open" (click)="onClose.emit()"></div>
    <div
      class="panel"
      role="group"
      [attr.aria-label]="label"
      [class.open]="open"
      cdkTrapFocus
      cdkTrapFocusAutoCapture
    >
      @if (open) {
        <span hidden (appLayer)="onClose.emit()"></span>
      }
      <div class="cards">
        @for (item of items; track $index) {
          <button
            type="button"
            [class.active]="item.active"
            [attr.aria-current]="item.active"
            (click)="onSelect.emit(item)"
          >
            @if (item.imageUrl) {
              <img [src]="item.imageUrl" alt="" />
            } @else {
              <span class="picture"><svg-icon [name]="item.icon ?? 'room-home'" /></span>
            }
            <span class="name">{{ item.title }}</span>
          </button>
        }
      </div>
    </div>
  `,
  styleUrl: './hub-menu.component.css',
})
export class HubMenuComponent {
  /**
   * An image wins over an icon, and an entry with neither shows 'room-home'.
   */
  @Input({ required: true }) items: HubListItem[] = [];
  @Input() open = false;
  @Input() label = '';
  /**
   * Choosing an entry emits this alone, so the parent must also close the menu if it should go.
   */
  @Output() onSelect = new EventEmitter<HubListItem>();
  @Output() onClose = new EventEmitter<void>();
}
