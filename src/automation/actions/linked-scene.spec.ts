/*
 * Drives the scene behind an edited rule with mocked hub calls and checks what ends up in the rule
 * and in the editor. A shared setup builds page, rule and scene, and a test replaces just the
 * calls it cares about. Several cases hold an answer back, switch the rule or the frame, and then
 * let it come, because an answer may reach only the rule that asked. Others follow a lamp rule
 * that grows into a scene, up to storing that scene and taking it back.
 */
import {
  actionsPayload,
  lampRule,
  pushRule,
  rulesPage,
  sceneRule,
  scriptsPayload,
} from '../../testing/automation';
import type { ScriptsPayload } from '../scripts/payload';
import { LinkedScene } from './linked-scene';
import { ActionsModel } from './model/actions-model';

function begin(record = sceneRule(), socket: object = {}) {
  const [rule] = new ActionsModel(actionsPayload({ actions: [record] })).actions;
  // The defaults come first, so a call given in socket replaces its spy. The default catalogue
  // holds no scenes, and a saved scene gets id 8.
  const calls = {
    getScript: vi.fn(() => Promise.resolve(scriptsPayload())),
    getScriptCatalog: vi.fn(() => Promise.resolve(scriptsPayload({ scripts: [] }))),
    saveScript: vi.fn((_body: unknown, _short: boolean): Promise<unknown> => Promise.resolve({ id: 8 })),
    ...socket,
  };
  const home = rulesPage(rule, calls);
  const scene = new LinkedScene(home.asPage);
  const steps = () => scene.selectedScript?.value.actions.map(({ parameter }) => parameter);
  /** One more thing to do. */
  const grow = async () => {
    // Has to follow the frames: a function is accepted only in 'actionScriptZoneActions', which
    // choosing a zone opens.
    await scene.addDeviceActionToScript();
    scene.selectScriptActionZone(scene.scripts!.zones[0]);
    scene.selectScriptDeviceAction(scene.scripts!.devices[0].device_functions[0]);
  };
  return { ...home, ...calls, rule, scene, steps, grow };
}

/**
 * Stands for a save of the rule that succeeds.
 */
const settled = () => Promise.resolve();

/** The hub answers when it is told to. */
function later<T>(value: T) {
  // The promise runs its executor at once, so the real resolver is in place before this function
  // returns; repeated calls share the one promise.
  let answer = () => {};
  const promise = new Promise<T>((resolve) => (answer = () => resolve(value)));
  return { call: () => promise, answer: () => answer() };
}

it('shows the scene that the rule runs, and asks for none that cannot be', async () => {
  const { scene, steps } = begin();
  const loading = scene.preloadSelectedActionScript();
  expect(scene.scriptLoading).toBe(true);
  await loading;
  expect([scene.scriptLoading, steps()]).toEqual([false, ['off']]);

  // Both '0' and 'x' come out as scene id 0, and the lamp rule runs no scene, so none of the three
  // may reach the hub.
  for (const record of [sceneRule({ action_name: '0' }), sceneRule({ action_name: 'x' }), lampRule()]) {
    const { scene: none, getScript } = begin(record);
    expect([await none.preloadSelectedActionScript(), getScript.mock.calls.length]).toEqual([null, 0]);
  }
});

it('drops an answer that comes after the user has gone on', async () => {
  const reply = later(scriptsPayload());
  const { scene, page, rule } = begin(sceneRule(), { getScript: reply.call });
  const loading = scene.preloadSelectedActionScript();
  // The copy names the same scene but is another object, and identity is what decides.
  page.selectedAction = rule.copy();
  reply.answer();
  expect([await loading, scene.selectedScript]).toEqual([null, null]);
});

it('keeps what was changed when the same scene comes late, and forgets it with the rule', async () => {
  const { scene, steps } = begin();
  await scene.preloadSelectedActionScript();
  const late = scene.preloadSelectedActionScript();
  // Changed while the second request is on its way: its answer still says 'off' and must not win.
  // After the reset the change mark is gone, and the hub's 'off' is taken again.
  scene.selectedScript!.actions[0].parameter = 'on';
  scene.markScriptChanged();
  await late;
  expect(steps()).toEqual(['on']);
  scene.reset();
  await scene.preloadSelectedActionScript();
  expect(steps()).toEqual(['off']);
});

it('offers each rule the rooms and devices of now', async () => {
  const catalogs = ['Hallway', 'Entrance'].map((name) => scriptsPayload({ zones: [{ id: 2, name }] }));
  const { scene } = begin(lampRule(), { getScriptCatalog: () => Promise.resolve(catalogs.shift()!) });
  await scene.addDeviceActionToScript();
  // Without this the first catalogue would be kept and 'Hallway' offered again.
  scene.reset();
  await scene.addDeviceActionToScript();
  expect(scene.scripts!.visibleZones.map(({ name }) => name)).toEqual(['Entrance']);
});

it('changes no scene that could not be loaded, however much of it is known from before', async () => {
  const replies = [() => Promise.reject(undefined), () => Promise.resolve(scriptsPayload())];
  const { scene, steps, frames } = begin(sceneRule(), {
    getScript: () => replies.shift()!(),
    getScriptCatalog: () => Promise.resolve(scriptsPayload()),
  });
  // Loaded first, so the catalogue knows the scene already. The failed load must still leave
  // nothing to edit, and adding a step then asks once more and gets the second reply.
  await scene.loadScriptCatalog();
  await scene.preloadSelectedActionScript();
  expect([scene.scriptLoading, scene.selectedScript]).toEqual([false, null]);
  await scene.addDeviceActionToScript();
  expect([frames.subFrameCurrent, steps()]).toEqual(['actionScriptActionZones', ['off']]);
});

it('grows a rule into a scene: the first action, then another one; the scene is stored before the rule', async () => {
  const { scene, rule, page, frames, steps, saveScript, getScriptCatalog } = begin(lampRule({ name: '' }));
  // Both calls wait for one shared catalogue request; the one that resumes second finds the frame
  // changed and stops.
  await Promise.all([scene.addDeviceActionToScript(), scene.addDeviceActionToScript()]);
  expect(getScriptCatalog).toHaveBeenCalledOnce();
  expect(frames.subFrameCurrent).toBe('actionScriptActionZones');
  scene.selectScriptActionZone(scene.scripts!.zones[0]);
  const [power] = scene.scripts!.devices[0].device_functions;
  scene.selectScriptDeviceAction(power);
  scene.selectScriptDeviceAction(power);
  // The 'on' is what the lamp rule did before, and the new step has no parameter yet. The rule
  // itself names the lamp until the save.
  expect([steps(), page.changed, rule.device_name]).toEqual([['on', undefined], true, 'lamp']);

  await scene.saveSelectedScriptIfNeeded();
  // With an empty rule name the scene is called after the action's title, which is trimmed only at
  // its ends.
  expect(saveScript.mock.calls[0][0]).toMatchObject({ name: 'Power  (on)', is_notification: false });
  expect(rule.value).toMatchObject({
    device_name: 'scripts',
    action_name: '8',
    device_id: -1,
    device_parameter: null,
    action_id: 5,
  });
  await scene.saveSelectedScriptIfNeeded();
  expect(saveScript, 'it has not changed since').toHaveBeenCalledOnce();
});

it('grows nothing for who has chosen no other action', async () => {
  const { scene, saveScript } = begin(lampRule());
  await scene.addDeviceActionToScript();
  // The catalogue only prepared a seedling. Without a chosen function it does not become
  // selectedScript, so there is nothing to store.
  await scene.saveWith(settled);
  expect([scene.selectedScript, saveScript.mock.calls.length]).toEqual([null, 0]);
});

it('grows nothing for who has gone back before the catalogue came', async () => {
  const { scene, frames } = begin(lampRule());
  const adding = scene.addDeviceActionToScript();
  frames.subFrameCurrent = 'deviceActions';
  await adding;
  expect([frames.subFrameCurrent, scene.selectedScript]).toEqual(['deviceActions', null]);
});

it('leaves the scene of the next rule alone when the catalogue comes late: somebody may be typing in it', async () => {
  const catalog = later(scriptsPayload());
  const { scene, page, rule } = begin(sceneRule(), { getScriptCatalog: catalog.call });
  await scene.preloadSelectedActionScript();
  const adding = scene.addDeviceActionToScript();
  // From here the page belongs to another rule. Were the waiting call to go on, it would wrap the
  // loaded scene in a new Script, and toBe would notice.
  page.selectedAction = rule.copy();
  scene.reset();
  const next = await scene.preloadSelectedActionScript();
  catalog.answer();
  await adding;
  expect(scene.selectedScript).toBe(next);
});

it('says when a device can take no part in scenes, and adds nothing to a message', async () => {
  // No function of the lamp in the catalogue has the code 'blink', so no first step can be made
  // and one notice appears.
  const { scene, notices } = begin(lampRule({ action_name: 'blink' }));
  await scene.addDeviceActionToScript();
  expect([scene.selectedScript, notices.length]).toEqual([null, 1]);
  const push = begin(pushRule());
  await push.scene.addDeviceActionToScript();
  expect(push.getScriptCatalog).not.toHaveBeenCalled();
});

it('finds the new scene among all that an older hub sends, and fails when it is not there', async () => {
  const older = scriptsPayload();
  const grown: ScriptsPayload['scripts'] = [...older.scripts, { id: 9, name: 'Evening' }];
  // The first reply holds scene 9, which the catalogue lacks. The second holds nothing new, so the
  // scene gets no id and the reply itself is thrown.
  const replies = [{ ...older, scripts: grown }, { ...older }];
  const save = (reply: unknown) => {
    const made = begin(lampRule(), {
      getScriptCatalog: () => Promise.resolve(older),
      saveScript: () => Promise.resolve(reply),
    });
    return made
      .grow()
      .then(() => made.scene.saveSelectedScriptIfNeeded())
      .then(() => made.rule.action_name);
  };
  expect(await save(replies[0])).toBe('9');
  await expect(save(replies[1])).rejects.toBe(replies[1]);
});

// The last entry of a row lists the expected deleteScript calls: a refusal with an error takes
// scene 8 back, an empty one leaves it, as a stored rule might be running it.
it.each([
  ['the hub refuses the rule', new Error('No conditions'), [[8]]],
  ['nobody knows whether the rule is stored', undefined, []],
])('takes a scene back that was made for nothing: %s', async (_, failure, deleted) => {
  const deleteScript = vi.fn(() => Promise.resolve());
  const { scene, saveScript, grow } = begin(lampRule(), { deleteScript });
  await grow();
  await expect(scene.saveWith(() => Promise.reject(failure))).rejects.toBe(failure);
  expect(deleteScript.mock.calls).toEqual(deleted);
  await scene.saveWith(settled);
  // A deleted scene has lost its id and is stored again, which makes 2 calls; a kept one is
  // unchanged, so it stays at 1.
  expect(saveScript).toHaveBeenCalledTimes(1 + deleted.length);
});
