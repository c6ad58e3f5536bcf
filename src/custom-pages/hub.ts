/*
 * Gives the offline work of the custom pages its view of the hub, made from what UiService holds.
 * Lists come from the socket and pass through soundCustomData; changes go to the socket as they
 * are. Refusals and cards that others have changed end as notices.
 */
import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { soundCustomData } from '../core/records/intake';
import type { UiService } from '../core/ui/ui.service';
import type { OfflineHub } from './offline-work';

/** The hub in use, as the custom pages ask it. */
export function hubOf(ui: UiService, nameOf: (card: Record<string, unknown>) => string): OfflineHub {
  const { socket, storage, backend } = ui;
  return {
    // Getters, so that a change of connection or user shows at the next read and not only in a new
    // hub object.
    get connected() {
      return socket.connected;
    },
    get serverId() {
      return storage.server_id || backend.getServerId() || 'server';
    },
    get userKey() {
      return storage.email ?? '';
    },
    get keyDigest() {
      return bytesToHex(sha256(utf8ToBytes(storage.key ?? '')));
    },
    list: async ({ id, ident }, { filter, page }) =>
      soundCustomData(await socket.getCustomData(id, ident, encodeURIComponent(filter), page)),
    save: (payload) => socket.addCustomData(payload),
    command: (payload) => socket.updateCustomData(payload),
    delete: (id) => socket.deleteCustomData(id),
    refused: (operation) => {
      const name =
        operation.name || (operation.type === 'upsert' ? nameOf(operation.payload.value.data) : '');
      // The name goes in through a function, as sequences such as $& would be replaced in a plain
      // string.
      ui.error.onException(
        'error',
        ui.names.refusedChange.replace(':name:', () => name || '…'),
      );
    },
    changedByOthers: (cards) => {
      const titles = cards.map((card) => card.name || nameOf(card)).join(', ');
      ui.error.onException('error', `${titles}: ${ui.names.changedByOthers}`);
    },
  };
}
