import { copyFields } from '../core/helpers/copy-fields';
import { isEmpty } from '../core/helpers/is-empty';
import type { CustomSetting, IconPack } from '../core/records/hub';
import { isTempId } from './offline-queue';
import {
  deepClone,
  itemsOf,
  namingField,
  sameId,
  type CustomCategory,
  type CustomDataCommandRequest,
  type CustomFooterCommand,
  type CustomItem,
  type CustomPageData,
  type CustomPageQuery,
} from './records';

type Command = CustomDataCommandRequest['value'];
type Keyed = { id?: unknown; name?: unknown };

const NOT_TYPED = new Set([
  'title',
  'label',
  'html',
  'checkbox',
  'select',
  'calendar',
  'button',
  'text_button',
]);

/** What a record is recognised by when its list comes again. */
function keyOf(record: Keyed, position: number): string {
  if ('id' in record) return `id:${record.id}`;
  return 'name' in record ? `name:${record.name}` : `index:${position}`;
}

export const getCategoryKey = (category: CustomCategory, position: number): string =>
  keyOf(category, position);
export const getItemKey = (item: CustomItem, position: number): string => keyOf(item, position);

/** Hands each known record out once: of several with the same key, the first comes back first. */
function known<T extends Keyed>(records: readonly T[]): (record: T, position: number) => T | undefined {
  const byKey = new Map<string, T[]>();
  records.forEach((record, position) => {
    const key = keyOf(record, position);
    byKey.set(key, [...(byKey.get(key) ?? []), record]);
  });
  return (record, position) => byKey.get(keyOf(record, position))?.shift();
}

/** The same object with other fields; what the list has marked on it stays. */
function refill<T extends object>(target: T, source: T, marks: readonly (keyof T)[]): T {
  const kept = marks.map((mark) => [mark, target[mark]] as const);
  for (const field of Object.keys(target)) Reflect.deleteProperty(target, field);
  copyFields(target, source);
  for (const [mark, value] of kept) if (value !== undefined) target[mark] = value;
  return target;
}

/**
 * The cards on the screen. What comes from the hub is merged into the objects that are shown, so that open categories,
 * chosen cards and swiped rows stay as they are.
 */
export class ShownData {
  data?: CustomPageData;
  /** Which part of the list that is. */
  query?: CustomPageQuery;
  setting?: CustomSetting | null;
  iconPack?: IconPack;
  /** The field whose value makes a card look disabled. */
  disabledSourceField = '';

  /** Shows a page, and tells how. */
  applyData(raw: CustomPageData, query?: CustomPageQuery): 'init' | 'in-place' {
    this.query = query;
    const page = deepClone(raw);
    this.applyIconPackToData(page);
    if (!this.data) {
      this.data = page;
      return 'init';
    }
    this.mergeDataInPlace(this.data, page);
    return 'in-place';
  }

  mergeDataInPlace(shown: CustomPageData, incoming: CustomPageData): void {
    const categories = Array.isArray(shown.categories) ? shown.categories : [];
    const old = known(categories);
    const merged = (Array.isArray(incoming.categories) ? incoming.categories : []).map((category, position) =>
      this.mergeCategory(old(category, position), category),
    );
    categories.splice(0, categories.length, ...merged);
    for (const field of Object.keys(shown)) Reflect.deleteProperty(shown, field);
    copyFields(shown, { ...incoming, categories });
  }

  private mergeCategory(shown: CustomCategory | undefined, incoming: CustomCategory): CustomCategory {
    const items = shown?.items ?? [];
    const old = known(items);
    const merged = (incoming.items ?? []).map((item, position) => {
      const same = old(item, position);
      if (same) this.applyDisabledFromSourceField(same);
      const wasDisabled = Boolean(same?.disabled);
      const card = same ? refill(same, item, ['visible', 'selected', 'width']) : item;
      this.applyDisabledFromSourceField(card);
      // Somebody else has ticked it off since it was chosen: the same command would undo that.
      if (card.selected && Boolean(card.disabled) !== wasDisabled) card.selected = false;
      return card;
    });
    if (!shown) return { visible: incoming.expanded, ...incoming, items: merged };
    items.splice(0, items.length, ...merged);
    return refill(shown, { ...incoming, items }, ['visible', 'width']);
  }

  applyIconPackToData(page: CustomPageData): void {
    if (!this.iconPack) return;
    for (const record of [...(page.categories ?? []), ...itemsOf(page)]) {
      if (typeof record.icon === 'string') record.icon = this.normalizeRuntimeIconName(record.icon);
    }
  }

  private normalizeRuntimeIconName(name: string): string {
    const trimmed = name.trim();
    return !trimmed || trimmed.includes(':') ? trimmed : `${this.iconPack?.provider}:${trimmed}`;
  }

  applyDisabledFromSourceField(item: CustomItem): void {
    const field = this.disabledSourceField;
    if (field && field in item) item.disabled = Boolean(item[field]);
  }

  // ——— changes made here, before the hub knows them

  applyLocalUpsert(cardId: string | number, values: Record<string, unknown>): void {
    const shown = itemsOf(this.data).find((item) => sameId(item.id, cardId));
    if (shown) {
      const old = Object.fromEntries(Object.keys(values).map((field) => [field, shown[field]]));
      // The hub will word it anew; until then it says what it said before, unless that was a value itself.
      if (!shown.name || shown.name === this.getItemName(old)) shown.name = this.getItemName(values);
      if ((shown.description ?? '') === this.describe(old)) shown.description = this.describe(values);
      copyFields(shown, values);
      this.applyDisabledFromSourceField(shown);
      return;
    }
    const [first] = this.ensureDataContainer().categories ?? [];
    if (!first) return;
    const [name, description] = [this.getItemName(values), this.describe(values)];
    const item: CustomItem = { id: cardId, name, description };
    copyFields(item, values);
    this.applyDisabledFromSourceField(item);
    (first.items ??= []).unshift(item);
    first.visible = true;
  }

  applyLocalDelete(cardId: string | number): void {
    for (const { items } of this.data?.categories ?? []) {
      const position = items?.findIndex((item) => sameId(item.id, cardId)) ?? -1;
      if (position >= 0) items!.splice(position, 1);
    }
  }

  /** What it does is the hub's affair: until the hub's list comes anew, its cards only show that something is on its way. */
  applyLocalCommand(value: Command): void {
    for (const card of this.chosenBy(value)) {
      card.statusMarker = 'status-marker-pending';
      card.statusTitle = `${this.titleOf(value.command)}…`;
    }
  }

  /** What people know of a card: its fields, as far as the hub has told them. */
  seen(card: CustomItem): CustomItem {
    // Icons are named here otherwise than by the hub.
    const fields = (this.setting?.fields ?? []).map(({ id }) => id).filter((field) => field !== 'icon');
    return { id: card.id, ...Object.fromEntries(fields.map((field) => [field, card[field] ?? null])) };
  }

  /** Of a card that another command is on its way to, nobody knows more than its id. */
  seenBy(value: Command): CustomItem[] {
    return this.chosenBy(value).map((card) =>
      card.statusMarker && !isTempId(card.id) ? { id: card.id } : this.seen(card),
    );
  }

  /** "Bought: Milk, Bread" */
  nameCommand(value: Command): string {
    const names = this.chosenBy(value).map(({ name }) => name);
    const some = names.slice(0, 3).join(', ') + (names.length > 3 ? '…' : '');
    return [this.titleOf(value.command), some].filter(Boolean).join(': ');
  }

  private chosenBy({ items }: Command): CustomItem[] {
    return itemsOf(this.data).filter((card) => items.some((id) => sameId(id, card.id)));
  }

  private titleOf(command: string): string {
    const buttons = (this.setting?.footer ?? []) as CustomFooterCommand[];
    return buttons.find(({ ident }) => ident === command)?.title ?? command;
  }

  private ensureDataContainer(): CustomPageData {
    if (!Array.isArray(this.data?.categories)) {
      const name = this.setting?.name || 'Items';
      this.data = { categories: [{ name, items: [], visible: true }], pages: 1, fullWidth: false };
    }
    return this.data!;
  }

  /** What a card is called that the hub has not named yet. */
  getItemName(card: Record<string, unknown> | null | undefined): string {
    if (!card) return '';
    if (card['type'] === 'item') {
      if (card['product_name_new']) return String(card['product_name_new']);
      const product = this.getProductNameById(card['product_id']);
      if (product) return product;
    }
    const field = namingField(card);
    return field ? String(card[field]) : '...';
  }

  /** What else was typed: how much, which one. */
  private describe(card: Record<string, unknown>): string {
    const name = namingField(card);
    return (this.setting?.fields ?? [])
      .filter(({ id, type }) => id !== name && !NOT_TYPED.has(type ?? ''))
      .map(({ id }) => String(card[id] ?? ''))
      .filter(Boolean)
      .join(', ');
  }

  /** The title of the chosen product, without what stands behind it in parentheses. */
  private getProductNameById(id: unknown): string {
    if (isEmpty(id)) return '';
    const field = this.setting?.fields?.find((one) => one.id === 'product_id' && Array.isArray(one.items));
    const options = (field?.items ?? []) as { id?: unknown; title?: unknown; disabled?: unknown }[];
    const title = options.find((option) => sameId(option.id, id) && option.disabled !== true)?.title;
    if (typeof title !== 'string') return '';
    return title
      .replaceAll('\u00a0', ' ')
      .trim()
      .replace(/\s*\([^)]*\)\s*$/, '')
      .trim();
  }
}

export const getDataStats = (page?: CustomPageData) => ({
  categories: Array.isArray(page?.categories) ? page.categories.length : 0,
  items: itemsOf(page).length,
});
