import type { UiService } from '../core/ui/ui.service';

/** Others have changed meanwhile what somebody is about to save: only a yes puts the one in place of the other. */
export const mayReplace = (ui: UiService): Promise<boolean> =>
  ui.ask(ui.names.replaceOthers, ui.names.changedByOthers);
