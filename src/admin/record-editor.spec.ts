import { buildForm } from '../ui-kit/base/forms';
import { RecordEditor } from './record-editor';

it('saves a new record once, then as the one that the hub has made, with nothing of another one', async () => {
  const changes: unknown[] = [];
  const told: unknown[] = [];
  const frames = {
    title: 'Add',
    subFrameCurrent: 'roleEdit',
    setCurrent: () => undefined,
    refChange: (...change: unknown[]) => changes.push(change),
  };
  const saving = (answer: Promise<unknown>) => answer;
  const ui = {
    frames,
    startLoading: () => undefined,
    errors: {},
    saving,
    needToSave: () => undefined,
    names: { deletedByOthers: 'deleted' },
    error: { onException: (_type: string, text: string) => told.push(text) },
    backSubject: { next: () => told.push('back') },
  } as never;
  const inputs = [{ name: 'id' }, { name: 'name', required: true }, { name: 'note' }, { name: 'key' }];
  const pages = {
    list: 'roles',
    editor: 'roleEdit',
    data: 'roles-data',
    name: 'name',
    marks: ['name', 'key'],
  } as const;
  const sent: unknown[] = [];
  // Another one has the same name.
  const before = [{ id: 1, name: 'New' }];
  const others: { id: number; name: string; key?: string; right?: boolean }[] = [{ id: 8, name: 'Lost' }];
  let isLost = false;
  const editor = new RecordEditor<
    { id?: number; name?: string; note?: string; key?: string },
    { id: number; name: string }[]
  >(ui, pages, inputs, buildForm(inputs, 'defined'), {
    load: async () => [...before, ...others],
    save: async (record) => {
      sent.push(record);
      if (isLost) throw undefined;
      // Hubs write names in their own way.
      others.push({ id: 7, name: 'new' });
      return [...before, { id: 6, name: 'Other' }, { id: 7, name: 'new' }];
    },
    read: (records) => records,
    values: (record) => record,
    body: ({ name, note, right }) => ({ name, note, right }),
  });
  const save = () => editor.save(before);

  editor.open({ id: 1, name: 'Old', note: 'secret' }, 'Old', false);
  editor.open({ name: 'New' }, 'Add', false);
  await Promise.all([save(), save()]);
  expect(frames.title).toBe('new');
  await save();
  expect(sent).toEqual([
    { id: undefined, name: 'New', note: null },
    { id: 7, name: 'new' },
  ]);
  expect(changes).toHaveLength(2);

  const saved = save();
  editor.form.patchValue({ note: 'typed meanwhile' });
  await saved;
  expect(editor.changed).toBe(true);

  const slow = save();
  editor.open({ name: 'Next' }, 'Add', false);
  await Promise.all([slow, save()]);
  expect(sent).toContainEqual({ id: undefined, name: 'Next', note: null });

  // The hub has it, and its answer did not arrive.
  editor.open({ name: 'Lost' }, 'Add', false);
  isLost = true;
  await save();
  isLost = false;
  await save();
  expect(sent.at(-1)).toEqual({ id: 8, name: 'Lost', note: null });

  // Somebody else has renamed it meanwhile, and an update of the hub has brought a field that the form does not have.
  editor.open({ id: 8, name: 'Old' }, 'Old', false);
  editor.form.patchValue({ note: 'mine' });
  others[0].right = true;
  await save();
  expect(sent.at(-1)).toEqual({ id: 8, name: 'Lost', note: 'mine', right: true });

  // Whoever opens it again before the answer sees what was saved, and what others have changed.
  const role = { id: 7, name: 'new', note: 'old' };
  editor.open(role, 'new', false);
  editor.form.patchValue({ note: 'mine' });
  const late = save();
  // The answer of another save has brought a new list meanwhile.
  editor.open({ ...role }, 'new', true);
  await late;
  expect([editor.form.value.note, editor.changed]).toEqual([null, true]);

  // Somebody else has deleted what was made here: a save would let a user in again.
  editor.open({ name: 'New' }, 'Add', false);
  await save();
  others.length = 0;
  const { length } = sent;
  await save();
  expect(sent).toHaveLength(length);
  expect(told).toEqual(['deleted', 'back']);

  // The hub has given its id to another one, who is neither to be changed nor deleted.
  const guest = { id: 9, name: 'Guest', key: 'a' };
  editor.open(guest, 'Guest', false);
  others.push({ id: 9, name: 'Cleaner', key: 'b' });
  await save();
  const remove = vi.fn(async () => []);
  await editor.delete(guest, remove);
  expect(sent).toHaveLength(length);
  expect(remove).not.toHaveBeenCalled();
  others[0].name = 'Guest';
  await editor.delete(guest, remove);
  expect(remove).toHaveBeenCalledWith(9);

  // It goes by what was saved here since it was opened.
  const renamed = { name: 'Friend', key: 'c' };
  editor.form.patchValue(renamed);
  await save();
  Object.assign(others[0], renamed);
  await editor.delete(guest, remove);
  expect(remove).toHaveBeenCalledTimes(2);
});
