import type { ListCategoryClickEvent } from '../ui-kit/list/list-records';

/** Opens a category of a list, or closes it. It stays so when something in it is tapped, and when the page is left. */
export function toggleCategory({
  item,
  last_state,
}: Pick<ListCategoryClickEvent<{ visible?: boolean; expanded?: boolean }>, 'item' | 'last_state'>): void {
  item.visible = !last_state;
  item.expanded = item.visible;
}
