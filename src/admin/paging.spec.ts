/*
 * Checks that a page past the end falls back to the last one with entries: of 200 entries, page 3
 * becomes page 2, starting at index 100.
 */
import { paged } from './paging';

it.each([
  [250, 3, { first: 200, shown: 50, page: 3, pages: 3 }],
  [200, 3, { first: 100, shown: 100, page: 2, pages: 2 }],
  [100, 2, { first: 0, shown: 100, page: 1, pages: 0 }],
  [0, 1, { first: undefined, shown: 0, page: 1, pages: 0 }],
])('of %i entries, page %i is never an empty one', (length, wanted, expected) => {
  const { items, page, pages } = paged([...Array(length).keys()], wanted, 100);
  expect({ first: items[0], shown: items.length, page, pages }).toEqual(expected);
});
