import type { ListCategory } from '../../ui-kit/list/list-records';

/** Which groups of a list are open. A search opens all of them; when it ends, they are as they were. */
export class OpenGroups {
  private readonly opened = new Set<string | null | undefined>();
  private searching = false;

  /** After a change of the search, or of the groups. */
  show(groups: readonly ListCategory[], search: string | undefined): void {
    const wasSearching = this.searching;
    this.searching = Boolean(search);
    if (!this.searching && !wasSearching) return;
    for (const group of groups) {
      group.visible = group.expanded = this.searching || this.opened.has(group.name);
    }
  }

  toggle(group: ListCategory): void {
    group.visible = group.expanded = !group.visible;
    if (this.searching) return;
    if (group.visible) this.opened.add(group.name);
    else this.opened.delete(group.name);
  }
}
