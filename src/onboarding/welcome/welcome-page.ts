import type { FormGroup } from '@angular/forms';
import type { BackendService } from '../../core/cloud/backend.service';
import type { StorageService } from '../../core/store/storage.service';
import type { UiService } from '../../core/ui/ui.service';
import type { InputDescriptor } from '../../ui-kit/base/forms';

/** What the welcome screen shows; the empty mode is the landing. */
export type WelcomeMode =
  | ''
  | 'login'
  | 'registration'
  | 'forgot'
  | 'reset'
  | 'config'
  | 'sync_profile'
  | 'sync_profile_skip'
  | 'sync_profile_errors'
  | 'sync_profile_check'
  | 'sync_profile_edit';

/** What the forms of the welcome screen need of it. */
export interface WelcomePage {
  readonly ui: UiService;
  readonly backend: BackendService;
  readonly storage: StorageService;
  mode: WelcomeMode;
  setMode(mode: WelcomeMode): void;
  createForm(inputs: readonly InputDescriptor[]): FormGroup;
  /** Decides what comes first: a home, the question about sync, or the set-up. */
  load(): Promise<void>;
  openDashboard(): Promise<void>;
  /** Takes the query out of the application's address. */
  forgetLink(): void;
}

/** A form with the descriptions it was built from. */
export interface Sheet {
  inputs: InputDescriptor[];
  form: FormGroup;
}

export function createSheet(page: Pick<WelcomePage, 'createForm'>, inputs: InputDescriptor[]): Sheet {
  return { inputs, form: page.createForm(inputs) };
}
