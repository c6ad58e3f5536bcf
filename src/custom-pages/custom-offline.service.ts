import { Injectable } from '@angular/core';
import { randomHex } from '../core/link/envelope';
import type { CustomSetting } from '../core/records/hub';
import { StorageService } from '../core/store/storage.service';
import {
  getQueryKey,
  getStateKey,
  isTempId,
  judgeFailure,
  mergeOperation,
  normalizeState,
  type CommandOperation,
  type DeleteOperation,
  type OfflineContext,
  type OfflineOperation,
  type OfflineState,
  type UpsertOperation,
} from './offline-queue';
import { deepClone, type CustomItem, type CustomPageData, type CustomPageQuery } from './records';
import { isNewCard, nameSentCards, needsList, takeRequest, type HubRequest } from './sending';

export interface QueueRunResult {
  /** There was something to send. */
  hadPending: boolean;
  processed: number;
  dropped: number;
  remaining: number;
}

/** Sends to the hub; each promise settles with its answer. */
export interface OfflineExecutor {
  upsert(payload: UpsertOperation['payload']): Promise<unknown>;
  delete(id: number | string): Promise<unknown>;
  command(payload: CommandOperation['payload']): Promise<unknown>;
  /** All cards that the hub has: tells the id of one that was made here. */
  cards(): Promise<CustomItem[]>;
  /** The hub does not take a change: it will not be sent again. */
  refused(operation: OfflineOperation): void;
  /** Nobody can tell whether the hub has done it: it will not be sent again either. */
  unclear(operation: OfflineOperation): void;
  /** These cards are no more as people saw them when they gave a command: it leaves them alone. */
  changedByOthers(cards: readonly CustomItem[]): void;
}

/** As long as a request may wait for its answer. */
const ANSWER = 60_000;
/** So often a refusal without a reason is tried. */
const TRIES = 3;

const toBoolean = (flag: unknown): boolean => [true, 'true', 1, '1'].includes(flag as string);

/** Keeps the changes that were made without a connection, and sends each of them once, in their order. */
@Injectable({ providedIn: 'root' })
export class CustomOfflineService {
  /** Who sends for a page, where the browser has no locks for it. */
  private readonly turns = new Map<string, Promise<unknown>>();

  constructor(private readonly storage: StorageService) {}

  isOfflineEnabled(setting: CustomSetting | null | undefined): boolean {
    return toBoolean(setting?.work_offline ?? setting?.workOffline ?? setting?.plugin?.work_offline);
  }

  async getUserKey(fallback = 'anonymous'): Promise<string> {
    return this.storage.email || (await this.storage.getString('email', fallback)) || fallback;
  }

  /** Older versions kept all this without the key in its address: the first hub that is asked for has it, and no other. */
  async takeOver(context: OfflineContext): Promise<void> {
    const address = getStateKey({ ...context, keyDigest: '' });
    const old = await this.storage.getObject(address);
    if (!old) return;
    const { queue, cache, sent, known } = normalizeState(old);
    await this.change(context, (state) => {
      state.queue.unshift(...queue);
      state.cache = { ...cache, ...state.cache };
      state.sent = { ...sent, ...state.sent };
      state.known ??= known;
    });
    await this.storage.delete(address);
  }

  async loadCache(context: OfflineContext, query: CustomPageQuery): Promise<CustomPageData | undefined> {
    return (await this.getState(context)).cache[getQueryKey(query)];
  }

  async saveCache(context: OfflineContext, query: CustomPageQuery, page: CustomPageData): Promise<void> {
    const copy = deepClone(page);
    await this.change(context, (state) => (state.cache[getQueryKey(query)] = copy));
  }

  async getQueue(context: OfflineContext): Promise<OfflineOperation[]> {
    return (await this.getState(context)).queue;
  }

  async enqueue(context: OfflineContext, operation: OfflineOperation): Promise<OfflineOperation[]> {
    let before: OfflineOperation[] = [];
    const { queue } = await this.change(context, (state) => {
      before = state.queue;
      state.queue = mergeOperation(state, operation);
    });
    this.log('enqueue', context, operation, {
      before: queueSnapshot(before),
      after: queueSnapshot(queue),
      queue: queue.length,
    });
    return queue;
  }

  createUpsertOperation(cardId: number | string, payload: UpsertOperation['payload']): UpsertOperation {
    return { ...this.stamp(), type: 'upsert', cardId, payload: deepClone(payload) };
  }

  createDeleteOperation(cardId: number | string, payload: DeleteOperation['payload']): DeleteOperation {
    return { ...this.stamp(), type: 'delete', cardId, payload: deepClone(payload) };
  }

  createCommandOperation(payload: CommandOperation['payload']): CommandOperation {
    return { ...this.stamp(), type: 'command', payload: deepClone(payload) };
  }

  createTempId(): string {
    return `tmp-${Date.now()}-${randomHex(6)}`;
  }

  /**
   * Sends what waits, one after the other, while `canContinue` agrees. Whoever asks while somebody else is sending, here
   * or in another window, has the next turn: an answer that got lost leaves changes behind. Phones put windows to sleep
   * in the middle of their turn: after some time it is taken from them.
   */
  async processQueue(
    context: OfflineContext,
    executor: OfflineExecutor,
    canContinue: () => boolean,
  ): Promise<QueueRunResult> {
    const { length } = await this.getQueue(context);
    if (!length) return { hadPending: false, processed: 0, dropped: 0, remaining: 0 };
    let [hasBegun, isOver] = [false, false];
    const run = (isAlone: boolean) => {
      hasBegun = true;
      return this.run(context, executor, () => !isOver && canContinue(), isAlone);
    };
    const key = getStateKey(context);
    if (!navigator.locks) {
      const next = () => run(false);
      const turn = (this.turns.get(key) ?? Promise.resolve()).then(next, next);
      this.turns.set(key, turn);
      return turn;
    }
    try {
      return await navigator.locks
        .request(key, { signal: AbortSignal.timeout(ANSWER) }, () => run(true))
        .catch((failure: unknown) => {
          if (hasBegun) throw failure;
          return navigator.locks.request(key, { steal: true }, () => run(false));
        });
    } finally {
      isOver = true;
    }
  }

  private async run(
    context: OfflineContext,
    executor: OfflineExecutor,
    canContinue: () => boolean,
    isAlone: boolean,
  ): Promise<QueueRunResult> {
    /** Another window may be sending it, and would be heard by now. */
    const isOnItsWay = ({ sentAt = 0 }: OfflineOperation) =>
      !isAlone && Math.abs(Date.now() - sentAt) < ANSWER;
    const result: QueueRunResult = { hadPending: false, processed: 0, dropped: 0, remaining: 0 };
    this.log('process-start', context);
    let cards: CustomItem[] | undefined;
    while (canContinue()) {
      const state = await this.getState(context);
      const [operation] = state.queue;
      if (!operation || isOnItsWay(operation)) break;
      result.hadPending = true;
      if (needsList(state, operation)) {
        // Of several new cards in a row, one look tells all that were there before.
        if (!cards || !isNewCard(state, operation)) cards = await this.look(context, executor);
        // Nobody knows what the hub has: nothing is sent twice on a guess.
        if (!cards) break;
      }
      const request = await this.takeNext(context, operation, cards);
      if (!request) continue;
      if (request.changed?.length) {
        if (operation.sentAt) executor.unclear(operation);
        else executor.changedByOthers(request.changed);
      }
      let isDone = true;
      try {
        await send(request, executor);
      } catch (failure) {
        isDone = false;
        const error = (failure as Error | undefined)?.message ?? failure;
        this.log('process-item-failed', context, operation, { error });
        if (!(await this.isRefused(context, operation, failure))) break;
        executor.refused(operation);
      }
      // Not within the attempt: a store that fails here is no refusal of the hub's.
      const left = await this.removeOperationFromLatestState(context, operation.id);
      if (isDone) {
        result.processed++;
        this.log('process-item-ok', context, operation, left);
      } else {
        result.dropped++;
        this.log('process-item-dropped', context, operation, { dropped: result.dropped, ...left });
      }
    }
    result.remaining = (await this.getQueue(context)).length;
    this.log('process-finish', context, null, { ...result });
    return result;
  }

  private async look(context: OfflineContext, executor: OfflineExecutor): Promise<CustomItem[] | undefined> {
    const cards = await executor.cards().catch(() => undefined);
    if (cards) await this.change(context, (state) => nameSentCards(state, cards));
    return cards;
  }

  /**
   * Marks the oldest change in the same step: from now on nothing may join it or take it back, and after a lost answer it
   * is looked up. Nothing when it has changed since it was looked at.
   */
  private async takeNext(
    context: OfflineContext,
    { id, sentAt }: OfflineOperation,
    cards: CustomItem[] = [],
  ): Promise<HubRequest | undefined> {
    let request: HubRequest | undefined;
    await this.change(context, (state) => {
      const [operation] = state.queue;
      if (operation?.id !== id || operation.sentAt !== sentAt) return;
      request = takeRequest(state, operation, cards);
    });
    return request;
  }

  private async isRefused(
    context: OfflineContext,
    { id, cardId }: OfflineOperation,
    failure: unknown,
  ): Promise<boolean> {
    const verdict = judgeFailure(failure);
    let refusals = 0;
    await this.change(context, (state) => {
      const operation = state.queue.find((one) => one.id === id);
      if (!operation) return;
      if (verdict === 'lost') {
        // It may have arrived, but no window waits for the answer any more.
        operation.sentAt = Date.now() - ANSWER;
        return;
      }
      // The hub has answered: it has not done it.
      delete operation.sentAt;
      if (isTempId(cardId) && state.sent?.[cardId]?.by === id) delete state.sent[cardId];
      if (verdict === 'unclear') refusals = operation.refusals = (operation.refusals ?? 0) + 1;
    });
    return verdict === 'refused' || refusals >= TRIES;
  }

  async removeOperationFromLatestState(
    context: OfflineContext,
    opId: string,
  ): Promise<{ removed: boolean; remaining: number }> {
    let removed = false;
    const { queue } = await this.change(context, (state) => {
      const rest = state.queue.filter(({ id }) => id !== opId);
      removed = rest.length < state.queue.length;
      state.queue = rest;
    });
    const left = { removed, remaining: queue.length };
    this.log('queue-remove', context, null, { opId, ...left, snapshot: queueSnapshot(queue) });
    return left;
  }

  private async getState(context: OfflineContext): Promise<OfflineState> {
    return normalizeState(await this.storage.getObject(getStateKey(context)));
  }

  private change(context: OfflineContext, work: (state: OfflineState) => unknown): Promise<OfflineState> {
    return this.storage.update<OfflineState>(getStateKey(context), (stored) => {
      const state = normalizeState(stored);
      work(state);
      return state;
    });
  }

  private stamp() {
    return { id: randomHex(16), createdAt: Date.now() };
  }

  private log(
    event: string,
    { ident }: OfflineContext,
    operation?: OfflineOperation | null,
    more?: object,
  ): void {
    const told = operation && { opId: operation.id, type: operation.type, cardId: operation.cardId };
    console.log(`[custom-offline] ${event}`, { ident, ...told, ...more });
  }
}

async function send(request: HubRequest, executor: OfflineExecutor): Promise<void> {
  if (request.type === 'upsert') await executor.upsert(request.payload);
  else if (request.type === 'delete') await executor.delete(request.id);
  else if (request.type === 'command') await executor.command(request.payload);
  else if (request.type === 'refused') throw { code: 'NOT_FOUND' };
}

const queueSnapshot = (queue: readonly OfflineOperation[]): string[] =>
  queue.slice(0, 6).map(({ type, cardId, id }) => `${type}:${cardId ?? '-'}:${id.slice(0, 8)}`);
