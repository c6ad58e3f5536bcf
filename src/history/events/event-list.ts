import { soundRecords } from '../../core/records/intake';
import { Latest } from '../../core/helpers/latest';
import { mergeEvents, type EventLook } from './event-merge';
import type { EventHolder, EventPage } from './event-records';

/** News that reach further than this are no news any more: the list begins anew with them. */
const MOST_NEWS = 5;
/** The hub is not asked for news more often. */
const PACE = 5000;
/** An answer that takes longer may never come: it keeps nobody from asking again. */
const PATIENCE = 15_000;

/**
 * The journal from its newest event down to where somebody has read, with nothing missing between. Pages are counted from
 * the newest event: each new one moves all the others.
 */
export class EventList implements EventHolder {
  events: EventPage | null = null;
  /** So many pages of the hub are in the list. */
  page = 0;

  private pending = 0;
  private startedAt = -Infinity;
  /** The last one that was begun, and the last one that is shown. */
  private refreshes = 0;
  private shownRefresh = 0;
  private isGrowing = false;
  private readonly growths = new Latest();

  /**
   * @param request one page of the hub
   * @param read the events that were read here: an answer may have been on its way meanwhile
   */
  constructor(
    private readonly request: (page: number) => Promise<EventPage>,
    private readonly look: () => EventLook,
    private readonly read: ReadonlySet<number>,
  ) {}

  /** An answer is on its way. */
  get isWaiting(): boolean {
    return this.pending > 0;
  }

  get isAsked(): boolean {
    return this.startedAt > 0;
  }

  /** The hub has just been asked, or still works on an answer. */
  get isBusy(): boolean {
    // A sleep counts, too.
    const time = Math.abs(Date.now() - this.startedAt);
    return time < PACE || (this.isWaiting && time < PATIENCE);
  }

  get isComplete(): boolean {
    return this.events !== null && this.page >= this.events.pages;
  }

  /** Brings what is new, page by page until it meets what is known; only all of it together is shown. */
  async refresh(): Promise<void> {
    const refresh = ++this.refreshes;
    const news: EventPage[] = [];
    let meets: boolean;
    let isRestored: boolean;
    do {
      const reply = await this.getEvents(news.length + 1);
      news.push(reply);
      const known = new Map(this.events?.items.map(({ id, created_at }) => [id, created_at]));
      const met = reply.items.filter(({ id }) => known.has(id));
      meets = !known.size || met.length > 0;
      // From a backup: the hub gives the ids of what came after it once more.
      isRestored = met.some(({ id, created_at }) => known.get(id) !== created_at);
    } while (!meets && news.length < Math.min(MOST_NEWS, news[0].pages));
    // Asked earlier than what is shown: it knows less.
    if (refresh < this.shownRefresh) return;
    this.shownRefresh = refresh;
    if (!meets || isRestored) {
      // Only the first page is sure to have no gap: more may have happened between one page and the next.
      news.length = 1;
      this.events = null;
      this.page = 0;
    }
    for (const reply of news) this.update(reply);
    this.page = Math.max(this.page, news.length);
  }

  /** One page more. News may have moved known events to it: then the next one follows. */
  async grow(): Promise<void> {
    const list = this.events;
    if (!list || (this.isGrowing && this.isBusy)) return;
    const isLatest = this.growths.next();
    this.isGrowing = true;
    try {
      for (let isFresh = false, added = 0; !added;) {
        const next = this.page + 1;
        const reply = await this.getEvents(next);
        // The list has begun anew, or somebody has asked again.
        if (list !== this.events || !isLatest()) return;
        if (isAbove(reply, list)) {
          if (isFresh) return;
          isFresh = true;
          await this.refresh();
          continue;
        }
        const { length } = list.items;
        this.update(reply);
        this.page = Math.max(this.page, next);
        added = list.items.length - length;
        if (this.isComplete || !reply.items.length) return;
      }
    } finally {
      if (isLatest()) this.isGrowing = false;
    }
  }

  private async getEvents(page: number): Promise<EventPage> {
    this.startedAt = Date.now();
    this.pending++;
    try {
      const reply = await this.request(page);
      return { ...reply, items: soundRecords(reply.items) };
    } finally {
      this.pending--;
    }
  }

  private update(reply: EventPage): void {
    for (const event of reply.items) if (this.read.has(event.id)) event.is_read = true;
    mergeEvents(reply, this, this.look());
  }
}

/** So much has happened since the last look that the page after the last one holds nothing but news. */
function isAbove({ items }: EventPage, list: EventPage): boolean {
  const known = new Map(list.items.map(({ id, created_at }) => [id, created_at]));
  const oldest = [...known.values()].reduce((first, other) => (other < first ? other : first), '~');
  return items.some(({ created_at }) => created_at > oldest) && !items.some(({ id }) => known.has(id));
}
