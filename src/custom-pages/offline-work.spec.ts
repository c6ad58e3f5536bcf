/*
 * Plays single mishaps of offline work through, each at a chosen moment. A Home keeps its cards in
 * memory and notes in changes each save and delete that it does, so a change that is sent twice is
 * seen there. A window is opened over a home and a store; a second one over the same two finds
 * what the first has left. Promises that the tests hold back or never settle decide what is still
 * under way when the next thing happens.
 */
import { MemoryStore, memoryStorage } from '../testing/memory-store';
import { CustomOfflineService } from './custom-offline.service';
import { OfflineWork, type OfflineHub, type OfflinePage } from './offline-work';
import { deepClone, itemsOf, type CustomItem, type CustomPageData, type CustomPageQuery } from './records';
import { ShownData } from './shown-data';

let homes = 0;

/** A hub with two pages of one list. */
class Home {
  connected = true;
  /** The browser's locks outlive a test. */
  serverId = `hub-${++homes}`;
  readonly userKey = 'anna';
  keyDigest = 'key';
  readonly pages: CustomItem[][] = [
    [
      { id: 1, name: 'Milk' },
      { id: 2, name: 'Bread' },
    ],
    [{ id: 3, name: 'Soap' }],
  ];
  readonly changes: string[] = [];
  readonly refused = () => {};
  readonly changedByOthers = () => {};

  list = async (_: unknown, { page }: CustomPageQuery): Promise<CustomPageData> => {
    if (!this.connected) return Promise.reject();
    return deepClone({ categories: [{ id: 1, items: this.pages[page - 1] }], pages: this.pages.length });
  };

  async save({ value: { id, data } }: Parameters<OfflineHub['save']>[0]): Promise<void> {
    // Noted before the card is made, so a new card from the first change of a home gets the id 11.
    this.changes.push(`save ${data['name']}`);
    const known = this.pages.flat().find((card) => card.id === id);
    if (known) Object.assign(known, data);
    else this.pages[0].push({ id: 10 + this.changes.length, ...data });
  }

  async delete(gone: number | string): Promise<void> {
    this.changes.push(`delete ${gone}`);
    // Each list is refilled in place. An id that is not there is no error, so a second delete
    // shows only in changes.
    for (const cards of this.pages) cards.splice(0, Infinity, ...cards.filter(({ id }) => id !== gone));
  }

  async command(): Promise<void> {}
}

async function open(home = new Home(), store = new MemoryStore()) {
  const waiting: (() => void)[] = [];
  const shown = new ShownData();
  let query: CustomPageQuery = { filter: '', page: 1 };
  const page: OfflinePage = {
    settings: { id: 1, ident: 'shopping', name: 'Shopping', work_offline: true },
    shown,
    editEpoch: 0,
    getCurrentQuery: () => query,
    isCustomEditVisible: () => false,
    shouldDeferDataApply: () => false,
    applyData: (data, _, asked) => void shown.applyData(data, asked),
    stay: () => (query = shown.query ?? query),
    goBack: () => true,
    startLoading: () => {},
    stopLoading: () => {},
    // Kept instead of timed, so that a test itself says when to try again.
    later: (_, again) => void waiting.push(again),
    log: () => {},
  };
  const work = new OfflineWork(page, home, new CustomOfflineService(await memoryStorage(store)));
  const turnTo = (number: number) => {
    query = { filter: '', page: number };
    return work.update();
  };
  return {
    home,
    store,
    work,
    turnTo,
    page,
    waiting,
    names: () => itemsOf(shown.data).map(({ name }) => name),
  };
}

beforeEach(() => void vi.spyOn(console, 'log').mockReturnValue());
afterEach(() => vi.restoreAllMocks());

it('a list that was asked for before a change does not take that change off the screen', async () => {
  const { home, work, names } = await open();
  await work.update();
  const before = await home.list(null, { filter: '', page: 1 });
  let answer!: (list: CustomPageData) => void;
  const asked = vi.spyOn(home, 'list').mockReturnValue(new Promise((resolve) => (answer = resolve)));
  const loading = work.update();
  // The list has to be asked for before the save; else its answer would not be an old one.
  await vi.waitFor(() => expect(asked).toHaveBeenCalled());
  // The home does not answer any more.
  vi.spyOn(home, 'save').mockReturnValue(new Promise(() => {}));
  await work.save({}, { name: 'Eggs' });
  answer(before);
  await loading;
  // Eggs is in no answer of the home: it comes from the change that waits, and a new card goes to
  // the top.
  expect(names()).toEqual(['Eggs', 'Milk', 'Bread']);
});

it('a notice that comes while changes are sent does not keep the hub from telling what it has now', async () => {
  const { home, store, work } = await open();
  await work.update();
  home.connected = false;
  await work.save({}, { name: 'Eggs' });
  home.connected = true;

  const later = await open(home, store);
  const saved = home.save.bind(home);
  let noticed: Promise<void> | undefined;
  home.save = async (request) => {
    await saved(request);
    // Not awaited here, as the update may itself wait for this save to end. The 20 ms keep the
    // save open while the notice arrives.
    noticed = later.work.update();
    await new Promise((over) => setTimeout(over, 20));
  };
  await later.work.update();
  await noticed;
  expect(home.changes).toEqual(['save Eggs']);
  // 11 is the id that the home gave, 10 and one change; no id that starts with tmp- is left.
  expect(itemsOf(later.page.shown.data).map(({ id }) => id)).toEqual([1, 2, 11]);
});

it('without a connection, a change is on every page that holds the card, and only there', async () => {
  const { home, store, work, turnTo, page, names } = await open();
  await turnTo(1);
  home.connected = false;
  // Page 2 has never been seen: page 1 stays, and what is changed belongs to it.
  await turnTo(2);
  expect(page.getCurrentQuery()).toMatchObject({ page: 1 });
  await work.delete({ id: 1 });

  home.connected = true;
  // Never answers and deletes nothing, so the home still has Milk; what hides it is the change
  // that waits.
  home.delete = () => new Promise(() => {});
  void turnTo(2);
  await vi.waitFor(() => expect(names()).toEqual(['Soap']));
  home.connected = false;
  // Card 2 is on page 1 while page 2 is shown, so the change has to reach a page that is not on
  // the screen.
  await work.save({ id: 2 }, { name: 'Rye bread' });
  await turnTo(1);
  expect(names()).toEqual(['Rye bread']);
  const later = await open(home, store);
  await later.turnTo(2);
  await later.turnTo(1);
  expect(later.names()).toEqual(['Rye bread']);
});

it('an answer that is lost holds up nobody who asked meanwhile', async () => {
  const { home, store, work } = await open();
  await work.update();
  home.connected = false;
  await work.delete({ id: 1 });
  home.connected = true;

  let lose!: () => void;
  const gone = home.delete.bind(home);
  // The card is deleted and only the answer held back; a further delete would go to the real
  // method and be noted again.
  vi.spyOn(home, 'delete').mockImplementationOnce(async (id) => {
    await gone(id);
    await new Promise((_, reject) => (lose = reject));
  });
  const later = await open(home, store);
  const loading = later.work.update();
  await vi.waitFor(() => expect(home.changes).toHaveLength(1));
  // The line is back before the time for the answer is over.
  later.work.syncQueueInBackground();
  // Gives the second request time to start, and lose time to be set: the delete is noted before
  // that.
  await new Promise((over) => setTimeout(over, 20));
  // Rejects with nothing, which judgeFailure takes as no answer and so as a reason to try again.
  lose();
  await loading;
  const state = () => [...store.values].find(([key]) => key.startsWith('custom-offline'))?.[1];
  await vi.waitFor(() => expect(state()).toMatchObject({ queue: [] }));
  expect(home.changes).toEqual(['delete 1']);
  expect(later.names()).toEqual(['Bread']);
});

it('what waits for a hub reaches no other that calls itself the same', async () => {
  const { home, store, work } = await open();
  await work.update();
  home.connected = false;
  await work.save({}, { name: 'Insulin' });
  // Same name, other key: getStateKey makes keyDigest a part of the key in the store, so the two
  // states lie apart.
  const stranger = Object.assign(new Home(), { serverId: home.serverId, keyDigest: 'another' });
  const there = await open(stranger, store);
  await there.work.update();
  expect(stranger.changes).toEqual([]);
  expect(there.names()).toEqual(['Milk', 'Bread']);
});

it('what a busy hub did not take is sent again by itself', async () => {
  const { home, work, waiting } = await open();
  await work.update();
  vi.spyOn(home, 'save').mockRejectedValueOnce({ status: 429 });
  await work.save({}, { name: 'Eggs' });
  await vi.waitFor(() => expect(waiting).toHaveLength(1));
  waiting[0]();
  await vi.waitFor(() => expect(home.changes).toEqual(['save Eggs']));
});

it('what the store could not note as done is looked up by itself, and not sent twice', async () => {
  const { home, store, work, waiting } = await open();
  await work.update();
  const save = home.save.bind(home);
  vi.spyOn(home, 'save').mockImplementation(async (request) => {
    await save(request);
    // Set only when the hub has the card, so that the writes which put the change into the queue
    // still succeed.
    vi.spyOn(store, 'update').mockRejectedValueOnce(new Error('No space is left'));
  });
  await work.save({}, { name: 'Eggs' });
  await vi.waitFor(() => expect(waiting).toHaveLength(1));
  waiting[0]();
  const state = () => [...store.values].find(([key]) => key.startsWith('custom-offline'))?.[1];
  await vi.waitFor(() => expect(state()).toMatchObject({ queue: [] }));
  expect(home.changes).toEqual(['save Eggs']);
});
