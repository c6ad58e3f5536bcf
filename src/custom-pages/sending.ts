import {
  isTempId,
  type CommandOperation,
  type OfflineOperation,
  type OfflineState,
  type SentCard,
  type UpsertOperation,
} from './offline-queue';
import { namingField, sameId, type CustomItem } from './records';

/** What is left to ask of the hub for a change; nothing when it has done it already. */
export type HubRequest = {
  /** A command leaves these alone. */
  changed?: CustomItem[];
} & (
  | { type: 'upsert'; payload: UpsertOperation['payload'] }
  | { type: 'delete'; id: number | string }
  | { type: 'command'; payload: CommandOperation['payload'] }
  | { type: 'nothing' }
  /** The card is there no more. */
  | { type: 'refused' }
);

type Values = Record<string, unknown>;

/** Of so many cards the hub's ids are remembered when nothing here names them any more: another window may. */
const REMEMBERED = 50;

/** The hub may keep a number for the digits that were typed, and 1 for what was ticked. */
function asText(value: unknown): string {
  if (typeof value === 'boolean') return value ? '1' : '0';
  return value && typeof value === 'object' ? JSON.stringify(value) : String(value ?? '').trim();
}

const isSame = (a: unknown, b: unknown): boolean => asText(a) === asText(b);

export const changedFields = (card: CustomItem, values: Values): Values =>
  Object.fromEntries(
    Object.entries(values)
      .filter(([field, value]) => !isSame(card[field], value))
      .map(([field]) => [field, card[field] ?? null]),
  );

export const isNewCard = ({ sent }: OfflineState, { type, cardId }: OfflineOperation): boolean =>
  type === 'upsert' && isTempId(cardId) && !sent?.[cardId];

/** Whether the hub's list has to be looked through first. */
export function needsList({ sent = {} }: OfflineState, operation: OfflineOperation): boolean {
  const isUnnamed = (id: unknown) => isTempId(id) && id in sent && sent[id].id === undefined;
  return operation.type !== 'delete' || Boolean(operation.sentAt) || isUnnamed(operation.cardId);
}

/** How many values a card shares with one that was made here; none when it is called something else. */
export function likeness(card: CustomItem, data: Values): number {
  const name = namingField(data, 'product_id');
  if (name && !isSame(card[name], data[name])) return 0;
  return Object.entries(data).filter(([field, value]) => isSame(card[field], value)).length;
}

/**
 * Finds the cards that were made here in the hub's list: among those that were not there before, also when somebody has
 * changed them since.
 */
export function nameSentCards(state: OfflineState, cards: readonly CustomItem[]): void {
  const sent = Object.values(state.sent ?? {});
  const old = new Set([...(state.known ?? []), ...sent.map(({ id }) => id)].map(String));
  const fresh = cards.filter(({ id }) => !old.has(String(id)));
  for (const card of sent.filter(({ id }) => id === undefined)) {
    const likest = fresh
      .map((one) => ({ one, shared: likeness(one, card.data) }))
      .filter(({ shared }) => shared > 0)
      .sort((a, b) => b.shared - a.shared)[0]?.one;
    if (likest) {
      card.id = likest.id;
      fresh.splice(fresh.indexOf(likest), 1);
    } else if (!state.queue.some(({ id }) => id === card.by)) {
      card.id = null;
    }
  }
  state.known = cards.map(({ id }) => id);
}

/** Marks the change as sent, and says what to ask for. */
export function takeRequest(
  state: OfflineState,
  operation: OfflineOperation,
  cards: readonly CustomItem[],
): HubRequest {
  const isRepeated = Boolean(operation.sentAt);
  operation.sentAt = Date.now();
  if (operation.type === 'command') return commandFor(state, operation, cards, isRepeated);
  const { cardId, type, payload } = operation;
  const own = isTempId(cardId) ? state.sent?.[cardId] : undefined;
  if (type === 'delete') {
    const id = own ? own.id : payload.id;
    const isGone = isRepeated && !cards.some((card) => sameId(card.id, id));
    return (id ?? null) === null || isGone ? { type: 'nothing' } : { type, id: id! };
  }
  if (isTempId(cardId) && !own) {
    state.sent = remember(state, cardId, { by: operation.id, data: payload.value.data });
    return { type, payload };
  }
  if (own?.by === operation.id) return own.id === undefined ? { type, payload } : { type: 'nothing' };
  if (own && (own.id ?? null) === null) return { type: 'refused' };
  const id = own?.id ?? payload.value.id;
  const card = cards.find((one) => sameId(one.id, id));
  const values = payload.value.data;
  const data = card ? changeOf(values, operation.before, card, isRepeated) : values;
  return data
    ? { type, payload: { ...payload, value: { ...payload.value, id, data } } }
    : { type: 'nothing' };
}

/**
 * "Bought" may take back what is bought: it is for those cards only that are still as they were when it was given, or
 * after a lost answer, when it was sent.
 */
function commandFor(
  { sent = {} }: OfflineState,
  operation: CommandOperation,
  cards: readonly CustomItem[],
  isRepeated: boolean,
): HubRequest {
  const { ident, value } = operation.payload;
  const named = value.items
    .map((id) => (isTempId(id) ? sent[id]?.id : id))
    .filter((id) => id !== undefined && id !== null);
  const before = (operation.before ?? []).map((card) => JSON.parse(card) as CustomItem);
  const cardsOf = (ids: unknown[]) => cards.filter((card) => ids.some((id) => sameId(id, card.id)));
  const isAsBefore = (id: unknown) => {
    const old = before.find((card) => sameId(card.id, id));
    const [card] = cardsOf([id]);
    if (!old || !card) return !old || !isRepeated;
    const fields = Object.keys(isRepeated ? { ...old, ...card } : old);
    return fields.every((field) => isSame(card[field], old[field]));
  };
  const items = named.filter(isAsBefore);
  const changed = cardsOf(named.filter((id) => !isAsBefore(id)));
  // For no cards at all is another command than for cards that are gone.
  if (!items.length && value.items.length) return { type: 'nothing', changed };
  operation.before = cardsOf(items).map((card) => JSON.stringify(card));
  operation.payload = { ident, value: { ...value, items } };
  return { type: 'command', payload: operation.payload, changed };
}

/**
 * The card as the hub has it now, with what was changed here; nothing when it is like that already. `before` tells what
 * was changed, and becomes what the hub has now. After a lost answer, a field that is no longer as it was has got our
 * value, or a newer one.
 */
export function changeOf(
  values: Values,
  before: Values | undefined,
  card: CustomItem,
  isRepeated = false,
): Values | null {
  const isOurs = (field: string) =>
    !(field in card) || !before || (field in before && (!isRepeated || isSame(card[field], before[field])));
  const data = Object.entries(values).map(([field, value]) => [field, isOurs(field) ? value : card[field]]);
  if (before && !isRepeated) for (const field of Object.keys(before)) before[field] = card[field] ?? null;
  return data.every(([field, value]) => isSame(card[field as string], value))
    ? null
    : Object.fromEntries(data);
}

/** Whatever is still named here keeps its entry. */
function remember(
  { sent, queue, cache }: OfflineState,
  id: string,
  card: SentCard,
): Record<string, SentCard> {
  const named = JSON.stringify([queue, cache]);
  const cards = Object.entries({ ...sent, [id]: card });
  return Object.fromEntries(
    cards.filter(([one], index) => index >= cards.length - REMEMBERED || named.includes(one)),
  );
}
