interface Named {
  id?: number | null;
  name?: string | null;
}

/** Hubs write names in their own way. */
const plain = ({ name }: Named): string => (name ?? '').trim().toLowerCase();

/** What a save has made: it was not there before, and has the name. Older ones may have the same. */
export const findMade = <Item extends Named>(
  records: readonly Item[],
  made: Named,
  before: readonly Named[],
): Item | undefined =>
  records.find((record) => plain(record) === plain(made) && !before.some(({ id }) => id === record.id));

/** New records whose save nobody has answered, as they were sent. */
const unanswered = new WeakMap<object, { made: Named; before: readonly Named[] }>();

/**
 * Saves a record, and makes a new one only once: when nobody has answered, the hub may have it all the same. Then the next
 * save looks for it first, and changes it.
 * @param draft gets the id of a record that was found
 * @param before what the hub had when the editor opened
 */
export async function saveOnce<Reply>(
  draft: { id?: number | null },
  name: string | null | undefined,
  before: readonly Named[],
  list: () => Promise<readonly Named[]>,
  save: () => Promise<Reply>,
): Promise<Reply> {
  const lost = unanswered.get(draft);
  if (lost && !draft.id) draft.id = findMade(await list(), lost.made, lost.before)?.id;
  try {
    return await save();
  } catch (error) {
    if (!error && !draft.id) unanswered.set(draft, { made: { name }, before: lost?.before ?? before });
    throw error;
  }
}
