/*
 * Takes one RecordEditor through a chain of saves against a stubbed hub, each step building on the
 * ids and form values that the last one left. It covers double clicks, typing and switching
 * records while a save runs, a lost answer, and deletion.
 */
import { buildForm } from '../ui-kit/base/forms';
import { RecordEditor } from './record-editor';

it('saves a new record once, then as the one that the hub has made, with nothing of another one', async () => {
  const changes: unknown[] = [];
  const back = vi.fn();
  const frames = {
    title: 'Add',
    subFrameCurrent: 'roleEdit',
    // Changes nothing, so subFrameCurrent stays 'roleEdit' and the editor counts as open
    // throughout.
    setCurrent: () => undefined,
    refChange: (...change: unknown[]) => changes.push(change),
  };
  const ui = {
    frames,
    startLoading: () => undefined,
    errors: {},
    saving: (answer: Promise<unknown>) => answer,
    needToSave: () => undefined,
    backSubject: { next: back },
  } as never;
  const inputs = [{ name: 'id' }, { name: 'name', required: true }, { name: 'note' }];
  const pages = { list: 'roles', editor: 'roleEdit', data: 'roles-data', name: 'name' } as const;
  const sent: unknown[] = [];
  // Another one has the same name.
  const before = [{ id: 1, name: 'New' }];
  const others = [{ id: 8, name: 'Lost' }];
  let isLost = false;
  const editor = new RecordEditor<
    { id?: number; name?: string; note?: string },
    { id: number; name: string }[]
  >(ui, pages, inputs, buildForm(inputs, 'defined'), {
    load: async () => [...before, ...others],
    save: async (record) => {
      sent.push(record);
      if (isLost) throw undefined;
      // Hubs write names in their own way.
      return [...before, { id: 6, name: 'Other' }, { id: 7, name: 'new' }];
    },
    read: (records) => records,
    values: (record) => record,
    body: ({ name, note }) => ({ name, note }),
  });
  const save = () => editor.save(before);

  editor.open({ id: 1, name: 'Old', note: 'secret' }, 'Old', false);
  editor.open({ name: 'New' }, 'Add', false);
  // The second call finds the record in the saving set and returns, so one request goes out. Of
  // the reply, id 1 was there before and id 6 has another name, which leaves 7.
  await Promise.all([save(), save()]);
  expect(frames.title).toBe('new');
  await save();
  expect(sent).toEqual([
    { id: undefined, name: 'New', note: null },
    { id: 7, name: 'new', note: null },
  ]);
  expect(changes).toHaveLength(2);

  const saved = save();
  // Typed before the answer: the form no longer equals what was sent, so the reply must not refill
  // it.
  editor.form.patchValue({ note: 'typed meanwhile' });
  await saved;
  expect([editor.changed, editor.form.value.note]).toEqual([true, 'typed meanwhile']);

  const slow = save();
  editor.open({ name: 'Next' }, 'Add', false);
  // Busy is per record: the slow save of 7 does not hold up the new one.
  await Promise.all([slow, save()]);
  expect(sent).toContainEqual({ id: undefined, name: 'Next', note: null });

  // The hub has it, and its answer did not arrive.
  editor.open({ name: 'Lost' }, 'Add', false);
  isLost = true;
  await save();
  isLost = false;
  // The list loaded first holds id 8 under this name and `before` does not, so the retry updates 8
  // instead of making a second record.
  await save();
  expect(sent.at(-1)).toEqual({ id: 8, name: 'Lost', note: null });

  const remove = vi.fn(async () => []);
  await editor.delete(editor.selected!, remove, true);
  expect(remove).toHaveBeenCalledExactlyOnceWith(8);
  expect(back).toHaveBeenCalledOnce();
});
