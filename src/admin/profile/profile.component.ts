import { Component } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { DeleteButtonComponent } from '../../ui-kit/delete-button/delete-button.component';

/** The user's account: set up a hub once more, sign out, or delete it. */
@Component({
  selector: 'app-profile',
  imports: [ButtonComponent, DeleteButtonComponent],
  template: `
    <app-button presentation="settings" [title]="ui.lcl.main.start_master" (onClick)="master()" />
    <app-button presentation="settings" [title]="ui.lcl.main.exit_profile" (onClick)="exit()" />
    <app-delete-button
      presentation="settings"
      [buttonTitle]="ui.lcl.settings.delete_profile"
      (onClick)="delete()"
    />
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--space-3);
      width: 100%;
      max-width: 600px;
      margin: 0 var(--card-margin, auto);
      --button-background: var(--secondary-background);
    }
  `,
})
export class ProfileComponent extends BaseComponent {
  /** The set-up wizard begins again; saved hubs stay. */
  async master(): Promise<void> {
    await this.storage.setBool('config', true);
    await this.storage.delete('config-step');
    this.ui.showView('welcome');
  }

  exit(): void {
    this.ui.signOut();
  }

  /** A refusal has been told, and leaves the user signed in. */
  async delete(): Promise<void> {
    const deleted = await this.backend.deleteProfile().then(
      () => true,
      () => false,
    );
    if (!deleted) return;
    await this.ui.forgetAccount();
    this.exit();
  }
}
