/*
 * Shows the sync question's forms and rows from the SyncPrompt it is given, in the step that the
 * mode names.
 */
import { Component, inject, Input } from '@angular/core';
import { UiService } from '../../core/ui/ui.service';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { FormComponent } from '../../ui-kit/form/form.component';
import { ListComponent } from '../../ui-kit/list/list.component';
import type { SyncPrompt } from './sync-prompt';
import type { WelcomeMode } from './welcome-page';

/** Everything that the question about sync can show. */
@Component({
  selector: 'app-sync-sheet',
  imports: [ButtonComponent, FormComponent, ListComponent],
  templateUrl: './sync-sheet.component.html',
  styleUrl: './sheet.css',
})
export class SyncSheetComponent {
  /**
   * Comes separately because SyncPrompt keeps its page, and so the mode, private.
   */
  @Input({ required: true }) mode!: WelcomeMode;
  @Input({ required: true }) sync!: SyncPrompt;

  protected readonly ui = inject(UiService);

  protected get texts() {
    return this.ui.lcl.settings;
  }
}
