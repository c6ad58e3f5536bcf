import { soundRecords } from '../../core/records/intake';
import { mergeEvents, type EventLook } from './event-merge';
import type { EventHolder, EventPage } from './event-records';

/** The hub is not asked for news more often. */
const PACE = 5000;

/** The journal from its newest event down to where somebody has read. */
export class EventList implements EventHolder {
  events: EventPage | null = null;
  /** So many pages of the hub are in the list. */
  page = 0;

  private pending = 0;
  private startedAt = -Infinity;

  constructor(
    private readonly request: (page: number) => Promise<EventPage>,
    private readonly look: () => EventLook,
  ) {}

  /** An answer is on its way. */
  get isWaiting(): boolean {
    return this.pending > 0;
  }

  get isAsked(): boolean {
    return this.startedAt > 0;
  }

  /** The hub still works on an answer, or has just been asked. */
  get isBusy(): boolean {
    return this.isWaiting || performance.now() - this.startedAt < PACE;
  }

  get isComplete(): boolean {
    return this.events !== null && this.page >= this.events.pages;
  }

  /** Brings what is new. After a night there may be more of it than a page holds: then the list begins anew. */
  async refresh(): Promise<void> {
    const reply = await this.getEvents(1);
    const known = new Set(this.events?.items.map(({ id }) => id));
    if (!reply.items.some(({ id }) => known.has(id))) {
      this.events = null;
      this.page = 1;
    }
    mergeEvents(reply, this, this.look());
  }

  /** One page more. Pages are counted from the newest event: news may have moved what is known to the next one. */
  async grow(): Promise<void> {
    const { events } = this;
    if (!events) return;
    const { length } = events.items;
    while (events.items.length === length && !this.isComplete) {
      const page = this.page + 1;
      const reply = await this.getEvents(page);
      // The list has begun anew.
      if (events !== this.events) return;
      mergeEvents(reply, this, this.look());
      this.page = page;
    }
  }

  private async getEvents(page: number): Promise<EventPage> {
    this.startedAt = performance.now();
    this.pending++;
    try {
      const reply = await this.request(page);
      return { ...reply, items: soundRecords(reply.items) };
    } finally {
      this.pending--;
    }
  }
}
