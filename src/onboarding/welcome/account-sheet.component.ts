import { Component, EventEmitter, Input, Output } from '@angular/core';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { FormComponent } from '../../ui-kit/form/form.component';
import type { Sheet } from './welcome-page';

/** One form of the cloud account with its heading and its button; what stands in the element comes between the two. */
@Component({
  selector: 'app-account-sheet',
  imports: [ButtonComponent, FormComponent],
  template: `
    <h1>{{ title }}</h1>
    @if (sheet) {
      <app-form [inputs]="sheet.inputs" [form]="sheet.form" [modern]="true" (onEnter)="send.emit()" />
    }
    <ng-content />
    <app-button
      class="primary"
      presentation="settings"
      [icon]="icon"
      [title]="action"
      [loading]="busy"
      (onClick)="send.emit()"
    />
  `,
  styleUrl: './sheet.css',
})
export class AccountSheetComponent {
  @Input({ required: true }) title!: string;
  @Input({ required: true }) sheet?: Sheet;
  @Input({ required: true }) action!: string;
  @Input() icon?: string;
  @Input() busy = false;
  /** By the button or the Enter key. */
  @Output() readonly send = new EventEmitter<void>();
}
