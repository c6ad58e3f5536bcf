import { deepClone, itemsOf, sameId } from './records';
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

export type UpsertOperation = Operation<'upsert', CustomDataSaveRequest>;
export type DeleteOperation = Operation<'delete', { id: number | string | null }>;
export type CommandOperation = Operation<'command', CustomDataCommandRequest>;
export type OfflineOperation = UpsertOperation | DeleteOperation | CommandOperation;

/** A card that was made here and has been sent: the hub's list will tell its id. */
export interface SentCard {
  /** The operation that makes it. */
  by: string;
  data: Record<string, unknown>;
  /** Cards that looked the same before it was sent. */
  twins: unknown[];
  id?: number | string;
}

export interface OfflineState {
  version: 1;
  /** The oldest first. */
  queue: OfflineOperation[];
  /** The pages last seen, by their query. */
  cache: Record<string, CustomPageData>;
  /** By temporary id. */
  sent?: Record<string, SentCard>;
}

export function normalizeState(stored: unknown): OfflineState {
  const state = stored as OfflineState | null | undefined;
  if (state?.version !== 1 || !Array.isArray(state.queue) || !state.cache) {
    return { version: 1, queue: [], cache: {} };
  }
  return { version: 1, queue: state.queue, cache: state.cache, ...(state.sent && { sent: state.sent }) };
}

export function getStateKey({ serverId, userKey, ident, customDataId }: OfflineContext): string {
  const parts = [serverId || 'server', userKey || 'anonymous', ident || 'ident', String(customDataId)];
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
  return {
    ...next,
    payload: {
      ident: after.ident ?? before.ident,
      value: {
        ...(id !== undefined && { id }),
        custom_data_id: after.value?.custom_data_id ?? before.value?.custom_data_id,
        data: { ...before.value?.data, ...after.value?.data },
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

/** The hub may keep a number for the digits that were typed, 1 for what was ticked, and 0 for nothing. */
function asText(value: unknown): string {
  if (value && typeof value === 'object') return JSON.stringify(value);
  const number = Number(value ?? 0);
  return String(Number.isNaN(number) ? value : number).trim();
}

/** The ids of the cards that hold exactly these values. */
export const cardsWith = (items: readonly CustomItem[], data: Record<string, unknown>): unknown[] =>
  items
    .filter((item) => Object.entries(data).every(([field, value]) => asText(item[field]) === asText(value)))
    .map(({ id }) => id)
    .filter((id) => !isTempId(id));

export const sentCard = (state: OfflineState, { id, payload }: UpsertOperation): SentCard => ({
  by: id,
  data: deepClone(payload.value.data),
  twins: [
    ...new Set(Object.values(state.cache).flatMap((page) => cardsWith(itemsOf(page), payload.value.data))),
  ],
});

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
