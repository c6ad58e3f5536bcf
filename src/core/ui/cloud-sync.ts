import type { BackendService } from '../cloud/backend.service';
import { serverCopyKey, writeServerCopy, type CloudServer } from '../cloud/server-copy';
import type { ServerFields, ServerList, ServerRecord } from '../servers/server-list';
import type { StorageService } from '../store/storage.service';

type OpenCopy = Omit<CloudServer, 'serverData'> & { serverData: ServerFields };

/** Keeps the saved connections and their sealed copies in the cloud account in step. */
export class CloudSync {
  /** Two copies of one connection would come back as two hubs. */
  private readonly uploading = new WeakSet<ServerRecord>();

  constructor(
    private readonly ui: { servers: ServerList; removeHub(record: ServerRecord): void },
    private readonly backend: BackendService,
    private readonly storage: StorageService,
  ) {}

  /**
   * Uploads one connection. Without a sync password anyone could open the copy, so the connection then stays on this
   * device unless the caller insists; it may bring a password that is not among the settings yet.
   */
  async save(
    record: ServerFields,
    force = false,
    password = this.storage.settings.cloudSyncKey,
  ): Promise<{ server?: { id: string | number } } | null> {
    if (!force && (this.storage.settings.cloudSyncDisconnected || !password)) return null;
    return this.backend.saveCloudServer({
      serverData: writeServerCopy(record, serverCopyKey(password ?? '')),
      serverId: record.serverId ?? null,
      image: record.imageUrl,
    });
  }

  async sync(): Promise<ServerList> {
    const { servers } = this.ui;
    const reply = await this.backend.getCloudServersEx(this.storage.settings.cloudSyncKey ?? '');
    // Signed out, or read anew: storing the list from before would undo that.
    if (this.ui.servers !== servers) return this.ui.servers;
    const copies = (reply?.servers ?? []).filter(isOpen);
    for (const copy of copies) {
      if (copy.deletedAt) this.removeLinked(copy);
      else merge(servers, copy);
    }
    await this.storage.setObject('servers', servers);

    const kept = copies.filter(({ deletedAt }) => !deletedAt);
    const missing = servers.items.filter(
      (record) => record.key && !record.serverId && !kept.some((copy) => isCopyOf(copy, record)),
    );
    for (const record of missing) void this.upload(servers, record);
    return servers;
  }

  /** Only a connection that came from this very copy goes with it: one that was added again stays. */
  private removeLinked({ id }: OpenCopy): void {
    const linked = this.ui.servers.items.find(({ serverId }) => serverId === id);
    if (linked) this.ui.removeHub(linked);
  }

  private async upload(servers: ServerList, record: ServerRecord): Promise<void> {
    if (this.uploading.has(record)) return;
    this.uploading.add(record);
    console.log('cloud not found', record.id);
    // A failure has had its notice; the next sync tries again.
    const reply = await this.save(record).catch(() => null);
    this.uploading.delete(record);
    if (!reply?.server?.id || this.ui.servers !== servers) return;
    record.serverId = reply.server.id;
    await this.storage.setObject('servers', servers);
  }
}

function merge(servers: ServerList, copy: OpenCopy): void {
  const record =
    servers.items.find(({ serverId }) => serverId === copy.id) ??
    servers.items.find((item) => !item.serverId && isCopyOf(copy, item)) ??
    // A plain copy of an old client may call itself the hub in use: that is this device's choice.
    servers.add({ ...copy.serverData, userId: copy.userId, active: false });
  record.serverId = copy.id;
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

const isOpen = (copy: CloudServer | OpenCopy): copy is OpenCopy =>
  copy.serverData !== null && typeof copy.serverData === 'object' && Boolean(copy.serverData.id);

const isCopyOf = ({ serverData }: OpenCopy, record: ServerRecord): boolean =>
  serverData.id === record.id && serverData.email === record.email && serverData.url === record.url;
