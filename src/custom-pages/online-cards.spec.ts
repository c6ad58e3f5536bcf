/*
 * Saves one new card twice against a fake hub that stores it but loses the first answer.
 */
import { OnlineCards } from './online-cards';
import type { CustomDataSaveRequest, CustomItem } from './records';

it('a new card whose answer was lost is not made a second time', async () => {
  const cards: CustomItem[] = [{ id: 1, text: 'Bread' }];
  const asked: unknown[] = [];
  const hub = {
    list: async () => ({ categories: [{ items: cards }] }),
    save: async ({ value: { id, data } }: CustomDataSaveRequest) => {
      asked.push(id);
      if (id) return;
      cards.push({ id: 2, ...data });
      return Promise.reject();
    },
  };
  const online = new OnlineCards(hub, (answer) => answer);
  const setting = { id: 1, ident: 'list', name: 'List' };
  const card: CustomItem = {};
  const save = () => online.save(card, { text: 'Milk' }, setting);
  await expect(save()).rejects.toBeDefined();
  await save();
  // The second save lists the cards, finds "Milk" under id 2 and sends that id; it takes the same
  // card object both times.
  expect(asked).toEqual([undefined, 2]);
});
