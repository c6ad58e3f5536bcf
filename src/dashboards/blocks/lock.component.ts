import { Component } from '@angular/core';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { DashboardSwitchComponent } from './switch.component';

/** A lock: its knob lies on the closed padlock or on the open one. */
@Component({
  selector: 'app-dashboard-lock',
  imports: [SvgIconComponent],
  template: `
    @for (func of functions('switcher'); track func) {
      <button
        type="button"
        role="switch"
        class="lock"
        [class.open]="func.value"
        [attr.aria-checked]="!!func.value"
        [attr.aria-disabled]="func.readOnly || null"
        [attr.aria-label]="nameOf(func)"
        (click)="toggle(func, $event)"
      >
        <i class="knob"></i>
        <svg-icon name="doorlock" />
        <svg class="icon" viewBox="0 0 24 24" aria-hidden="true">
          <path
            d="M5 13a2 2 0 0 1 2-2h10a2 2 0 0 1 2 2v6a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2zm6 3a1 1 0 1 0 2 0 1 1 0 1 0-2 0M8 11V6a4 4 0 0 1 8 0"
          />
        </svg>
        @if (alarm; as name) {
          <svg-icon class="alarm" [class]="corner" [name]="name" />
        }
      </button>
    }
  `,
  styleUrls: ['./plates.css', './lock.component.css'],
})
export class DashboardLockComponent extends DashboardSwitchComponent {}
