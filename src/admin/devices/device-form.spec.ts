/*
 * Builds a device's form and its inputs over a made-up driver, renders nothing, and checks what
 * would be saved and which fields would show. `edit` joins the two objects and makes the inputs of
 * the final settings once, so a test starts from a filled form. From there it sets controls,
 * preview settings or newer device values by hand. The inputs don't follow by themselves: after a
 * change the test runs the check or makes them again before it reads them.
 */
import { LOCALIZATION_EN as lcl } from '../../assets/texts/en';
import { DriverItem, ZoneGroup, type Catalog } from '../../core/home/catalog-items';
import type { DriverSetting } from '../../core/records/catalogue';
import { DeviceForm } from './device-form';
import { DeviceInputs } from './device-inputs';
import { checkInputs, type EditedDevice } from './settings';

const catalog = { zones: [], drivers: [], discovered: [], activeDevices: [] } as Catalog;

/**
 * `settings` belong to the driver; a device brings its own in `device.settings`. A device without
 * an id counts as new and takes its name from the driver.
 */
function edit(settings: DriverSetting[], device: EditedDevice = {}, driver: object = {}) {
  const item = new DriverItem(catalog, {
    id: 7,
    class_name: 'acme',
    name: 'Acme',
    icon: 'hub',
    settings,
    ...driver,
  });
  const form = new DeviceForm(device, item);
  const zones = [new ZoneGroup(catalog, { id: 2, name: 'Kitchen' })];
  const inputs = new DeviceInputs(form, { lcl, language: 'en', zones, mergeChoices: () => null });
  inputs.updateSettings('settingsMain');
  return {
    form,
    inputs,
    zones,
    // Reads the list at each call, because `updateSettings` puts a new array in its place. It
    // looks at `hidden2` alone, not at `hidden`.
    names: () => inputs.advancedInputs.filter(({ hidden2 }) => !hidden2).map(({ name }) => name),
  };
}

/**
 * It has no default, so a device without an icon of its own gets the driver's, 'hub'.
 */
const icon = { key: 'icon', type: 'select' };

it('saves settings under params, all else beside them, hidden ones too, and no answers', () => {
  const { form } = edit(
    [icon, { key: 'address' }, { key: 'token', hidden: true, defaultValue: 'x' }],
    {
      id: 5,
      ident: 'lamp',
      name: 'Lamp',
      zone_id: 2,
      params: { address: '10.0.0.1', other: 1 },
      settings: [{ key: 'own', defaultValue: 0 }],
    },
    { steps: [{ command: 'verify', command_value: 'code', params: [{ key: 'code' }] }] },
  );
  // The control for 'code' exists only from here on; the constructor makes none for answers.
  form.setAnswer(form.driver.steps[0]);
  form.control('code')!.setValue('1234');
  // `other` is dropped because no setting has that key, and 'code' because a step names it as its
  // answer. `token` is missing from the params and takes its default; `own` keeps 0, as only null
  // and undefined fall through to null.
  expect(form.value).toEqual({
    driver_id: 7,
    ident: 'lamp',
    zone_id: 2,
    name: 'Lamp',
    params: { icon: 'hub', address: '10.0.0.1', token: 'x', own: 0 },
  });
});

it('keeps nothing of the last device', () => {
  const settings = [icon, { key: 'address' }];
  expect(edit(settings, { id: 1, params: { address: '10.0.0.1', icon: 'light' } }).form.value.params).toEqual(
    {
      icon: 'light',
      address: '10.0.0.1',
    },
  );
  expect(edit(settings, { id: 2, params: {} }).form.value.params).toEqual({ icon: 'hub', address: null });
});

it('asks a new device without steps only for what it needs at first', () => {
  const settings = ['icon', 'address', 'port', 'disabled', 'push_offline', 'summary', 'parent_id'].map(
    (key) => ({ key }),
  );
  const ask = (driver: object, device = {}) =>
    edit(settings, device, driver)
      .inputs.getInputs('deviceSettings', 0)
      .map(({ name }) => name);
  // 'icon' and 'disabled' are put off by name and 'push_offline' by its prefix; 'summary' is left
  // out on this page alone.
  expect(ask({})).toEqual(['address', 'port', 'parent_id']);
  expect(ask({ find_devices_support: true, select_parent_support: true })).toEqual(['port']);
  // Having an id is enough to ask for the address again, even though the driver can find devices.
  expect(ask({ find_devices_support: true }, { id: 1 })).toEqual(['address', 'port', 'parent_id']);
});

it('makes of a step its answer, settings of the driver and explanations', () => {
  const params = [
    { key: 'help', text: { en: 'Look at :url.', ru: '' }, url: 'https://example.com' },
    { key: 'address' },
    { key: 'code', name: { ru: 'Код' } },
  ];
  const steps = [
    { command: 'a', command_value: 'first', params: [{ key: 'first' }] },
    { command: 'b', command_value: 'code', params },
    { command: 'c', command_value: 'code', params: [{ key: 'code' }] },
  ];
  const { form, inputs } = edit([{ key: 'address', name: 'Address' }], {}, { steps });
  // Opens the first step so that 'first' has a control, which the next step must then remove.
  inputs.getInputs('deviceSettings', 0);
  const [help, address, code] = inputs.getInputs('deviceSettings', 1);
  expect(help.text).toContain('Look at <a');
  expect([address.title, code.title, code.required]).toEqual(['Address', 'Код', true]);
  expect([form.control('first'), form.control('code')?.value]).toEqual([undefined, '']);
  // Another question wants another answer.
  form.control('code')!.setValue('1234');
  // Both steps call their answer 'code'. The control of the earlier step is removed before a new
  // one is added, so '1234' does not carry over.
  inputs.getInputs('deviceSettings', 2);
  expect(form.control('code')?.value).toBe('');
  // Nobody can answer there, so nothing may wait for it.
  inputs.getInputs('deviceFinalSettings', 2);
  expect(form.control('code')).toBeUndefined();
});

it('shows and hides by what the form holds: a number is its text, and a rule about nothing changes nothing', () => {
  const { form, inputs, names } = edit([
    { key: 'mode', defaultValue: 1 },
    { key: 'second', visibleField: 'mode', visibleFieldValue: 2 },
    { key: 'none', visibleField: 'mode', visibleFieldEmptyValue: true },
    { key: 'any', visibleField: 'mode' },
    { key: 'stray', visibleField: 'nowhere', defaultValue: 'x' },
  ]);
  // `mode` holds 1: 'second' wants 2 and 'none' wants it empty, so both are hidden. 'stray' stays
  // because the form has no control called 'nowhere'.
  expect(names()).toEqual(['mode', 'any', 'stray']);
  form.control('mode')!.setValue('2');
  checkInputs(inputs.advancedInputs, form.group);
  expect(names()).toEqual(['mode', 'second', 'any', 'stray']);
  form.control('mode')!.setValue(null);
  checkInputs(inputs.advancedInputs, form.group);
  expect(names()).toEqual(['mode', 'none', 'stray']);
});

it('leaves the fields in place when the hub works out others: somebody may be typing into them', () => {
  const { form, inputs } = edit([icon, { key: 'mode', common: true }, { key: 'note' }]);
  const before = [...inputs.commonInputs, ...inputs.advancedInputs];
  form.previewSettings = [{ key: 'note', hidden: true }, { key: 'pause' }];
  inputs.updateSettings('settingsMain');
  const after = [...inputs.commonInputs, ...inputs.advancedInputs];
  // Positions of the same objects: name, zone, icon and `mode` are the common inputs 0 to 3,
  // `note` is 4, and `pause` is new, hence -1.
  expect(after.map((input) => before.indexOf(input))).toEqual([0, 1, 2, 3, 4, -1]);
  expect(after[4].hidden).toBe(true);
  form.previewSettings = [];
  inputs.updateSettings('settingsMain');
  // The kept `note` object still carries `hidden: true` from the last round; it is reset to false
  // before the fresh fields are copied onto it.
  expect(inputs.advancedInputs.map(({ name, hidden }) => [name, hidden])).toEqual([['note', false]]);
});

it('lets a hidden setting of the device hide the one of its driver, and nothing hidden hold back a save', () => {
  const settings = [
    { key: 'a', required: true },
    { key: 'b', required: true, visibleField: 'c' },
    { key: 'c' },
  ];
  // The name is needed here: a device with an id does not borrow the driver's, and an empty
  // required name would be among the failing inputs.
  const { form, inputs, names } = edit(settings, {
    id: 1,
    name: 'Lamp',
    settings: [{ key: 'a', hidden: true }],
  });
  expect(names()).toEqual(['c']);
  // The controls of 'a' and 'b' are empty and required, yet both inputs are hidden and so are
  // passed over.
  expect(inputs.failing).toEqual([]);
  form.control('c')!.setValue('x');
  inputs.check();
  expect(names()).toEqual(['b', 'c']);
  expect(inputs.failing.map(({ name }) => name)).toEqual(['b']);
});

it('shows headings and explanations that have no key', () => {
  const steps = [{ params: [{ text: 'Press the button on the bridge' }] }];
  const { inputs } = edit(
    [icon, { type: 'title', name: 'Network' }, { type: 'text', name: '?' }],
    {},
    { steps },
  );
  expect(inputs.advancedInputs.map(({ title }) => title)).toEqual(['Network']);
  expect(inputs.getInputs('deviceSettings', 0)).toMatchObject([
    { type: 'html', text: 'Press the button on the bridge' },
  ]);
});

it('follows a device that somebody else changes, and keeps what was typed here until its driver knows better', () => {
  const device = { id: 1, name: 'Lamp', zone_id: 2, params: { address: 'a', token: 'old' } };
  const { form } = edit([{ key: 'address' }, { key: 'token' }], device);
  form.control('address')!.setValue('typed');
  const newer = { name: 'Light', zone_id: 3, params: { address: 'b', token: 'new' } };
  form.takeDevice(newer, false);
  // Each control is compared with the old device before the new values are copied in. 'typed'
  // differs from 'a' and stays; 'old' is unchanged and gives way to 'new'.
  expect(form.value).toMatchObject({ name: 'Light', zone_id: 3, params: { address: 'typed', token: 'new' } });
  form.takeDevice(newer, true);
  // With `true` the settings no longer count as changed, so 'typed' is lost. A changed name or
  // zone would still be kept, as neither is a setting here.
  expect(form.value.params['address']).toBe('b');
});

it('takes over whom others let see a device, also when the field has only been looked at', () => {
  const { form } = edit([{ key: 'access_user_ids' }], { id: 1, name: 'Lock', params: {} });
  // A select for several makes a list of nothing as soon as it is shown.
  form.control('access_user_ids')!.setValue([]);
  // The empty list and the saved null both compare as null, so the field counts as untouched and
  // takes [2].
  form.takeDevice({ name: 'Lock', params: { access_user_ids: [2] } }, false);
  expect(form.value.params['access_user_ids']).toEqual([2]);
});

it('saves no room that was chosen and is no more, whichever tab is open', () => {
  const { form, inputs, zones } = edit([]);
  form.control('zone_id')!.setValue(2);
  // The inputs hold this very array, so the swap reaches them at the next update. Room 2 was
  // offered before and is not now, which clears the choice.
  zones[0] = new ZoneGroup(catalog, { id: 3, name: 'Attic' });
  // The zone is a common input, and those are made again whatever tab is passed.
  inputs.updateSettings('settingsAdvanced');
  expect(form.value['zone_id']).toBeNull();
});
