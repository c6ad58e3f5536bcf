/*
 * Runs DriverConversation on a real form and real inputs, with a host whose `send` resolves to, or
 * rejects with, a prepared reply. `talk` builds this at step 1 with the answer field already
 * filled, and `verify` sends the command of that step. The tests then compare form values,
 * recorded host calls, inputs and log entries. A test that needs a second answer changes the mock
 * between two calls, so both calls share one conversation.
 */
import { LOCALIZATION_EN as lcl } from '../../assets/texts/en';
import { DriverItem, ZoneGroup, type Catalog } from '../../core/home/catalog-items';
import { DeviceForm } from './device-form';
import { DeviceInputs } from './device-inputs';
import { DriverConversation, pictureOf, type DeviceWizardReply } from './driver-conversation';
import type { EditedDevice } from './settings';

const PNG = 'data:image/png;base64,';
const catalog = { zones: [], drivers: [], discovered: [], activeDevices: [] } as Catalog;

/**
 * The name starts filled through its default and the address starts empty, which separates filling
 * from replacing. The label and the select are there for replies that change what a field shows,
 * not its value.
 */
const SETTINGS = [
  { key: 'name_of_lamp', defaultValue: 'Lamp' },
  { key: 'address' },
  { key: 'hint', type: 'label' },
  { key: 'channel', type: 'select', items: [] },
];
const STEPS = [
  { command: 'login', params: [{ key: 'address' }] },
  { command: 'verify', command_value: 'code', save_before_command: false, params: [{ key: 'code' }] },
];

/** At the last step, which asks for a code. */
function talk(reply: DeviceWizardReply | Error, device: EditedDevice = { id: 1, ident: 'lamp' }) {
  // A fresh copy for each talk. Were the constant itself handed over, a change made in place would
  // alter both sides of a later comparison with SETTINGS and go unnoticed.
  const settings = structuredClone(SETTINGS);
  const form = new DeviceForm(
    device,
    new DriverItem(catalog, { id: 7, class_name: 'acme', settings, steps: STEPS }),
  );
  const zones = [new ZoneGroup(catalog, { id: 2, name: 'Kitchen', hub_name: 'Кухня' })];
  const inputs = new DeviceInputs(form, { lcl, language: 'en', zones, mergeChoices: () => null });
  inputs.getInputs('deviceSettings', 1);
  // The answer must hold something, or the clearing by another picture could not be seen.
  form.control('code')!.setValue('12');
  // Calls in their order, each as a name followed by its arguments: `proceed(1)` becomes
  // `['proceed', 1]`.
  const events: unknown[] = [];
  const note =
    (name: string) =>
    (...values: unknown[]) =>
      void events.push([name, ...values]);
  // The conversation reads this object anew at each command, so a test can set `ended` midway.
  // `saveBefore` changes the given device in place, because the id is looked up on that same
  // object after saving.
  const host = {
    device,
    form,
    inputs,
    subStep: 1,
    language: 'en',
    ended: false,
    send: vi.fn(() => (reply instanceof Error ? Promise.reject(reply) : Promise.resolve(reply))),
    saveBefore: vi.fn(() => Promise.resolve(Object.assign(device, { id: 9, ident: 'made' }))),
    reload: vi.fn(() => Promise.resolve()),
    proceed: note('proceed'),
    showStep: note('step'),
    busy: () => undefined,
    log: vi.fn(),
  };
  const conversation = new DriverConversation(host);
  // With id 1 and `saveFirst` off, nothing is saved beforehand. `wizardStep` makes the step number
  // 1 reach `proceed`.
  const verify = () =>
    conversation.deviceCommand({ command: 'verify', value: '12' }, { saveFirst: false, wizardStep: true });
  return { host, form, inputs, events, conversation, verify };
}

// Each row holds a reply, the values expected in the form and the exact host calls. `constructor`
// must not reach what plain objects inherit, and `force` is set there so that a filled field is
// not what stops it. With two steps, index 2 leads nowhere.
it.each<[string, DeviceWizardReply, object, unknown[]]>([
  [
    'fills what is empty',
    { name_of_lamp: 'X', address: '10.0.0.1' },
    { name_of_lamp: 'Lamp', address: '10.0.0.1' },
    [],
  ],
  ['replaces what is there when it must', { name_of_lamp: 'X', force: true }, { name_of_lamp: 'X' }, []],
  ['clears fields', { clear_fields: ['name_of_lamp', 'nobody'] }, { name_of_lamp: null }, []],
  ['knows no other fields', { constructor: 'X', nobody: 'X', force: true }, { name_of_lamp: 'Lamp' }, []],
  ['agrees', { continue: true }, {}, [['proceed', 1]]],
  ['does not agree yet', { continue: false }, {}, []],
  ['leads to another step', { goto: 0 }, {}, [['step', 0]]],
  ['leads nowhere', { goto: 2 }, {}, []],
  ['says nothing', {}, {}, []],
])('a driver that %s', async (_, reply, values, events) => {
  const { form, verify, events: seen } = talk(reply);
  await verify();
  // A partial match: rows with `{}` accept any values and test the calls alone.
  expect(form.value.params).toMatchObject(values);
  expect(seen).toEqual(events);
});

it('shows another picture with an empty answer, and the same one with what was typed', async () => {
  const { form, verify, conversation, host } = talk({
    wizard_image: `${PNG}AAAA`,
    wizard_error: { en: 'Again' },
  });
  await verify();
  expect([conversation.picture, conversation.wizardError]).toEqual([`${PNG}AAAA`, 'Again']);
  // The same picture comes again, so the typed code has to survive.
  await verify();
  expect(form.control('code')!.value).toBe('12');
  // A different picture makes the old code useless. The error goes as well, since each command
  // starts by clearing it and this reply brings none.
  host.send.mockResolvedValue({ wizard_image: `${PNG}BBBB` });
  await verify();
  expect([form.control('code')!.value, conversation.wizardError]).toEqual(['', '']);
});

// The limit counts the whole text with its prefix of 22 characters: 174,978 letters after it are
// still accepted, one more is not.
it.each([
  ['a picture', `${PNG}iVBORw0=`, true],
  ['one in capitals', 'DATA:IMAGE/JPEG;BASE64,iVBO', true],
  ['the largest', PNG + 'A'.repeat(175_000 - PNG.length), true],
  ['a larger one', PNG + 'A'.repeat(175_001 - PNG.length), false],
  ['a drawing, which could hold scripts', 'data:image/svg+xml;base64,AAAA', false],
  ['an address', 'https://example.com/a.png', false],
  ['something else', 5, false],
])('looks at %s: %s', (_, value, shown) => {
  expect(pictureOf(value)).toBe(shown ? value : '');
});

it('asks for the rooms of what was found, and sends them beside the settings', async () => {
  const { form, inputs, verify, host } = talk({
    devices: [
      { id: 'a', name: 'A', zone_id: 2 },
      { id: 5, name: 'B' },
    ],
  });
  await verify();
  // A title comes first, then one input for each thing found.
  const [heading, ...rooms] = inputs.inputs;
  expect(heading.type).toBe('title');
  expect(rooms.map(({ name, title }) => [name, title])).toEqual([
    ['a', 'A'],
    ['5', 'B'],
  ]);
  // Room choices are controls of the form group itself, named by the id as text, so they stand
  // beside `params` and 5 becomes `'5'`. Without a `zone_id` the choice starts as null.
  expect(form.value).toMatchObject({ a: 2, '5': null });
  // These rooms are matched by name: the first equals the `hub_name` of zone 2 and gets 2, while
  // Sauna matches no room and gets null.
  host.send.mockResolvedValue({
    zones: [
      { id: 'c', name: 'Кухня' },
      { id: 'd', name: 'Sauna' },
    ],
  });
  await verify();
  expect(form.value).toMatchObject({ c: 2, d: null });
});

it('gives labels their text and selects their choices, for this device alone', async () => {
  const items = [{ id: 1, title: 'One' }];
  const { form, inputs, verify } = talk({ hint: 'Press the key', update_items: { key: 'channel', items } });
  await verify();
  const made = inputs.getAdvancedInputs();
  expect(made.find(({ name }) => name === 'hint')!.text).toBe('Press the key');
  expect(made.find(({ name }) => name === 'channel')!.items).toEqual(items);
  // A second form on the same driver must still see the original settings, or one device's texts
  // and choices would show up at the next.
  expect(new DeviceForm({}, form.driver).driverSettings).toEqual(SETTINGS);
});

it('saves a new device first, and sends what it is called by then', async () => {
  const { host, conversation } = talk({}, {});
  // `saveFirst` is off, yet a device without an id is saved anyway. The ident is read only after
  // that, hence `made`.
  await conversation.deviceCommand({ command: 'locate', key: 'address' }, { saveFirst: false, reload: true });
  expect(host.send).toHaveBeenCalledWith(
    expect.objectContaining({ ident: 'made', command: 'locate', key: 'address' }),
  );
  expect(host.reload).toHaveBeenCalled();
  host.saveBefore.mockRejectedValue(new Error());
  // Forgets the first call, so that the check below is about the second command alone. That one
  // saves by default, and a rejected save ends it before anything is sent.
  host.send.mockClear();
  await conversation.deviceCommand({ command: 'locate' });
  expect(host.send).not.toHaveBeenCalled();
});

it('takes a refusal for an answer, and writes no secrets into the log', async () => {
  const failing = talk(new Error('busy'));
  await failing.verify();
  expect(failing.conversation.failed).toBe('answer');
  // `locate` is not the command of the open step, so no answer field belongs to it, and its
  // failure resets the earlier `answer` to null.
  await failing.conversation.deviceCommand({ command: 'locate' }, { saveFirst: false });
  expect(failing.conversation.failed).toBeNull();

  const { host, verify } = talk({ token: 'secret' });
  await verify();
  // The log gets the keys of a reply, not its values.
  expect(JSON.stringify(host.log.mock.calls)).toContain('token');
  expect(JSON.stringify(host.log.mock.calls)).not.toContain('secret');
});

it('does nothing with an answer that comes after the end', async () => {
  const { host, verify, events, conversation } = talk({ continue: true, wizard_error: 'Late' });
  const done = verify();
  // `verify` has run up to the waiting for `send` by now, so the end falls between question and
  // reply.
  host.ended = true;
  await done;
  expect([events, conversation.wizardError]).toEqual([[], '']);
});
