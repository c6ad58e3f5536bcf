/*
 * Drives the offline queue from end to end: changes are queued through the service, a run sends
 * them to a hub kept in memory, and the tests compare the calls the hub received with the cards it
 * holds. The hub and the store are real working objects rather than bare mocks, so a test can let
 * either fail at a chosen moment and then run again. Order matters throughout: what the hub holds
 * when a run starts, compared with what people saw when they made the change, decides what is
 * sent. The closing table checks on its own how failures are sorted.
 */
import { MemoryStore, memoryStorage } from '../testing/memory-store';
import { CustomOfflineService, type OfflineExecutor } from './custom-offline.service';
import { judgeFailure, type OfflineContext } from './offline-queue';
import type { CustomItem } from './records';

const SHOPPING: OfflineContext = {
  serverId: 'hub',
  userKey: 'anna',
  keyDigest: 'key',
  ident: 'shopping',
  customDataId: 1,
};

/** A hub that keeps cards as it is told, and can be told to misbehave. */
class Hub implements OfflineExecutor {
  /**
   * Starts with one card, so the first card created on an untouched hub gets id 2.
   */
  cardList: CustomItem[] = [{ id: 1, text: 'Milk' }];
  readonly received: string[] = [];
  /**
   * Holds two kinds of entry: the type of a refused operation, and "changed" followed by the ids
   * of cards reported as changed by others.
   */
  readonly refusals: string[] = [];
  /** Called in place of the answer. */
  answer?: (call: string) => void | Promise<void>;

  /**
   * The list is changed before the answer is given. A rejecting `answer` therefore plays a lost
   * answer: the caller sees a failure although the hub has done the work.
   */
  upsert = async ({ value: { id, data } }: Parameters<OfflineExecutor['upsert']>[0]) => {
    const known = this.cardList.find((card) => card.id === id);
    // Merges only the fields that were sent; fields left out of `data` keep the hub's value.
    if (known) Object.assign(known, data);
    else this.cardList.push({ id: this.cardList.length + 1, ...data });
    await this.tell(`${known ? `edit ${id}` : 'create'} ${data['text']}`);
  };
  /**
   * Deletions and commands are only recorded. A test that needs their effect on the cards has to
   * change `cardList` itself.
   */
  delete = async (id: number | string) => this.tell(`delete ${id}`);
  command = async ({ value }: Parameters<OfflineExecutor['command']>[0]) =>
    this.tell(`${value.command} ${value.items.join()}`);
  /**
   * Hands out a copy, so later changes in the hub cannot alter a list that was already fetched.
   */
  cards = vi.fn(async () => structuredClone(this.cardList));
  refused = ({ type }: Parameters<OfflineExecutor['refused']>[0]) => void this.refusals.push(type);
  changedByOthers = (cards: readonly CustomItem[]) =>
    void this.refusals.push(`changed ${cards.map(({ id }) => id).join()}`);

  /**
   * Records the call before `answer` runs, so a call that fails still counts as received.
   */
  private async tell(call: string): Promise<void> {
    this.received.push(call);
    await this.answer?.(call);
  }
}

/**
 * Passing the store of an earlier start plays a restart: service and hub are new, the stored
 * entries remain.
 */
async function start(store = new MemoryStore()) {
  const service = new CustomOfflineService(await memoryStorage(store));
  const hub = new Hub();
  /** `before` is what people saw of it, if it was there already. */
  const save = (cardId: string | number, text: string, before?: string, isLineUp = false) => {
    // A string stands for a card the hub has not numbered yet. Its id stays out of the payload,
    // which makes the hub create a card instead of editing one.
    const id = typeof cardId === 'number' ? { id: cardId } : {};
    const payload = { ident: 'shopping', value: { ...id, custom_data_id: 1, data: { text } } };
    const operation = service.createUpsertOperation(cardId, payload);
    const seen = before === undefined ? undefined : [{ id: cardId, text: before }];
    return service.enqueue(SHOPPING, { ...operation, seen }, isLineUp);
  };
  const remove = (cardId: string | number, text = '') => {
    const id = typeof cardId === 'number' ? cardId : null;
    const operation = service.createDeleteOperation(cardId, { id });
    return service.enqueue(SHOPPING, { ...operation, seen: [{ id: cardId, text }] });
  };
  const give = (...seen: CustomItem[]) => {
    const value = { command: 'bought', items: seen.map(({ id }) => id) };
    const operation = service.createCommandOperation({ ident: 'shopping', value });
    return service.enqueue(SHOPPING, { ...operation, seen });
  };
  const run = () => service.processQueue(SHOPPING, hub, () => true);
  return { service, store, hub, save, remove, give, run };
}

it('a change on a living line goes out at once; what has waited is compared with the list, once for all', async () => {
  const { hub, save, give, run } = await start();
  hub.cardList = [1, 2, 3].map((id) => ({ id, text: `Card ${id}` }));
  await save(1, 'Milk', 'Card 1', true);
  await run();
  expect(hub.cards).not.toHaveBeenCalled();

  // These three are queued without the line-up flag, and one fetch of the cards serves them all.
  // Card 1 is given as "Milk" because the first run has already renamed it.
  await save(2, 'Bread', 'Card 2');
  await give({ id: 1, text: 'Milk' });
  await give({ id: 3, text: 'Card 3' });
  await run();
  expect(hub.cards).toHaveBeenCalledOnce();
  expect(hub.received).toEqual(['edit 1 Milk', 'edit 2 Bread', 'bought 1', 'bought 3']);
});

it('a command that the store could not note as done is not given a second time', async () => {
  const { hub, service, store, run } = await start();
  const value = { command: 'bought', items: [1] };
  const operation = service.createCommandOperation({ ident: 'shopping', value });
  await service.enqueue(SHOPPING, { ...operation, seen: [{ id: 1, bought: false }] }, true);
  hub.answer = () => {
    hub.cardList = [{ id: 1, bought: true }];
    // Set up inside the answer so that updates before the sending still succeed; only the next
    // one, after the hub has acted, fails. The second run finds `bought` true where false was seen
    // and counts the command as done.
    vi.spyOn(store, 'update').mockRejectedValueOnce(new Error('No space is left'));
  };
  await expect(run()).rejects.toThrow();
  expect(await run()).toMatchObject({ processed: 1, remaining: 0 });
  expect(hub.received).toEqual(['bought 1']);
});

it('of a card that has changed meanwhile, only what was changed here is replaced', async () => {
  const { hub, service, run } = await start();
  hub.cardList = [{ id: 1, text: 'Milk', amount: '3', bought: false }];
  hub.answer = () => void (hub.cardList[0]['bought'] = true);
  // Compared with this, the edit below differs only in `text`. Its amount "1" equals what was
  // seen, so it must not overwrite the "3" that the hub has by now.
  const seen = { id: 1, text: 'Milk', amount: '1', bought: false };
  const edit = (data: object) => {
    const value = { id: 1, custom_data_id: 1, data: { ...data } };
    const operation = service.createUpsertOperation(1, { ident: 'shopping', value });
    return service.enqueue(SHOPPING, { ...operation, seen: [seen] });
  };
  await service.enqueue(SHOPPING, {
    ...service.createCommandOperation({ ident: 'shopping', value: { command: 'bought', items: [1] } }),
    seen: [{ id: 1 }],
  });
  await edit({ text: 'Oat milk', amount: '1', bought: false });
  await run();
  expect(hub.cardList).toEqual([{ id: 1, text: 'Oat milk', amount: '3', bought: true }]);
});

it('makes a new card once, with its latest values, and never one that was deleted again', async () => {
  const { hub, save, remove, run } = await start();
  await save('tmp-a', 'Salt');
  await save('tmp-b', 'Bread');
  // Replaces the waiting "Salt" but keeps its place: "Sea salt" is still created ahead of "Bread".
  // The creation and deletion of tmp-c cancel out, leaving three calls from six changes.
  await save('tmp-a', 'Sea salt');
  await save('tmp-c', 'Nothing');
  await save(1, 'Oat milk');
  await remove('tmp-c');
  expect(await run()).toMatchObject({ hadPending: true, processed: 3, remaining: 0 });
  expect(hub.received).toEqual(['create Sea salt', 'create Bread', 'edit 1 Oat milk']);
});

it('what waits since an older version goes to the saved hub, once, and to no other that calls itself the same', async () => {
  const { service, hub, run } = await start();
  const payload = { ident: 'shopping', value: { custom_data_id: 1, data: { text: 'Salt' } } };
  await service.enqueue({ ...SHOPPING, keyDigest: '' }, service.createUpsertOperation('tmp-a', payload));
  // The first call takes the entry over, so "another" finds nothing to take, and repeating "key"
  // must not double it.
  for (const keyDigest of ['key', 'another', 'key']) await service.takeOver({ ...SHOPPING, keyDigest });
  expect(await service.getQueue({ ...SHOPPING, keyDigest: 'another' })).toEqual([]);
  await run();
  expect(hub.received).toEqual(['create Salt']);
});

it('changes made while a new card is on its way reach that card', async () => {
  const { hub, save, remove, give, run } = await start();
  await save('tmp-a', 'Salt');
  hub.answer = async (call) => {
    // Without this check, each later call would queue the three changes again. By now the hub has
    // stored the card as 2, so the changes naming tmp-a must go out with 2, while the unknown
    // tmp-b drops out of the command.
    if (!call.startsWith('create')) return;
    await save('tmp-a', 'Butter', 'Salt');
    await give({ id: 'tmp-a', text: 'Butter' }, { id: 1 }, { id: 'tmp-b', text: 'Unknown' });
    await remove('tmp-a', 'Butter');
  };
  await run();
  expect(hub.received).toEqual(['create Salt', 'edit 2 Butter', 'bought 2,1', 'delete 2']);
});

it('after a lost answer and a new start, what the hub has already done is not done again', async () => {
  const { hub, save, run, store } = await start();
  await save('tmp-a', 'Salt');
  hub.answer = () => Promise.reject();
  expect(await run()).toMatchObject({ processed: 0, remaining: 1 });

  const later = await start(store);
  // Carries over the hub's list, which already contains "Salt" despite the rejection. The waiting
  // creation is matched with that card and finished without a call.
  later.hub.cardList = hub.cardList;
  expect(await later.run()).toMatchObject({ processed: 1, remaining: 0 });
  expect(later.hub.received).toEqual([]);
});

it('a command that may undo itself is sent again after a lost request, not after a lost answer', async () => {
  const { give, hub, run } = await start();
  await give({ id: 1, text: 'Milk', bought: false });
  hub.cardList = [{ id: 1, text: 'Milk', bought: false }];
  // Here the card stays unbought, as if the request never arrived, so the next run sends again.
  // The second answer marks it bought before rejecting, and the third run recognises that and
  // sends nothing.
  hub.answer = () => Promise.reject();
  await run();
  hub.answer = () => {
    hub.cardList = [{ id: 1, text: 'Milk', bought: true }];
    return Promise.reject();
  };
  await run();
  expect(await run()).toMatchObject({ processed: 1, remaining: 0 });
  expect(hub.received).toEqual(['bought 1', 'bought 1']);
  expect(hub.refusals).toEqual([]);
});

it('a command is done once, and leaves a card alone that is no more as people saw it', async () => {
  const { hub, give, run } = await start();
  // Card 1 is already bought although people saw it unbought, so it is left out and reported. Card
  // 2 is named three times but sent once; the hub's list cannot be the reason, since commands
  // leave it unchanged here.
  hub.cardList = [1, 2, 3].map((id) => ({ id, text: 'Milk', bought: id === 1 }));
  const [first, second, third] = [1, 2, 3].map((id) => ({ id, bought: false }));
  await give(first, second);
  await give(second, third);
  await give(second);
  await run();
  expect(hub.received).toEqual(['bought 2', 'bought 3']);
  expect(hub.refusals).toEqual(['changed 1']);
});

it('what is taken back or deleted is not sent, also when that happens at the last moment or the answer was lost', async () => {
  const { hub, save, remove, run, service, store } = await start();
  await save('tmp-a', 'Salt');
  // Kept bound because it is called on its own below. The replacement applies to one call only, so
  // any update that `remove` causes reaches the real method.
  const update = store.update.bind(store);
  // Between the look into the queue and the sending.
  vi.spyOn(store, 'update').mockImplementationOnce(async (key, change) => {
    await remove('tmp-a');
    await update(key, change);
  });
  await run();
  expect(hub.received).toEqual([]);

  await remove(1);
  hub.answer = () => Promise.reject();
  await run();
  // Plays the deletion having worked although its answer was lost. The next run finds the card
  // gone and closes the entry without a second call.
  hub.cardList = [];
  expect(await run()).toMatchObject({ processed: 1 });
  expect(hub.received).toEqual(['delete 1']);
  expect(await service.getQueue(SHOPPING)).toEqual([]);
});

it('a refusal lets the next changes through; one without a reason after three tries', async () => {
  const { hub, save, run } = await start();
  hub.cardList = [1, 2, 7].map((id) => ({ id, text: '' }));
  await save(7, 'Gone');
  await save(1, 'Odd');
  await save(2, 'Fine');
  // Can be called apart from the hub because it is an arrow function held in a field, which keeps
  // its `this`.
  const { upsert } = hub;
  hub.upsert = (payload) => {
    const { text } = payload.value.data;
    if (text === 'Gone') return Promise.reject({ status: 404 });
    return text === 'Odd' ? Promise.reject({ message: 'No' }) : upsert(payload);
  };
  // The 404 drops "Gone" at once. "Odd" fails without a status, stays, and holds up "Fine" behind
  // it, hence two remaining. The third run gives up on "Odd" and lets "Fine" through.
  expect(await run()).toMatchObject({ dropped: 1, remaining: 2 });
  await run();
  expect(await run()).toMatchObject({ dropped: 1, processed: 1, remaining: 0 });
  expect(hub.refusals).toEqual(['upsert', 'upsert']);
});

it('two runs at once send everything once, and changes stored at once all stay', async () => {
  const { hub, service, save, run } = await start();
  hub.cardList = [1, 2, 3].map((id) => ({ id }));
  // The cache is written alongside the three changes, so a write that overwrote another's result
  // would lose a card or the cached page.
  await Promise.all([
    ...[1, 2, 3].map((id) => save(id, `Card ${id}`)),
    service.saveCache(SHOPPING, { filter: '', page: 1 }, { pages: 2 }),
  ]);
  const [, second] = await Promise.all([run(), run()]);
  expect(second).toMatchObject({ processed: 0 });
  expect(hub.received).toHaveLength(3);
  expect(await service.loadCache(SHOPPING, { filter: '', page: 1 })).toEqual({ pages: 2 });
});

// An undefined failure is what a bare `Promise.reject()` yields, which is why the tests above see
// such entries kept for another run. Status and code are also found inside `body`, and a lone
// message is not enough to call it a refusal.
it.each([
  [undefined, 'retry'],
  [{ status: 503 }, 'retry'],
  [{ body: { statusCode: 429 } }, 'retry'],
  [{ status: 401, code: 'FORBIDDEN' }, 'retry'],
  [{ code: 'unauthorized' }, 'retry'],
  [{ code: 'ECONNRESET' }, 'retry'],
  [{ body: { code: 'CONFLICT' } }, 'refused'],
  [{ status: 422 }, 'refused'],
  [{ message: 'Something' }, 'unclear'],
])('a failure like %o: %s', (failure, verdict) => expect(judgeFailure(failure)).toBe(verdict));
