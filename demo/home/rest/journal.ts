/*
 * Hands the calls about events on to the journal, which does the paging, counting and marking.
 */
import type { HomeParts } from '../parts';
import { get, post, type Route } from './router';

export function journal({ journal: all, language, emit }: HomeParts): Route[] {
  return [
    get('/api/v2/events', ({ query }) => all.page(query, language())),
    get('/api/v2/events/unread-count', () => ({ unread_count: all.unread() }), '1.1.257'),
    post(
      '/api/v2/events/read',
      ({ body }) => {
        // Marking comes before the event, so a client that asks again on it gets the new count.
        const unread_count = all.read(body['ids']);
        emit('events', { is_readable: true });
        return { unread_count };
      },
      '1.1.257',
    ),
    post(
      '/api/v2/events/:id/actions/:name/request',
      ({ params: [id, action], body }) => all.request(Number(id), action, body['payload']),
      '1.1.257',
    ),
  ];
}
