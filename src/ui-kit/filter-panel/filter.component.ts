import { ChangeDetectorRef, Component, EventEmitter, inject, Input, Output } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { BaseControlComponent } from '../base/base-control.component';
import type { InputDescriptor } from '../base/forms';
import { ButtonComponent } from '../button/button.component';
import { FormComponent } from '../form/form.component';

/** What was chosen, by the names of the inputs. Lists that are read page by page start again with it. */
export interface FilterApplyEvent {
  reset: boolean;
  form: Record<string, unknown>;
}

/** The panel above a list that narrows it. Whoever shows it also hides it. */
@Component({
  selector: 'app-filter',
  imports: [ButtonComponent, FormComponent],
  template: `
    @if (visible) {
      @if (!emptied) {
        <app-form [modern]="true" [form]="form" [inputs]="inputs" [showErrors]="showErrors" />
      }
      <div class="actions">
        @if (showReset) {
          <app-button presentation="settings" [title]="ui.lcl.main.reset_filter" (onClick)="resetFilter()" />
        }
        <app-button
          class="apply"
          presentation="settings"
          [title]="ui.lcl.main.apply"
          (onClick)="applyFilter()"
        />
      </div>
    }
  `,
  styleUrl: './filter.component.css',
  host: { '[class.panel]': 'visible' },
})
export class FilterComponent extends BaseControlComponent {
  private readonly changes = inject(ChangeDetectorRef);

  @Input() visible?: boolean;
  @Input() inputs: InputDescriptor[] = [];
  /** Keeps the values while the panel is hidden; made from the inputs when none is given. */
  @Input() form?: FormGroup;
  @Input() showErrors = true;
  @Input() showReset = true;

  @Output() onApply = new EventEmitter<FilterApplyEvent>();

  protected emptied = false;

  override onInit(): void {
    this.form ??= this.createForm(this.inputs);
  }

  applyFilter(reset = true): void {
    const form = Object.fromEntries(this.inputs.map(({ name }) => [name, this.form?.controls[name]?.value]));
    this.onApply.emit({ reset, form });
  }

  resetFilter(): void {
    for (const { name } of this.inputs) this.form?.controls[name]?.setValue(null);
    // Emptied fields are new ones: a calendar, for one, reads its date only when it is made.
    this.emptied = true;
    this.changes.detectChanges();
    this.emptied = false;
    this.applyFilter();
  }
}
