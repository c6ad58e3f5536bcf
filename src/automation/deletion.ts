import { isStill } from '../core/helpers/record-saver';
import type { BaseComponent } from '../ui-kit/base/base.component';
import { ActionsModel } from './actions/model/actions-model';
import type { AutomationRule } from './actions/model/automation-rule';
import { ruleGist, type ActionsPayload } from './actions/model/payload';
import { sceneGist, type ScriptsPayload } from './scripts/payload';
import { ScriptsModel, type Script } from './scripts/scripts-model';

type Screen = Pick<BaseComponent, 'ui' | 'socket'>;
type Stored<Body> = { id?: number; value: Body; before?: Partial<Body> };

/** The rules that are left; null when this one is still there. */
export function deleteRule({ ui, socket }: Screen, rule: AutomationRule): Promise<ActionsPayload | null> {
  const isIt = isSame(rule, ruleGist);
  const remove = () => socket.deleteAction<ActionsPayload>(rule.id!);
  return rest(ui, remove, socket.getActions<ActionsPayload>, (left) =>
    new ActionsModel(left).actions.some(isIt),
  );
}

/** The scenes that are left; null when this one is still there. */
export function deleteScene({ ui, socket }: Screen, scene: Script): Promise<ScriptsPayload | null> {
  const isIt = isSame(scene, sceneGist);
  const remove = () => socket.deleteScript<ScriptsPayload>(scene.id!);
  return rest(ui, remove, socket.getScripts<ScriptsPayload>, (left) =>
    new ScriptsModel(left).scripts.some(isIt),
  );
}

/** After a save that the hub did not take, nobody knows any more how the record was: its id must do. */
function isSame<Body extends object>(
  { id, value, before }: Stored<Body>,
  gistOf: (body: Body) => unknown[],
): (now: Stored<Body>) => boolean {
  const isSent = before && Object.keys(value).some((field) => !(field in before));
  const gist = gistOf({ ...value, ...before });
  return (now) => now.id === id && (isSent || isStill(gist, gistOf(now.value)));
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
