import { isStill } from '../core/helpers/record-saver';
import type { BaseComponent } from '../ui-kit/base/base.component';
import type { AutomationRule } from './actions/model/automation-rule';
import { ruleGist, type ActionsPayload } from './actions/model/payload';
import { sceneGist, type ScriptsPayload } from './scripts/payload';
import type { Script } from './scripts/scripts-model';

type Screen = Pick<BaseComponent, 'ui' | 'socket'>;

/** The rules that are left; null when this one is still there. */
export function deleteRule({ ui, socket }: Screen, rule: AutomationRule): Promise<ActionsPayload | null> {
  const { id, value, before } = rule;
  const gist = ruleGist({ ...value, ...before });
  const isIt = (now: ActionsPayload['actions'][number]) => now.id === id && isStill(gist, ruleGist(now));
  const remove = () => socket.deleteAction<ActionsPayload>(id!);
  return rest(ui, remove, socket.getActions<ActionsPayload>, ({ actions }) => actions.some(isIt));
}

/** The scenes that are left; null when this one is still there. */
export function deleteScene({ ui, socket }: Screen, scene: Script): Promise<ScriptsPayload | null> {
  const { id, value, before } = scene;
  const gist = sceneGist({ ...value, ...before });
  const isIt = (now: ScriptsPayload['scripts'][number]) => now.id === id && isStill(gist, sceneGist(now));
  const remove = () => socket.deleteScript<ScriptsPayload>(id!);
  return rest(ui, remove, socket.getScripts<ScriptsPayload>, ({ scripts }) => scripts.some(isIt));
}

/** Somebody else may have been faster and the id another record's, or the answer was lost: the list tells. */
async function rest<Payload>(
  ui: Screen['ui'],
  remove: () => Promise<Payload>,
  list: () => Promise<Payload>,
  isListed: (left: Payload) => boolean,
): Promise<Payload | null> {
  try {
    const now = await list();
    return isListed(now) ? await remove() : now;
  } catch (error) {
    const left = await list().catch(() => null);
    if (left && !isListed(left)) return left;
    if (!error) ui.tellUnanswered();
    return null;
  }
}
