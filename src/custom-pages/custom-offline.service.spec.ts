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
  cardList: CustomItem[] = [{ id: 1, text: 'Milk' }];
  readonly received: string[] = [];
  readonly refusals: string[] = [];
  /** Called in place of the answer. */
  answer?: (call: string) => void | Promise<void>;

  upsert = async ({ value: { id, data } }: Parameters<OfflineExecutor['upsert']>[0]) => {
    const known = this.cardList.find((card) => card.id === id);
    if (known) Object.assign(known, data);
    else this.cardList.push({ id: this.cardList.length + 1, ...data });
    await this.tell(`${known ? `edit ${id}` : 'create'} ${data['text']}`);
  };
  delete = async (id: number | string) => this.tell(`delete ${id}`);
  command = async ({ value }: Parameters<OfflineExecutor['command']>[0]) =>
    this.tell(`${value.command} ${value.items.join()}`);
  cards = async () => this.cardList;
  refused = ({ type }: Parameters<OfflineExecutor['refused']>[0]) => void this.refusals.push(type);
  unclear = ({ type }: Parameters<OfflineExecutor['unclear']>[0]) => void this.refusals.push(`${type}?`);
  changedByOthers = (cards: readonly CustomItem[]) =>
    void this.refusals.push(`changed ${cards.map(({ id }) => id).join()}`);

  private async tell(call: string): Promise<void> {
    this.received.push(call);
    await this.answer?.(call);
  }
}

async function start(store = new MemoryStore()) {
  const service = new CustomOfflineService(await memoryStorage(store));
  const hub = new Hub();
  const save = (cardId: string | number, text: string) => {
    const id = typeof cardId === 'number' ? { id: cardId } : {};
    const payload = { ident: 'shopping', value: { ...id, custom_data_id: 1, data: { text } } };
    return service.enqueue(SHOPPING, service.createUpsertOperation(cardId, payload));
  };
  const remove = (cardId: string | number) => {
    const id = typeof cardId === 'number' ? cardId : null;
    return service.enqueue(SHOPPING, service.createDeleteOperation(cardId, { id }));
  };
  const give = (...items: unknown[]) => {
    const value = { command: 'bought', items };
    return service.enqueue(SHOPPING, service.createCommandOperation({ ident: 'shopping', value }));
  };
  const run = () => service.processQueue(SHOPPING, hub, () => true);
  return { service, store, hub, save, remove, give, run };
}

it('makes a new card once, with its latest values, and never one that was deleted again', async () => {
  const { hub, save, remove, run } = await start();
  await save('tmp-a', 'Salt');
  await save('tmp-b', 'Bread');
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
  for (const keyDigest of ['key', 'another', 'key']) await service.takeOver({ ...SHOPPING, keyDigest });
  expect(await service.getQueue({ ...SHOPPING, keyDigest: 'another' })).toEqual([]);
  await run();
  expect(hub.received).toEqual(['create Salt']);
});

it('changes made while a new card is on its way reach that card', async () => {
  const { hub, save, remove, run, service } = await start();
  await save('tmp-a', 'Milk');
  hub.answer = async (call) => {
    if (!call.startsWith('create')) return;
    await save('tmp-a', 'Butter');
    const value = { command: 'bought', items: ['tmp-a', 1, 'tmp-unknown'] };
    await service.enqueue(SHOPPING, service.createCommandOperation({ ident: 'shopping', value }));
    await remove('tmp-a');
  };
  await run();
  expect(hub.received).toEqual(['create Milk', 'edit 2 Butter', 'bought 2,1', 'delete 2']);
});

it('after a lost answer and a new start, what the hub has already done is not done again', async () => {
  const { hub, save, run, store } = await start();
  await save('tmp-a', 'Salt');
  hub.answer = () => Promise.reject();
  expect(await run()).toMatchObject({ processed: 0, remaining: 1 });

  const later = await start(store);
  later.hub.cardList = hub.cardList;
  expect(await later.run()).toMatchObject({ processed: 1, remaining: 0 });
  expect(later.hub.received).toEqual([]);
});

it('a command that turns cards over is sent again after a lost request, and told of when somebody may have done it', async () => {
  const { give, hub, run } = await start();
  await give(1);
  hub.answer = () => Promise.reject();
  await run();
  hub.answer = () => {
    hub.cardList = [{ id: 1, text: 'Milk', bought: true }];
    return Promise.reject();
  };
  await run();
  expect(await run()).toMatchObject({ processed: 1, remaining: 0 });
  expect(hub.received).toEqual(['bought 1', 'bought 1']);
  expect(hub.refusals).toEqual(['command?']);
});

it('a command leaves a card alone that is no more as people saw it: "Bought" by two is bought', async () => {
  const { hub, run, service } = await start();
  hub.cardList = [1, 2, 3].map((id) => ({ id, text: 'Milk', bought: id === 1 }));
  const before = [1, 2].map((id) => JSON.stringify({ id, bought: false }));
  const value = { command: 'bought', items: [1, 2, 3] };
  const operation = service.createCommandOperation({ ident: 'shopping', value });
  await service.enqueue(SHOPPING, { ...operation, before });
  await run();
  expect(hub.received).toEqual(['bought 2,3']);
  expect(hub.refusals).toEqual(['changed 1']);
});

it('what is taken back or deleted is not sent, also when that happens at the last moment or the answer was lost', async () => {
  const { hub, save, remove, run, service, store } = await start();
  await save('tmp-a', 'Salt');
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
  hub.cardList = [];
  expect(await run()).toMatchObject({ processed: 1 });
  expect(hub.received).toEqual(['delete 1']);
  expect(await service.getQueue(SHOPPING)).toEqual([]);
});

it('a window that is put to sleep while it sends holds up no other, and sends nothing more when it wakes', async () => {
  const { hub, save, run, store } = await start();
  await save('tmp-a', 'Salt');
  let wake = () => {};
  hub.answer = () => new Promise((awake) => (wake = awake));
  const asleep = run().catch(() => undefined);
  await vi.waitFor(() => expect(hub.received).toHaveLength(1));

  const other = await start(store);
  other.hub.cardList = hub.cardList;
  await other.save('tmp-b', 'Tea');
  vi.spyOn(AbortSignal, 'timeout').mockReturnValue(AbortSignal.timeout(20));
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
  expect(await other.run()).toMatchObject({ processed: 2, remaining: 0 });
  await save(1, 'Oat milk');
  wake();
  await asleep;
  await new Promise((over) => setTimeout(over, 20));
  expect([hub.received, other.hub.received]).toEqual([['create Salt'], ['create Tea']]);
  vi.restoreAllMocks();
});

it('a refusal lets the next changes through; one without a reason after three tries', async () => {
  const { hub, save, run } = await start();
  await save(7, 'Gone');
  await save(1, 'Odd');
  await save(2, 'Fine');
  const { upsert } = hub;
  hub.upsert = (payload) => {
    const { text } = payload.value.data;
    if (text === 'Gone') return Promise.reject({ status: 404 });
    return text === 'Odd' ? Promise.reject({ message: 'No' }) : upsert(payload);
  };
  expect(await run()).toMatchObject({ dropped: 1, remaining: 2 });
  await run();
  expect(await run()).toMatchObject({ dropped: 1, processed: 1, remaining: 0 });
  expect(hub.refusals).toEqual(['upsert', 'upsert']);
});

it('two runs at once send everything once, and changes stored at once all stay', async () => {
  const { hub, service, save, run } = await start();
  await Promise.all([
    ...[1, 2, 3].map((id) => save(id, `Card ${id}`)),
    service.saveCache(SHOPPING, { filter: '', page: 1 }, { pages: 2 }),
  ]);
  const [, second] = await Promise.all([run(), run()]);
  expect(second).toMatchObject({ processed: 0 });
  expect(hub.received).toHaveLength(3);
  expect(await service.loadCache(SHOPPING, { filter: '', page: 1 })).toEqual({ pages: 2 });
});

it.each([
  [undefined, 'lost'],
  [{ status: 503 }, 'lost'],
  [{ body: { statusCode: 429 } }, 'retry'],
  [{ status: 401, code: 'FORBIDDEN' }, 'retry'],
  [{ code: 'unauthorized' }, 'retry'],
  [{ code: 'ECONNRESET' }, 'lost'],
  [{ body: { code: 'CONFLICT' } }, 'refused'],
  [{ status: 422 }, 'refused'],
  [{ message: 'Something' }, 'unclear'],
])('a failure like %o: %s', (failure, verdict) => expect(judgeFailure(failure)).toBe(verdict));
