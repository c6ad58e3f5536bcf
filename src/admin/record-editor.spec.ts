import { buildForm } from '../ui-kit/base/forms';
import { addedRecord, RecordEditor } from './record-editor';

it('saves a new record once, then as the one that the hub has made, with nothing of another one', async () => {
  const changes: unknown[] = [];
  const frames = { setCurrent: () => undefined, refChange: (...change: unknown[]) => changes.push(change) };
  const ui = { frames, startLoading: () => undefined, errors: {} } as never;
  const inputs = [{ name: 'id' }, { name: 'name', required: true }, { name: 'note' }];
  const pages = { list: 'roles', editor: 'roleEdit', data: 'roles-data' } as const;
  const editor = new RecordEditor<{ id?: number }>(ui, pages, inputs, buildForm(inputs, 'defined'));
  const sent: unknown[] = [];
  const save = () =>
    editor.save(
      async () => [sent.push(editor.form.getRawValue()), { id: 7 }],
      (reply) => reply[1] as { id: number },
    );

  editor.open({ id: 1 }, { id: 1, name: 'Old', note: 'secret' }, 'Old', false);
  editor.open({}, { name: 'New' }, 'New', false);
  await Promise.all([save(), save()]);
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
  editor.open({}, { name: 'Next' }, 'Next', false);
  await Promise.all([slow, save()]);
  expect(sent.at(-1)).toEqual({ id: null, name: 'Next', note: null });
});

it('knows a new record from an older one of the same name', () => {
  const [old, other, added] = [
    { id: 1, name: 'Guest' },
    { id: 2, name: 'Child' },
    { id: 3, name: 'Guest' },
  ];
  expect(addedRecord([old], [old, other, added], ({ name }) => name === 'Guest')).toBe(added);
});
