/*
 * Feeds lists and local changes to ShownData and checks the objects it then shows. The first list
 * becomes the data as a copy, and later ones are merged into those objects. Icon pack, source
 * field and setting go onto the instance beforehand, because they are read while data is applied.
 */
import { ShownData } from './shown-data';

const cards = (...names: string[]) => names.map((name, index) => ({ id: index + 1, name }));

it('keeps what is open, chosen and shown when the list comes again', () => {
  const shown = new ShownData();
  shown.applyData({
    categories: [{ id: 1, name: 'Market', items: cards('Milk', 'Bread') }],
    pages: 3,
    old: true,
  });
  const [category] = shown.data!.categories!;
  const { items } = category;
  const [milk] = items!;
  category.visible = milk.selected = true;

  shown.applyData({
    categories: [
      { id: 2, name: 'New' },
      { id: 1, name: 'Shop', items: cards('Oat milk') },
    ],
  });

  // Found by id 1 although its place and name changed; card 2 is not in the new list and drops
  // out.
  expect(shown.data!.categories![1]).toBe(category);
  expect(category).toMatchObject({ name: 'Shop', visible: true });
  expect(category.items).toBe(items);
  expect(items).toEqual([{ id: 1, name: 'Oat milk', selected: true }]);
  expect(items![0]).toBe(milk);
  expect(shown.data).not.toHaveProperty('old');
});

it('no longer chooses a card that somebody else has ticked off meanwhile', () => {
  const shown = new ShownData();
  shown.disabledSourceField = 'bought';
  const list = (bought: boolean) => ({
    categories: [
      {
        items: [
          { id: 1, bought },
          { id: 2, bought: false },
          { id: 3, bought: true },
        ],
      },
    ],
  });
  shown.applyData(list(false));
  const items = shown.data!.categories![0].items!;
  for (const card of items) card.selected = true;
  shown.applyData(list(true));
  // The merge works out the old state from the old bought value: card 1 went from false to true
  // and loses its mark, card 3 was true both times.
  expect(items.map(({ selected }) => selected)).toEqual([false, true, true]);
});

it('shows records with the same key beside each other, however often they come', () => {
  const shown = new ShownData();
  const page = {
    categories: [
      { id: null, items: [{ name: 'A' }, { name: 'A', amount: 2 }] },
      { id: null, items: [] },
    ],
  };
  // Both categories have the key id:null and both cards name:A, so they are matched in order, each
  // old object used once.
  for (let times = 0; times < 3; times++) shown.applyData(page);
  expect(shown.data).toMatchObject(page);
});

it('draws icons from the page pack, and greys out what its source field says', () => {
  const shown = new ShownData();
  shown.iconPack = { provider: 'tabler', version: 1 };
  shown.disabledSourceField = 'bought';
  const page = {
    categories: [
      {
        icon: ' cart ',
        items: [
          { id: 1, icon: 'mdi:milk', bought: 1, disabled: false },
          { id: 2, disabled: true },
        ],
      },
    ],
  };
  shown.applyData(page);
  // applyData reads the source field only when it merges: after the first call card 1 still has
  // disabled false.
  shown.applyData(page);
  expect(shown.data!.categories![0]).toMatchObject({
    icon: 'tabler:cart',
    items: [{ icon: 'mdi:milk', disabled: true }, { disabled: true }],
  });
});

// Product 7 matches the text '7' and its title loses the parentheses; product 8 is disabled, so
// list_name steps in.
it.each([
  [{ type: 'item', product_name_new: '', product_id: 7, list_name: 'Food' }, 'Milk'],
  [{ type: 'item', product_id: 8, list_name: 'Food' }, 'Food'],
  [{ type: 'note', amount: 3, text: 'Call' }, 'Call'],
  [{ type: 'note', amount: 3 }, '...'],
])('names a card that the hub has not named: %o', (values, name) => {
  const shown = new ShownData();
  const items = [
    { id: '7', title: ' Milk\u00a0(1 l) ' },
    { id: 8, title: 'Gone', disabled: true },
  ];
  shown.setting = { id: 1, ident: 'shopping', name: 'Shopping', fields: [{ id: 'product_id', items }] };
  shown.applyLocalUpsert('tmp-1', values);
  expect(shown.data!.categories).toMatchObject([
    { name: 'Shopping', visible: true, items: [{ id: 'tmp-1', name }] },
  ]);
});
