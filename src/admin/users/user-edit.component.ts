import { Component, EventEmitter, Input, Output } from '@angular/core';
import { jsonStringify } from '../../core/helpers/json';
import { BaseComponent } from '../../ui-kit/base/base.component';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { DeleteButtonComponent } from '../../ui-kit/delete-button/delete-button.component';
import { FormComponent } from '../../ui-kit/form/form.component';
import type { RecordEditor } from '../record-editor';
import { SessionsComponent } from '../sessions/sessions.component';
import { PairingCodeComponent } from './pairing-code.component';
import type { User } from './user-list';

/** One user: the keys, the code that brings them to another device, and where they are signed in. */
@Component({
  selector: 'app-user-edit',
  imports: [ButtonComponent, DeleteButtonComponent, FormComponent, PairingCodeComponent, SessionsComponent],
  templateUrl: './user-edit.component.html',
  styleUrl: './user-edit.component.css',
})
export class UserEditComponent extends BaseComponent {
  @Input({ required: true }) editor!: RecordEditor<User, object[]>;
  @Output() onDelete = new EventEmitter<void>();

  protected codeVisible = false;

  protected showCode(): void {
    this.codeVisible = !this.codeVisible;
  }

  /** Its readers know these names, in this order. Whoever has the code has the keys: it is never logged. */
  getQrCodeData(): string {
    const { login, key, auth_key } = this.editor.form.getRawValue() as Partial<User>;
    return jsonStringify({
      login: login ?? undefined,
      key: key ?? undefined,
      auth_key: auth_key ?? undefined,
      server_id: this.backend.getServerId(),
      server_address: this.ui.servers.defaultUrlEx ?? null,
    });
  }
}
