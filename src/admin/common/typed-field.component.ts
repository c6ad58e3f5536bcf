import { Component, EventEmitter, Input, Output } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { InputComponent } from '../../ui-kit/input/input.component';

/** Typing that rests so long has ended. */
const REST = 600;

/**
 * A setting that is typed. It is taken over once: when the field is left, at Enter, or when typing has rested. What comes
 * from elsewhere meanwhile does not touch a field that is being edited.
 */
@Component({
  selector: 'app-typed-field',
  imports: [FormsModule, InputComponent],
  template: `
    <app-input
      [modern]="true"
      [title]="title"
      [type]="type"
      [inputmode]="inputmode"
      [ngModel]="text"
      (ngModelChange)="change($event)"
      (onEnter)="commit()"
      (focusout)="commit()"
    />
  `,
})
export class TypedFieldComponent extends BaseControlComponent {
  @Input() title = '';
  @Input() type = 'text';
  @Input() inputmode?: string;
  @Output() onCommit = new EventEmitter<string>();

  protected text = '';
  private known = '';
  private edited = false;
  private stopWaiting = (): void => {};

  @Input()
  set saved(value: unknown) {
    this.known = typeof value === 'string' ? value : '';
    if (!this.edited) this.text = this.known;
  }

  override onDestroy(): void {
    this.commit();
  }

  protected change(text: string): void {
    if (text === this.text) return;
    this.text = text;
    this.edited = true;
    this.stopWaiting();
    this.stopWaiting = this.after(REST, () => this.commit());
  }

  protected commit(): void {
    if (!this.edited) return;
    this.edited = false;
    this.stopWaiting();
    if (this.text !== this.known) this.onCommit.emit(this.text);
  }
}
