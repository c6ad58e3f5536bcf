import { Latest } from '../core/helpers/latest';
import type { CustomSetting } from '../core/records/hub';
import type { CustomOfflineService, OfflineExecutor, QueueRunResult } from './custom-offline.service';
import { isTempId, type OfflineContext, type OfflineOperation } from './offline-queue';
import {
  deepClone,
  itemsOf,
  sameId,
  type CustomDataCommandRequest,
  type CustomItem,
  type CustomPageData,
  type CustomPageQuery,
} from './records';
import type { ShownData } from './shown-data';

/** What the offline work needs of the page that it serves. */
export interface OfflinePage {
  settings?: CustomSetting | null;
  readonly shown: ShownData;
  readonly editEpoch: number;
  getCurrentQuery(): CustomPageQuery;
  isCustomEditVisible(): boolean;
  shouldDeferDataApply(startedEpoch: number): boolean;
  applyData(page: CustomPageData, source: string, query: CustomPageQuery): void;
  /** What was asked for cannot be had: the page stays with what it shows. */
  stay(asked: CustomPageQuery): void;
  goBack(): boolean;
  startLoading(): void;
  stopLoading(): void;
  /** Not when the page has been left by then. */
  later(milliseconds: number, work: () => void): void;
  log(event: string, details?: object): void;
}

/** The hub and its user, as they are now. */
export interface OfflineHub {
  readonly connected: boolean;
  readonly serverId: string;
  readonly userKey: string;
  readonly keyDigest: string;
  list(setting: CustomSetting, query: CustomPageQuery): Promise<CustomPageData>;
  save: OfflineExecutor['upsert'];
  command: OfflineExecutor['command'];
  delete: OfflineExecutor['delete'];
  /** Tells the user which change the hub did not take. */
  refused(operation: OfflineOperation): void;
  changedByOthers: OfflineExecutor['changedByOthers'];
}

export const TRY_AGAIN = 30_000;

export async function allCards(
  { list }: Pick<OfflineHub, 'list'>,
  setting: CustomSetting,
): Promise<CustomItem[]> {
  const first = await list(setting, { filter: '', page: 1 });
  const others = Array.from({ length: Math.max(0, (first.pages ?? 1) - 1) }, (_, index) =>
    list(setting, { filter: '', page: index + 2 }),
  );
  return [first, ...(await Promise.all(others))].flatMap(itemsOf);
}

/** A change of the open page, with the place where it belongs. */
interface Place {
  context: OfflineContext;
  setting: CustomSetting;
  query: CustomPageQuery;
}

/**
 * Lets a page work without a connection: it shows what was seen last, takes changes at once and sends them when the hub
 * is there. Whatever waits belongs to one hub, user and page, and never reaches another.
 */
export class OfflineWork {
  private syncing = false;
  private syncAgain: { refresh: boolean } | null = null;
  private pendingRefresh: CustomPageQuery | null = null;
  private refreshing = false;
  private triesLater = false;
  /** The newest load of the page: an older one has nothing to show any more. */
  private readonly loads = new Latest();

  constructor(
    private readonly page: OfflinePage,
    private readonly hub: OfflineHub,
    private readonly queue: CustomOfflineService,
  ) {}

  get waitsForEditor(): boolean {
    return this.pendingRefresh !== null;
  }

  /** Another page is open: what was asked for the last one is not for this one. */
  reset(): void {
    this.loads.drop();
    this.pendingRefresh = null;
  }

  async update(): Promise<void> {
    const started = this.page.editEpoch;
    const isLatest = this.loads.next();
    const place = await this.place();
    if (!place) return;
    const { context, query } = place;
    await this.queue.takeOver(context);
    const cached = await this.queue.loadCache(context, query);
    const waiting = await this.queue.getQueue(context);
    if (!isLatest()) return;
    if (!cached) await this.askFirst(place);
    else if (this.page.shouldDeferDataApply(started))
      this.page.log('cache-apply-deferred', this.epochs(query, started));
    else this.show(cached, 'cache', query, waiting);

    const { hadPending, remaining } = await this.processQueue(place);
    // Whoever has sent something looks what became of it, also when others have asked since.
    const isDue = hadPending || (cached && isLatest());
    if (!isDue || remaining > 0 || !this.isHere(place) || !this.isOpen(place)) return;
    await this.fetchAndCache({ ...place, query: this.page.getCurrentQuery() }, 'offline-update');
  }

  /** Nothing is known of this part of the list: it does not wait for the changes that have to be sent. */
  private async askFirst(place: Place): Promise<void> {
    if (!this.isHere(place)) {
      this.page.stay(place.query);
      return;
    }
    const isEmpty = !this.page.shown.data;
    if (isEmpty) this.page.startLoading();
    try {
      await this.fetchAndCache(place, 'offline-update');
    } catch (failure) {
      this.page.stay(place.query);
      throw failure;
    } finally {
      if (isEmpty) this.page.stopLoading();
    }
  }

  /** What waits for the hub is done already on the screen, whichever part of the list that shows. */
  private show(
    page: CustomPageData,
    source: string,
    query: CustomPageQuery,
    waiting: readonly OfflineOperation[],
  ): void {
    const { shown } = this.page;
    this.page.applyData(page, source, query);
    for (const operation of waiting) {
      const { type, cardId = '' } = operation;
      if (type === 'delete') shown.applyLocalDelete(cardId);
      if (type === 'command') shown.applyLocalCommand(operation.payload.value);
      if (type !== 'upsert') continue;
      const isThere = itemsOf(shown.data).some(({ id }) => sameId(id, cardId));
      const isNew = isTempId(cardId) && query.page === 1 && !query.filter;
      if (isThere || isNew) shown.applyLocalUpsert(cardId, operation.payload.value.data);
    }
  }

  // ——— changes: first into the queue, then onto the screen

  async save(selected: CustomItem | null, values: Record<string, unknown>): Promise<void> {
    const place = await this.place();
    if (!place) return;
    const id = selected?.id ?? null;
    const cardId = id ?? this.queue.createTempId();
    const payloadId = isTempId(id) ? undefined : id;
    const data = deepClone(values);
    const operation = this.queue.createUpsertOperation(cardId, {
      ident: place.setting.ident,
      value: {
        ...(payloadId !== undefined && { id: payloadId }),
        custom_data_id: place.setting.id,
        data,
      },
    });
    const seen = id === null ? undefined : [this.page.shown.seen(selected!)];
    await this.enqueue(place, { ...operation, name: selected?.name, seen });
    if (!this.isOpen(place)) return;
    this.page.shown.applyLocalUpsert(cardId, data);
    this.page.log('local-upsert', { cardId });
    await this.persistCurrentCache(place);
    this.page.goBack();
    this.syncQueueInBackground(true);
  }

  async delete(card: CustomItem): Promise<void> {
    const { id, name } = card;
    const place = await this.place();
    if (!place || id === undefined || id === null) return;
    const payload = { id: isTempId(id) ? null : id };
    const operation = this.queue.createDeleteOperation(id, payload);
    await this.enqueue(place, { ...operation, name, seen: [this.page.shown.seen(card)] });
    if (!this.isOpen(place)) return;
    this.page.shown.applyLocalDelete(id);
    this.page.log('local-delete', { cardId: id });
    await this.persistCurrentCache(place);
    this.syncQueueInBackground(true);
  }

  async command(value: CustomDataCommandRequest['value']): Promise<void> {
    const place = await this.place();
    if (!place) return;
    const { shown } = this.page;
    const operation = this.queue.createCommandOperation({ ident: place.setting.ident, value });
    const [name, seen] = [shown.nameCommand(value), shown.seenBy(value)];
    await this.enqueue(place, { ...operation, name, seen });
    this.page.log('local-command', { command: value.command, items: value.items.length });
    if (!this.isOpen(place)) return;
    shown.applyLocalCommand(value);
    await this.persistCurrentCache(place);
    this.page.goBack();
    this.syncQueueInBackground(true);
  }

  private enqueue(place: Place, operation: OfflineOperation): Promise<unknown> {
    return this.queue.enqueue(place.context, operation, this.isHere(place));
  }

  /** The list is right without it; only the next start without a connection would miss the change. */
  private async persistCurrentCache({ context, query }: Place): Promise<void> {
    const { data, query: shown = query } = this.page.shown;
    if (data) await this.queue.saveCache(context, shown, data).catch(() => undefined);
  }

  // ——— sending

  /** One at a time; whatever is asked for meanwhile becomes one more. */
  syncQueueInBackground(refresh = true): void {
    if (this.syncing) {
      this.syncAgain = { refresh: refresh || Boolean(this.syncAgain?.refresh) };
      this.page.log('sync-pending', { refresh });
      return;
    }
    this.page.log('sync-trigger', { refresh });
    this.syncing = true;
    void this.syncQueueEx(refresh)
      // The next one tries again; what the hub refuses is told where it is refused.
      .catch((error: unknown) => console.log('[custom-offline] sync-failed', (error as Error)?.message))
      .then(() => {
        this.syncing = false;
        const again = this.syncAgain;
        this.syncAgain = null;
        if (!again) return;
        this.page.log('sync-rerun', again);
        this.syncQueueInBackground(again.refresh);
      });
  }

  private async syncQueueEx(refresh: boolean): Promise<void> {
    const place = await this.place();
    if (!place || !this.isHere(place)) {
      this.page.log('sync-skip', { connected: this.hub.connected });
      return;
    }
    const result = await this.processQueue(place);
    const { hadPending, processed, remaining } = result;
    if (hadPending || processed > 0 || remaining > 0) this.page.log('sync-result', result);
    if (refresh && hadPending && remaining === 0 && this.isOpen(place)) {
      const query = this.page.getCurrentQuery();
      if (this.page.isCustomEditVisible()) {
        this.pendingRefresh = query;
        this.page.log('sync-refresh-deferred', { query });
        return;
      }
      this.page.log('sync-refresh');
      await this.fetchAndCache({ ...place, query }, 'sync-refresh');
    }
    await this.tryApplyPendingRefresh('sync-finish');
  }

  private async processQueue(place: Place): Promise<QueueRunResult> {
    const { context, setting } = place;
    if (!this.isHere(place)) {
      const { length } = await this.queue.getQueue(context);
      return { hadPending: length > 0, processed: 0, dropped: 0, remaining: length };
    }
    const executor: OfflineExecutor = {
      upsert: (payload) => this.hub.save(payload),
      delete: (id) => this.hub.delete(id),
      command: (payload) => this.hub.command(payload),
      cards: () => allCards(this.hub, setting),
      refused: (operation) => this.hub.refused(operation),
      changedByOthers: (cards) => this.hub.changedByOthers(cards),
    };
    let remaining = 1;
    try {
      const result = await this.queue.processQueue(context, executor, () => this.isHere(place));
      ({ remaining } = result);
      return result;
    } finally {
      if (remaining > 0 && this.isHere(place)) this.tryLater();
    }
  }

  /** The line is there, but the hub was silent or busy, or the store full: nothing else would begin anew. */
  private tryLater(): void {
    if (this.triesLater) return;
    this.triesLater = true;
    this.page.later(TRY_AGAIN, () => {
      this.triesLater = false;
      this.syncQueueInBackground();
    });
  }

  // ——— what the hub has

  /**
   * Stores the answer under what was asked, and shows it if it is still wanted. An answer that a change has overtaken
   * tells nothing new of a list that is known: it is asked for again when the change has been sent.
   */
  private async fetchAndCache({ context, setting, query }: Place, source: string): Promise<void> {
    const started = this.page.editEpoch;
    const isLatest = this.loads.next();
    const reply = await this.hub.list(setting, query);
    const isKnown = Boolean(await this.queue.loadCache(context, query));
    const waiting = await this.queue.getQueue(context);
    if (isKnown && waiting.length > 0) return;
    if (isLatest()) {
      if (this.page.shouldDeferDataApply(started)) {
        this.pendingRefresh = query;
        this.page.log('fetch-apply-deferred', { source, ...this.epochs(query, started) });
      } else {
        this.show(reply, source, query, waiting);
      }
    }
    await this.queue.saveCache(context, query, reply);
  }

  /** What came while a card was being edited is asked for again when the editor has closed. */
  async tryApplyPendingRefresh(source: string): Promise<void> {
    if (!this.pendingRefresh || this.refreshing) return;
    const editVisible = this.page.isCustomEditVisible();
    if (editVisible || !this.hub.connected) {
      this.page.log('pending-refresh-skip', { source, editVisible, connected: this.hub.connected });
      return;
    }
    this.refreshing = true;
    try {
      const place = await this.place();
      if (!place) return;
      const query = this.page.getCurrentQuery();
      this.page.log('pending-refresh-run', { source, query });
      const asked = this.pendingRefresh;
      await this.fetchAndCache({ ...place, query }, 'pending-refresh');
      if (this.pendingRefresh === asked) this.pendingRefresh = null;
    } finally {
      this.refreshing = false;
    }
  }

  // ——— whose list it is

  private async place(): Promise<Place | null> {
    const { settings } = this.page;
    if (!settings) return null;
    const query = this.page.getCurrentQuery();
    const setting = { ...settings };
    const { serverId, keyDigest } = this.hub;
    const userKey = this.hub.userKey || (await this.queue.getUserKey());
    const context = {
      serverId,
      userKey,
      keyDigest,
      ident: setting.ident ?? 'custom',
      customDataId: setting.id ?? 'custom',
    };
    return { context, setting, query };
  }

  /** The hub of the change is the one in use, with the same user, and it can be reached. */
  private isHere({ context }: Place): boolean {
    const { connected, userKey } = this.hub;
    return connected && this.isSameHub(context) && (!userKey || userKey === context.userKey);
  }

  /** The page still shows that list. */
  private isOpen({ context, setting }: Place): boolean {
    const { settings } = this.page;
    return this.isSameHub(context) && settings?.id === setting.id && settings.ident === setting.ident;
  }

  private isSameHub({ serverId, keyDigest }: OfflineContext): boolean {
    return serverId === this.hub.serverId && keyDigest === this.hub.keyDigest;
  }

  private epochs(query: CustomPageQuery, startedEditEpoch: number) {
    const { editEpoch: currentEditEpoch } = this.page;
    return { query, startedEditEpoch, currentEditEpoch, editVisible: this.page.isCustomEditVisible() };
  }
}
