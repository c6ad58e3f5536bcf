import { isCreateUpsert, isTempId, type CommandOperation, type OfflineOperation } from './offline-queue';
import { namingField, sameId, type CustomItem } from './records';

type Values = Record<string, unknown>;

/** The hub may keep a number for the digits that were typed, and 1 for what was ticked. */
function asText(value: unknown): string {
  if (typeof value === 'boolean') return value ? '1' : '0';
  return value && typeof value === 'object' ? JSON.stringify(value) : String(value ?? '').trim();
}

const isSame = (a: unknown, b: unknown): boolean => asText(a) === asText(b);

export const hasValues = (card: CustomItem, values: Values): boolean =>
  Object.entries(values).every(([field, value]) => isSame(card[field], value));

/** The card as the hub has it. One that was made here has another id there: it is the one most like it. */
function findCard({ id, ...seen }: CustomItem, cards: readonly CustomItem[]): CustomItem | undefined {
  if (!isTempId(id)) return cards.find((card) => sameId(card.id, id));
  const name = namingField(seen, 'product_id') ?? '';
  const likeness = (card: CustomItem) =>
    Object.entries(seen).filter(([field, value]) => isSame(card[field], value)).length;
  return cards.filter((card) => isSame(card[name], seen[name])).sort((a, b) => likeness(b) - likeness(a))[0];
}

/**
 * What of a change still holds beside the hub's list, which is noted there as well: the next change is compared with the
 * same list. Nothing when there is nothing left to do.
 */
export function whatHolds(
  operation: OfflineOperation,
  cards: readonly CustomItem[],
  changedByOthers: (cards: readonly CustomItem[]) => void,
): OfflineOperation | undefined {
  if (operation.type === 'command') return commandFor(operation, cards, changedByOthers);
  const [seen] = operation.seen ?? [{ id: operation.cardId }];
  const card = findCard(seen, cards);
  if (operation.type === 'delete') return card && { ...operation, payload: { id: card.id! } };
  const { value } = operation.payload;
  if (isCreateUpsert(operation))
    return cards.some((one) => hasValues(one, value.data)) ? undefined : operation;
  if (!card) throw { code: 'NOT_FOUND' };

  // Only what was changed here replaces what the hub has.
  const isOurs = (field: string) => !(field in card) || !isSame(seen[field], value.data[field]);
  const data = Object.fromEntries(
    Object.entries(value.data).map(([field, ours]) => [field, isOurs(field) ? ours : card[field]]),
  );
  if (hasValues(card, data)) return undefined;
  Object.assign(card, data);
  return { ...operation, payload: { ...operation.payload, value: { ...value, id: card.id, data } } };
}

/** "Bought" may take back what is bought: it is only for cards that are still as people saw them. */
function commandFor(
  operation: CommandOperation,
  cards: readonly CustomItem[],
  changedByOthers: (cards: readonly CustomItem[]) => void,
): CommandOperation | undefined {
  const { ident, value } = operation.payload;
  const changed: CustomItem[] = [];
  const items = value.items.flatMap((id) => {
    const seen = operation.seen?.find((card) => sameId(card.id, id)) ?? ({ id } as CustomItem);
    const card = findCard(seen, cards);
    if (!card) return [];
    const isNew = isTempId(id) && !operation.sent;
    if (isNew || hasValues(card, { ...seen, id: card.id })) return [card.id];
    changed.push(card);
    return [];
  });
  // After a lost answer it was the command itself.
  if (changed.length && !operation.sent) changedByOthers(changed);
  // For no cards at all is another command than for cards that are gone.
  if (!items.length && value.items.length) return undefined;
  return { ...operation, payload: { ident, value: { ...value, items } } };
}
