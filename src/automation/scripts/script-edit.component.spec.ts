/*
 * Drives the scenes page from opening a scene to saving, deleting or running it, with the hub
 * replaced by stubs on the socket and storage. Each test calls start, which renders the page and
 * returns helpers bound to it; they open a scene or step by its button text, type into a field and
 * let time pass. Timers are fake, so nothing that waits moves on until settle or an explicit
 * advance is awaited. Tests that need another hub answer overwrite the stubs after start.
 */
import { TestBed } from '@angular/core/testing';
import { UiService } from '../../core/ui/ui.service';
import { scriptsPayload } from '../../testing/automation';
import { ScriptsComponent } from './scripts.component';

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue(undefined);
});

afterEach(() => vi.useRealTimers());

/** The scenes page, on which a scene can be opened. */
async function start(payload = scriptsPayload()) {
  const ui = TestBed.inject(UiService);
  ui.setLocalization('en');
  ui.storage.settings.animation = false;
  // Resolves with the payload the page began with, whatever was sent, so edits are checked in the
  // call's arguments and not in the list afterwards.
  const saveScript = vi.fn(() => Promise.resolve(payload));
  Object.assign(ui.storage, {
    getServerObject: () => Promise.resolve(payload),
    setServerObj: () => Promise.resolve(),
  });
  Object.assign(ui.socket, { getScripts: () => Promise.resolve(payload), saveScript });
  ui.frames.setCurrent('scripts');
  const fixture = TestBed.createComponent(ScriptsComponent);
  const element: HTMLElement = fixture.nativeElement;
  // Renders, lets 3000 ms of fake time and the promises within it run, then renders what they
  // changed. Both passes mark the view first, because setting state from a test does not mark it
  // by itself.
  const settle = async () => {
    fixture.changeDetectorRef.markForCheck();
    fixture.detectChanges();
    await vi.advanceTimersByTimeAsync(3000);
    fixture.changeDetectorRef.markForCheck();
    fixture.detectChanges();
  };
  // Clicks the first button containing the text, so the same helper opens a scene, a step or the
  // page for a new scene. The field returned is the first input on the page, which is the name
  // while the editor shows.
  const open = async (text = 'Night') => {
    [...element.querySelectorAll('button')].find((item) => item.textContent?.includes(text))!.click();
    await settle();
    return element.querySelector('input')!;
  };
  const name = (field: HTMLInputElement, text: string) => {
    // Setting value from code fires no event, so the input event is sent by hand for the form to
    // notice.
    field.value = text;
    field.dispatchEvent(new Event('input'));
  };
  await settle();
  return { ui, fixture, element, saveScript, settle, open, name };
}

it('saves a scene once, and forgets what was not saved', async () => {
  const { ui, fixture, element, saveScript, settle, open, name } = await start();
  let field = await open();
  name(field, '');
  ui.clickSave();
  await settle();
  expect([saveScript.mock.calls.length, element.textContent]).toEqual([
    0,
    expect.stringContaining('required'),
  ]);
  // Only the editor's copy loses its step here. After going back unsaved, the scene must open
  // again with its one row and its old name.
  fixture.componentInstance.selectedScript!.actions.pop();
  fixture.componentInstance.goBack();
  await settle();

  field = await open();
  expect([field.value, element.querySelectorAll('app-step-list .row').length]).toEqual(['Night', 1]);
  name(field, 'Late night');
  ui.clickSave();
  // The second click comes before the first save has been answered, and must not send anything.
  ui.clickSave();
  await settle();
  expect(saveScript).toHaveBeenCalledExactlyOnceWith(
    {
      ...scriptsPayload().scripts[0],
      name: 'Late night',
      actions: [{ device_function_id: 901, parameter: 'off', delay: '0' }],
    },
    false,
  );
  expect(ui.frames.subFrameCurrent).toBe('scripts');
});

it('shows a value of several parts in words, and sends it as it was', async () => {
  const payload = scriptsPayload();
  // An object cannot be typed back from its words, so the field is read-only and the same object
  // must go out beside the changed delay.
  const parameter = { level: 40, colour: 'red' };
  payload.scripts[0].actions = [{ device_function_id: 901, parameter }];
  const { ui, element, saveScript, settle, open, name } = await start(payload);
  await open();
  await open('Power');
  const [value, delay] = element.querySelectorAll<HTMLInputElement>('app-step-list input');
  expect([value.value, value.readOnly]).toEqual(['40, red', true]);
  name(delay, '5');
  ui.clickSave();
  await settle();
  expect(saveScript).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ actions: [{ device_function_id: 901, parameter, delay: '5' }] }),
    false,
  );
});

it.each([100, 1000])('goes back once from a deleted scene, %i ms before the hub answers', async (ms) => {
  const { ui, fixture, element, settle, open } = await start();
  let listed = scriptsPayload();
  // Filled in once deleteScript is called, so the test decides when the hub answers. The same
  // answer empties the listing, so that later requests agree with it.
  let answer = () => {};
  Object.assign(ui.socket, {
    deleteScript: () =>
      new Promise((resolve) => (answer = () => resolve((listed = scriptsPayload({ scripts: [] }))))),
    getScripts: () => Promise.resolve(listed),
  });
  // Holds one entry for each back event heard. Exactly [true] at the end means that the answer,
  // coming 100 or 1000 ms after the user went back, did not cause a second one.
  const handled: boolean[] = [];
  ui.backSub().subscribe(() => handled.push(fixture.componentInstance.goBack()));
  ui.storage.settings.animation = true;
  await open();
  element.querySelector<HTMLElement>('app-delete-button [role=button]')!.click();
  await settle();
  await settle();
  ui.clickBack();
  await vi.advanceTimersByTimeAsync(ms);
  fixture.detectChanges();
  answer();
  await settle();
  expect([handled, element.textContent]).toEqual([[true], expect.not.stringContaining('Night')]);
});

it('calls nobody back who has opened another view while a scene was saved', async () => {
  const { ui, settle, open } = await start();
  ui.storage.settings.animation = true;
  await open();
  ui.clickSave();
  // The save is still pending when the view changes; its answer must leave the rooms on the
  // screen.
  ui.frames.setCurrent('rooms');
  await settle();
  expect(ui.frames.frameCurrent).toBe('rooms');
});

it('keeps what is changed while a new scene is saved, and saves it as the same one', async () => {
  const { ui, saveScript, settle, open, name } = await start();
  const stored = scriptsPayload();
  stored.scripts.push({ id: 9, name: 'Dawn', actions: [] });
  // The answer takes 5000 ms and settle advances 3000, so the new name is typed while the save is
  // pending and the answer falls into the second settle. It lists the scene as Dawn with id 9,
  // which the next save must carry along with the newer name.
  saveScript.mockImplementationOnce(() => new Promise((resolve) => setTimeout(() => resolve(stored), 5000)));
  const field = await open('Add script');
  name(field, 'Dawn');
  ui.clickSave();
  await settle();
  name(field, 'Early dawn');
  await settle();
  expect([ui.frames.subFrameCurrent, field.value]).toEqual(['edit', 'Early dawn']);
  expect(ui.uiInteraction.hasUnsavedChanges(ui.frames)).toBe(true);
  ui.clickSave();
  await settle();
  expect(saveScript).toHaveBeenLastCalledWith(expect.objectContaining({ id: 9, name: 'Early dawn' }), false);
});

it('makes a new scene once though nobody has answered', async () => {
  const { ui, saveScript, settle, open, name } = await start();
  name(await open('Add script'), 'Dawn');
  // A rejection without a reason stands for a hub that did not answer. It may have stored the
  // scene all the same, as the listing below shows with id 9, so the second save must send that id
  // and not make another scene.
  saveScript.mockRejectedValueOnce(undefined);
  ui.clickSave();
  await settle();
  const listed = scriptsPayload({ scripts: [{ id: 9, name: 'Dawn' }] });
  Object.assign(ui.socket, { getScripts: () => Promise.resolve(listed) });
  ui.clickSave();
  await settle();
  const ids = saveScript.mock.calls.map(([scene]: { id?: number }[]) => scene.id);
  expect(ids).toEqual([undefined, 9]);
});

it('follows what others make of the open scene until somebody types', async () => {
  const { fixture, settle, open, name } = await start();
  const hear = async (text: string) => {
    // Plays a change made elsewhere to scene 5. The first reaches the field because nothing was
    // typed; after typing, the user's text wins.
    fixture.componentInstance.update(scriptsPayload({ scripts: [{ id: 5, name: text }] }));
    await settle();
  };
  const field = await open();
  await hear('Late night');
  expect(field.value).toBe('Late night');
  name(field, 'Mine');
  await hear('Theirs');
  expect(field.value).toBe('Mine');
});

it('takes only a number within its range where the hub names one', async () => {
  const payload = scriptsPayload();
  // With both limits set, the step gets a number field and shows its range. Empty text is refused
  // as missing and 500 as invalid, each without a call to the hub; 50 lies within 0 to 100 and is
  // sent.
  Object.assign(payload.devices[0].device_functions[0], { valueMin: 0, valueMax: 100 });
  payload.scripts[0].actions![0].parameter = 40;
  const { ui, element, saveScript, settle, open, name } = await start(payload);
  await open();
  await open('Power');
  const value = element.querySelector<HTMLInputElement>('app-step-list input')!;
  expect([value.type, element.textContent]).toEqual(['number', expect.stringContaining('0 – 100')]);
  for (const [text, refusal] of [
    ['', 'This field is required'],
    ['500', 'This field is not valid'],
  ]) {
    name(value, text);
    ui.clickSave();
    await settle();
    expect([saveScript.mock.calls.length, element.textContent]).toEqual([
      0,
      expect.stringContaining(refusal),
    ]);
  }
  name(value, '50');
  ui.clickSave();
  await settle();
  expect(saveScript).toHaveBeenCalledOnce();
});

it('begins a scene at once, only once for two quick taps, and again though nobody has answered', async () => {
  const { ui, element, settle } = await start();
  // This promise never settles, so the third tap can work only if the button is released by time
  // and not by the answer.
  const runScript = vi.fn<() => Promise<unknown>>(() => new Promise(() => {}));
  Object.assign(ui.socket, { runScript });
  const play = element.querySelector<HTMLElement>('[aria-label="Run script: Night"]')!;
  play.click();
  play.click();
  expect(runScript).toHaveBeenCalledExactlyOnceWith(5);
  await settle();
  play.click();
  expect(runScript).toHaveBeenCalledTimes(2);
});
