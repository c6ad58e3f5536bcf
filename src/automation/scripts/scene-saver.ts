/*
 * Gives RecordSaver the hub's scenes in the shape in which they are sent, by passing each listing
 * through ScriptsModel and reading every value back. The page is asked for at each call, not once
 * at construction.
 */
import type { BaseComponent } from '../../ui-kit/base/base.component';
import { RecordSaver } from '../../core/helpers/record-saver';
import { mayReplace } from '../may-replace';
import { sceneGist, type ScriptBody, type ScriptsPayload } from './payload';
import { ScriptsModel } from './scripts-model';

/** For whoever makes or changes scenes. */
export const sceneSaver = (page: () => Pick<BaseComponent, 'ui' | 'socket'>): RecordSaver<ScriptBody> =>
  new RecordSaver<ScriptBody>(
    async () => {
      const { ui, socket } = page();
      const payload = await ui.saving(socket.getScripts<ScriptsPayload>());
      return new ScriptsModel(payload).scripts.map(({ value }) => value);
    },
    sceneGist,
    [],
    (mine, isDeleted) => mayReplace(page().ui, mine, isDeleted),
  );
