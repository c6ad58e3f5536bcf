import type { ListCategory } from './list-records';

export interface PlacedCategory<Category> {
  category: Category;
  /** Its position in the whole list. */
  index: number;
}

/** Columns of the list's own, by the width of the window. */
export function columnCount(width: number): number {
  if (width >= 1904) return 4;
  if (width >= 1281) return 3;
  return width >= 960 ? 2 : 1;
}

/**
 * Categories in columns that do not push each other: opening one moves only what stands under it. The same lists come
 * back until a category comes, goes or moves, so that an open one stays open while its page is loaded again.
 */
export class IndependentColumns<Category extends object> {
  private count = 1;
  private independentColumnsCache: PlacedCategory<Category>[][] = [];
  private independentColumnsCacheKey = '';

  get independentColumnCount(): number {
    return this.count;
  }

  /** Tells whether the number has changed. `beside` is what a menu takes of the window. */
  updateIndependentColumnCount(beside = 0): boolean {
    const count = columnCount(window.innerWidth - beside);
    if (count === this.count) return false;
    this.count = count;
    this.independentColumnsCacheKey = '';
    return true;
  }

  independentCategoryColumns(categories: readonly Category[]): PlacedCategory<Category>[][] {
    const ids = categories.map((category: ListCategory, index) => category.id ?? category.name ?? index);
    const key = `${this.count}:${ids.join('|')}`;
    if (key !== this.independentColumnsCacheKey) {
      const columns = Array.from({ length: this.count }, (): PlacedCategory<Category>[] => []);
      categories.forEach((category, index) => columns[index % this.count].push({ category, index }));
      this.independentColumnsCache = columns;
      this.independentColumnsCacheKey = key;
    }
    return this.independentColumnsCache;
  }
}
