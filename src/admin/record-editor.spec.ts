import { buildForm } from '../ui-kit/base/forms';
import { RecordEditor } from './record-editor';

it('saves a new record once, then as the one that the hub has made, with nothing of another one', async () => {
  const changes: unknown[] = [];
  const frames = {
    title: 'Add',
    subFrameCurrent: 'roleEdit',
    setCurrent: () => undefined,
    refChange: (...change: unknown[]) => changes.push(change),
  };
  const ui = { frames, startLoading: () => undefined, errors: {} } as never;
  const inputs = [{ name: 'id' }, { name: 'name', required: true }, { name: 'note' }];
  const pages = { list: 'roles', editor: 'roleEdit', data: 'roles-data', name: 'name' } as const;
  const editor = new RecordEditor(ui, pages, inputs, buildForm(inputs, 'defined'));
  const sent: unknown[] = [];
  // Another one has the same name.
  const before = [{ id: 1, name: 'New' }];
  const save = () =>
    editor.save(
      async () => sent.push(editor.form.getRawValue()),
      before,
      () => [...before, { id: 6, name: 'Other' }, { id: 7, name: 'New' }],
    );

  editor.open({ id: 1 }, { id: 1, name: 'Old', note: 'secret' }, 'Old', false);
  editor.open({}, { name: 'New' }, 'Add', false);
  await Promise.all([save(), save()]);
  expect(frames.title).toBe('New');
  await save();
  expect(sent).toEqual([
    { id: null, name: 'New', note: null },
    { id: 7, name: 'New', note: null },
  ]);
  expect(changes).toHaveLength(2);

  const saving = save();
  editor.form.patchValue({ note: 'typed meanwhile' });
  await saving;
  expect(editor.changed).toBe(true);

  const slow = save();
  editor.open({}, { name: 'Next' }, 'Add', false);
  await Promise.all([slow, save()]);
  expect(sent.at(-1)).toEqual({ id: null, name: 'Next', note: null });
});
