import { sameId } from './records';
import type {
  CustomDataCommandRequest,
  CustomDataSaveRequest,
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
  /** It has left, and no answer has come: whether the hub did it has to be looked up. */
  sentAt?: number;
  /** Refusals that gave no reason. */
  refusals?: number;
}

export interface UpsertOperation extends Operation<'upsert', CustomDataSaveRequest> {
  /** The fields that were changed here, as they were before. */
  before?: Record<string, unknown>;
}
export interface CommandOperation extends Operation<'command', CustomDataCommandRequest> {
  /** The chosen cards, each as JSON text: what people saw of them; once it was sent, what the hub had. */
  before?: string[];
}
export type DeleteOperation = Operation<'delete', { id: number | string | null }>;
export type OfflineOperation = UpsertOperation | DeleteOperation | CommandOperation;

/** A card that was made here and has been sent: the hub's list will tell its id. */
export interface SentCard {
  /** The operation that makes it. */
  by: string;
  data: Record<string, unknown>;
  /** Null when it was gone before anybody saw it. */
  id?: number | string | null;
}

export interface OfflineState {
  version: 1;
  /** The oldest first. */
  queue: OfflineOperation[];
  /** The pages last seen, by their query. */
  cache: Record<string, CustomPageData>;
  /** By temporary id. */
  sent?: Record<string, SentCard>;
  /** The ids in the hub's list when it was last looked through: what was sent since is not among them. */
  known?: unknown[];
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

const isCreateUpsert = (operation: OfflineOperation): operation is UpsertOperation =>
  operation.type === 'upsert' && (operation.payload?.value?.id ?? null) === null;

/** The later values over the earlier ones; a card that the hub does not know stays a new one. */
function mergeUpsert(last: UpsertOperation, next: UpsertOperation): UpsertOperation {
  const [before, after] = [last.payload, next.payload];
  const id = isCreateUpsert(last) ? undefined : (after.value?.id ?? before.value?.id);
  // Another window may not have seen the earlier ones.
  const changed = Object.entries(after.value?.data ?? {}).filter(
    ([field]) => !next.before || field in next.before,
  );
  return {
    ...next,
    before: { ...next.before, ...last.before },
    payload: {
      ident: after.ident ?? before.ident,
      value: {
        ...(id !== undefined && { id }),
        custom_data_id: after.value?.custom_data_id ?? before.value?.custom_data_id,
        data: { ...after.value?.data, ...before.value?.data, ...Object.fromEntries(changed) },
      },
    },
  };
}

const sameCard = (a: OfflineOperation, b: OfflineOperation): boolean =>
  a.type !== 'command' &&
  b.type !== 'command' &&
  a.cardId !== undefined &&
  b.cardId !== undefined &&
  sameId(a.cardId, b.cardId);

/**
 * Takes a new change into the queue. A card that was made here is made once, with its latest values, wherever that
 * waits; any other change joins the last one. What has left already is never touched.
 */
export function mergeOperation(
  { queue, sent }: Pick<OfflineState, 'queue' | 'sent'>,
  next: OfflineOperation,
): OfflineOperation[] {
  const { cardId } = next;
  const isMadeHere = isTempId(cardId) && !sent?.[cardId];
  const waits = (operation: OfflineOperation) => !operation.sentAt && sameCard(operation, next);
  const create = isMadeHere ? queue.findIndex((one) => waits(one) && isCreateUpsert(one)) : -1;
  const at = create >= 0 ? create : queue.length - 1;
  const old = queue[at];
  if (!old || !waits(old)) return [...queue, next];

  const replace = (...operations: OfflineOperation[]) => queue.toSpliced(at, 1, ...operations);
  if (next.type === 'upsert') {
    return old.type === 'upsert' ? replace(mergeUpsert(old, next)) : [...queue, next];
  }
  // What the hub has never heard of need not be deleted there.
  return create >= 0 ? replace() : replace(next);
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

/**
 * Whether to try again. "lost": nobody knows whether the hub did it, so it is looked up first; "unclear": a refusal that
 * gives no reason.
 */
export function judgeFailure(failure: unknown): 'lost' | 'retry' | 'refused' | 'unclear' {
  // Nobody has answered.
  if (!failure) return 'lost';
  const { status, statusCode, code, body } = failure as Failure;
  const number = status || statusCode || body?.status || body?.statusCode;
  const name = String(code ?? body?.code ?? '').toUpperCase();
  // The token is too old: a fresh one is on its way.
  if (number === 401 || name === 'UNAUTHORIZED') return 'retry';
  if (typeof number === 'number') {
    if (number === 429) return 'retry';
    if (number >= 500 || number === 408) return 'lost';
    if (number >= 400) return 'refused';
  }
  if (REFUSED.has(name)) return 'refused';
  return LOST.has(name) ? 'lost' : 'unclear';
}
