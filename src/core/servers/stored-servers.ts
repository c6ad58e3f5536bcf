import type { StorageService } from '../store/storage.service';
import { ServerList } from './server-list';

/**
 * The saved connections as this device has them; none when there never were any. Read them before you store a changed
 * list: what is in memory after a sign-out is empty, and storing that would lose every hub. Rejects when the store
 * cannot be read: then nothing may be stored either.
 */
export async function readServers(storage: StorageService): Promise<ServerList | null> {
  const stored = await storage.getObject<Pick<ServerList, 'items'>>('servers');
  return stored ? new ServerList(stored) : null;
}
