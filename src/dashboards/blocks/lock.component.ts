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
        <svg-icon class="unlocked" name="doorlock-open" />
        @if (alarm; as name) {
          <svg-icon class="alarm" [class]="corner" [name]="name" />
        }
      </button>
    }
  `,
  styleUrls: ['./plates.css', './lock.component.css'],
})
export class DashboardLockComponent extends DashboardSwitchComponent {}
