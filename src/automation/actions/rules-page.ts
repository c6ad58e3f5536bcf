import type { SocketService } from '../../core/link/socket.service';
import type { UiService } from '../../core/ui/ui.service';
import type { ActionsModel } from './model/actions-model';
import type { AutomationRule } from './model/automation-rule';
import type { RuleCondition } from './model/rule-condition';

/** What the flows of the rules page share: the rule that is being edited, and the way back to its editor. */
export interface RulesPage {
  readonly ui: UiService;
  readonly socket: SocketService;
  readonly actions: ActionsModel | null;
  readonly selectedAction: AutomationRule | null;
  selectedCondition: RuleCondition | null;
  /** `done` runs when the editor has come to rest. */
  backToEditor(done?: () => void): void;
  /** The rule of the editor has changed. */
  markChanged(): void;
  resetExpand(): void;
}
