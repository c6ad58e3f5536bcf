import { Component, Input, ViewChild } from '@angular/core';
import type { AbstractControl, FormGroup } from '@angular/forms';
import { BaseControlComponent } from '../base/base-control.component';
import { SvgIconComponent } from '../icon/svg-icon.component';
import { SwitcherComponent } from '../switcher/switcher.component';

/**
 * One yes or no of a form. The modern row shows what the form holds; the older box has a value of its own, which starts
 * as the form's and is written there with every tap.
 */
@Component({
  selector: 'app-checkbox',
  imports: [SvgIconComponent, SwitcherComponent],
  templateUrl: './checkbox.component.html',
  styleUrl: './checkbox.component.css',
})
export class CheckboxComponent extends BaseControlComponent {
  @ViewChild(SwitcherComponent) private switcher?: SwitcherComponent;

  @Input() form?: FormGroup;
  /** The control is in this group or list of the form. */
  @Input() group?: string;
  @Input() key?: string;
  @Input() title?: string;
  @Input() description?: string;
  @Input() compact = false;
  @Input() modern = false;
  @Input() truncate = false;

  protected readonly toggleButtons = [{ value: false }, { value: true }];

  get control(): AbstractControl | null {
    const path = this.group ? [this.group, this.key ?? ''] : [this.key ?? ''];
    return this.form?.get(path) ?? null;
  }

  override onInit(): void {
    if (this.control) this.value = this.control.value;
  }

  protected toggle(): void {
    this.value = !this.value;
    this.control?.setValue(this.value);
    this.onClick.emit();
  }

  protected setToggleValue(on: boolean): void {
    const { control } = this;
    if (!control || control.disabled) return;
    this.value = on;
    control.setValue(on);
    control.markAsDirty();
    this.onClick.emit();
    // Whoever listens may have put the old value back.
    this.switcher?.writeValue(Boolean(control.value));
  }
}
