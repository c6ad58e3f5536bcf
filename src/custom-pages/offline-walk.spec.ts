/*
 * Plays random walks to check that changes made offline reach the hub once, whatever is lost on
 * the way. Each walk lets two windows over one store add, edit, delete and mark cards while the
 * line drops, windows reload and another phone changes the hub. What was decided is noted by title
 * in a map at the same time. Once the line is good again, the hub must have just the cards of that
 * map, unless it has refused a change. A seed picks the steps, and a failed comparison names it.
 */
import { Dice } from '../testing/dice';
import { MemoryStore, memoryStorage } from '../testing/memory-store';
import { CustomOfflineService } from './custom-offline.service';
import { getStateKey, normalizeState, type OfflineOperation } from './offline-queue';
import { OfflineWork, type OfflineHub, type OfflinePage } from './offline-work';
import { deepClone, itemsOf, type CustomItem, type CustomPageData, type CustomPageQuery } from './records';
import { ShownData } from './shown-data';

const WALKS = 40;
const STEPS = 14;
const PAGE_SIZE = 4;
const FIRST: CustomPageQuery = { filter: '', page: 1 };
const SHOPPING = {
  id: 1,
  ident: 'shopping',
  name: 'Shopping',
  work_offline: true,
  fields: ['title', 'amount', 'note', 'bought', 'urgent'].map((id) => ({ id })),
};

type Values = Record<string, unknown>;

/** A hub behind a line that loses changes and the answers to them. */
class Home implements OfflineHub {
  connected = true;
  trouble = 0;
  readonly userKey = 'anna';
  readonly keyDigest = 'key';
  readonly refusals: OfflineOperation[] = [];
  /** A command has left these alone, as they were no more what people had seen. */
  changedByOthers: OfflineHub['changedByOthers'] = () => {};
  cards: (CustomItem & { id: number })[] = [];
  private lastId = 0;

  constructor(
    readonly serverId: string,
    private readonly dice: Dice,
  ) {}

  add = (data: Values) => void this.cards.push({ ...data, id: ++this.lastId });

  list = async (_: unknown, { page }: CustomPageQuery): Promise<CustomPageData> => {
    if (!this.connected) return Promise.reject();
    const items = this.cards.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE);
    const pages = Math.ceil(this.cards.length / PAGE_SIZE) || 1;
    return deepClone({ categories: [{ id: 1, items }], pages });
  };

  /**
   * Ids begin at 1, so no id means a new card. A known card takes only the values that are sent
   * and keeps its others.
   */
  save = ({ value: { id, data } }: Parameters<OfflineHub['save']>[0]) =>
    this.answer(() => (id ? Object.assign(this.card(id), data) : this.add(data)));

  /**
   * The look-up throws before splice runs; otherwise an index of -1 would take away the last card.
   */
  delete = (id: number | string) =>
    this.answer(() => this.cards.splice(this.cards.indexOf(this.card(id)), 1));

  command = ({ value }: Parameters<OfflineHub['command']>[0]) =>
    this.answer(() => {
      // Turns the value instead of setting it, so a command that is done twice leaves a wrong card
      // behind.
      for (const card of this.cards) if (value.items.includes(card.id)) card['urgent'] = !card['urgent'];
    });

  refused = (operation: OfflineOperation) => void this.refusals.push(operation);

  private card(id: unknown) {
    const card = this.cards.find((one) => one.id === id);
    if (!card) throw { status: 404 };
    return card;
  }

  private async answer<T>(work: () => T): Promise<T> {
    if (!this.connected) return Promise.reject();
    if (!this.dice.chance(this.trouble)) return work();
    // For both lost cases judgeFailure gets nothing at all, so a change that was done looks like
    // one that was not. 429 means to try again; a message without status or code counts as
    // unclear.
    const trouble = this.dice.oneOf(['request lost', 'answer lost', { status: 429 }, { message: 'Not now' }]);
    if (trouble === 'answer lost') work();
    return Promise.reject(typeof trouble === 'string' ? undefined : trouble);
  }
}

/** A window that can be closed in the middle of its work: what it has begun never ends. */
async function openWindow(home: Home, shared: MemoryStore) {
  let isOpen = true;
  const store = new MemoryStore();
  const whileOpen =
    <Args extends unknown[], T>(work: (...args: Args) => Promise<T>) =>
    (...args: Args) =>
      isOpen ? work(...args) : Promise.reject<T>(new Error('The window is closed'));
  // Only the start of a store call is checked: one that began before closing runs on, and the next
  // one is rejected.
  store.get = whileOpen((key) => shared.get(key));
  store.update = whileOpen((key, change) => shared.update(key, change));
  const shown = new ShownData();
  shown.setting = SHOPPING;
  const page: OfflinePage = {
    settings: SHOPPING,
    shown,
    editEpoch: 0,
    getCurrentQuery: () => FIRST,
    isCustomEditVisible: () => false,
    shouldDeferDataApply: () => false,
    applyData: (data, _, asked) => void shown.applyData(data, asked),
    stay: () => {},
    goBack: () => true,
    startLoading: () => {},
    stopLoading: () => {},
    // No timer tries again here: the next try comes from a step of the walk or from the looks at
    // its end.
    later: () => {},
    log: () => {},
  };
  const work = new OfflineWork(page, home, new CustomOfflineService(await memoryStorage(store)));
  return {
    work,
    shown,
    cards: () => itemsOf(shown.data),
    look: () => work.update().catch(() => {}),
    close: () => void (isOpen = false),
  };
}

const newCard = (title: string, amount: string | null = null): Values & { title: string } => ({
  title,
  amount,
  note: null,
  bought: false,
  urgent: false,
});

/**
 * Two windows of one person, and another phone that changes the list while they are away: what all of them decide, and
 * what the hub has in the end.
 */
async function walk(seed: number): Promise<void> {
  const dice = new Dice(seed);
  const home = new Home(`walk-${seed}`, dice);
  const store = new MemoryStore();
  /** By title: what each card should be like. */
  const wanted = new Map<unknown, Values>();
  const place = getStateKey({ ...home, ident: 'shopping', customDataId: 1 });
  const queue = async () => normalizeState(await store.get(place)).queue;
  const decide = (title: unknown, values: Values) =>
    void wanted.set(title, { ...wanted.get(title), ...values });
  const turn = (title: unknown) => {
    if (wanted.has(title)) decide(title, { urgent: !wanted.get(title)!['urgent'] });
  };
  // The hub has left such a card alone, so the turn that mark noted in advance is taken back.
  home.changedByOthers = (cards) => cards.forEach((card) => turn(card['title']));
  for (const title of ['Milk', 'Bread', 'Soap', 'Salt', 'Tea', 'Rice']) {
    decide(title, newCard(title, '1'));
    home.add(newCard(title, '1'));
  }
  const windows = [await openWindow(home, store), await openWindow(home, store)];
  for (const window of windows) await window.look();
  home.trouble = 0.3;

  for (let step = 1; step <= STEPS; step++) {
    const at = dice.oneOf([0, 1]);
    const { work, cards, look } = windows[at];
    await look();
    const card = deepClone(dice.oneOf(cards()));
    const title = card?.['title'];
    const steps: Record<string, () => unknown> = {
      add: () => {
        const made = newCard(`New ${step}`, `${step}`);
        decide(made.title, made);
        return work.save({}, made);
      },
      edit: () => {
        if (!card) return;
        const field = dice.oneOf(['amount', 'note']);
        // Never the present value, so that an edit does change something. At step 3 a card without
        // an amount gets "3 kg" or 0, and 0 has to survive as a value.
        const value = dice.oneOf([`${step} kg`, 0, null].filter((one) => one !== card[field]));
        decide(title, { [field]: value });
        const { amount, note, bought } = card;
        return work.save(card, { title, amount, note, bought, [field]: value });
      },
      delete: () => {
        if (!card) return;
        wanted.delete(title);
        return work.delete(card);
      },
      // Nothing is on its way just then, so that it is clear what waits.
      mark: () =>
        navigator.locks.request(place, async () => {
          const items = cards().filter(() => dice.chance(0.5));
          const given = (await queue()).flatMap(({ type, payload }) =>
            type === 'command' ? payload.value.items : [],
          );
          // While a command waits, addCommand does not give a card the same one again, so only the
          // others turn. With card 2 waiting, a mark of 2 and 5 turns 5 alone.
          for (const { id, title: one } of items) if (!given.includes(id)) turn(one);
          if (items.length) await work.command({ command: 'mark', items: items.map(({ id }) => id) });
        }),
      'another phone': async () => {
        // Nobody can tell a change that was lost from one that was done and undone.
        if (home.connected || (await queue()).some(({ sent }) => sent)) return;
        decide(`Other ${step}`, newCard(`Other ${step}`));
        home.add(newCard(`Other ${step}`));
        const theirs = dice.oneOf(home.cards);
        const field = dice.oneOf(['bought', 'urgent']);
        theirs[field] = !theirs[field];
        const known = wanted.get(theirs['title']);
        // Turned, not copied from the hub, which may not know of a mark yet. Say that urgent was
        // false and a mark waits: wanted has true, the hub false. This step makes them false and
        // true. When the command then leaves the card alone, changedByOthers turns wanted to true,
        // as the hub has it.
        if (known) known[field] = !known[field];
      },
      line: () => {
        home.connected = !home.connected;
        // Not awaited: both windows look at once, and the next steps come in between.
        if (home.connected) for (const window of windows) void window.look();
      },
      reload: async () => {
        windows[at].close();
        windows[at] = await openWindow(home, store);
        await windows[at].look();
      },
    };
    // Eleven entries: three are edit, add and another phone have two each, and the other steps one
    // each.
    await steps[dice.oneOf([...Object.keys(steps), 'add', 'edit', 'edit', 'another phone'])]();
    if (dice.chance(0.5)) await new Promise((over) => setTimeout(over));
  }

  home.connected = true;
  home.trouble = 0;
  // Three rounds, one window after the other, as what one window sends may show in the other only
  // at its next look.
  for (const window of [...windows, ...windows, ...windows]) await window.look();
  // Who was told that the hub refuses a change has to decide anew.
  if (home.refusals.length) return;
  // Neither the order of the cards nor that of their fields counts, but a card that was made twice
  // does.
  const sorted = (cards: Values[]) => cards.map((card) => JSON.stringify(Object.entries(card).sort())).sort();
  const has = home.cards.map(({ id: _, ...card }) => card);
  expect(sorted(has), `seed ${seed}`).toEqual(sorted([...wanted.values()]));
  const ids = home.cards.slice(0, PAGE_SIZE).map(({ id }) => id);
  for (const { cards } of windows) {
    expect(
      cards().map(({ id }) => id),
      `seed ${seed}`,
    ).toEqual(ids);
  }
}

it('in the end the hub has what people have decided, once, whatever was lost on the way', async () => {
  vi.spyOn(console, 'log').mockReturnValue(undefined);
  // Work that ends with its window.
  vi.spyOn(console, 'error').mockReturnValue(undefined);
  for (let seed = 1; seed <= WALKS; seed++) await walk(seed);
}, 30_000);
