/*
 * Drives the setup wizard through its steps with an empty template, and checks the current step,
 * the stored data and the requests that result. The helper open prepares the store, the hub's
 * answers and the socket, then creates the component. Requests through the tunnel are answered
 * from a table that a test may change at any moment; requests over HTTP wait until the test
 * answers them. Time is faked, so timeouts, spinner delays and postponed moves happen when a test
 * advances the clock.
 */
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { HTTP_PROVIDERS } from '../../core/cloud/interceptors';
import { ENVIRONMENT } from '../../core/environment';
import { RequestTunnel } from '../../core/link/request-tunnel';
import { SocketService } from '../../core/link/socket.service';
import { SshInstallerService } from '../../core/platform/ssh-installer.service';
import type { ServerFields, ServerList } from '../../core/servers/server-list';
import { OPEN_STORE } from '../../core/store/key-value-store';
import { UiService } from '../../core/ui/ui.service';
import { MemoryStore } from '../../testing/memory-store';
import { ConfigComponent } from './config.component';

/**
 * Shared by the saved connection and the hub's user below: the wizard finds its own user by this
 * key, and so learns whether it is an administrator.
 */
const KEY = 'a1'.repeat(32);
const home = { id: 'vesk-1', name: 'Home', url: 'http://hub', email: 'ann', key: KEY, active: true };

/** The wizard without its looks, on a device that knows a hub. */
async function open(step: string | undefined, is_admin = true) {
  // An undefined step counts as none stored, so the wizard begins at connect_select.
  const store = new MemoryStore({ servers: { items: [home] }, 'config-step': step });
  TestBed.configureTestingModule({
    providers: [
      HTTP_PROVIDERS,
      provideHttpClientTesting(),
      { provide: OPEN_STORE, useValue: async () => store },
    ],
  });
  // Must come before the component is created. Without a template there is no heading and no
  // scanner, so the tests call the wizard's methods instead of clicking.
  TestBed.overrideTemplate(ConfigComponent, '');
  // Looked up anew at each request, so a test can change an answer after the wizard has opened.
  const hub: Record<string, unknown> = { '/api/v2/users': [{ key: KEY, is_admin }] };
  const changes: string[] = [];
  vi.spyOn(RequestTunnel.prototype, 'sendRequest').mockImplementation(async (method, path, body) => {
    // Requests other than get are recorded as method, path and name. Without a name the join
    // leaves a space at the end, as in 'delete /api/v2/zones/2 '.
    if (method !== 'get') changes.push([method, path, (body as { name?: string })?.name].join(' '));
    // A path without an entry is answered with an empty list; the word 'lost' stands for a request
    // that fails without telling why.
    const answer = hub[path] ?? [];
    return answer === 'lost' ? Promise.reject() : (answer as never);
  });
  const socket = TestBed.inject(SocketService);
  const authenticated = new Subject<never>();
  // The real socket stays closed, so a hub lets the client in when letIn says so. A Subject does
  // not replay: whoever subscribes after letIn has missed it.
  vi.spyOn(socket, 'authSub').mockReturnValue(authenticated);
  vi.spyOn(socket, 'connect').mockReturnValue();

  const fixture = TestBed.createComponent(ConfigComponent);
  fixture.detectChanges();
  // Lets the store be read. A wizard that resumes at a step which needs a hub now waits in
  // connect, still at the first step.
  await vi.advanceTimersByTimeAsync(0);
  return {
    wizard: fixture.componentInstance,
    /** What it answers to each question; and what it was told to change. */
    hub,
    changes,
    http: TestBed.inject(HttpTestingController),
    ui: TestBed.inject(UiService),
    stored: (key: string) => store.values.get(key),
    // One second outlasts the spinner's 500 ms and the 100 ms after which a postponed move tries
    // again, so the wizard has arrived when this resolves.
    async letIn() {
      authenticated.next({ user_id: 1 } as never);
      await vi.advanceTimersByTimeAsync(1000);
    },
  };
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue();
});

afterEach(() => {
  // Destroys the component while the mocks and the fake clock are still in place, so its cleanup
  // does not meet the real ones.
  TestBed.resetTestingModule();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

it.each([
  ['an administrator', true, 'zones_count'],
  ['anybody else', false, 'theme_select'],
])('goes on where it was left: for %s', async (_, isAdmin, expected) => {
  const { wizard, letIn, stored } = await open('zones_count', isAdmin);
  await letIn();
  expect(wizard.currentStep.id).toBe(expected);
  // goNext stores a step after loading it. When loading moves on to theme_select, the outer call
  // still stores zones_count last, so an administrator could later resume there.
  expect(stored('config-step')).toBe('zones_count');
  // Back is not for him either: it leads past all steps that change the home.
  if (!isAdmin) {
    // The move carries the back flag, so a step meant for administrators calls goBack again
    // instead of skipping forward.
    wizard.goBack();
    expect(wizard.currentStep.id).toBe('hub_add');
  }
});

it('shows the hubs when the last one does not answer', async () => {
  const { wizard } = await open('theme_select');
  // Authentication may take 10 seconds: after 9 the first step is still current, after 11 the
  // timeout has led to the list of hubs.
  await vi.advanceTimersByTimeAsync(9_000);
  expect(wizard.currentStep.id).toBe('connect_select');
  await vi.advanceTimersByTimeAsync(2_000);
  expect(wizard.currentStep.id).toBe('hub_add');
  expect(wizard.currentStep.items!.map(({ title }) => title)).toEqual(['Add Server', 'Home']);
});

it('does not follow a search that was skipped', async () => {
  const { wizard, http } = await open('hub_find');
  wizard['next']();
  await vi.advanceTimersByTimeAsync(0);
  const search = http.expectOne(`${ENVIRONMENT.hub_url}/version`);
  // Skipping forces the move, which makes the number of the running work outdated. The answer that
  // follows comes too late to move the wizard.
  wizard['skip']();
  search.flush({ identifier: 'vesk-2' });
  await vi.advanceTimersByTimeAsync(5_000);
  expect(wizard.currentStep.id).toBe('hub_add');
});

it('adds a new connection to the saved ones, as the only active one', async () => {
  const { wizard, http, stored } = await open(undefined);
  // Choosing an entry runs the step's own next, which here asks the cloud for a hub.
  wizard['select']({ id: 'connect_cloud', title: '' });
  const { main_url } = ENVIRONMENT;
  http.expectOne(`${main_url}/cloud/v1/`).flush({ server_id: 'vesk-2', user: { email: 'ann', key: KEY } });
  await vi.advanceTimersByTimeAsync(0);
  const active = ({ id, active }: ServerFields) => [id, active];
  expect((stored('servers') as ServerList).items.map(active)).toEqual([
    ['vesk-2', true],
    ['vesk-1', false],
  ]);
  // It is slow to start: another try is for the same one.
  await vi.advanceTimersByTimeAsync(10_000);
  wizard['select']({ id: 'connect_cloud', title: '' });
  // The first choice sent its request before select returned, so a second one would be visible
  // here already. The account from the first reply is reused.
  http.expectNone(`${main_url}/cloud/v1/`);
});

it('corrects what was typed wrongly for a hub, and keeps no connection that leads nowhere', async () => {
  const { wizard, http, stored, letIn } = await open(undefined);
  // Fills in and submits the pairing form, then returns the e-mails of the saved connections in
  // their order. The default address stays the same, so a changed identifier or login alone tells
  // two tries apart.
  const pair = async (email: string, id = 'vesk-2', url = 'http://dacha') => {
    wizard.goNext('hub_save');
    await vi.advanceTimersByTimeAsync(0);
    wizard.getForm('hub_save')!.patchValue({ id, name: 'Dacha', url, email });
    wizard['next']();
    await vi.advanceTimersByTimeAsync(0);
    // Takes whatever requests there are, even none: a pairing at the cloud's address does not ask
    // this one.
    for (const hello of http.match('http://dacha/api/hello'))
      hello.flush({ message: 'The administrator must approve this' });
    await vi.advanceTimersByTimeAsync(0);
    return (stored('servers') as ServerList).items.map((item) => item.email);
  };
  expect(await pair('grany@b.c', 'vesk-22')).toEqual(['grany@b.c', 'ann']);
  wizard.goBack();
  // Identifier and login both differ from the first try, but the address is equal and no hub has
  // let that connection in. It is therefore edited in place, and the count stays at two.
  expect(await pair('granny@b.c')).toEqual(['granny@b.c', 'ann']);
  // Once let in, the connection is proven. The next login for the same hub is added beside it
  // instead of replacing it.
  await letIn();
  expect(await pair('grandpa@b.c')).toEqual(['granny@b.c', 'grandpa@b.c', 'ann']);
  // In the cloud all hubs have one address.
  const { main_url } = ENVIRONMENT;
  await pair('flat@b.c', 'vesk-3', main_url);
  // Both cloud hubs have the same address, which proves nothing there; vesk-3 and vesk-4 differ,
  // so the unproven first one is kept.
  expect(await pair('lake@b.c', 'vesk-4', main_url)).toEqual([
    'granny@b.c',
    'grandpa@b.c',
    'flat@b.c',
    'lake@b.c',
    'ann',
  ]);
});

it.each([
  ['has left its own Wi-Fi for that of the home', false, 'hub_add'],
  ['is still there', true, 'hub_wifi'],
])('goes on without an answer when the hub %s', async (_, isThere, expected) => {
  const { wizard, http } = await open('hub_find');
  const noAnswer = new ProgressEvent('error');
  wizard.goNext('hub_wifi');
  wizard.getForm('hub_wifi')!.setValue({ ssid: 'Ours', password: 'secret' });
  wizard['next']();
  await vi.advanceTimersByTimeAsync(0);
  // Losing the reply is ambiguous: the hub may have changed networks or may have failed to. A
  // second question to its own address decides.
  http.expectOne(`${ENVIRONMENT.hub_url}/api/wi-fi`).error(noAnswer);
  await vi.advanceTimersByTimeAsync(0);
  const question = http.expectOne(`${ENVIRONMENT.hub_url}/version`);
  if (isThere) question.flush({ identifier: 'vesk-2' });
  else question.error(noAnswer);
  await vi.advanceTimersByTimeAsync(1_000);
  expect(wizard.currentStep.id).toBe(expected);
});

describe('the floors and rooms of a home that exists', () => {
  const ZONES = [
    { id: 1, name: 'Дом', is_parent: true, parent_id: null },
    { id: 2, name: 'Гостиная', is_parent: false, parent_id: 1 },
    { id: 3, name: 'Кухня', is_parent: false, parent_id: 1 },
  ];

  async function enter() {
    const opened = await open('zones_count');
    const { wizard, hub, letIn } = opened;
    opened.ui.setLocalization('en');
    // Must be set before letIn, because zones_count asks for the zones as it loads. The one device
    // is in zone 2, so removing zone 3 needs no question.
    Object.assign(hub, {
      '/api/v2/zones': ZONES,
      '/api/v2/devices/devices': { devices: [{ id: 9, zone_id: 2 }] },
    });
    await letIn();
    wizard['next']();
    await vi.advanceTimersByTimeAsync(1000);
    // Read after the move, when the step with the rooms is current. Its form has the zone ids as
    // names of its controls.
    return { ...opened, rooms: wizard.currentStep.formItems!, question: opened.ui.uiInteraction };
  }

  it('show in the language of the interface, and keep the names that the hub knows', async () => {
    const { wizard, changes } = await enter();
    const titles = wizard.currentStep.items!.map(({ title }) => title);
    expect(titles.slice(0, 2)).toEqual(['Living room', 'Kitchen']);
    // A set drops repeated titles, so equal sizes mean that a room the hub already has is not
    // offered a second time.
    expect(new Set(titles).size).toBe(titles.length);
    wizard['next']();
    await vi.advanceTimersByTimeAsync(1000);
    expect(changes).toEqual([
      'put /api/v2/zones/1 Дом',
      'put /api/v2/zones/2 Гостиная',
      'put /api/v2/zones/3 Кухня',
    ]);
  });

  it('are read anew when nobody has said whether they were saved: nothing is made twice', async () => {
    const { wizard, hub, ui } = await enter();
    const told = vi.spyOn(ui, 'tellUnanswered');
    // Set after entering, so reading the zones has worked and saving the third one fails.
    hub['/api/v2/zones/3'] = 'lost';
    wizard['next']();
    await vi.advanceTimersByTimeAsync(1000);
    expect([wizard.currentStep.id, told.mock.calls.length]).toEqual(['zones_count', 1]);
  });

  it('lose a room with devices only after a question that names it', async () => {
    const { wizard, changes, rooms, question } = await enter();
    rooms.patchValue({ 2: false, 3: false });
    wizard['next']();
    await vi.advanceTimersByTimeAsync(1000);
    // Both rooms were unticked, yet the question names just the one with a device, and no change
    // has been sent before the answer.
    expect([question.questionVisible, question.questionText2, changes]).toEqual([
      true,
      'Delete Living room?',
      [],
    ]);
    // As the dialog does.
    question.questionVisible = false;
    question.questionNo!();
    await vi.advanceTimersByTimeAsync(0);
    // Refusing ticks the room in question again; the empty one stays unticked.
    expect(rooms.value).toMatchObject({ 2: true, 3: false });

    rooms.patchValue({ 2: false });
    wizard['next']();
    await vi.advanceTimersByTimeAsync(1000);
    question.questionYes!();
    await vi.advanceTimersByTimeAsync(1000);
    expect(changes.slice(1)).toEqual(['delete /api/v2/zones/2 ', 'delete /api/v2/zones/3 ']);
  });
});

it('says when the hub has not answered how many floors there are', async () => {
  const { wizard, hub, letIn, ui } = await open('zones_count');
  const notices: unknown[] = [];
  // Subscribes before the hub lets the client in, so that the notice about the failed request is
  // caught.
  ui.error.exceptionSub().subscribe(({ message }) => notices.push(message));
  hub['/api/v2/zones'] = 'lost';
  await letIn();
  expect(wizard.currentStep.id).toBe('zones_count');
  expect(notices).toEqual([ui.lcl.errors.server_unavailable]);
  // Without knowing them it would make them a second time.
  wizard.setFormValue('zones_count', 'zone_count', '2');
  wizard['next']();
  await vi.advanceTimersByTimeAsync(1000);
  expect(wizard.currentStep.id).toBe('zones_count');
});

it('asks for no password where SSH is not to be had', async () => {
  const { wizard } = await open('hub_install');
  const { text, form, next } = wizard.currentStep;
  expect([text.length, form, next]).toEqual([1, undefined, undefined]);
});

it('installs a hub: the latest output first, then the pairing with what the installer has said', async () => {
  // Has to precede open: the steps and their forms are built as the component starts, and without
  // SSH this step has no form.
  vi.spyOn(SshInstallerService.prototype, 'available', 'get').mockReturnValue(true);
  const { wizard } = await open('hub_install');
  const installer = TestBed.inject(SshInstallerService);
  let hear!: (event: { data: string }) => void;
  let end!: (result: { code: number; stdout: string; stderr: string }) => void;
  // hear is set when the wizard registers its listener, after next; end is set at once, since a
  // promise runs its executor immediately.
  vi.spyOn(installer, 'addListener').mockImplementation(async (listener) => void (hear = listener));
  vi.spyOn(installer, 'install').mockReturnValue(new Promise((resolve) => (end = resolve)));
  wizard.getForm('hub_install')!.patchValue({ username: 'pi', params: 'a=1' });
  wizard['next']();
  await vi.advanceTimersByTimeAsync(0);
  for (let line = 1; line <= 25; line++) hear({ data: `line ${line}` });
  const { text } = wizard.currentStep;
  // Twenty lines are kept, the newest first: of 25, those from 25 down to 6.
  expect([text.length, text[0], text.at(-1)]).toEqual([20, 'line 25', 'line 6']);

  end({ code: 2, stdout: `Identifier: vesk-9\nServer address: http://pi\nKey: ${KEY}\n`, stderr: '' });
  // A move without force waits while something loads, and loading lasts at least 500 ms. After 400
  // ms the step is still there; after 600 ms the pairing form has followed.
  await vi.advanceTimersByTimeAsync(400);
  // Output that arrives after the end must not push the status from the last place.
  hear({ data: 'late' });
  expect(wizard.currentStep.text.at(-1)).toBe('Status: Error code 2');
  await vi.advanceTimersByTimeAsync(200);
  expect(wizard.currentStep.id).toBe('hub_save');
  // Identifier, address and key come from the output, although the exit code was 2. Name and login
  // do not occur in it and are filled in by the wizard.
  expect(wizard.getForm('hub_save')!.value).toEqual({
    id: 'vesk-9',
    name: 'VESK',
    url: 'http://pi',
    email: 'admin',
    key: KEY,
    active: true,
  });
});

it('goes on installing while the step is left, and has the result for who comes back', async () => {
  vi.spyOn(SshInstallerService.prototype, 'available', 'get').mockReturnValue(true);
  const { wizard } = await open('hub_install');
  const installer = TestBed.inject(SshInstallerService);
  let end!: (result: { code: number; stdout: string; stderr: string }) => void;
  vi.spyOn(installer, 'addListener').mockResolvedValue();
  const install = vi.spyOn(installer, 'install').mockReturnValue(new Promise((resolve) => (end = resolve)));
  wizard.getForm('hub_install')!.patchValue({ username: 'pi', params: 'a=1' });
  wizard['next']();
  await vi.advanceTimersByTimeAsync(1000);
  const comeBack = async () => {
    wizard.goBack();
    expect(wizard.currentStep.id).toBe('connect_select');
    wizard.goNext('hub_install');
    await vi.advanceTimersByTimeAsync(1000);
  };
  await comeBack();
  // Going back set the counter to zero, and the half second of a new spinner is over: what still
  // loads is the installation itself.
  expect(wizard.loading).toBeGreaterThan(0);
  wizard.goBack();
  // Ends while the wizard is at connect_select, so the result has to be kept until the step is
  // entered again.
  end({ code: 0, stdout: `Key: ${KEY}`, stderr: '' });
  await vi.advanceTimersByTimeAsync(1000);
  wizard.goNext('hub_install');
  await vi.advanceTimersByTimeAsync(1000);
  expect([wizard.currentStep.id, wizard.getForm('hub_save')!.value.key]).toEqual(['hub_save', KEY]);
  // Coming back twice has joined the running installation and then its result, without starting
  // another.
  expect(install).toHaveBeenCalledOnce();
});
