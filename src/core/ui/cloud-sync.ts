import type { BackendService, Tokens } from '../cloud/backend.service';
import type { CloudServer, OpenCopy } from '../cloud/server-copy';
import { oneWindowAtATime } from '../cloud/one-window';
import { randomHex } from '../link/envelope';
import type { ErrorService } from '../log/error.service';
import type { ServerFields, ServerList, ServerRecord } from '../servers/server-list';
import { changeServers, mergeServers } from '../servers/stored-servers';
import type { StorageService } from '../store/storage.service';

export interface CloudSyncHost {
  servers: ServerList;
  readonly lcl: { settings: { sync_profile_errors: string } };
  readonly error: Pick<ErrorService, 'onException'>;
  removeHub(record: ServerRecord): Promise<void>;
}

/** Keeps the saved connections and their sealed copies in the cloud account in step. */
export class CloudSync {
  private uploads = Promise.resolve();

  constructor(
    private readonly ui: CloudSyncHost,
    private readonly backend: BackendService,
    private readonly storage: StorageService,
  ) {}

  // ——— the account

  /**
   * Somebody signs in. The sync password and the copies belong to an account: another one starts without them, and gets
   * no copy of what was saved before, unless it has one already or the hub is paired anew. Whose token a link brings,
   * nobody says. All of it is stored in one step: other windows change and read the same.
   */
  enterAccount({ token, refresh_token = '' }: Tokens, email?: string): Promise<void> {
    const name = email?.trim().toLowerCase() ?? `link ${randomHex(8)}`;
    const isStored = this.storeAccount(name, { token, refresh_token }, Boolean(email));
    return this.backend.account.endFor(isStored);
  }

  private async storeAccount(name: string, tokens: Tokens, hasName: boolean): Promise<void> {
    const { storage } = this;
    const { servers } = this.ui;
    const oldName = await this.readAccount();
    const changed = storage.updateAll(
      ['account', 'token', 'refresh_token', 'settings', 'servers'],
      (stored) => {
        const before = (stored['account'] as string | undefined) ?? oldName;
        const news = { ...tokens, account: name };
        // Where nobody was signed in, what is there is this account's.
        if (before === undefined || before === name) return news;
        // Links open panels on walls: a "no" to sync holds there, else the question would hide the home.
        const sync = { cloudSyncKey: '', ...(hasName && { cloudSyncDisconnected: false }) };
        const changeAll = () => servers.items.forEach((record) => changeAccount(record, before, name));
        const settings = storage.mergeSettings(stored['settings'], sync);
        return { ...news, settings, ...mergeServers(stored, servers, changeAll) };
      },
    );
    const stored = changed.then(() => storage.followSettings());
    // A full store has its notice, and keeps nobody from signing in.
    await stored.catch(() => undefined);
    this.backend.takeTokens(tokens, stored);
  }

  /** Older versions have kept the e-mail alone. */
  private async readAccount(): Promise<string | undefined> {
    return (
      (await this.storage.getString('account')) ??
      (await this.storage.getString('email'))?.trim().toLowerCase()
    );
  }

  /** The account is no more: what was saved under it is the next one's. */
  async forgetAccount(): Promise<void> {
    const { servers } = this.ui;
    const stored = this.storage.updateAll(['servers'], (stored) => ({
      account: '',
      ...mergeServers(stored, servers, () => servers.forgot()),
    }));
    await stored.catch(() => undefined);
  }

  // ——— copies

  /**
   * Uploads one connection. Without a sync password anyone could open the copy, so the connection then stays on this
   * device unless the caller insists; it may bring a password that is not among the settings yet.
   */
  async save(
    record: ServerFields,
    force = false,
    password?: string,
  ): Promise<{ server?: { id: string | number } } | null> {
    const { signal } = this.backend.account;
    const { serverCopyKey, writeServerCopy } = await import('../cloud/server-copy');
    // From here on nothing waits: another account must not get it.
    if (signal.aborted) return null;
    password ??= this.storage.settings.cloudSyncKey;
    const isWanted = force || (!this.storage.settings.cloudSyncDisconnected && password);
    if (!isWanted || record.otherAccount) return null;
    const copy = {
      serverData: writeServerCopy(record, serverCopyKey(password ?? '')),
      serverId: record.serverId ?? null,
      image: record.imageUrl,
    };
    return this.backend.saveCloudServer(copy, record.id);
  }

  /**
   * Another password counts once the cloud has answered: until then only the former one opens the copies, which are sealed
   * anew now.
   */
  async sync(password = this.storage.settings.cloudSyncKey ?? ''): Promise<ServerList> {
    const { signal } = this.backend.account;
    const { servers } = this.ui;
    const { settings } = this.storage;
    const reply = await this.backend.getCloudServersEx(password, settings.cloudSyncKey ?? '');
    // Signed out, or in anew, since.
    if (signal.aborted || this.ui.servers !== servers) return this.ui.servers;
    if (password !== settings.cloudSyncKey) {
      settings.cloudSyncKey = password;
      await this.storage.saveSettings();
    }
    const copies = (reply?.servers ?? []).filter(isOpen);
    const kept = copies.filter(({ deletedAt }) => !deletedAt);
    await changeServers(this.storage, servers, () => kept.forEach((copy) => merge(servers, copy, kept)));
    for (const copy of copies) if (copy.deletedAt) await this.removeLinked(copy);

    // Under a wrong password a copy would be lost to all other devices.
    if (reply.isWrong) {
      this.tellWrongPassword();
      return servers;
    }
    const isMissing = (record: ServerRecord) =>
      !record.serverId && !kept.some((copy) => isCopyOf(copy, record));
    const due = servers.items.filter((record) => record.key && (record.resendAt || isMissing(record)));
    for (const record of due) this.upload(record);
    return servers;
  }

  private tellWrongPassword(): void {
    const { error, lcl } = this.ui;
    error.onException('error', lcl.settings.sync_profile_errors.replace(/:$/, '.'));
  }

  /** A hub was saved here. While the cloud is silent it waits for the next sync. */
  syncChange(): void {
    const { cloudSyncDisconnected, cloudSyncKey } = this.storage.settings;
    if (!cloudSyncDisconnected && cloudSyncKey) this.sync().catch(() => undefined);
  }

  /** False when the cloud keeps the copy. */
  deleteCopy({ id, serverId }: ServerRecord): Promise<boolean> {
    if (this.storage.settings.cloudSyncDisconnected || !serverId) return Promise.resolve(true);
    return this.backend.deleteServer(serverId, id).then(
      () => true,
      () => false,
    );
  }

  /** One after the other, in all windows: before the cloud has answered, a second upload would make another copy. */
  private upload(record: ServerRecord): void {
    const send = () => oneWindowAtATime('vesk-copies', () => this.send(record));
    // A failure has had its notice; the next sync tries again.
    this.uploads = this.uploads.then(send).catch(() => undefined);
  }

  private async send(record: ServerRecord): Promise<void> {
    const { signal } = this.backend.account;
    const { servers } = this.ui;
    await changeServers(this.storage, servers);
    const { serverId, resendAt } = record;
    if (signal.aborted || !servers.items.includes(record) || (serverId && !resendAt)) return;
    const id = (await this.save(record))?.server?.id;
    if (signal.aborted || !id) return;
    await changeServers(this.storage, servers, () => {
      record.serverId = id;
      // What was changed meanwhile is sent by a sync of its own.
      if (record.resendAt === resendAt) record.resendAt = null;
    });
    // Deleted meanwhile: the next sync would bring it back.
    if (!servers.items.includes(record)) await this.backend.deleteServer(id, record.id);
  }

  /** Only a connection that came from this very copy goes with it: one that was added again stays. */
  private async removeLinked({ id }: OpenCopy): Promise<void> {
    const linked = this.ui.servers.items.find(({ serverId }) => serverId === id);
    if (linked) await this.ui.removeHub(linked);
  }
}

function changeAccount(record: ServerRecord, before: string, now: string): void {
  const { otherAccount } = record;
  if (otherAccount?.name === now) {
    const { serverId, userId } = otherAccount;
    Object.assign(record, { serverId, userId, otherAccount: null });
  } else if (!otherAccount && before) {
    const { serverId, userId } = record;
    Object.assign(record, { serverId: null, userId: null, otherAccount: { name: before, serverId, userId } });
  }
}

/** The saved connection that a copy is of. */
export function findRecord(
  servers: ServerList,
  copy: OpenCopy,
  copies: OpenCopy[],
): ServerRecord | undefined {
  const { id, email, key } = copy.serverData;
  // Its copy may have been deleted and made anew since, or be one that this password does not open.
  const unlinked = servers.items.filter(({ serverId }) => !copies.some((other) => other.id === serverId));
  return (
    servers.items.find(({ serverId }) => serverId === copy.id) ??
    unlinked.find((item) => isCopyOf(copy, item)) ??
    // Each device may know the hub by an address of its own.
    unlinked.find(
      (item) =>
        !item.serverId &&
        item.id === id &&
        item.email === email &&
        item.key === key &&
        !copies.some((other) => isCopyOf(other, item)),
    )
  );
}

/**
 * A saved connection made of a copy. Copies of old clients are plain records, and others may have put theirs there: which
 * hub is in use, what it is allowed and whether it seals is for this device to say.
 */
export const fromCopy = ({ id, userId, serverData }: OpenCopy): ServerFields => ({
  ...serverData,
  serverId: id,
  userId,
  active: false,
  listens: undefined,
  doorCode: undefined,
  seals: undefined,
});

function merge(servers: ServerList, copy: OpenCopy, copies: OpenCopy[]): void {
  const record = findRecord(servers, copy, copies) ?? servers.add(fromCopy(copy));
  record.serverId = copy.id;
  if (record.otherAccount) record.otherAccount = null;
  // What was changed here is newer.
  if (record.resendAt) return;
  const { name } = copy.serverData;
  if (name && record.name !== name) {
    console.log('server name changed', record.name, name);
    servers.update(record, { name });
  }
  if (copy.image && record.imageUrl !== copy.image) {
    console.log('server image changed', record.id);
    record.imageUrl = copy.image;
  }
}

export const isOpen = (copy: CloudServer | OpenCopy): copy is OpenCopy =>
  copy.serverData !== null && typeof copy.serverData === 'object' && Boolean(copy.serverData.id);

const isCopyOf = ({ serverData }: OpenCopy, record: ServerRecord): boolean =>
  serverData.id === record.id && serverData.email === record.email && serverData.url === record.url;
