import type { HomeParts } from '../parts';
import { get, post, type Route } from './router';

export function journal({ journal: all, language }: HomeParts): Route[] {
  return [
    get('/api/v2/events', ({ query }) => all.page(query, language())),
    get('/api/v2/events/unread-count', () => ({ unread_count: all.unread() }), '1.1.257'),
    post('/api/v2/events/read', ({ body }) => ({ unread_count: all.read(body['ids']) }), '1.1.257'),
    post(
      '/api/v2/events/:id/actions/:name/request',
      ({ params: [id, action], body }) => all.request(Number(id), action, body['payload']),
      '1.1.257',
    ),
  ];
}
