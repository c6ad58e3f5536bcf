/*
 * Checks ScriptsModel without a page: how it merges replies, names the parts of a step, judges
 * values and builds what is sent.
 */
import { scriptsPayload } from '../../testing/automation';
import { ScriptsModel } from './scripts-model';

it('keeps the rows of its list through replies, and puts new scenes behind', () => {
  const scene = (id: number, name: string) => ({ id, name });
  const model = new ScriptsModel(scriptsPayload({ scripts: [scene(5, 'Night'), scene(6, 'Day')] }));
  const [night] = model.visibleScripts;
  // The reply drops Day, renames Night and lists New first. The visible list keeps its own order
  // and the same row object for id 5, while scripts follows the hub's order, hence index 1.
  model.update(scriptsPayload({ scripts: [scene(7, 'New'), scene(5, 'Late')] }));
  expect(model.visibleScripts.map(({ name }) => name)).toEqual(['Late', 'New']);
  expect(model.visibleScripts[0]).toBe(night);
  expect(night.script).toBe(model.scripts[1]);
});

it('knows who takes a step, and says so when nobody does', () => {
  const { scripts, visibleZones } = new ScriptsModel(
    scriptsPayload({
      scripts: [
        { id: 5, name: 'Night', actions: [{ device_function_id: 901 }, { device_function_id: 902 }] },
      ],
      zones: [
        { id: 2, name: 'Hallway' },
        { id: 3, name: 'Empty' },
      ],
    }),
  );
  // No device has function 902, so its step falls back to unknown names and a close icon instead
  // of failing. The zone without devices is not offered.
  const lines = scripts[0].actions.map((step) => [
    step.device.name,
    step.zone.name,
    step.device_function.name,
    step.deviceIcon,
    Object.keys(step.deviceIconColor)[0],
  ]);
  expect(lines).toEqual([
    ['Lamp', 'Hallway', 'Power', 'light', 'room-3-inactive'],
    [undefined, 'unknown', 'unknown', 'close', 'room-0-active'],
  ]);
  expect(visibleZones.map(({ name }) => name)).toEqual(['Hallway']);
});

it.each([
  [null, '', false],
  [0, '0', false],
  [{ r: 1, g: { deep: 1 }, b: null, mode: 'soft' }, '1, soft', true],
])('shows the value %o as "%s"', (parameter, text, hasDelay) => {
  // Of an object only the plain values on its top level are shown: the nested object and the null
  // are dropped, leaving 1 and soft. Zero is a value and not empty.
  const model = new ScriptsModel(scriptsPayload());
  const step = model.newAction({ device_function_id: 901, parameter, delay: hasDelay ? '2' : '0' });
  expect([step.displayParameter, step.hasDelay]).toEqual([text, hasDelay]);
});

it('sends numbers as the hub reads them, and texts as they were typed', () => {
  const payload = scriptsPayload();
  payload.devices[0].device_functions.push({
    id: 902,
    code: 'level',
    name: 'Level',
    valueMin: -30,
    valueMax: 30,
  });
  const model = new ScriptsModel(payload);
  const scene = model.newScript();
  const add = (device_function_id: number, parameter: unknown, delay?: unknown) =>
    scene.actions.push(model.newAction({ device_function_id, parameter, delay }));
  // Function 902 has a range, so its decimal comma becomes a point; 901 has none and keeps 20,5 as
  // text.
  add(902, '-21,5', '0,5');
  add(901, '20,5', 1);
  // Empty, missing, above 30 and not a number are all wrong; 0 lies within -30 to 30 and is
  // accepted.
  for (const parameter of ['', undefined, '500', 'warm', 0]) add(902, parameter);
  const sent = scene.value.actions.slice(0, 2).map(({ parameter, delay }) => [parameter, delay]);
  expect(sent).toEqual([
    ['-21.5', '0.5'],
    ['20,5', 1],
  ]);
  expect(scene.actions.map(({ isWrong }) => isWrong)).toEqual([false, false, true, true, true, true, false]);
});

it('sends a scene without the ids of its steps, and a new one without its own', () => {
  const model = new ScriptsModel(scriptsPayload());
  // Comparing JSON text also fixes the order of the fields and leaves out undefined ones, such as
  // the id of a new scene.
  expect(JSON.stringify(model.scripts[0].copy().value)).toBe(
    '{"id":5,"name":"Night","is_notification":false,' +
      '"actions":[{"device_function_id":901,"parameter":"off","delay":"0"}]}',
  );
  expect(JSON.stringify(model.newScript().value)).toBe('{"actions":[]}');
});
