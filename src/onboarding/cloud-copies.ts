import { isServerCopy, readServerCopy, serverCopyKey, type CloudServer } from '../core/cloud/server-copy';

/** Opens copies in place, and returns those that stay sealed. Some are from before there was a password. */
export function openCopies(copies: readonly CloudServer[], password: string): CloudServer[] {
  const keys = [serverCopyKey(password), serverCopyKey('')];
  return copies.filter((copy) => {
    const text = copy.serverData;
    if (!isServerCopy(text)) return false;
    const record = readServerCopy(text, keys[0]) ?? readServerCopy(text, keys[1]);
    if (record) copy.serverData = record;
    return !record;
  });
}
