/*
 * Builds the three lists that the family starts with, each with its form, categories, first cards
 * and footer commands. Every builder defines its categories once and uses them both for the groups
 * and for the choices of a select field, so the ids stored in the cards fit both. The first cards
 * are numbered from a different start in each list. Commands change a card in place, so a list is
 * live state and not just a description.
 */
import type { CustomSetting } from '../../src/core/records/hub';
import { text } from './text';

/**
 * Only the id is common to all cards; the other keys are the field ids of the list's own setting.
 */
export type Card = Record<string, unknown> & { id: number };

/** A list that the family keeps: how the hub describes it, and what is in it. */
export interface FamilyList {
  setting: CustomSetting;
  /** The field that sorts the cards into categories. */
  by: string;
  /**
   * The ids are the values that cards hold in the field named by "by".
   */
  categories: { id: string; title: string; icon?: string }[];
  nameOf(card: Card): string;
  descriptionOf(card: Card): string;
  /** So many cards on a page. */
  pageSize: number;
  /**
   * The lists start at 1, 101 and 201, so the first cards may number up to 100 in a list before
   * the ids would meet.
   */
  cards: Card[];
  /** What the footer's commands do with the chosen cards; "delete" is known to all lists. */
  commands: Record<string, (card: Card) => void>;
}

/**
 * Leaves out the icon, which belongs to the category and not to a choice in a select field.
 */
const options = (categories: FamilyList['categories']) => categories.map(({ id, title }) => ({ id, title }));
/** No two cards of the house have the same id: to delete one, clients name nothing else. */
const numbered = (first: number, cards: Record<string, unknown>[]): Card[] =>
  cards.map((card, index) => ({ id: first + index, ...card }));

/**
 * Stands in the footer of all three lists, though none of them has a command of that name.
 */
const INVERT = { ident: 'invert_all', title: text('Выбрать', 'Select') };
const DELETE = { ident: 'delete', title: text('Удалить', 'Delete') };

function shopping(): FamilyList {
  const categories = [
    { id: 'market', title: text('Рынок', 'Market'), icon: 'fridge' },
    { id: 'pharmacy', title: text('Аптека', 'Pharmacy'), icon: 'humidifier' },
    { id: 'house', title: text('Для дома', 'For the house'), icon: 'home' },
  ];
  // Bread alone passes true, so the list opens with one thing already bought.
  const card = (product_name: string, amount: string, place: string, bought = false) => ({
    product_name,
    amount,
    place,
    bought,
  });
  return {
    setting: {
      id: 1,
      ident: 'shopping',
      name: text('Покупки', 'Shopping'),
      icon: 'fridge',
      // The shop has no signal.
      work_offline: true,
      fields: [
        { id: 'product_name', name: text('Что купить', 'What to buy'), type: 'text', required: true },
        { id: 'amount', name: text('Сколько', 'How much'), type: 'text' },
        {
          id: 'place',
          name: text('Где', 'Where'),
          type: 'select',
          items: options(categories),
          defaultValue: 'market',
          filter: true,
        },
        { id: 'bought', name: text('Куплено', 'Bought'), type: 'checkbox', disabled_field: true },
      ],
      footer: [INVERT, { ident: 'bought', title: text('Куплено', 'Bought') }, DELETE],
    },
    by: 'place',
    categories,
    nameOf: ({ product_name }) => String(product_name),
    // The amount is not a required field, so a card may lack it; without the fallback its
    // description would read "undefined".
    descriptionOf: ({ amount }) => String(amount ?? ''),
    pageSize: 100,
    cards: numbered(1, [
      card(text('Молоко', 'Milk'), text('2 л', '2 l'), 'market'),
      card(text('Яблоки', 'Apples'), text('1 кг', '1 kg'), 'market'),
      card(text('Хлеб', 'Bread'), '1', 'market', true),
      card(text('Витамин D', 'Vitamin D'), '1', 'pharmacy'),
      card(text('Батарейки AA', 'AA batteries'), '8', 'house'),
      card(text('Соль для посудомойки', 'Dishwasher salt'), text('1 кг', '1 kg'), 'house'),
    ]),
    commands: { bought: (item) => (item['bought'] = !item['bought']) },
  };
}

function meters(): FamilyList {
  const categories = [
    { id: 'power', title: text('Электричество', 'Electricity'), icon: 'counter' },
    { id: 'cold', title: text('Холодная вода', 'Cold water'), icon: 'faucet' },
    { id: 'hot', title: text('Горячая вода', 'Hot water'), icon: 'heater' },
  ];
  // The text of a month doubles as its id in the select field, so cards hold the text itself.
  // Changing a text here changes both together.
  const months = [
    text('сентябрь', 'September'),
    text('октябрь', 'October'),
    text('ноябрь', 'November'),
    text('декабрь', 'December'),
  ];
  // Makes one card for each month, with the value rising evenly: electricity runs 18240, 18552,
  // 18864, 19176. The first three months are marked as handed in, and December is still open.
  const readings = (meter: string, first: number, step: number) =>
    months.map((month, index) => ({ meter, month, value: String(first + index * step), sent: index < 3 }));
  // The receipt field names "sent" as its visibleField. The command of that name sets the mark and
  // never clears it, so running it twice changes nothing, unlike "bought" in the shopping list,
  // which toggles.
  return {
    setting: {
      id: 2,
      ident: 'meters',
      name: text('Счётчики', 'Meters'),
      icon: 'counter',
      fields: [
        {
          id: 'meter',
          name: text('Счётчик', 'Meter'),
          type: 'select',
          items: options(categories),
          defaultValue: 'power',
          required: true,
          filter: true,
        },
        {
          id: 'month',
          name: text('Месяц', 'Month'),
          type: 'select',
          items: months.map((title) => ({ id: title, title })),
          required: true,
        },
        { id: 'value', name: text('Показание', 'Reading'), type: 'text', required: true },
        { id: 'sent', name: text('Передано', 'Handed in'), type: 'checkbox' },
        {
          id: 'receipt',
          name: text('Номер квитанции', 'Receipt number'),
          type: 'text',
          visibleField: 'sent',
        },
      ],
      footer: [INVERT, { ident: 'sent', title: text('Передано', 'Handed in') }, DELETE],
    },
    by: 'meter',
    categories,
    nameOf: ({ month }) => String(month),
    descriptionOf: ({ value }) => String(value),
    pageSize: 100,
    cards: numbered(101, [
      ...readings('power', 18_240, 312),
      ...readings('cold', 412, 9),
      ...readings('hot', 268, 6),
    ]),
    commands: { sent: (item) => (item['sent'] = true) },
  };
}

function pantry(): FamilyList {
  // These categories have no icon, which the type allows.
  const categories = [
    { id: 'jars', title: text('Банки', 'Jars') },
    { id: 'grains', title: text('Крупы', 'Grains') },
    { id: 'drinks', title: text('Напитки', 'Drinks') },
  ];
  // Pairs of a category id and its products. Both the choices of the product field and the cards
  // come from here, so a product added once appears in both.
  const goods: [string, string[]][] = [
    [
      'jars',
      [
        text('Огурцы', 'Gherkins'),
        text('Томаты', 'Tomatoes'),
        text('Варенье', 'Jam'),
        text('Грибы', 'Mushrooms'),
      ],
    ],
    ['grains', [text('Рис', 'Rice'), text('Гречка', 'Buckwheat'), text('Овсянка', 'Oats')]],
    ['drinks', [text('Компот', 'Compote'), text('Морс', 'Berry drink'), text('Квас', 'Kvass')]],
  ];
  // Numbers, not strings, both as ids of the choices and in the cards; a comparison between the
  // two relies on that.
  const shelves = [1, 2, 3];
  // Each of the 10 products lies on each of the 3 shelves, which makes 30 cards with ids 201 to
  // 230. At 12 to a page they fill two pages and half of a third.
  return {
    setting: {
      id: 3,
      ident: 'pantry',
      name: text('Кладовая', 'Pantry'),
      icon: 'view_column',
      fields: [
        { id: 'title', type: 'title', name: text('Что и где лежит', 'What lies where') },
        {
          id: 'product',
          name: text('Продукт', 'Product'),
          type: 'select',
          items: goods.flatMap(([, names]) => names.map((title) => ({ id: title, title }))),
          requireOneOf: true,
          manualInput: {
            id: 'product_new',
            placeholder: text('Найти или написать', 'Find or write'),
            createTitle: text('Добавить', 'Add'),
          },
        },
        {
          id: 'kind',
          name: text('Вид', 'Kind'),
          type: 'select',
          items: options(categories),
          defaultValue: 'jars',
          filter: true,
        },
        {
          id: 'shelf',
          name: text('Полка', 'Shelf'),
          type: 'select',
          items: shelves.map((id) => ({ id, title: String(id) })),
          filter: true,
        },
      ],
      footer: [INVERT, DELETE],
    },
    by: 'kind',
    categories,
    // The product is either chosen or typed in under product_new. With || an empty choice also
    // gives way to the typed name, which ?? would not do.
    nameOf: ({ product, product_new }) => String(product || product_new),
    // The shelf is optional, and a card without one gets an empty description.
    descriptionOf: ({ shelf }) => (shelf ? text(`Полка ${shelf}`, `Shelf ${shelf}`) : ''),
    pageSize: 12,
    cards: numbered(
      201,
      shelves.flatMap((shelf) =>
        goods.flatMap(([kind, names]) => names.map((product) => ({ product, kind, shelf }))),
      ),
    ),
    commands: {},
  };
}

/**
 * Each call builds new cards, so commands run on one set of lists do not show in another.
 */
export const familyLists = (): FamilyList[] => [shopping(), meters(), pantry()];
