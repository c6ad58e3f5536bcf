import { jsonStringify } from './json';

/** A record in its editor. */
interface Edited<Body> {
  id?: number;
  readonly value: Body;
  /** As the hub had it when its editor opened: what others change from then on outlives the save. */
  before?: Partial<Body>;
}

/** For editors that put the record together when it is saved. */
export class Draft<Body extends object> implements Edited<Body & { id?: number }> {
  body = {} as Body;
  before?: Partial<Body>;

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

/** A form makes "no" or an empty text of what is missing. */
const asText = (value: unknown): string => (value || value === 0 ? jsonStringify(value) : '');

/**
 * Hubs give an id again. Whoever starts or deletes something means what was read: it is still that when its name or all else
 * is as it was.
 */
export const isStill = (gist: readonly unknown[], now: readonly unknown[]): boolean =>
  now.some((part, index) => part && asText(part) === asText(gist[index]));

/**
 * Makes new records once, and leaves alone what others have made of old ones. When nobody has answered a save, the hub may
 * have the record all the same: it is looked for before it is sent again, and changed instead of made a second time.
 */
export class RecordSaver<Body extends { id?: number }> {
  private readonly unanswered = new WeakMap<object, Unanswered>();

  /**
   * @param list what the hub has, in the form in which it is sent
   * @param gist what tells two records apart, as the hub keeps it
   * @param together fields that make sense only with one another
   * @param mayReplace is asked when others have changed the same as the person here, or have deleted it; a no ends the save,
   * a yes makes a deleted one anew. Who does not ask sees to deleted ones himself.
   */
  constructor(
    private readonly list: () => Promise<readonly Body[]>,
    private readonly gist: (body: Body) => unknown[],
    private readonly together: readonly (keyof Body)[] = [],
    private readonly mayReplace?: (mine: Body, isDeleted: boolean) => Promise<boolean>,
  ) {}

  async send<Reply>(
    draft: Edited<Body>,
    known: readonly { id?: number }[],
    post: (body: Body) => Promise<Reply>,
  ): Promise<Reply> {
    const left = await this.settle(draft);
    // What has once been sent from here is decided here.
    if (draft.before) draft.before = pick<Body>(draft.before, keysOf(left));
    const body = { ...draft.value, ...left };
    const ids = new Set(known.map(({ id }) => id));
    try {
      return await post(body);
    } catch (error) {
      if (!error && !body.id) this.unanswered.set(draft, { gist: jsonStringify(this.gist(body)), ids });
      throw error;
    }
  }

  /**
   * Asks everything that a save has to ask. Whoever stores something else first begins with it, and says what will be
   * different then. Gives what was not changed here, as the hub has it now.
   */
  async settle(draft: Edited<Body>, changes: Partial<Body> = {}): Promise<Partial<Body>> {
    const missed = draft.id ? undefined : this.unanswered.get(draft);
    const records = missed || draft.before ? await this.list() : [];
    if (missed) {
      const isIt = (body: Body) => !missed.ids.has(body.id) && jsonStringify(this.gist(body)) === missed.gist;
      draft.id = records.find(isIt)?.id;
    }
    const { before } = draft;
    const value = { ...draft.value, ...changes };
    if (!before) return {};
    const now = this.find(records, draft.id, before, keysOf(draft.value));
    if (!now) {
      if (this.mayReplace) {
        await this.ask(value, true);
        // A hub may take an id that it does not know for a new record each time.
        draft.id = draft.before = undefined;
      }
      return {};
    }
    const differs = (one: Partial<Body>, other: Partial<Body>) => (field: keyof Body) =>
      asText(one[field]) !== asText(other[field]);
    const isChanged = (field: keyof Body) => !(field in before) || differs(value, before)(field);
    const isTogetherChanged = this.together.some(isChanged);
    const fields = keysOf(before);
    const left = fields.filter((field) =>
      this.together.includes(field) ? !isTogetherChanged : !isChanged(field),
    );
    const lost = fields.filter((field) => !left.includes(field)).filter(differs(now, before));
    if (!this.mayReplace || !lost.some(differs(now, value))) return pick(now, left);
    await this.ask(value, false);
    draft.before = { ...before, ...pick(now, lost) };
    // The question may have been open for hours: what others have done since counts, too.
    return this.settle(draft, changes);
  }

  /** A record that has nothing in common with this one has only got its id. */
  private find(
    records: readonly Body[],
    id: number | undefined,
    before: Partial<Body>,
    fields: (keyof Body)[],
  ): Body | undefined {
    const now = records.find((record) => record.id === id);
    // What has once been sent from here is no whole record any more.
    if (!now || !this.mayReplace || !fields.every((field) => field in before)) return now;
    const gist = this.gist(before as Body).flat();
    const isIt = this.gist(now)
      .flat()
      .some((part) => part && gist.includes(part));
    return isIt ? now : undefined;
  }

  private async ask(mine: Body, isDeleted: boolean): Promise<void> {
    if (!(await this.mayReplace!(mine, isDeleted))) throw new Error('Left to others');
  }
}

const keysOf = <Body extends object>(body: Partial<Body>) => Object.keys(body) as (keyof Body)[];

const pick = <Body extends object>(body: Partial<Body>, fields: readonly (keyof Body)[]): Partial<Body> =>
  Object.fromEntries(fields.map((field) => [field, body[field]])) as Partial<Body>;
