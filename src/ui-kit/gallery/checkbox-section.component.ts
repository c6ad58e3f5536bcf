/*
 * Shows the checkbox control in two panels: the first with modern set, the second without it and
 * next to a lite loader. The boxes that have a form share one form group, and the key theme is
 * bound in both panels, so those two boxes work on the same control. Boxes without a form report
 * through onClick, which only raises a printed counter.
 */
import { Component } from '@angular/core';
import { FormControl, FormGroup } from '@angular/forms';
import { CheckboxComponent } from '../checkbox/checkbox.component';
import { LoaderLiteComponent } from '../loader-lite/loader-lite.component';

@Component({
  selector: 'app-checkbox-section',
  imports: [CheckboxComponent, LoaderLiteComponent],
  template: `
    <div class="panel">
      <app-checkbox [modern]="true" [form]="form" key="theme" title="Автоматическая смена темы" />
      <app-checkbox
        [modern]="true"
        [form]="form"
        key="animation"
        title="Enable animation"
        description="Screens change without a move when it is off."
      />
      <app-checkbox [modern]="true" [form]="form" key="locked" title="Locked" />
      <app-checkbox
        [modern]="true"
        [truncate]="true"
        [form]="form"
        group="rooms"
        key="kitchen"
        title="Кухня-гостиная с выходом на веранду и во внутренний двор, первый этаж"
        description="Светильники, розетки, датчики движения и протечки, тёплый пол и вытяжка в одной группе"
      />
    </div>
    <div class="panel">
      <app-checkbox [form]="form" key="theme" title="Автоматическая смена темы" description="Since sunset" />
      <app-checkbox title="Without a form" (onClick)="clicks = clicks + 1" />
      <app-checkbox title="Compact" [compact]="true" (onClick)="clicks = clicks + 1" />
      <span class="loader"><app-loader-lite /></span>
      {{ clicks }}
    </div>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(300px, 1fr));
      gap: 16px;
      align-items: start;
    }

    .panel {
      display: grid;
      gap: 16px;
      padding: 16px;
      border-radius: 17px;
      background: var(--secondary-background);
    }

    .loader {
      display: block;
      width: 48px;
      height: 48px;
    }
  `,
})
export class CheckboxSectionComponent {
  protected clicks = 0;
  /**
   * Names here must match the key values in the template. The control kitchen sits one level down
   * and is reached by group rooms plus key kitchen. Since locked is created disabled, form.value
   * leaves it out, while getRawValue still includes it.
   */
  protected readonly form = new FormGroup({
    theme: new FormControl(true),
    animation: new FormControl(false),
    locked: new FormControl({ value: true, disabled: true }),
    rooms: new FormGroup({ kitchen: new FormControl(true) }),
  });
}
