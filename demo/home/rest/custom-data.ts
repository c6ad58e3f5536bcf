/*
 * Shows the family's lists as pages of cards grouped by category, and takes changes to the cards.
 * The lists are made once when the routes are built and stay in memory, shared by all handlers
 * together with the counter for new ids. Changes that succeed end in changed, which sends out the
 * ident of the page that is now different.
 */
import { HubError } from '../../contract';
import { familyLists, type Card, type FamilyList } from '../lists';
import type { HomeParts } from '../parts';
import { speak, type Language } from '../text';
import { get, post, remove, type Route } from './router';

/** The pages that the hub defines: the family's lists. */
export function customData({ notify, language }: HomeParts): Route[] {
  const lists = familyLists();
  // The first card added gets 1000, the next 1001, and a removed card's id is not given out again.
  let nextId = 1000;
  const listOf = (ident: unknown): FamilyList => {
    const list = lists.find(({ setting }) => setting.ident === ident);
    if (!list) throw new HubError(`There is no page "${String(ident)}"`, 'NOT_FOUND', 404);
    return list;
  };
  const changed = ({ setting }: FamilyList) => {
    notify('custom-data-update', setting.ident);
    return { ok: true };
  };
  /** What is sorted by a page's fields, and cut into pages. */
  const page = (list: FamilyList, filter: Record<string, unknown>, number: number, code: Language) => {
    // Values are compared as speak gives them in the language of the hub, and an empty filter fits
    // every card.
    const fits = (card: Card) =>
      Object.entries(filter).every(([field, value]) => speak(card[field], code) === value);
    const place = (card: Card) => list.categories.findIndex(({ id }) => id === card[list.by]);
    // filter makes a new array, so sorting leaves the stored order alone. Cards of one category
    // keep their order.
    const cards = list.cards.filter(fits).sort((a, b) => place(a) - place(b));
    // Pages count from 1: with a pageSize of 10, page 2 shows the cards at 10 to 19.
    const shown = cards.slice((number - 1) * list.pageSize, number * list.pageSize);
    // Groups are built from the cut page, so a category that runs over its end shows up on both
    // pages.
    const categories = list.categories.map(({ id, title, icon }) => ({
      id,
      name: title,
      icon,
      expanded: true,
      items: shown
        .filter((card) => card[list.by] === id)
        .map((card) => ({
          ...card,
          name: list.nameOf(card),
          description: list.descriptionOf(card),
          disabled: Boolean(card['bought']),
        })),
    }));
    // 21 cards at 10 a page make 3 pages, and no cards still make 1.
    return {
      categories: categories.filter(({ items }) => items.length),
      pages: Math.max(1, Math.ceil(cards.length / list.pageSize)),
    };
  };

  return [
    get('/api/v2/settings/custom', () => ({ settings: lists.map(({ setting }) => setting) }), '1.1.193'),
    get('/api/v2/devices/custom_data', ({ query }) => {
      const list = listOf(query.get('ident'));
      if (query.get('id') !== String(list.setting.id)) throw new HubError('Wrong id', 'WRONG_VALUE', 400);
      const filter = JSON.parse(query.get('filter') || '{}') as Record<string, unknown>;
      return page(list, filter, Number(query.get('page')), language());
    }),
    post('/api/v2/devices/custom_data', ({ body }) => {
      const list = listOf(body['ident']);
      const { id, custom_data_id, data } = body['value'] as {
        id?: number | null;
        custom_data_id: unknown;
        data: Record<string, unknown>;
      };
      // Only the sent data is looked at, so an edit has to repeat the required fields. Empty text
      // and 0 count as missing.
      const missing = list.setting.fields!.find((field) => field.required && !data[field.id]);
      if (custom_data_id !== list.setting.id) throw new HubError('Wrong custom_data_id', 'WRONG_VALUE', 400);
      if (missing) throw new HubError(`${missing.id} is missing`, 'VALIDATION_ERROR', 400);
      const old = list.cards.find((card) => card.id === id);
      if (id && !old) throw new HubError(`There is no card ${id}`, 'NOT_FOUND', 404);
      // An edit keeps the fields that were not sent.
      if (old) Object.assign(old, data);
      else list.cards.push({ ...data, id: nextId++ });
      return changed(list);
    }),
    post('/api/v2/devices/custom_data/update', ({ body }) => {
      const list = listOf(body['ident']);
      const { command, items } = body['value'] as { command: string; items: number[] };
      // Ids that are not in the list are passed over.
      const chosen = list.cards.filter((card) => items.includes(card.id));
      const work = list.commands[command];
      if (command === 'delete') list.cards = list.cards.filter((card) => !chosen.includes(card));
      else if (work) chosen.forEach(work);
      else throw new HubError(`The list does not know "${command}"`, 'UNKNOWN_COMMAND', 400);
      return changed(list);
    }),
    remove('/api/v2/devices/custom_data/:id', ({ params }) => {
      // The path names no page, so the first list that has the card is taken.
      const list = lists.find(({ cards }) => cards.some(({ id }) => id === Number(params[0])));
      if (!list) throw new HubError(`There is no card ${params[0]}`, 'NOT_FOUND', 404);
      list.cards = list.cards.filter(({ id }) => id !== Number(params[0]));
      return changed(list);
    }),
  ];
}
