/*
 * Plays random walks of people's actions against real storage, hub switching and cloud sync, with
 * the facade, the socket and the cloud replaced by small doubles. Two windows share one store and
 * hear of each other's writes through timers, so their changes can cross. The actions also note in
 * `wanted` what must be left; at the end the server lists of both windows and the cloud's copies
 * have to agree with it. Time is fake: nothing that pauses goes on unless the test moves the
 * timers.
 */
import { Dice } from '../../testing/dice';
import { MemoryStore } from '../../testing/memory-store';
import { useOwnLocks } from '../../testing/own-locks';
import type { BackendService } from '../cloud/backend.service';
import {
  readServerCopy,
  serverCopyKey,
  type CloudServer,
  type CloudServerUpload,
} from '../cloud/server-copy';
import { Visit } from '../helpers/visit';
import type { SocketService } from '../link/socket.service';
import { ServerList, type ServerRecord } from '../servers/server-list';
import { changeServers, readServers } from '../servers/stored-servers';
import type { Values } from '../store/key-value-store';
import { StorageService } from '../store/storage.service';
import { CloudSync, type CloudSyncHost } from './cloud-sync';
import type { FramesService } from './frames.service';
import { HubSwitch, type HubSwitchHost } from './hub-switch';

/** More of them after a change in how hubs are saved. */
const WALKS = 10;
const STEPS = 25;

/** Several windows on one store, each told of what the others write. */
class SharedStore extends MemoryStore {
  private readonly windows = new Map<object, (key: string) => void>();

  window() {
    const window = {
      get: (key: string) => this.get(key),
      delete: (key: string) => this.delete(key),
      set: (key: string, value: unknown) => this.set(key, value).then(() => tell(key)),
      // `change` may return fewer keys than were asked for: only those it returned are told to the
      // other windows, and none after an empty result.
      update: async (keys: string[], change: (stored: Values) => Values) => {
        let changed: Values = {};
        await this.update(keys, (stored) => (changed = change(stored)));
        Object.keys(changed).forEach(tell);
      },
      onChange: (listener: (key: string) => void) => void this.windows.set(window, listener),
      close: () => void this.windows.delete(window),
    };
    // The timer lets the writer go on before the others hear of it, so a window can act on an old
    // list in between.
    const tell = (key: string) => {
      for (const [other, listener] of this.windows) if (other !== window) setTimeout(() => listener(key));
    };
    return window;
  }
}

type Account = 'ann' | 'ben';

/** The cloud's two accounts. */
class Cloud {
  silent = false;
  signedIn: Account = 'ann';
  readonly copies: Record<Account, CloudServer[]> = { ann: [], ben: [] };
  private last = 0;

  constructor(private readonly dice: Dice) {}

  /**
   * Arrow functions keep `this` on the cloud when a window spreads them into a backend of its own.
   */
  readonly backend = {
    getServerId: () => '',
    setServerId: () => undefined,
    getCloudServersEx: (password: string) =>
      this.answer(() => {
        // A clone, since what is unlocked below must not replace the locked text that the cloud
        // keeps; a copy that the password cannot open goes out as it is.
        const servers = structuredClone(this.copies[this.signedIn]);
        for (const copy of servers) {
          copy.serverData =
            readServerCopy(copy.serverData as string, serverCopyKey(password)) ?? copy.serverData;
        }
        return { servers };
      }),
    saveCloudServer: ({ serverId, serverData }: CloudServerUpload) =>
      this.answer(() => {
        const copies = this.copies[this.signedIn];
        // An id that this account does not know gets a new copy with a new id. A copy marked as
        // deleted is found, too, and stays deleted.
        const known = copies.find(({ id }) => id === serverId);
        if (known) known.serverData = serverData;
        else copies.push({ id: ++this.last, serverData });
        return { server: { id: known?.id ?? this.last } };
      }),
    deleteServer: (id: unknown) =>
      this.answer(() => {
        const copy = this.copies[this.signedIn].find((one) => one.id === id);
        if (copy) copy.deletedAt = 'now';
      }),
  };

  /**
   * Takes silence and account as they are when the request is made. If the account has changed
   * once the pause ends, it fails before `work` runs, so nothing is written to the wrong account;
   * silence that begins meanwhile does not stop it.
   */
  private async answer<T>(work: () => T): Promise<T> {
    const { silent, signedIn } = this;
    await pause(this.dice.roll(3));
    if (silent || signedIn !== this.signedIn) throw new Error('No answer');
    return work();
  }

  /**
   * A copy that the account's key cannot open appears as "undefined", which no hub is called, so
   * the comparison fails.
   */
  namesOf(account: Account): string[] {
    return this.copies[account]
      .filter(({ deletedAt }) => !deletedAt)
      .map(({ serverData }) => String(readServerCopy(serverData as string, serverCopyKey(account))?.name))
      .sort();
  }
}

async function openWindow(shared: SharedStore, cloud: Cloud) {
  const store = shared.window();
  const storage = new StorageService(async () => store);
  await pause(0);
  const backend = {
    ...cloud.backend,
    account: new Visit(),
    takeTokens: () => undefined,
  } as unknown as BackendService;
  const ui = {
    servers: (await readServers(storage)) ?? new ServerList(),
    rooms: [],
    headerMenu: null,
    serverList: null,
    uiNavigation: { view: { view: 'rooms' } },
    // `hubs` is made further down: this must not be called before then.
    removeHub: (record: ServerRecord) => hubs.remove(record),
  } as unknown as HubSwitchHost & CloudSyncHost;
  const nothing = () => undefined;
  for (const name of [
    'setHeaderMenu',
    'loadRooms',
    'forgetHub',
    'changeServerNext',
    'restoreCustomPages',
    'showView',
  ])
    Object.assign(ui, { [name]: nothing });
  const socket = {
    connect: nothing,
    disconnect: nothing,
    onException: nothing,
    data: {},
  } as unknown as SocketService;
  const frames = { setCurrent: nothing } as unknown as FramesService;
  const hubs = new HubSwitch(ui, socket, backend, storage, frames);
  const sync = new CloudSync(ui, backend, storage);
  storage.changedElsewhereSub().subscribe((key) => {
    if (key === 'servers') void hubs.follow();
    if (key === 'settings') void storage.followSettings();
    if (key === 'account')
      void backend.account.endFor(Promise.all([hubs.follow(), storage.followSettings()]));
  });
  if (ui.servers.default) hubs.connect();
  return { ui, storage, hubs, sync, close: store.close };
}

const pause = (ms: number) => new Promise<void>((over) => setTimeout(over, ms));

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue();
  useOwnLocks();
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Two windows and two accounts, a cloud that is silent at times, and people who add, rename and delete hubs, change
 * between them and reload. In the end every hub is saved once, as it was left, and each account has its own alone.
 */
it('saved hubs are what people have made of them, in every window and account', async () => {
  for (let seed = 1; seed <= WALKS; seed++) {
    let isOver = false;
    const over = walk(seed).finally(() => (isOver = true));
    // The walk's pauses wait for fake timers, so awaiting it alone would hang. `finally` ends this
    // loop after a failure too, and the `await` below then passes the failure on.
    while (!isOver) await vi.advanceTimersToNextTimerAsync();
    await over;
  }
});

async function walk(seed: number): Promise<void> {
  const dice = new Dice(seed);
  const shared = new SharedStore({ account: 'ann', settings: { cloudSyncKey: 'ann' } });
  const cloud = new Cloud(dice);
  const windows = [await openWindow(shared, cloud), await openWindow(shared, cloud)];
  const wanted = new Map<string, { name: string; owner: Account }>();
  const steps: string[] = [];
  // Numbers ids and names alike and never goes back, so no two hubs share a name and sorted names
  // tell them apart.
  let count = 0;

  const actions: Record<string, (place: number) => Promise<unknown>> = {
    async add(place) {
      const { ui, storage, sync } = windows[place];
      const id = `hub-${++count}`;
      await changeServers(storage, ui.servers, () => {
        const record = ui.servers.add({
          id,
          name: id,
          url: 'http://h',
          email: 'e',
          key: 'k',
        });
        // Noted inside the change, so the owner is whoever is signed in at that moment, not when
        // the step began.
        wanted.set(id, { name: id, owner: cloud.signedIn });
        if (!ui.servers.default) ui.servers.use(record);
      });
      sync.syncChange();
    },
    async rename(place) {
      const { ui, storage, sync } = windows[place];
      const record = dice.oneOf(ui.servers.items);
      const name = `name-${++count}`;
      if (!record) return;
      await changeServers(storage, ui.servers, () => {
        // The record was picked before this change had its turn and may have gone since: then
        // neither the list nor `wanted` is touched.
        if (!ui.servers.items.includes(record)) return;
        ui.servers.edit(record, { name });
        wanted.get(record.id)!.name = name;
      });
      sync.syncChange();
    },
    async delete(place) {
      const { ui, storage, hubs, sync } = windows[place];
      // What the other window has sent has arrived.
      await pause(15);
      await changeServers(storage, ui.servers);
      const own = ui.servers.items.filter(({ otherAccount }) => !otherAccount);
      const record = dice.oneOf(own);
      if (!record) return;
      // Without a yes from `deleteCopy` the hub stays, here and in `wanted`, and must still be
      // there at the end.
      if (!(await sync.deleteCopy(record))) return;
      wanted.delete(record.id);
      await hubs.remove(record);
    },
    async use(place) {
      const { ui, hubs } = windows[place];
      const record = dice.oneOf(ui.servers.items);
      if (record) hubs.change({ params: JSON.stringify(record) } as never);
    },
    sync: (place) => windows[place].sync.sync().catch(() => undefined),
    async reload(place) {
      await pause(15);
      // Else the old window would go on hearing of writes and following them beside the new one.
      windows[place].close();
      windows[place] = await openWindow(shared, cloud);
    },
    async silence() {
      await pause(15);
      cloud.silent = !cloud.silent;
    },
    async signIn(place) {
      const { storage, sync } = windows[place];
      const next = cloud.signedIn === 'ann' ? 'ben' : 'ann';
      // Comes first, so that requests made by `enterAccount` already count for the new account.
      cloud.signedIn = next;
      await sync.enterAccount({}, next);
      storage.settings.cloudSyncKey = next;
      await storage.saveSettings();
      await pause(15);
    },
  };

  let underWay: Promise<unknown> = Promise.resolve();
  for (let step = 0; step < STEPS; step++) {
    const name = dice.oneOf(Object.keys(actions));
    const place = dice.roll(2);
    steps.push(`${name} ${place}`);
    // Nobody signs out and in before the last thing is done; else some go on with the next one at once.
    if (name === 'signIn') await underWay.then(() => pause(15));
    const done = actions[name](place);
    underWay = Promise.all([underWay, done]);
    // Any roll but 0 waits; at 0 the next step starts while this one may still be running, perhaps
    // in the same window.
    if (name === 'signIn' || dice.roll(3)) await done;
    if (!dice.roll(4)) await pause(dice.roll(4));
  }

  await underWay.then(() => pause(15));
  cloud.silent = false;
  // Two rounds, in the order 0, 1, 0, 1: window 0 syncs again after window 1 has had its turn.
  for (const { sync } of [...windows, ...windows]) {
    await sync.sync();
    await pause(15);
  }

  const context = `seed ${seed}: ${steps.join(', ')}`;
  const names = [...wanted.values()].map(({ name }) => name).sort();
  for (const { ui } of windows) {
    // Both windows list the hubs of both accounts, whoever is signed in; the cloud is asked below
    // for one account's own.
    expect(ui.servers.items.map(({ name }) => name).sort(), context).toEqual(names);
    expect(ui.servers.items.filter(({ active }) => active).length, context).toBeLessThanOrEqual(1);
  }
  const own = [...wanted.values()].filter(({ owner }) => owner === cloud.signedIn);
  expect(cloud.namesOf(cloud.signedIn), context).toEqual(own.map(({ name }) => name).sort());
  for (const window of windows) window.close();
}
