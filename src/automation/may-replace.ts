import type { UiService } from '../core/ui/ui.service';

/** Others have changed or deleted meanwhile what somebody is about to save: only a yes puts the one in place of the other. */
export function mayReplace(ui: UiService, { name }: { name?: string }, isDeleted: boolean): Promise<boolean> {
  const { changedByOthers, replaceOthers, deletedByOthers, saveDeleted } = ui.names;
  const [question, reason] = isDeleted ? [saveDeleted, deletedByOthers] : [replaceOthers, changedByOthers];
  // A rule and its scene may both be asked about.
  return ui.ask(question, name ? `${name}\n${reason}` : reason);
}
