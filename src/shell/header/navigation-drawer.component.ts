/*
 * Shows the header's left menu from the UI service, followed by the quick toggles that the parent
 * hands in. The whole nav element closes the drawer on a click, so the handlers of the buttons
 * stop the event before it bubbles up there. Nothing is changed here: the parent acts on the
 * events and passes back new inputs.
 */
import { CdkTrapFocus } from '@angular/cdk/a11y';
import { Component, EventEmitter, inject, Input, Output } from '@angular/core';
import type { MenuItem } from '../../core/ui/menu-item';
import { UiService } from '../../core/ui/ui.service';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { LayerDirective } from '../../ui-kit/layer/layer.directive';
import type { HeaderQuickToggle } from './header-values';

/** The list of all views, with what the hub wants within reach. */
@Component({
  selector: 'app-navigation-drawer',
  imports: [CdkTrapFocus, LayerDirective, SvgIconComponent],
  template: `
    <div class="shade" [class.open]="open" (click)="onClose.emit()"></div>
    <nav
      [class.open]="open"
      [attr.aria-label]="ui.names.menu"
      cdkTrapFocus
      cdkTrapFocusAutoCapture
      (click)="onClose.emit()"
    >
      @if (open) {
        <span hidden (appLayer)="onClose.emit()"></span>
      }
      <div class="entries">
        @for (item of ui.headerLeftMenu; track $index) {
          @if (item.separator) {
            <hr />
          } @else {
            <button
              type="button"
              [class.active]="ui.isActiveView(item)"
              [attr.aria-current]="ui.isActiveView(item) ? 'page' : null"
              (click)="choose($event, item)"
            >
              <svg-icon [name]="item.icon" />
              <span>{{ item.name }}</span>
            </button>
          }
        }
        @if (toggles.length > 0) {
          <hr />
          @for (toggle of toggles; track toggle.id) {
            <button
              type="button"
              class="toggle"
              [class.on]="toggle.active"
              [attr.aria-pressed]="toggle.active"
              (click)="flip($event, toggle)"
            >
              <svg-icon [name]="toggle.icon" />
              <span>{{ toggle.title }}</span>
            </button>
          }
          <hr />
        }
      </div>
    </nav>
  `,
  styleUrl: './navigation-drawer.component.css',
})
export class NavigationDrawerComponent {
  protected readonly ui = inject(UiService);

  @Input() open = false;
  /**
   * Each id must be unique, since the list is tracked by it. An empty list leaves out both
   * dividing lines too.
   */
  @Input() toggles: HeaderQuickToggle[] = [];
  @Output() onSelect = new EventEmitter<MenuItem>();
  @Output() onToggle = new EventEmitter<HeaderQuickToggle>();
  /**
   * Comes from the shade, from a click beside the buttons within the nav, and from the layer.
   */
  @Output() onClose = new EventEmitter<void>();

  protected choose(event: Event, item: MenuItem): void {
    // Without this the click would go on to the nav, and onClose would follow onSelect.
    event.stopPropagation();
    this.onSelect.emit(item);
  }

  protected flip(event: Event, toggle: HeaderQuickToggle): void {
    // Keeps a toggle from closing the drawer, so that several can be switched in a row. The
    // pressed look follows toggle.active, which is not touched here.
    event.stopPropagation();
    this.onToggle.emit(toggle);
  }
}
