/*
 * Hands NewRecords a way to fetch the hub's scenes and a key of name plus device function ids in
 * step order; parameters and delays are not part of it.
 */
import type { BaseComponent } from '../../ui-kit/base/base.component';
import { NewRecords } from '../../core/helpers/new-records';
import type { ScriptBody, ScriptsPayload } from './payload';

/** For whoever makes scenes. */
export const newScenes = (page: () => Pick<BaseComponent, 'ui' | 'socket'>): NewRecords<ScriptBody> =>
  new NewRecords<ScriptBody>(
    async () => {
      const { ui, socket } = page();
      return (await ui.saving(socket.getScripts<ScriptsPayload>())).scripts as ScriptBody[];
    },
    ({ name, actions }) => [name, actions.map(({ device_function_id }) => device_function_id)],
  );
