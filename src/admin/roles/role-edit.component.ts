/*
 * Shows the form of the opened role with its buttons, and keeps no state of its own. What is
 * visible follows the RecordEditor: the save button while something counts as changed, the delete
 * button once the role has an id. Saving goes out through the UI service and deletion through an
 * event, so the parent does the work in both cases.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { DeleteButtonComponent } from '../../ui-kit/delete-button/delete-button.component';
import { FormComponent } from '../../ui-kit/form/form.component';
import type { RecordEditor } from '../record-editor';
import type { Role, RolesPayload } from './role-list';

/** A role's name, and what it allows. */
@Component({
  selector: 'app-role-edit',
  imports: [ButtonComponent, DeleteButtonComponent, FormComponent],
  template: `
    <app-form class="panel" [inputs]="editor.inputs" [form]="editor.form" [modern]="true" />
    @if (editor.changed) {
      <app-button
        class="primary"
        presentation="settings"
        icon="header-save"
        [title]="ui.lcl.main.save"
        [loading]="editor.busy"
        (onClick)="ui.clickSave()"
      />
    }
    @if (editor.selected?.id) {
      <app-delete-button presentation="settings" (onClick)="onDelete.emit()" />
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--space-4);
      width: 100%;
      max-width: 600px;
      margin: 0 var(--card-margin, auto);
    }
  `,
})
export class RoleEditComponent extends BaseComponent {
  /**
   * Shared with the parent, which creates it and opens roles in it.
   */
  @Input({ required: true }) editor!: RecordEditor<Role, RolesPayload>;
  /**
   * Carries no role; the parent deletes the one selected in the editor.
   */
  @Output() onDelete = new EventEmitter<void>();
}
