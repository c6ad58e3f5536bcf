import { sameId } from './records';
import type {
  CustomDataCommandRequest,
  CustomDataSaveRequest,
  CustomItem,
  CustomPageData,
  CustomPageQuery,
} from './records';

/** Whose changes: those of one user, on one page of one hub. */
export interface OfflineContext {
  serverId: string;
  userKey: string;
  /** Hubs name themselves; only the right one has the key. */
  keyDigest: string;
  ident: string;
  customDataId: number | string;
}

interface Operation<Type extends string, Payload> {
  id: string;
  type: Type;
  cardId?: number | string;
  payload: Payload;
  /** What a notice calls it. */
  name?: string;
  /** Milliseconds. */
  createdAt: number;
  /** The cards that it is for, as people saw them; a new card has none. */
  seen?: CustomItem[];
  /** It has left once: nothing joins it any more, and the hub may have done it. */
  sent?: true;
  /** Refusals that gave no reason. */
  refusals?: number;
}

export type UpsertOperation = Operation<'upsert', CustomDataSaveRequest>;
export type CommandOperation = Operation<'command', CustomDataCommandRequest>;
export type DeleteOperation = Operation<'delete', { id: number | string | null }>;
export type OfflineOperation = UpsertOperation | DeleteOperation | CommandOperation;

export interface OfflineState {
  version: 1;
  /** The oldest first. */
  queue: OfflineOperation[];
  /** The pages last seen, by their query. */
  cache: Record<string, CustomPageData>;
}

export function normalizeState(stored: unknown): OfflineState {
  const state = stored as OfflineState | null | undefined;
  if (state?.version !== 1 || !Array.isArray(state.queue) || !state.cache) {
    return { version: 1, queue: [], cache: {} };
  }
  return state;
}

export function getStateKey({ serverId, userKey, keyDigest, ident, customDataId }: OfflineContext): string {
  const owner = [serverId || 'server', userKey || 'anonymous', ...(keyDigest ? [keyDigest] : [])];
  const parts = [...owner, ident || 'ident', String(customDataId)];
  return ['custom-offline-state-v1', ...parts].map(encodeURIComponent).join(':');
}

export const getQueryKey = ({ filter, page }: Partial<CustomPageQuery>): string =>
  `p=${page || 1}|f=${encodeURIComponent(filter ?? '')}`;

/** Cards that the hub has not named yet have ids like this. */
export const isTempId = (id: unknown): id is string => typeof id === 'string' && id.startsWith('tmp-');

/** Makes a card that the hub does not have yet. */
export const isCreateUpsert = (operation: OfflineOperation): boolean =>
  operation.type === 'upsert' && (operation.payload.value.id ?? null) === null && !operation.seen;

/** The later values over the earlier ones; a card that the hub does not know stays a new one. */
const mergeUpsert = (last: UpsertOperation, next: UpsertOperation): UpsertOperation => ({
  ...next,
  seen: last.seen,
  payload: {
    ...next.payload,
    value: {
      ...next.payload.value,
      data: { ...last.payload.value.data, ...next.payload.value.data },
    },
  },
});

/** Nobody can mean to undo what he has not seen: a card gets the same command once, until that has been done. */
function addCommand(queue: OfflineOperation[], next: CommandOperation): OfflineOperation[] {
  const { command, items } = next.payload.value;
  const given = queue.flatMap(({ type, payload }) =>
    type === 'command' && payload.value.command === command ? payload.value.items : [],
  );
  const left = items.filter((id) => !given.some((one) => sameId(one, id)));
  if (items.length && !left.length) return queue;
  return [...queue, { ...next, payload: { ...next.payload, value: { command, items: left } } }];
}

/**
 * Takes a new change into the queue. A card that was made here is made once, with its latest values, wherever that
 * waits; any other change joins the last one.
 */
export function mergeOperation(queue: OfflineOperation[], next: OfflineOperation): OfflineOperation[] {
  if (next.type === 'command') return addCommand(queue, next);
  const waits = (operation: OfflineOperation) =>
    operation.type !== 'command' && !operation.sent && sameId(operation.cardId, next.cardId);
  const create = queue.findIndex((one) => waits(one) && isCreateUpsert(one));
  const at = create >= 0 ? create : queue.length - 1;
  const old = queue[at];
  if (!old || !waits(old) || (old.type === 'delete' && next.type === 'upsert')) return [...queue, next];
  // What the hub has never heard of need not be deleted there.
  if (create >= 0 && next.type === 'delete') return queue.toSpliced(at, 1);
  const isEdit = old.type === 'upsert' && next.type === 'upsert';
  return queue.toSpliced(at, 1, isEdit ? mergeUpsert(old, next) : next);
}

interface Failure {
  status?: unknown;
  statusCode?: unknown;
  code?: unknown;
  body?: { status?: unknown; statusCode?: unknown; code?: unknown };
}

const REFUSED = new Set([
  'VALIDATION_ERROR',
  'BAD_REQUEST',
  'UNPROCESSABLE_ENTITY',
  'FORBIDDEN',
  'NOT_FOUND',
  'CONFLICT',
]);
const LOST = new Set(['ETIMEDOUT', 'ECONNRESET', 'ECONNABORTED', 'ENOTFOUND', 'NETWORK_ERROR', 'TIMEOUT']);

/** Whether to try again. "unclear" is a refusal that gives no reason. */
export function judgeFailure(failure: unknown): 'retry' | 'refused' | 'unclear' {
  // Nobody has answered.
  if (!failure) return 'retry';
  const { status, statusCode, code, body } = failure as Failure;
  const number = status || statusCode || body?.status || body?.statusCode;
  const name = String(code ?? body?.code ?? '').toUpperCase();
  // The token is too old: a fresh one is on its way.
  if (number === 401 || name === 'UNAUTHORIZED') return 'retry';
  if (typeof number === 'number') {
    if (number >= 500 || number === 408 || number === 429) return 'retry';
    if (number >= 400) return 'refused';
  }
  if (REFUSED.has(name)) return 'refused';
  return LOST.has(name) ? 'retry' : 'unclear';
}
