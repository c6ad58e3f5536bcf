import { Component, EventEmitter, forwardRef, Input, Output } from '@angular/core';
import { FormControl, NG_VALUE_ACCESSOR, ReactiveFormsModule, type FormGroup } from '@angular/forms';
import { BaseControlComponent } from '../base/base-control.component';
import { clearErrorOnChange } from '../field/clear-error';
import { ExplanationComponent } from '../field/explanation.component';
import { SvgIconComponent } from '../icon/svg-icon.component';

/** A file that the user has chosen. */
export interface FileSelection {
  /** base64 */
  contents: string;
  size: number;
  /** The input's name, not the file's. */
  name?: string;
  type: string;
  lastModified: number;
}

let inputs = 0;

/** The text field of every form. With `form` it edits the control `name` of it, else a value of its own. */
@Component({
  selector: 'app-input',
  imports: [ExplanationComponent, ReactiveFormsModule, SvgIconComponent],
  templateUrl: './input.component.html',
  styleUrls: ['../field/field.css', './input.component.css'],
  host: { '[class.settings-presentation]': 'modern' },
  providers: [{ provide: NG_VALUE_ACCESSOR, useExisting: forwardRef(() => InputComponent), multi: true }],
})
export class InputComponent extends BaseControlComponent {
  @Input() title?: string;
  @Input() type?: string;
  @Input() description?: string;
  @Input() form?: FormGroup;
  @Input() name?: string;
  @Input() placeholder?: string;
  @Input() error?: unknown;
  /** The element that says what is wrong. */
  @Input() errorId?: string;
  @Input() noPadding = false;
  @Input() icon = true;
  @Input() modern = false;
  @Input() rows = 10;
  @Input() autocomplete?: string;
  @Input() readonly?: boolean;
  @Input() inputmode?: string;
  @Input() maxlength?: number;
  @Input() textAlign?: string;

  @Output() onEnter = new EventEmitter<void>();
  @Output() onFileSelected = new EventEmitter<FileSelection>();

  protected readonly id = `input-${++inputs}`;
  protected passwordVisible = false;
  /** The files that were there when the picker opened. */
  private chosen?: DataTransfer;
  /** What the field edits when no form is given. */
  private readonly model = new FormControl<unknown>('');

  get inputType(): string | undefined {
    return this.modern && this.type === 'password' && this.passwordVisible ? 'text' : this.type;
  }

  protected get describedBy(): string | null {
    const description = this.description && this.modern ? `${this.id}-description` : undefined;
    return [this.errorId, description].filter(Boolean).join(' ') || null;
  }

  protected get control(): FormControl {
    return this.form && this.name ? (this.form.controls[this.name] as FormControl) : this.model;
  }

  override onInit(): void {
    if (this.form) clearErrorOnChange(this.form, this.name, this.ui);
    this.listen(this.model.valueChanges, (value) => (this.value = value));
  }

  override onValueChange(): void {
    if (this.model.value !== this.value) this.model.setValue(this.value, { emitEvent: false });
  }

  setDisabledState(disabled: boolean): void {
    if (disabled) this.model.disable({ emitEvent: false });
    else this.model.enable({ emitEvent: false });
  }

  protected togglePassword(event: Event): void {
    event.stopPropagation();
    this.passwordVisible = !this.passwordVisible;
  }

  protected keyUp(event: KeyboardEvent): void {
    if (event.key === 'Enter') this.onEnter.emit();
  }

  /** Browsers drop the comma of a number where their own language has none: 12,5 would be 125. */
  protected takeComma(event: InputEvent): void {
    if (this.type !== 'number' || !event.data?.includes(',')) return;
    event.preventDefault();
    document.execCommand('insertText', false, event.data.replace(',', '.'));
  }

  protected edit(): void {
    const field = this.element.nativeElement.querySelector('input');
    if (this.type === 'file') field?.click();
    else field?.focus();
  }

  /** Touches inside the field are no gestures of the page. */
  protected touchend(event: Event): void {
    event.stopPropagation();
  }

  /** Browsers tell only of another file: without this, one whose upload has failed could not be chosen again. */
  protected fileOpening(event: Event): void {
    const field = event.target as HTMLInputElement;
    this.chosen = new DataTransfer();
    for (const file of field.files ?? []) this.chosen.items.add(file);
    field.value = '';
  }

  protected fileCancelled(event: Event): void {
    (event.target as HTMLInputElement).files = this.chosen!.files;
  }

  protected fileSelected(event: Event): void {
    const field = event.target as HTMLInputElement;
    // Browsers refuse to write into a file field, so it is not bound: only its choice is handed on.
    this.control.setValue(field.value);
    const file = field.files?.[0];
    if (!file) return;
    const { size, type, lastModified } = file;
    const reader = new FileReader();
    reader.onload = () => {
      const contents = String(reader.result).split(',')[1] ?? '';
      this.onFileSelected.emit({ contents, size, name: this.name, type, lastModified });
    };
    reader.readAsDataURL(file);
  }
}
