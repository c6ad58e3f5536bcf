/*
 * Drives the automation page through its buttons, with a played hub and a played clock, and checks
 * which page is shown, what the editor holds and what the hub was asked. A test begins with start,
 * which replaces the calls of the store and the socket before it creates the component. After
 * that, time passes only through settle, which click also uses, so a test decides whether two
 * events overlap or follow each other. News from the hub is played by clickReload with a whole
 * payload.
 */
import { TestBed } from '@angular/core/testing';
import { UiService } from '../../core/ui/ui.service';
import { actionsPayload, condition, lampRule, pushRule, TIME } from '../../testing/automation';
import { ActionsComponent } from './actions.component';

beforeEach(() => {
  // Answers with a delay and moving pages depend on timers. The clock stands still until a test
  // moves it on, so the order of events is the same in every run.
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue(undefined);
});

afterEach(() => vi.useRealTimers());

/** The page as the main screen shows it, on a hub that the test plays. */
async function start(calls: object = {}) {
  const ui = TestBed.inject(UiService);
  ui.setLocalization('en');
  // Tests about pages that are still moving switch the animation on again after start.
  ui.storage.settings.animation = false;
  const copies: unknown[] = [];
  // The store has no earlier copy to offer, and what the page writes to it is collected in copies.
  Object.assign(ui.storage, {
    getServerObject: () => Promise.resolve(undefined),
    setServerObj: (_: string, copy: unknown) => Promise.resolve(void copies.push(copy)),
  });
  // A test's own calls come last and so replace the defaults. The defaults are spies whose calls
  // can be counted and whose answers can be changed later; a plain function handed in is not.
  Object.assign(ui.socket, {
    getActions: vi.fn(() => Promise.resolve(actionsPayload())),
    saveAction: vi.fn(() => Promise.resolve({ ok: true })),
    ...calls,
  });
  ui.frames.setCurrent('actions');
  const fixture = TestBed.createComponent(ActionsComponent);
  const page = fixture.componentInstance;
  ui.backSub().subscribe(() => page.goBack());
  // Draws, lets the time pass with the promises that settle in it, and draws again what has come.
  // Without markForCheck, a component that checks only on demand could be skipped.
  const settle = async (ms = 3000) => {
    fixture.changeDetectorRef.markForCheck();
    fixture.detectChanges();
    await vi.advanceTimersByTimeAsync(ms);
    fixture.changeDetectorRef.markForCheck();
    fixture.detectChanges();
  };
  const click = async (text: string) => {
    const places = 'button, [role=button]';
    const buttons = [...(fixture.nativeElement as HTMLElement).querySelectorAll<HTMLElement>(places)];
    // Takes the first button in page order whose text contains the words, upper and lower case
    // told apart. When there is none, the click throws and the test fails there.
    buttons.find((button) => button.textContent?.includes(text))!.click();
    await settle();
  };
  await settle();
  return {
    ui,
    page,
    copies,
    settle,
    click,
    socket: ui.socket,
    element: fixture.nativeElement as HTMLElement,
  };
}

it('saves a rule once, however often it is asked to, and goes back to its device', async () => {
  const { ui, page, settle, click, socket, copies } = await start();
  expect(JSON.stringify(copies[0])).not.toContain('"value":"off"');
  await click('Hallway');
  await click('Lamp');
  await click('Evening');
  expect([page.selectedDevice?.name, ui.frames.subFrameCurrent]).toEqual(['Lamp', 'action']);
  ui.clickSave();
  // No settle in between: the second request comes while the first is still under way.
  ui.clickSave();
  await settle();
  expect(socket.saveAction).toHaveBeenCalledExactlyOnceWith(lampRule());
  // The list is asked for twice: when the page opens, and after the saving.
  expect([ui.frames.subFrameCurrent, vi.mocked(socket.getActions).mock.calls.length]).toEqual([
    'deviceActions',
    2,
  ]);
});

it('opens a rule as it was saved, also before the hub lists it so', async () => {
  const { ui, page, settle, click, socket } = await start();
  for (const name of ['Hallway', 'Lamp', 'Evening']) await click(name);
  page.selectedAction!.name = 'Late evening';
  // The hub accepts the rule, but any list asked for from then on never comes. The new name can
  // therefore not be learned from the hub.
  vi.mocked(socket.saveAction).mockImplementation(() => {
    vi.mocked(socket.getActions).mockReturnValue(new Promise(() => {}));
    return Promise.resolve({ ok: true });
  });
  ui.clickSave();
  await settle();
  // "Evening" does not match "Late evening", so the row found here still bears the old name, while
  // the editor must open with the new one.
  await click('Evening');
  expect(page.selectedAction?.name).toBe('Late evening');
});

it('leads through the pages of a new condition and back, and keeps nothing that was not finished', async () => {
  const { ui, page, settle, click } = await start();
  const pages: unknown[] = [];
  ui.frames.frameSub().subscribe(() => pages.push(ui.frames.subFrameCurrent));
  await click('Add automation');
  await click('Condition');
  await click('By time');
  for (const _ of [1, 2]) {
    page.goBack();
    await settle();
  }
  await click('Condition');
  await click('By condition');
  await click('Hallway');
  // Four steps back: from the devices of the room to the rooms, to the choice of condition, to the
  // rule, and to the list of devices.
  for (const _ of [1, 2, 3, 4]) {
    page.goBack();
    await settle();
  }
  expect(pages).toEqual([
    'action',
    'actionChooseCondition',
    'actionZoneConditionByTime',
    'actionChooseCondition',
    'action',
    'actionChooseCondition',
    'actionZoneConditions',
    'actionZoneConditionDevices',
    'actionZoneConditions',
    'actionChooseCondition',
    'action',
    'devices',
  ]);
  // The unfinished rule is dropped, and false says that the page has nothing left to go back from.
  expect([page.selectedAction, page.goBack()]).toEqual([null, false]);
});

it('keeps the rule in its editor when the hub refuses it, and calls nobody back who has gone on', async () => {
  let answer: ((reply: unknown) => void) | undefined;
  // Handed out in order: the first saving fails at once, the second stays open until the test
  // calls answer.
  const refusals = [Promise.reject(new Error()), new Promise((resolve) => (answer = resolve))];
  const { ui, page, settle, click } = await start({ saveAction: () => refusals.shift() });
  await click('Hallway');
  await click('Lamp');
  await click('Evening');
  page.selectedAction!.name = 'Late';
  ui.clickSave();
  await settle();
  expect([ui.frames.subFrameCurrent, page.selectedAction?.name]).toEqual(['action', 'Late']);

  ui.clickSave();
  // The user leaves the editor while the saving is still unanswered.
  page.goBack();
  await settle();
  // The late reply brings a new list, which is taken over, but the user stays on the page he went
  // to.
  answer!(actionsPayload({ actions: [lampRule({ name: 'Late' })] }));
  await settle();
  expect(ui.frames.subFrameCurrent).toBe('deviceActions');
  expect(page.actions?.actions[0].name).toBe('Late');
});

it('does not list a deleted rule again because an older answer is late', async () => {
  const deleteAction = () => Promise.resolve(actionsPayload({ actions: [] }));
  const { page, settle, socket } = await start({ deleteAction });
  // Asked for before the deletion and answered after 2000 ms with the rule still in it. The 3000
  // ms of settle let it arrive after the deletion's own answer, and it must be dropped.
  const late = new Promise((resolve) => setTimeout(() => resolve(actionsPayload()), 2000));
  vi.mocked(socket.getActions).mockReturnValueOnce(late);
  void page.getActions();
  // The brackets reach a method that TypeScript does not let a test call by its plain name.
  await page['deleteAction'](page.actions!.actions[0]);
  await settle();
  expect(page.actions!.actions).toEqual([]);
});

it('goes back once from a deleted rule, also when the user is faster', async () => {
  const { ui, settle, click } = await start({ deleteAction: () => Promise.resolve(actionsPayload()) });
  ui.storage.settings.animation = true;
  for (const name of ['Hallway', 'Lamp', 'Evening', 'Delete']) await click(name);
  // With the 3000 ms of the click, 5100 ms have passed since "Delete" was pressed. The user's step
  // back and the page's own must together count as one.
  await settle(2100);
  ui.clickBack();
  await settle();
  expect(ui.frames.subFrameCurrent).toBe('deviceActions');
});

it('keeps a rule whose deletion nobody has answered in its editor, and in the list what the hub has', async () => {
  const { ui, page, settle, click, socket } = await start({ deleteAction: () => Promise.reject() });
  for (const name of ['Hallway', 'Lamp', 'Evening', 'Delete']) await click(name);
  await settle();
  expect(ui.frames.subFrameCurrent).toBe('action');
  // The hub no longer has the rule, although the deletion was rejected: an answer may get lost
  // after the work is done. The hub's list decides, not the failed call.
  vi.mocked(socket.getActions).mockResolvedValue(actionsPayload({ actions: [] }));
  await page['deleteAction'](page.actions!.actions[0]);
  expect(page.actions!.actions).toEqual([]);
});

it('follows what others make of the open rule until somebody types', async () => {
  const { ui, page, settle, click } = await start();
  for (const name of ['Hallway', 'Lamp', 'Evening']) await click(name);
  // Plays a change by somebody else and returns the name that the open editor then holds.
  const hear = async (name: string) => {
    ui.clickReload(actionsPayload({ actions: [lampRule({ name })] }));
    await settle();
    return page.selectedAction!.name;
  };
  const { selectedAction } = page;
  expect(await hear('Evening')).toBe('Evening');
  // Compared by identity: news that changes nothing must not replace the object, or the editor
  // would lose what is unfolded.
  expect(page.selectedAction, 'what is unfolded stays so').toBe(selectedAction);
  expect(await hear('Late')).toBe('Late');
  // Stands for the user's typing; from here on, news must not overwrite the open rule.
  page.markChanged();
  expect(await hear('Theirs')).toBe('Late');
});

it('leaves the rules of a device that others have deleted: they stand elsewhere now', async () => {
  const { ui, settle, click, element } = await start();
  for (const name of ['Hallway', 'Lamp']) await click(name);
  // The device goes but its rule stays, so the list shows the rule under "No room".
  ui.clickReload(actionsPayload({ devices: [] }));
  await settle();
  expect([ui.frames.subFrameCurrent, element.textContent]).toEqual([
    'devices',
    expect.stringContaining('No room'),
  ]);
});

it('shows the time of the new condition, not of one that still moves out', async () => {
  const { ui, page, settle, click, element } = await start();
  ui.storage.settings.animation = true;
  for (const name of ['Add automation', 'Condition', 'By time']) await click(name);
  const hour = () => element.querySelector<HTMLInputElement>('app-select-time input')!;
  // One hour ahead of the clock, and 23 becomes 0, so the hour typed here differs from the current
  // one.
  hour().value = String((new Date().getHours() + 1) % 24);
  // Setting the value from code fires no input event, so it is sent by hand.
  hour().dispatchEvent(new Event('input'));
  page.goBack();
  // Only 100 ms instead of 3000: the old time page is still moving out when the next one opens,
  // and the first input found must belong to the new one.
  await settle(100);
  await click('By time');
  expect(Number(hour().value)).toBe(page.selectedCondition!.hour);
});

it('opens the new condition alone, and can be saved though a wrong time was left behind', async () => {
  // The time is JSON inside a string; the editor shows this one as "= 7:00".
  const atSeven = condition({ parameter: TIME, value: '{"hour":7,"minute":0}' });
  const rules = actionsPayload({ actions: [lampRule({ conditions: [atSeven] })] });
  const { ui, settle, click, element, socket } = await start({ getActions: () => Promise.resolve(rules) });
  for (const name of ['Hallway', 'Lamp', 'Evening', 'Power', 'Change action']) await click(name);
  for (const name of ['Run device action', 'Hallway', 'Lamp', 'Power', '= 7:00']) await click(name);
  const hours = element.querySelector<HTMLInputElement>('app-select-time input')!;
  // No hour is 99, so this time stays wrong while the next clicks go on to a new condition.
  hours.value = '99';
  hours.dispatchEvent(new Event('input'));
  for (const name of ['Condition', 'By condition', 'Hallway', 'Hall', 'Motion']) await click(name);
  // The editor with the wrong time must have closed when the new condition opened, so that it
  // cannot hold back the saving.
  expect(element.querySelectorAll('app-condition-editor, app-target-editor').length).toBe(1);
  ui.clickSave();
  await settle();
  expect(socket.saveAction).toHaveBeenCalledOnce();
});

it('can be saved with a new target though a wrong time was left behind', async () => {
  const atSeven = condition({ parameter: TIME, value: '{"hour":7,"minute":0}' });
  const rules = actionsPayload({ actions: [lampRule({ conditions: [atSeven] })] });
  // There is nothing to say to this lamp, so its row leads to the choice of another target.
  rules.actionTypes[1].param_name = null;
  const { ui, settle, click, element, socket } = await start({ getActions: () => Promise.resolve(rules) });
  for (const name of ['Hallway', 'Lamp', 'Evening', '= 7:00']) await click(name);
  const hours = element.querySelector<HTMLInputElement>('app-select-time input')!;
  hours.value = '99';
  hours.dispatchEvent(new Event('input'));
  // The first click leaves the wrong time behind; the others choose the new target.
  for (const name of ['Power', 'Run device action', 'Hallway', 'Lamp', 'Power']) await click(name);
  ui.clickSave();
  await settle();
  expect(socket.saveAction).toHaveBeenCalledOnce();
});

it('leaves the filter by back, and applies nothing of it later', async () => {
  const { ui, page, settle, click, element } = await start();
  ui.frames.toolbarClick('filter');
  await settle();
  element.querySelector<HTMLElement>('app-select .field')!.click();
  await settle();
  await click('Lamp (Hallway)');
  // News of the hub do not close it.
  ui.clickReload(actionsPayload());
  // The first step back closes the filter, the second finds nothing more to close. The device was
  // chosen but never applied, so the later news must not filter by it.
  expect([page.goBack(), page.goBack()]).toEqual([true, false]);
  ui.clickReload(actionsPayload());
  await settle();
  expect(page.actions!.filterDeviceId).toBeNull();
});

it.each(['the device that was looked for has no rules any more', 'somebody adds a rule'])(
  'lists everything again when %s',
  async (why) => {
    const { ui, page, settle, click, element } = await start();
    const shown = () => page.actions!.visibleActionCategories.map(({ name }) => name);
    ui.frames.toolbarClick('filter');
    await settle();
    element.querySelector<HTMLElement>('app-select .field')!.click();
    await settle();
    for (const name of ['Lamp (Hallway)', 'Apply']) await click(name);
    // First make sure that the filter works: only the lamp's room is listed, and the toolbar entry
    // is marked.
    expect([shown(), ui.frames.table.actions.devices.isFiltered]).toEqual([['Hallway'], true]);
    const isAdded = why === 'somebody adds a rule';
    if (isAdded) await click('Add automation');
    else ui.clickReload(actionsPayload({ actions: [pushRule()] }));
    await settle();
    // Adding a rule leaves the old ones, so both groups return. The news holds only the push rule,
    // so "Hallway" has nothing left to list.
    expect(shown()).toEqual(isAdded ? ['Push', 'Hallway'] : ['Push']);
    expect(ui.frames.table.actions.devices.isFiltered).toBe(false);
  },
);

it('shows nothing to who may not see rules', async () => {
  const refused = { body: { statusCode: 403 } };
  const { page, ui } = await start({ getActions: () => Promise.reject(refused) });
  // The refusal leaves no list, and loading must be at 0 although the request failed.
  expect([page.actions, ui.loading]).toEqual([null, 0]);
});
