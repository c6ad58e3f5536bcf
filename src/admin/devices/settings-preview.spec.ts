/*
 * Drives SettingsPreview with fake timers and a host that leaves every question open until the
 * test settles it. `start` connects the form's changes to the scheduling, as a wizard would, and
 * collects the questions in `asked`. A test chooses values, lets the pause run out, then answers
 * or refuses in the order it wants, which makes overlapping requests repeatable. The last table
 * tests `keptChoice` by itself.
 */
import { DriverItem, type Catalog } from '../../core/home/catalog-items';
import type { DriverSetting } from '../../core/records/catalogue';
import { DeviceForm } from './device-form';
import { keptChoice, SettingsPreview } from './settings-preview';

type Ask = {
  params: Record<string, unknown>;
  answer(settings?: DriverSetting[]): Promise<void>;
  refuse(): Promise<void>;
};

function start(params: Record<string, unknown> = {}) {
  const catalog = { zones: [], drivers: [], discovered: [], activeDevices: [] } as Catalog;
  // Only `mode` is sent to the hub; a change of `note` leaves the signature as it was.
  const settings = [{ key: 'mode', params: { refresh_settings: true } }, { key: 'note' }];
  const form = new DeviceForm({ id: 1, params }, new DriverItem(catalog, { id: 7, settings }));
  const asked: Ask[] = [];
  const preview: SettingsPreview = new SettingsPreview({
    form,
    ask: (params) =>
      new Promise((resolve, reject) => {
        // Advancing by zero still lets waiting promise callbacks run, so the answer is applied,
        // and a queued request has asked, before the test goes on.
        const settle = () => vi.advanceTimersByTimeAsync(0).then(() => undefined);
        asked.push({
          params,
          answer: (settings_ex = []) => (resolve({ settings_ex }), settle()),
          refuse: () => (reject(new Error()), settle()),
        });
      }),
    applied: () => undefined,
  });
  form.group.valueChanges.subscribe(() => preview.scheduleSettingsPreview());
  const choose = (value: unknown, key = 'mode') => form.control(key)!.setValue(value);
  // Has to cover the PAUSE of the preview, or no question is sent.
  const pause = () => vi.advanceTimersByTimeAsync(250);
  return { form, preview, asked, choose, pause };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('asks once for several quick choices, and not for what nothing depends on', async () => {
  const { asked, choose, pause } = start();
  // Each choice restarts the timer, so only `c` is left when it runs out.
  for (const mode of ['a', 'b', 'c']) choose(mode);
  await pause();
  await asked[0].answer();
  choose('text', 'note');
  await pause();
  expect(asked.map(({ params }) => params)).toEqual([{ mode: 'c' }]);
});

it('has one question on its way, and takes only the answer to the last one', async () => {
  const { form, preview, asked, choose, pause } = start();
  choose('a');
  await pause();
  choose('b');
  await pause();
  // The second request exists already but waits for the first one to settle.
  expect(asked.length).toBe(1);
  await asked[0].answer([{ key: 'old' }]);
  expect(form.control('old')).toBeUndefined();
  expect(asked[1].params).toEqual({ mode: 'b' });
  // This does not raise the revision, so the answer on its way still counts.
  choose('typed meanwhile', 'note');
  await asked[1].answer([{ key: 'new', defaultValue: 5 }]);
  expect(form.value.params).toEqual({ mode: 'b', note: 'typed meanwhile', new: 5 });
  expect(preview.settingsPreviewPending).toBe(false);
});

it('puts a field aside that is not asked for at the moment, with what was typed', async () => {
  const saved = { settings_ex: [{ key: 'pause', params: { refresh_settings: true } }], pause: 3 };
  const { form, asked, choose, pause } = start(saved);
  // Only a field that has a control can be put aside.
  form.addSetting({ key: 'pause' });
  choose('heat');
  await pause();
  await asked[0].answer([]);
  expect(form.value.params).toEqual({ mode: 'heat', note: null });
  choose('cool');
  await pause();
  // Though gone from the form, the field still counts as a choice with `refresh_settings`, so its
  // 3 is sent along.
  expect(asked[1].params).toEqual({ mode: 'cool', pause: 3 });
  await asked[1].answer([{ key: 'pause' }]);
  expect(form.value.params['pause']).toBe(3);
});

it('says that it has failed, keeps the choices, and asks anew when the user saves', async () => {
  const { form, preview, asked, choose, pause } = start();
  choose('a');
  await pause();
  await asked[0].refuse();
  expect([preview.failed, preview.settingsPreviewPending, form.control('mode')!.value]).toEqual([
    true,
    false,
    'a',
  ]);
  // Not awaited here: it settles only after `asked[1]` is answered below.
  const saved = preview.requestSettingsPreview();
  await vi.advanceTimersByTimeAsync(0);
  await asked[1].answer();
  expect([await saved, preview.failed]).toEqual([true, false]);
  // After a success the finished request is kept and handed out again, so there is no third
  // question; a failed one is dropped.
  expect(await preview.requestSettingsPreview()).toBe(true);
  expect(asked.length).toBe(2);
});

it('takes no answer after its end', async () => {
  const { form, preview, asked, choose, pause } = start();
  choose('a');
  await pause();
  // Raises the revision, which makes the open question outdated.
  preview.resetSettingsPreview();
  await asked[0].answer([{ key: 'late' }]);
  expect(form.control('late')).toBeUndefined();
});

/**
 * `driver_types` is the number of ids, so `offers('a')` and `offers('b')` count as the same
 * selection of devices, while `offers('a', 'b')` counts as another.
 */
const offers = (...ids: string[]): DriverSetting => ({
  driver_types: [ids.length],
  items: ids.map((id) => ({ id })),
});

// Choices are checked against the items only when the selection differs: `a` survives
// `offers('b')` after `offers('a')`, but not after `offers('a', 'b')`. An empty text stays as it
// is instead of becoming null.
it.each<[string, unknown, DriverSetting, DriverSetting | undefined, unknown]>([
  ['what is still offered', ['a', 'b'], { ...offers('b'), multi: true }, offers('a', 'b'), ['b']],
  ['nothing that is gone', 'a', offers('b'), offers('a', 'b'), null],
  ['the choice, as long as the devices are chosen the same way', 'a', offers('b'), offers('a'), 'a'],
  ['the first of several', ['a', 'b'], offers('a', 'b'), undefined, 'a'],
  ['one as a list', 'a', { ...offers('a'), multi: true }, undefined, ['a']],
  ['an empty text', '', offers('a'), undefined, ''],
])('keeps %s', (_, value, setting, before, kept) => {
  expect(keptChoice(value, setting, before)).toEqual(kept);
});
