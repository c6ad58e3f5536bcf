import { Component } from '@angular/core';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { DashboardWidget } from './widget';

/** One of several modes. */
@Component({
  selector: 'app-dashboard-mode',
  imports: [SvgIconComponent],
  template: `
    @for (func of functions('buttons'); track func) {
      <div class="row" [class.wrap]="item.wrap">
        @for (button of func.buttons; track button.value) {
          <button
            type="button"
            [class.selected]="func.value === button.value"
            [style.width]="item.width || null"
            [style.height]="item.height || null"
            [class.sized]="item.width"
            [attr.aria-pressed]="func.value === button.value"
            [attr.aria-label]="button.title"
            (click)="choose(func, button.value)"
          >
            @if (button.icon) {
              <svg-icon [name]="button.icon" />
              <span>{{ button.title }}</span>
            } @else if ($any(button).color) {
              <i class="swatch" [style.background-color]="$any(button).color"></i>
            } @else {
              <span>{{ button.title }}</span>
            }
          </button>
        }
      </div>
    }
  `,
  styleUrl: './mode.component.css',
})
export class DashboardModeComponent extends DashboardWidget {}
