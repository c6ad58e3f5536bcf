export interface Paged<Item> {
  items: Item[];
  /** From 1. A list that has become shorter shows its last page. */
  page: number;
  /** None while everything fits on one. */
  pages: number;
}

/** One page of a list that is too long to be shown at once. */
export function paged<Item>(all: readonly Item[], wanted: number, limit: number): Paged<Item> {
  const pages = Math.ceil(all.length / limit);
  const page = Math.max(1, Math.min(wanted, pages));
  return { items: all.slice((page - 1) * limit, page * limit), page, pages: pages > 1 ? pages : 0 };
}
