import { OnlineCards } from './online-cards';
import type { CustomDataSaveRequest, CustomItem } from './records';

it('a new card whose answer was lost is not made a second time', async () => {
  const cards: CustomItem[] = [{ id: 1, text: 'Milk' }];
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
  const save = () => online.save(card, { text: 'Milk' }, setting, [cards[0]], false);
  await expect(save()).rejects.toBeDefined();
  await save();
  expect(asked).toEqual([undefined, 2]);
});

it('what others have done to a card while it was open here stays', async () => {
  const hub = {
    list: async () => ({ categories: [{ items: [{ id: 1, value: '7', sent: true }] }] }),
    save: vi.fn(async () => {}),
  };
  const online = new OnlineCards(hub, (answer) => answer);
  const opened = { id: 1, value: '7', sent: false };
  const setting = { id: 1, ident: 'list', name: 'List' };
  await online.save(opened, { value: '8', sent: false }, setting, [], true);
  const value = { id: 1, custom_data_id: 1, data: { value: '8', sent: true } };
  expect(hub.save).toHaveBeenCalledExactlyOnceWith({ ident: 'list', value });
});
