/*
 * Plays a refused save, an unanswered one and two later ones with the same draft, which is what
 * the memory of lost saves hangs on.
 */
import { saveOnce } from './save-once';

it('makes a new record once, also when the hub has it and its answer was lost', async () => {
  const before = [{ id: 1, name: 'Lamp' }];
  const hub = [...before, { id: 2, name: 'Other' }, { id: 3, name: ' lamp' }];
  const list = vi.fn(async () => hub);
  const draft: { id?: number | null } = {};
  for (const failure of [new Error('refused'), undefined]) {
    await expect(saveOnce(draft, 'Lamp', before, list, () => Promise.reject(failure))).rejects.toBe(failure);
  }
  expect(list, 'a refusal leaves nothing to look for').not.toHaveBeenCalled();
  // It may get another name meanwhile.
  await saveOnce(draft, 'Pantry', hub, list, async () => expect(draft.id).toBe(3));
  // The draft has its id by now, so the list is not asked again.
  await saveOnce(draft, 'Pantry', hub, list, async () => undefined);
  expect(list).toHaveBeenCalledOnce();
});
