import type { UiService } from '../core/ui/ui.service';

/** What is open is not there any more: nothing is left to save, nor to ask about. */
export function leaveDeleted(ui: Pick<UiService, 'error' | 'names' | 'backSubject'>, byOthers = true): void {
  if (byOthers) ui.error.onException('error', ui.names.deletedByOthers, 'saving');
  ui.backSubject.next(null);
}
