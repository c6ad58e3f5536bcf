import type { BaseComponent } from '../ui-kit/base/base.component';
import type { ActionsPayload } from './actions/model/payload';
import type { ScriptsPayload } from './scripts/payload';

type Screen = Pick<BaseComponent, 'ui' | 'socket'>;
type Stored = { id?: number };

/** The rules that are left; null when this one is still there. */
export const deleteRule = ({ ui, socket }: Screen, { id }: Stored): Promise<ActionsPayload | null> =>
  rest(ui, socket.deleteAction<ActionsPayload>(id!), socket.getActions<ActionsPayload>, (left) =>
    left.actions.some((rule) => rule.id === id),
  );

/** The scenes that are left; null when this one is still there. */
export const deleteScene = ({ ui, socket }: Screen, { id }: Stored): Promise<ScriptsPayload | null> =>
  rest(ui, socket.deleteScript<ScriptsPayload>(id!), socket.getScripts<ScriptsPayload>, (left) =>
    left.scripts.some((scene) => scene.id === id),
  );

/** Somebody else may have been faster, or the answer was lost: then the list tells. */
async function rest<Payload>(
  ui: Screen['ui'],
  deletion: Promise<Payload>,
  list: () => Promise<Payload>,
  isListed: (left: Payload) => boolean,
): Promise<Payload | null> {
  try {
    return await deletion;
  } catch (error) {
    const left = await list().catch(() => null);
    if (left && !isListed(left)) return left;
    if (!error) ui.tellUnanswered();
    return null;
  }
}
