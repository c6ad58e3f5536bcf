import { jsonStringify } from './json';

/** A record in its editor. */
interface Edited<Body> {
  id?: number;
  readonly value: Body;
}

/** For editors that put the record together when it is saved. */
export class Draft<Body extends object> implements Edited<Body & { id?: number }> {
  body = {} as Body;

  constructor(public id?: number) {}

  get value(): Body & { id?: number } {
    return { ...this.body, id: this.id };
  }
}

interface Unanswered {
  gist: string;
  /** What the hub had before. */
  ids: ReadonlySet<unknown>;
}

/**
 * Makes new records once. When nobody has answered a save, the hub may have the record all the same: it is looked for
 * before it is sent again, and changed instead of made a second time.
 */
export class NewRecords<Body extends { id?: number }> {
  private readonly unanswered = new WeakMap<object, Unanswered>();

  /** @param gist what tells two records apart, as the hub keeps it */
  constructor(
    private readonly list: () => Promise<readonly Body[]>,
    private readonly gist: (body: Body) => unknown[],
  ) {}

  async send<Reply>(
    draft: Edited<Body>,
    known: readonly { id?: number }[],
    post: (body: Body) => Promise<Reply>,
  ): Promise<Reply> {
    const missed = this.unanswered.get(draft);
    if (missed && !draft.id) {
      const isIt = (body: Body) => !missed.ids.has(body.id) && jsonStringify(this.gist(body)) === missed.gist;
      draft.id = (await this.list()).find(isIt)?.id;
    }
    const body = draft.value;
    const ids = new Set(known.map(({ id }) => id));
    try {
      return await post(body);
    } catch (error) {
      if (!error && !body.id) this.unanswered.set(draft, { gist: jsonStringify(this.gist(body)), ids });
      throw error;
    }
  }
}
