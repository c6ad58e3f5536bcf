import type { FormGroup } from '@angular/forms';
import type { BackendService } from '../../core/cloud/backend.service';
import type { SocketService } from '../../core/link/socket.service';
import type { HubUser } from '../../core/records/catalogue';
import type { ServerFields } from '../../core/servers/server-list';
import type { StorageService } from '../../core/store/storage.service';
import type { UiService } from '../../core/ui/ui.service';
import type { InputDescriptor } from '../../ui-kit/base/forms';

export type SetupStepId =
  | 'connect_select'
  | 'sync_cloud'
  | 'hub_install'
  | 'hub_find'
  | 'hub_wifi'
  | 'hub_add'
  | 'hub_save'
  | 'zones_count'
  | 'zones_name'
  | 'location_select'
  | 'cloud_connect'
  | 'theme_select'
  | 'finish';

/** A choice of a step. */
export interface SetupEntry {
  id: string | number;
  title: string;
  /** Where the hub is. */
  address?: string;
  /** The connection behind the entry; only its address is known of a hub that was found nearby. */
  item?: ServerFields;
}

/** What the step that leads here hands over. */
export interface StepArgument {
  /** The form is filled already. */
  edit?: boolean;
}

export interface SetupStep {
  id: SetupStepId;
  title: string;
  subtitle?: string;
  text: string[];
  /** The lines come from a hub or an installer: they are no markup. */
  plain?: boolean;
  url?: string;
  urlTitle?: string;
  /** The set-up resumes here after a restart. */
  save?: boolean;
  /** False where choosing an entry moves on. */
  nextButton?: boolean;
  items?: SetupEntry[];
  type?: 'list' | 'checkbox';
  itemsTitle?: string;
  inputs?: InputDescriptor[];
  form?: FormGroup;
  /** One control per checkbox entry, by the entry's id. */
  formItems?: FormGroup;
  back?: SetupStepId | (() => void);
  skip?: SetupStepId;
  /** Only for administrators of the hub. */
  admin?: boolean;
  load?: (argument?: StepArgument) => void;
  /** True: nothing to do but go on. */
  next?: true | (() => void | Promise<void>);
}

/** What the steps need of the wizard. */
export interface Wizard {
  readonly ui: UiService;
  readonly storage: StorageService;
  readonly socket: SocketService;
  readonly backend: BackendService;
  readonly currentStep: SetupStep;
  /** The home is set up, and only its hub has to be chosen. */
  readonly onlyChoosesHub: boolean;
  selected1?: SetupEntry;
  users?: HubUser[];
  createForm(inputs: readonly InputDescriptor[]): FormGroup;
  getStep(id: SetupStepId): SetupStep;
  getForm(id: SetupStepId): FormGroup | undefined;
  setFormValue(id: SetupStepId, name: string, value: unknown): void;
  goNext(
    to?: SetupStepId,
    from?: SetupStepId,
    force?: boolean,
    back?: boolean,
    argument?: StepArgument,
  ): void;
  /** Ends the current work's spinner and drops what it would still do. */
  stopWork(): void;
  /**
   * Shows the spinner while the work runs, half a second at least. The work asks `wanted` before it changes anything
   * after a wait: the user may have gone on by then.
   */
  whileLoading(work: (wanted: () => boolean) => Promise<void>): Promise<void>;
  /** Whether the wizard has been left. */
  isOver(): boolean;
  report(error: unknown): void;
  /** Nobody has answered, and so nobody has told why. */
  reportSilence(): void;
}
