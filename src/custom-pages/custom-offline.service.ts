import { Injectable } from '@angular/core';
import { randomHex } from '../core/link/envelope';
import type { CustomSetting } from '../core/records/hub';
import { StorageService } from '../core/store/storage.service';
import {
  getQueryKey,
  getStateKey,
  isCreateUpsert,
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
import { whatHolds } from './sending';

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
  /** All cards that the hub has. */
  cards(): Promise<CustomItem[]>;
  /** The hub does not take a change: it will not be sent again. */
  refused(operation: OfflineOperation): void;
  /** These cards are no more as people saw them when they gave a command: it leaves them alone. */
  changedByOthers(cards: readonly CustomItem[]): void;
}

/** So often a refusal without a reason is tried. */
const TRIES = 3;

const toBoolean = (flag: unknown): boolean => [true, 'true', 1, '1'].includes(flag as string);

/**
 * Keeps the changes that are made in lists, and sends them in their order. One that is made on a living line goes out at
 * once; what has waited, or is sent a second time, is compared with the hub's list first.
 */
@Injectable({ providedIn: 'root' })
export class CustomOfflineService {
  /** The changes that have not had to wait. */
  private readonly live = new Set<string>();
  private turn: Promise<unknown> = Promise.resolve();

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
    const { queue, cache } = normalizeState(old);
    await this.change(context, (state) => {
      state.queue.unshift(...queue);
      state.cache = { ...cache, ...state.cache };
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

  async enqueue(
    context: OfflineContext,
    operation: OfflineOperation,
    isLineUp = false,
  ): Promise<OfflineOperation[]> {
    let before: OfflineOperation[] = [];
    const { queue } = await this.change(context, (state) => {
      before = state.queue;
      state.queue = mergeOperation(before, operation);
    });
    if (isLineUp && before.every(({ id }) => this.live.has(id))) this.live.add(operation.id);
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

  /** Sends what waits, one after the other, while `canContinue` agrees. Whoever asks meanwhile has the next turn. */
  async processQueue(
    context: OfflineContext,
    executor: OfflineExecutor,
    canContinue: () => boolean,
  ): Promise<QueueRunResult> {
    const run = () => this.run(context, executor, canContinue);
    if (navigator.locks) return navigator.locks.request(getStateKey(context), run);
    const turn = this.turn.then(run, run);
    this.turn = turn;
    return turn;
  }

  private async run(
    context: OfflineContext,
    executor: OfflineExecutor,
    canContinue: () => boolean,
  ): Promise<QueueRunResult> {
    const result: QueueRunResult = { hadPending: false, processed: 0, dropped: 0, remaining: 0 };
    this.log('process-start', context);
    let cards: CustomItem[] | undefined;
    /** What a command has done, and what new cards are called, only a newer list tells. */
    let isOld = false;
    while (canContinue()) {
      const [next] = await this.getQueue(context);
      if (!next) break;
      result.hadPending = true;
      const isForNew = [next.cardId, ...(next.seen ?? []).map(({ id }) => id)].some(isTempId);
      const isCompared = next.sent || (!isCreateUpsert(next) && (isForNew || !this.live.has(next.id)));
      if (isCompared && (!cards || (isOld && (isForNew || next.type === 'upsert')))) {
        cards = await executor.cards().catch(() => undefined);
        isOld = false;
        // Nobody knows what the hub has, or another one is in use by now: nothing is sent on a guess.
        if (!cards || !canContinue()) break;
      }
      const operation = await this.takeNext(context, next.id);
      if (!operation) continue;
      let isDone = true;
      try {
        const left = isCompared ? whatHolds(operation, cards!, executor.changedByOthers) : operation;
        if (left) await send(left, executor);
        isOld ||= operation.type === 'command' || isCreateUpsert(operation);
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
    // Whatever is left has to wait.
    this.live.clear();
    result.remaining = (await this.getQueue(context)).length;
    this.log('process-finish', context, null, { ...result });
    return result;
  }

  /** Marks the oldest change in the same step: from now on nothing joins it. Nothing when it has changed meanwhile. */
  private async takeNext(context: OfflineContext, id: string): Promise<OfflineOperation | undefined> {
    let taken: OfflineOperation | undefined;
    await this.change(context, ({ queue: [next] }) => {
      if (next?.id !== id) return;
      taken = { ...next };
      next.sent = true;
    });
    return taken;
  }

  private async isRefused(
    context: OfflineContext,
    { id }: OfflineOperation,
    failure: unknown,
  ): Promise<boolean> {
    const verdict = judgeFailure(failure);
    if (verdict !== 'unclear') return verdict === 'refused';
    const { queue } = await this.change(context, (state) => {
      const operation = state.queue.find((one) => one.id === id);
      if (operation) operation.refusals = (operation.refusals ?? 0) + 1;
    });
    return (queue.find((one) => one.id === id)?.refusals ?? 0) >= TRIES;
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

async function send(operation: OfflineOperation, executor: OfflineExecutor): Promise<void> {
  if (operation.type === 'upsert') await executor.upsert(operation.payload);
  else if (operation.type === 'command') await executor.command(operation.payload);
  else if (operation.payload.id !== null) await executor.delete(operation.payload.id);
}

const queueSnapshot = (queue: readonly OfflineOperation[]): string[] =>
  queue.slice(0, 6).map(({ type, cardId, id }) => `${type}:${cardId ?? '-'}:${id.slice(0, 8)}`);
