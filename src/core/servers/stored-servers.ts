import type { Values } from '../store/key-value-store';
import type { StorageService } from '../store/storage.service';
import { ServerList } from './server-list';

/** The saved connections as this device has them; none when there never were any. */
export async function readServers(storage: StorageService): Promise<ServerList | null> {
  const stored = await storage.getObject<Pick<ServerList, 'items'>>('servers');
  return stored ? new ServerList(stored) : null;
}

/**
 * The one way to store the saved connections: the stored list is the truth, and other windows change it too. `servers`
 * first takes over what is stored, then `change` happens to it, and no other window comes between. What was changed in
 * `servers` before is lost, but for the hub in use. What the store does not take has its notice.
 */
export async function changeServers(
  storage: StorageService,
  servers: ServerList,
  change: () => void = () => undefined,
): Promise<void> {
  const changed = storage.updateAll(['servers'], (stored) => mergeServers(stored, servers, change));
  await changed.catch(() => undefined);
}

/** The same as a part of a larger step. */
export function mergeServers(stored: Values, servers: ServerList, change: () => void): Values {
  const known = stored['servers'] as Pick<ServerList, 'items'> | undefined;
  if (known) servers.follow(new ServerList(known));
  change();
  // No list at all means that this device has never had a hub.
  return { servers: known || servers.items.length ? servers : undefined };
}
