import { renewFields } from '../helpers/copy-fields';
import { UpdatableRecord } from '../records/data-object';

/** A saved connection to a hub. Fields beyond these stay on the record and are stored with it. */
export class ServerRecord extends UpdatableRecord {
  /** The hub's identifier. */
  id!: string;
  name!: string;
  /** Scheme, host and port; the cloud's address for a hub that is reached only there. */
  url!: string;
  /** 64 hexadecimal digits: seals what this user and the hub say to each other. */
  key!: string;
  /** The user's login at the hub. */
  email!: string;
  /** The id of the copy in the cloud. */
  serverId?: string | number | null;
  userId?: string | number | null;
  active?: boolean;
  position?: number | null;
  imageUrl?: string | null;
  cloudAutoConnect?: boolean;
  cloudCryptoEx?: boolean;
  cloudCryptoKey?: string | null;
  /** Absent means true. */
  enableNotifications?: boolean;
  /** The voice assistant may listen there. */
  listens?: boolean | null;
  /** It has sealed its answer to a sign-in, which old hubs don't: one in plain is of somebody else. */
  seals?: boolean | null;
  /** The keys that open its door during a call. */
  doorCode?: string | null;
  /** The one client, by its device id, that this record is meant for. */
  thisDeviceOnly?: string | null;
  /** When it was changed here, while the copy in the cloud does not say so yet. */
  resendAt?: number | null;
  /** Saved under another cloud account, whose copy it has. It is not copied to the present one. */
  otherAccount?: { name: string; serverId?: string | number | null; userId?: string | number | null } | null;

  get address(): string {
    return this.url;
  }
}

/** The fields of a record, as forms, links and the cloud deliver them. */
export type ServerFields = Partial<Omit<ServerRecord, 'address' | 'update1'>>;

/** What the list of hubs notes on its rows. */
const SHOWN = new Set(['icon', 'visible', 'width']);

const LAST = 1_000_000;

/** What makes a connection. In another window some of it may have been changed: the closest one is meant. */
const IDENTITY = [
  ['id', 'email', 'url', 'key'],
  ['id', 'email', 'url'],
  ['id', 'email', 'key'],
  ['id', 'email'],
  // The login was changed, or the hub: the key is one person's at one hub.
  ['id', 'key'],
  ['url', 'email', 'key'],
] as const;

/** With any of these changed it may be another hub. */
const HUB = ['id', 'url', 'key'] as const;

const isSame = (one: ServerFields, other: ServerFields, fields: readonly (keyof ServerFields)[]): boolean =>
  fields.every((field) => one[field] === other[field]);

/** The saved connections. It stores nothing itself: whoever changes it saves it under "servers". */
export class ServerList extends UpdatableRecord {
  items: ServerRecord[];

  constructor(stored?: { items?: ServerFields[] } | null) {
    super(stored);
    const items = stored?.items;
    this.items = Array.isArray(items) ? items.map((item) => new ServerRecord(item)) : [];
    this.sort();
  }

  /** The connection to use: the last active one. */
  get default(): ServerRecord | undefined {
    return this.items.findLast((item) => item.active);
  }

  get defaultId(): string | undefined {
    return this.default?.id;
  }

  get defaultKey(): string | undefined {
    return this.default?.key;
  }

  get defaultUrl(): string | undefined {
    return this.default?.url;
  }

  get defaultUrlEx(): string | undefined {
    return this.default?.url;
  }

  get defaultTitle(): string | undefined {
    return this.default?.name;
  }

  get defaultEmail(): string | undefined {
    return this.default?.email;
  }

  get defaultCloudAutoConnect(): boolean | undefined {
    return this.default?.cloudAutoConnect;
  }

  get defaultCloudCryptoEx(): boolean | undefined {
    return this.default?.cloudCryptoEx;
  }

  get defaultCloudCryptoKey(): string | null | undefined {
    return this.default?.cloudCryptoKey;
  }

  get defaultEnableNotifications(): boolean {
    return this.default?.enableNotifications ?? true;
  }

  add(fields: ServerFields): ServerRecord {
    const record = new ServerRecord(fields);
    this.items.push(record);
    this.sort();
    return record;
  }

  update(record: ServerRecord, fields: ServerFields): void {
    record.update1(fields);
    this.sort();
  }

  /** The same for what is decided on this device: the copy in the cloud has to follow. */
  edit(record: ServerRecord, fields: ServerFields): void {
    // Another hub may have the same name and identifier: what is kept of this one does not hold for it.
    const isOther = HUB.some((field) => field in fields && fields[field] !== record[field]);
    const forgotten = isOther && { listens: null, doorCode: null, seals: null };
    this.update(record, { ...fields, ...forgotten, resendAt: Date.now() });
  }

  /** Makes a connection the only active one. */
  use(record: ServerRecord): void {
    for (const item of this.items) item.active = item === record;
  }

  /** By position, then by name; records without a position come last. */
  sort(): void {
    const place = (item: ServerRecord) => Number(item.position) || LAST;
    this.items.sort((a, b) => place(a) - place(b) || (a.name ?? '').localeCompare(b.name ?? ''));
  }

  /** Removes one record: this very one, else the last one that says the same or has the same cloud copy. */
  delete(record: ServerFields): void {
    let index = this.items.indexOf(record as ServerRecord);
    if (index < 0) {
      index = this.items.findLastIndex(
        (item) =>
          (['url', 'id', 'key', 'name', 'email'] as const).every((field) => item[field] === record[field]) ||
          (record.serverId && item.serverId === record.serverId),
      );
    }
    if (index >= 0) this.items.splice(index, 1);
  }

  find(id: string, email: string, url: string): ServerRecord | undefined {
    return this.items.find((item) => item.id === id && item.email === email && item.url === url);
  }

  /** What an older copy of a record means: a hub may be saved twice, and the record may have changed since. */
  findClosest(record: ServerFields): ServerRecord | undefined {
    for (const fields of IDENTITY) {
      const found = this.items.find((item) => isSame(item, record, fields));
      if (found) return found;
    }
    return undefined;
  }

  /**
   * Takes over what is stored, by this window or another one. Which hub is in use is each window's own choice, as long
   * as that hub is saved.
   */
  follow(stored: ServerList): void {
    const inUse = this.default;
    const left = new Set(this.items);
    const known = new Map<ServerRecord, ServerRecord>();
    for (const fields of IDENTITY) {
      for (const record of stored.items) {
        const same = known.has(record) ? undefined : [...left].find((item) => isSame(item, record, fields));
        if (!same) continue;
        known.set(record, same);
        left.delete(same);
      }
    }
    const keepsHub = inUse && !left.has(inUse);
    const items = stored.items.map((record) => {
      const item = known.get(record) ?? record;
      const active = keepsHub ? item === inUse : record.active;
      return renewFields<ServerFields>(item, { ...record, active }, SHOWN) as ServerRecord;
    });
    this.items.splice(0, this.items.length, ...items);
    this.sort();
  }

  /** Forgets the copies in the cloud. */
  forgot(): void {
    for (const item of this.items) item.serverId = null;
  }
}
