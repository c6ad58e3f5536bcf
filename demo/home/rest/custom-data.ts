import type { CustomSetting } from '../../../src/core/records/hub';
import { HubError } from '../../contract';
import type { HomeParts } from '../parts';
import { text } from '../text';
import { get, post, remove, type Route } from './router';

const PAGE = { id: 1, ident: 'shopping' };

const PLACES = [
  { id: 'market', title: text('Рынок', 'Market'), icon: 'fridge' },
  { id: 'pharmacy', title: text('Аптека', 'Pharmacy'), icon: 'humidifier' },
  { id: 'house', title: text('Для дома', 'For the house'), icon: 'home' },
];

/** A page that the hub defines: the family's shopping list. */
export const shoppingPage = (): CustomSetting => ({
  ...PAGE,
  name: text('Покупки', 'Shopping'),
  icon: 'fridge',
  fields: [
    { id: 'product_name', name: text('Что купить', 'What to buy'), type: 'text', required: true },
    { id: 'amount', name: text('Сколько', 'How much'), type: 'text' },
    {
      id: 'place',
      name: text('Где', 'Where'),
      type: 'select',
      items: PLACES.map(({ id, title }) => ({ id, title })),
      defaultValue: 'market',
      filter: true,
    },
    { id: 'bought', name: text('Куплено', 'Bought'), type: 'checkbox', disabled_field: true },
  ],
  footer: [
    { ident: 'invert_all', title: text('Выбрать', 'Select') },
    { ident: 'bought', title: text('Куплено', 'Bought') },
    { ident: 'delete', title: text('Удалить', 'Delete') },
  ],
});

interface Purchase extends Record<string, unknown> {
  id: number;
  product_name: string;
  amount: string;
  place: string;
  bought: boolean;
}

export function customData({ notify }: HomeParts): Route[] {
  const row = (
    id: number,
    product_name: string,
    amount: string,
    place: string,
    bought = false,
  ): Purchase => ({
    id,
    product_name,
    amount,
    place,
    bought,
  });
  let list: Purchase[] = [
    row(1, text('Молоко', 'Milk'), text('2 л', '2 l'), 'market'),
    row(2, text('Яблоки', 'Apples'), text('1 кг', '1 kg'), 'market'),
    row(3, text('Хлеб', 'Bread'), '1', 'market', true),
    row(4, text('Витамин D', 'Vitamin D'), '1', 'pharmacy'),
    row(5, text('Батарейки AA', 'AA batteries'), '8', 'house'),
    row(6, text('Соль для посудомойки', 'Dishwasher salt'), text('1 кг', '1 kg'), 'house'),
  ];
  let nextId = 7;
  const own = (ident: unknown) => {
    if (ident !== PAGE.ident) throw new HubError(`There is no page "${String(ident)}"`, 'NOT_FOUND', 404);
  };
  const changed = () => {
    notify('custom-data-update', PAGE.ident);
    return { ok: true };
  };

  return [
    get('/api/v2/devices/custom_data', ({ query }) => {
      own(query.get('ident'));
      const filter = query.get('filter');
      const { place } = (filter ? JSON.parse(filter) : {}) as { place?: string };
      const categories = PLACES.filter((item) => !place || item.id === place).map(({ id, title, icon }) => ({
        id,
        name: title,
        icon,
        expanded: true,
        items: list
          .filter((item) => item.place === id)
          .map((item) => ({
            ...item,
            name: item.product_name,
            description: item.amount,
            disabled: item.bought,
          })),
      }));
      return { categories: categories.filter((category) => category.items.length), pages: 1 };
    }),
    post('/api/v2/devices/custom_data', ({ body }) => {
      own(body['ident']);
      const { id, data } = body['value'] as { id?: number; data: Partial<Purchase> };
      if (!data?.product_name) throw new HubError('product_name is missing', 'WRONG_VALUE');
      const old = list.find((item) => item.id === id);
      if (old) Object.assign(old, data, { id });
      else list.push({ ...row(nextId++, '', '', 'market'), ...data, id: nextId - 1 });
      return changed();
    }),
    post('/api/v2/devices/custom_data/update', ({ body }) => {
      own(body['ident']);
      const { command, items } = body['value'] as { command: string; items: number[] };
      if (command === 'delete') list = list.filter((item) => !items.includes(item.id));
      else if (command === 'bought') {
        for (const item of list) if (items.includes(item.id)) item.bought = !item.bought;
      } else throw new HubError(`The list does not know "${command}"`, 'UNKNOWN_COMMAND');
      return changed();
    }),
    remove('/api/v2/devices/custom_data/:id', ({ params }) => {
      list = list.filter((item) => item.id !== Number(params[0]));
      return changed();
    }),
  ];
}
