import { Dice } from '../testing/dice';
import { MemoryStore, memoryStorage } from '../testing/memory-store';
import { CustomOfflineService } from './custom-offline.service';
import { getStateKey, normalizeState, type CommandOperation, type OfflineOperation } from './offline-queue';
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

/** A hub behind a line that loses what is asked and what is answered. */
class Home implements OfflineHub {
  connected = true;
  trouble = 0;
  readonly userKey = 'anna';
  readonly keyDigest = 'key';
  readonly refusals: OfflineOperation[] = [];
  /** Cards of which their owner has heard that a command may not have reached them. */
  readonly unsure = new Set<unknown>();
  /** A command has left these alone, as they were no more what people had seen. */
  changedByOthers: OfflineHub['changedByOthers'] = () => {};
  cards: (CustomItem & { id: number })[] = [];
  private lastId = 0;

  constructor(
    readonly serverId: string,
    private readonly dice: Dice,
  ) {}

  add = (data: Values) => void this.cards.push({ ...data, id: ++this.lastId });

  list = (_: unknown, { page }: CustomPageQuery) =>
    this.answer((): CustomPageData => {
      const items = this.cards.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE);
      const pages = Math.ceil(this.cards.length / PAGE_SIZE) || 1;
      return deepClone({ categories: [{ id: 1, items }], pages });
    });

  save = ({ value: { id, data } }: Parameters<OfflineHub['save']>[0]) =>
    this.answer(() => (id ? Object.assign(this.card(id), data) : this.add(data)));

  delete = (id: number | string) =>
    this.answer(() => this.cards.splice(this.cards.indexOf(this.card(id)), 1));

  command = ({ value }: Parameters<OfflineHub['command']>[0]) =>
    this.answer(() => {
      for (const card of this.cards) if (value.items.includes(card.id)) card['urgent'] = !card['urgent'];
    });

  refused = (operation: OfflineOperation) => void this.refusals.push(operation);
  unclear = (operation: OfflineOperation) => {
    for (const card of (operation as CommandOperation).before!)
      this.unsure.add((JSON.parse(card) as CustomItem)['title']);
  };

  private card(id: unknown) {
    const card = this.cards.find((one) => one.id === id);
    if (!card) throw { status: 404 };
    return card;
  }

  private async answer<T>(work: () => T): Promise<T> {
    if (!this.connected) return Promise.reject();
    if (!this.dice.chance(this.trouble)) return work();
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

const TWIN = 'Twin';
const newCard = (title: string, amount: string | null = null): Values & { title: string } => ({
  title,
  amount,
  note: null,
  bought: false,
  urgent: false,
});

/** Two windows of one person, and another phone: what they decide, and what the hub has in the end. */
async function walk(seed: number): Promise<void> {
  const dice = new Dice(seed);
  const home = new Home(`walk-${seed}`, dice);
  const store = new MemoryStore();
  /** By title: what each card should be like. All twins look the same. */
  const wanted = new Map<string, Values>();
  let twins = 0;
  const place = getStateKey({ ...home, ident: 'shopping', customDataId: 1 });
  const decide = (title: unknown, values: Values) => {
    if (title !== TWIN) wanted.set(String(title), { ...wanted.get(String(title)), ...values });
  };
  const turn = (title: unknown) => {
    if (wanted.has(String(title))) decide(title, { urgent: !wanted.get(String(title))!['urgent'] });
  };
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
    const { work, shown, cards, look } = windows[at];
    const card = deepClone(dice.oneOf(cards()));
    const title = card?.['title'];
    const steps: Record<string, () => unknown> = {
      add: () => {
        const isTwin = dice.chance(0.4);
        const made = isTwin ? newCard(TWIN) : newCard(`New ${step}`, `${step}`);
        if (isTwin) twins++;
        decide(made.title, made);
        return work.save({}, made);
      },
      edit: () => {
        // Nor one that the other window has deleted.
        if (!card || !wanted.has(String(title))) return;
        const field = dice.oneOf(['amount', 'note']);
        const value = dice.oneOf([`${step} kg`, 0, null].filter((one) => one !== card[field]));
        decide(title, { [field]: value });
        const { amount, note, bought } = card;
        return work.save(card, { title, amount, note, bought, [field]: value });
      },
      delete: () => {
        if (!card || title === TWIN) return;
        wanted.delete(String(title));
        return work.delete(card);
      },
      // Nothing is on its way just then, so that it is clear what waits.
      mark: () =>
        navigator.locks.request(place, async () => {
          const chosen = cards().filter(() => dice.chance(0.5));
          const value = shown.notGivenYet({ command: 'mark', items: chosen.map(({ id }) => id) });
          for (const { title: one, given } of chosen) if (!given) turn(one);
          if (value.items.length) await work.command(value);
        }),
      'another phone adds': () => {
        decide(`Other ${step}`, newCard(`Other ${step}`));
        home.add(newCard(`Other ${step}`));
      },
      'another phone ticks': () => {
        const theirs = dice.oneOf(home.cards);
        theirs['bought'] = !theirs['bought'];
        if (wanted.has(String(theirs['title']))) decide(theirs['title'], { bought: theirs['bought'] });
      },
      'another phone marks': async () => {
        // Nobody can tell a command that was lost from one that was done and undone.
        if (normalizeState(await store.get(place)).queue.some(({ sentAt }) => sentAt)) return;
        const theirs = dice.oneOf(home.cards);
        theirs['urgent'] = !theirs['urgent'];
        turn(theirs['title']);
      },
      line: () => {
        home.connected = !home.connected;
        if (home.connected) for (const window of windows) void window.look();
      },
      reload: async () => {
        windows[at].close();
        windows[at] = await openWindow(home, store);
        await windows[at].look();
      },
      look,
    };
    await steps[dice.oneOf([...Object.keys(steps), 'add', 'edit', 'edit', 'another phone ticks'])]();
    if (dice.chance(0.5)) await new Promise((over) => setTimeout(over));
  }

  home.connected = true;
  home.trouble = 0;
  for (const window of [...windows, ...windows, ...windows]) await window.look();
  // Who was told that the hub refuses a change has to decide anew.
  if (home.refusals.length) return;
  for (const card of [...home.cards, ...wanted.values()])
    if (home.unsure.has(card['title'])) delete card['urgent'];
  const all = [...wanted.values(), ...Array.from({ length: twins }, () => newCard(TWIN))];
  const sorted = (cards: Values[]) => cards.map((card) => JSON.stringify(Object.entries(card).sort())).sort();
  const has = home.cards.map(({ id: _, ...card }) => (card['title'] === TWIN ? newCard(TWIN) : card));
  expect(sorted(has), `seed ${seed}`).toEqual(sorted(all));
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
