import { isEmpty } from '../../core/helpers/is-empty';
import { findMade, saveOnce } from '../../core/helpers/save-once';
import { soundRecords } from '../../core/records/intake';
import type { BaseComponent } from '../../ui-kit/base/base.component';
import type { ScriptsPayload } from './payload';
import type { Script } from './scripts-model';

/** What the hub answers: all scenes, or to who wants to know no more, the id. */
type SavedReply = Partial<ScriptsPayload> & { id?: number };

/** Opens the first step whose value makes no sense, and says what is wrong with it. */
export function refuseWrongStep({ ui }: Pick<BaseComponent, 'ui'>, scene: Script): boolean {
  const wrong = scene.actions.find(({ isWrong }) => isWrong);
  if (!wrong) return false;
  const { required, pattern } = ui.lcl.errors;
  scene.open = wrong;
  ui.errors = { value: isEmpty(wrong.parameter) ? required : pattern };
  return true;
}

/** Stores a scene; a new one knows its id from then on. `before` are those that the hub had. */
export async function saveScene(
  { ui, socket }: Pick<BaseComponent, 'ui' | 'socket'>,
  scene: Script,
  before: readonly Script[],
  isShort = false,
): Promise<SavedReply | null | undefined> {
  const list = async () => soundRecords((await ui.saving(socket.getScripts<ScriptsPayload>())).scripts);
  const reply = await saveOnce(scene, scene.name, before, list, () =>
    ui.saving(socket.saveScript<SavedReply | null>(scene.value, isShort)),
  );
  const listed = soundRecords(reply?.scripts ?? []);
  const made = findMade(listed, scene, before) ?? listed.find(({ name }) => name === scene.name);
  scene.id ??= reply?.id ?? made?.id;
  return reply;
}
