export interface Update {
  version: string;
  /** The new version's installer. */
  address: string;
}

/** Where the packager writes what it has built for each system. */
const lists: Record<string, string> = { darwin: 'latest-mac.yml', linux: 'latest-linux.yml' };

export function isNewer(version: string, than: string): boolean {
  const [a, b] = [version, than].map((text) => text.split('.').map(Number));
  const at = a.findIndex((part, index) => part !== (b[index] ?? 0));
  return at >= 0 && a[at] > (b[at] ?? 0);
}

/** Asks the folder of published versions for a newer one. Nothing is downloaded: that is the user's choice. */
export async function findUpdate(folder: string, version: string, system: string): Promise<Update | null> {
  const list = new URL(lists[system] ?? 'latest.yml', folder.endsWith('/') ? folder : `${folder}/`);
  if (list.protocol !== 'https:') throw new Error('Updates are only looked for over https');
  const reply = await fetch(list, { signal: AbortSignal.timeout(30_000) });
  if (!reply.ok) throw new Error(`${reply.status} ${reply.statusText}`);
  const text = await reply.text();
  const field = (name: string) => text.match(new RegExp(`^${name}: *['"]?(.+?)['"]? *$`, 'm'))?.[1] ?? '';
  const newest = field('version');
  if (!/^\d+(\.\d+)*$/.test(newest)) throw new Error('The list of versions cannot be read');
  if (!isNewer(newest, version)) return null;
  const installer = new URL(encodeURI(field('path')), list);
  return {
    version: newest,
    address: installer.origin === list.origin ? installer.href : new URL('.', list).href,
  };
}
