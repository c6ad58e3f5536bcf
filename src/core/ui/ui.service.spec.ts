/*
 * Runs `UiService` with its real collaborators in faked time, while the test plays the hub, the
 * cloud and the device's store. Calls to the hub are held open until the test answers them, so it
 * decides which answer comes late, fails or never arrives. The replies to a sign-in are played as
 * well, since the socket never connects. Most steps have to be followed by `settle`, which the
 * helpers do themselves, because the services go on in promises.
 */
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { FormControl, FormGroup, Validators } from '@angular/forms';
import { Subject } from 'rxjs';
import { NAMES_EN } from '../../assets/texts/names-en';
import { LOCALIZATION_EN } from '../../assets/texts/en';
import { MemoryStore } from '../../testing/memory-store';
import { HTTP_PROVIDERS } from '../cloud/interceptors';
import { ENVIRONMENT } from '../environment';
import { RequestTunnel } from '../link/request-tunnel';
import { SocketService } from '../link/socket.service';
import { ErrorService } from '../log/error.service';
import type { Room } from '../records/home';
import type { AuthenticateReply } from '../records/hub';
import { ServerList } from '../servers/server-list';
import { OPEN_STORE } from '../store/key-value-store';
import { UiService } from './ui.service';

const VERSION = '/version';
const ZONES = '/api/v2/zones/devices';
const GROUPS = '/api/v2/refs/device_groups';
const UNREAD = '/api/v2/events/unread-count';

/**
 * Runs what is due, promises included, without moving the clock, so limits measured in seconds are
 * not touched.
 */
const settle = () => vi.advanceTimersByTimeAsync(0);

/** The whole core with a hub that the test plays: its calls wait until they are answered. */
async function create(stored: Record<string, unknown> = {}) {
  // Tokens are there by default, as after an earlier sign-in; `stored` can replace them or add to
  // them.
  const store = new MemoryStore({ token: 'access', refresh_token: 'refresh', ...stored });
  const openStore = { provide: OPEN_STORE, useValue: async () => store };
  TestBed.configureTestingModule({ providers: [HTTP_PROVIDERS, provideHttpClientTesting(), openStore] });

  const calls: { path: string; resolve(body: unknown): void; reject(): void }[] = [];
  // Set on the prototype, because the tunnel itself is created later by injection.
  vi.spyOn(RequestTunnel.prototype, 'sendRequest').mockImplementation(
    (_, path) => new Promise((resolve, reject) => calls.push({ path, resolve: resolve as never, reject })),
  );
  // The socket is prepared before `UiService` is injected, so whatever that does while it is built
  // already meets the spies.
  const socket = TestBed.inject(SocketService);
  const auth = new Subject<AuthenticateReply>();
  vi.spyOn(socket, 'authSub').mockReturnValue(auth);
  const connect = vi.spyOn(socket, 'connect').mockReturnValue();
  const disconnect = vi.spyOn(socket, 'disconnect').mockReturnValue();
  const notices: unknown[] = [];
  TestBed.inject(ErrorService)
    .exceptionSub()
    .subscribe((notice) => notices.push(notice.message));
  const ui = TestBed.inject(UiService);
  // The store opens asynchronously; only after this can a test count on what was read from it.
  await settle();

  return {
    ui,
    store,
    notices,
    connect,
    disconnect,
    http: TestBed.inject(HttpTestingController),
    /** What the hub has been asked and has not answered. */
    asked: () => calls.map(({ path }) => path),
    /** Answers the oldest call to the path; with nothing it fails. */
    async answer(path: string, body?: unknown) {
      // The call is taken out of the list, so `asked` shows only open ones and a second answer to
      // the same path goes to the next call.
      const [call] = calls.splice(
        calls.findIndex((item) => item.path === path),
        1,
      );
      if (body === undefined) call.reject();
      else call.resolve(body);
      await settle();
    },
    async letIn(functions: Record<string, boolean> = {}) {
      // `functions` are the rights of the user's role; by default there are none.
      auth.next({ user_id: 1, functions });
      await settle();
    },
    async refuse(name = 'TokenExpiredError') {
      // Calls the handler directly, as if the hub had refused the sign-in.
      socket.onException(null, { name, message: 'jwt refused' });
      await settle();
    },
  };
}

beforeEach(() => {
  vi.useFakeTimers();
  // Warnings and errors still reach the console.
  for (const level of ['log', 'info'] as const) vi.spyOn(console, level).mockReturnValue();
});

afterEach(() => {
  // The module goes first, while spies and faked clock still stand, so services that are taken
  // down do not meet the real ones.
  TestBed.resetTestingModule();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

describe('a change of hubs', () => {
  // Id and key both come from the letter: two hubs made with the same letter differ only in what a
  // test overrides.
  const hub = (id: string, active = false) => ({
    id,
    name: `Hub ${id}`,
    url: `http://${id}`,
    email: 'ann@home',
    key: id.repeat(64),
    active,
  });

  // The word stands in the texts that a home spreads through the services, so a search for it
  // shows what was left behind.
  const home = (word: string): Room[] => [
    { id: 1, title: `${word} floor`, is_parent: true, parent_id: null, position: 0, devices: [] },
    {
      id: 2,
      title: `${word} kitchen`,
      parent_id: 1,
      position: 0,
      devices: [
        {
          device_id: 7,
          ident: `${word} camera`,
          title: `${word} camera`,
          position: 0,
          multimedia: true,
          functions: [{ type: 'camera', view: 'camera' }],
          dashboard: { title: `${word} board`, items: [{ type: 'logo' }] },
        },
      ],
    } as unknown as Room,
  ];

  /** Every place under a value that still holds the word. */
  function placesOf(word: string, value: unknown, seen: Set<unknown>, path = 'ui'): string[] {
    if (typeof value === 'string') return value.includes(word) ? [path] : [];
    // `seen` ends cycles and also serves as the list of objects to skip: what it holds at the
    // start is not searched.
    if (value === null || typeof value !== 'object' || seen.has(value)) return [];
    seen.add(value);
    // Follows own enumerable properties only; what a Map or a closure holds does not show up.
    return Object.entries(value).flatMap(([key, part]) => placesOf(word, part, seen, `${path}.${key}`));
  }

  it('leaves nothing of the old home, and drops its late answers', async () => {
    // The rooms of hub b are already in the store under its id, so the new home can appear before
    // that hub has answered anything.
    const { ui, store, connect, asked, answer, letIn } = await create({ 'b-rooms': home('new') });
    ui.servers = new ServerList({ items: [hub('a', true), hub('b')] });
    ui.setServer();
    await letIn({ edit_dashboard: true });
    await answer(VERSION, { version: '1.1.264' });
    await answer(UNREAD, { unread_count: 5 });
    await answer(GROUPS, [{ id: 1, title: 'old group' }]);
    await answer(ZONES, home('old'));
    // A second question for the version, which comes before the one for the custom pages.
    await answer(VERSION, { version: '1.1.264' });
    await answer('/api/v2/settings/custom', { settings: [{ ident: 'old page', name: 'old page' }] });
    // From here on the old home is put into as many places as possible: open page, room, devices,
    // dashboard, filter, users, socket data and menus.
    ui.show({ id: 1000 });
    ui.activeRoom = ui.findZone(2);
    ui.activeDevice = ui.cameraDevice = ui.findDevice('old camera');
    ui.changeDashboard('old camera');
    ui.filter = { events: 'old camera' };
    ui.users = ['old user'];
    ui.changeMode(true);
    ui.socket.data.device.push({ ident: 'old camera', status: {} });
    ui.updateHeaderLeftMenu();
    ui.showView('rooms');
    await vi.advanceTimersByTimeAsync(1000);
    // These may keep old texts. The set is made anew each time because the search adds to it; a
    // used one would hide everything from the second search.
    const kept = () =>
      new Set<unknown>([ui.servers, ui.storage, ui.error, ui.backend.request, ui.headerMenu]);
    // Proves that the search finds something; otherwise the empty result after the change would
    // mean nothing.
    expect(placesOf('old ', ui, kept()).length).toBeGreaterThan(10);
    // These two leave questions open at the old hub, for the rooms and for the version. Their
    // answers are given only after the change.
    ui.deviceChanged();
    ui.getCustomSettings();
    // Two at once, so that the one still waiting behind the first has to be ended too.
    const questions = ['Delete the kitchen?', 'Delete the hall?'].map((text) => ui.ask(text));

    ui.changeServer(ui.serverList![1]);
    await vi.advanceTimersByTimeAsync(1000);
    // The old hub's answers arrive now and must neither replace the new rooms nor set a version.
    await answer(ZONES, home('old'));
    await answer(VERSION, { version: '1.1.264' });

    expect(placesOf('old ', ui, kept())).toEqual([]);
    expect(ui.rooms.map(({ title }) => title)).toEqual(['new floor', 'new kitchen']);
    expect([ui.backend.serverVersion, ui.eventsUnreadCount, ui.functions]).toEqual([null, 0, {}]);
    expect(ui.socket.changeModeValue).toBe(false);
    // The dialog is closed and both questions count as declined, so nothing is deleted on the new
    // hub by an old question.
    expect([ui.uiInteraction.questionVisible, ...(await Promise.all(questions))]).toEqual([
      false,
      false,
      false,
    ]);
    expect(connect.mock.lastCall?.slice(0, 2)).toEqual(['b', 'http://b']);
    expect([ui.storage.key, ui.backend.rootUrl]).toEqual([hub('b').key, 'http://b/api']);
    // The choice is saved as well, with exactly one active hub.
    expect((store.values.get('servers') as ServerList).items.map(({ active }) => active)).toEqual([
      false,
      true,
    ]);

    // The new hub is asked nothing until it has let the user in.
    expect(asked()).toEqual([]);
    await letIn();
    expect(asked()).toEqual([VERSION]);
  });

  it('is told once, whether the hub was chosen in the menu or became the one in use otherwise', async () => {
    const { ui, connect } = await create();
    const told: unknown[] = [];
    ui.changeServerSub().subscribe((item) => told.push(item));
    ui.servers = new ServerList({ items: [hub('a', true), hub('b')] });
    ui.setServer();
    const [, b] = ui.serverList!;
    ui.changeServer(b);
    // Choosing the hub already in use, or setting it again, must not be told a second time.
    ui.changeServer(b);
    ui.setServer();
    expect(told).toEqual([b]);
    // Hub b vanishes from the list and a is in use without a choice in the menu, so listeners get
    // an empty item.
    ui.servers = new ServerList({ items: [hub('a', true)] });
    ui.setServer();
    expect(told).toEqual([b, {}]);
    expect(connect).toHaveBeenCalledTimes(4);
  });

  it('is left to the person when the hub in use was deleted on another device', async () => {
    const { ui, http, connect, disconnect, store } = await create();
    // `serverId` ties the saved hub to the cloud's record with id 1, which is reported as deleted
    // below.
    ui.servers = new ServerList({ items: [{ ...hub('a', true), serverId: 1 }, hub('b')] });
    ui.setServer();
    ui.showView('rooms');
    // Not awaited yet: the sync cannot end before the test has answered its request.
    const synced = ui.cloudSync();
    const serverData = { id: 'a', email: 'ann@home', url: 'http://a' };
    http
      .expectOne(`${ENVIRONMENT.main_url}/site/v1/user/servers`)
      .flush({ servers: [{ id: 1, serverData, deletedAt: 'now' }] });
    await synced;
    // The one connect is that of the start: the line is closed, and the other hub is not opened
    // unasked.
    expect([disconnect.mock.calls.length, connect.mock.calls.length, ui.view?.view]).toEqual([
      1,
      1,
      'welcome',
    ]);
    expect((store.values.get('servers') as ServerList).items).toMatchObject([{ id: 'b', active: false }]);
  });

  it('takes what one hub is allowed, and that it seals, to no other, though it calls itself the same', async () => {
    const { ui, letIn } = await create();
    // The two share id, key and name; only the address tells them apart.
    const [home, strange] = [hub('a', true), { ...hub('a'), url: 'http://strange' }];
    ui.servers = new ServerList({ items: [home, strange] });
    const allowed = () => [ui.storage.record, ui.servers.default?.doorCode ?? '', ui.storage.seals];
    ui.setServer();
    await ui.allowHub({ listens: true });
    await ui.allowHub({ doorCode: '12#' });
    ui.storage.seals = true;
    await letIn();
    expect(allowed()).toEqual([true, '12#', true]);
    const [first, second] = ui.serverList!;
    ui.changeServer(second);
    expect(allowed()).toEqual([false, '', false]);
    // What was allowed is kept with the hub and comes back with it.
    ui.changeServer(first);
    expect(allowed()).toEqual([true, '12#', true]);
    // A new key makes the same entry count as another hub, so its permissions, door code and seal
    // no longer hold.
    ui.servers.edit(ui.servers.default!, { key: 'new' });
    ui.setServer();
    expect(allowed()).toEqual([false, '', false]);
  });

  it('keeps the door codes that an older version has stored, each for the first home that opens with it', async () => {
    const { ui } = await create();
    // The old form knows only ids, and two of the hubs below have the id "a".
    ui.storage.settings.intercomCodes = { a: '12#', b: '34#' };
    const strange = { ...hub('a'), url: 'http://strange' };
    ui.servers = new ServerList({ items: [hub('a', true), strange, hub('b')] });
    ui.setServer();
    await settle();
    // A code moves to its hub when that hub is opened, so each has to be opened once.
    for (const place of [1, 2]) {
      ui.changeServer(ui.serverList![place]);
      await settle();
    }
    // The first "a" has used up the code, so its namesake gets none.
    expect(ui.servers.items.map(({ doorCode }) => doorCode)).toEqual(['12#', undefined, '34#']);
  });

  it('follows another window: a new key, the hub that it deletes, and its sign-out', async () => {
    const items = [hub('a', true), hub('b')];
    const { ui, store, connect, disconnect } = await create({ servers: { items } });
    ui.servers = new ServerList({ items });
    ui.setServer();
    ui.showView('rooms');
    // Plays the other window: first the value is in the store, then the change is announced, since
    // the listener reads the store again.
    const write = async (key: string, value: unknown) => {
      await store.set(key, value);
      (ui.storage['changedElsewhere'] as Subject<string>).next(key);
      await settle();
    };
    // The other window has also chosen b, but this one stays with a and only connects again with
    // the new key.
    await write('servers', { items: [{ ...hub('a'), key: 'new' }, hub('b', true)] });
    expect([connect.mock.lastCall?.[0], ui.storage.key, connect.mock.calls.length]).toEqual(['a', 'new', 2]);
    await write('servers', { items: [hub('b', true)] });
    // The first screen opens the one that was chosen there.
    expect([ui.view?.view, ui.servers.defaultId]).toEqual(['welcome', 'b']);
    ui.showView('rooms');
    // Only the disconnect that belongs to the sign-out shall be counted.
    disconnect.mockClear();
    await write('token', '');
    expect([ui.view?.view, ui.backend.token, disconnect.mock.calls.length]).toEqual(['welcome', '', 1]);
  });

  it('does not happen without a saved hub', async () => {
    const { ui, connect, notices } = await create();
    // This device must survive: without a hub to change to, nothing may be cleared.
    ui.socket.data.device.push({ ident: 'lamp', status: {} });
    ui.setServer();
    ui.changeServer({ ident: 'board', title: 'Board', active: false, params: '{}' });
    expect(notices).toEqual(['Server not found']);
    expect([connect.mock.calls, ui.socket.data.device.length]).toEqual([[], 1]);
  });
});

describe('what follows an authentication', () => {
  const GROUPS_FIRST = [GROUPS, ZONES, VERSION];

  // The versions show that each question is put only to a hub new enough for it; where the version
  // is unknown, only the rooms are asked for.
  it.each([
    ['a hub of today', '1.1.264', [UNREAD, ...GROUPS_FIRST]],
    ['a hub without a count of events', '1.1.256', GROUPS_FIRST],
    ['a hub without groups', '1.1.179', [ZONES, VERSION]],
    ['a hub that does not tell its age', undefined, [ZONES]],
  ])('asks %s for what it has', async (_, version, asked) => {
    const hub = await create();
    await hub.letIn();
    expect(hub.asked()).toEqual([VERSION]);
    // An undefined version makes `answer` let the call fail.
    await hub.answer(VERSION, version && { version });
    // The first question for the version is answered and gone from the list; the one at the end is
    // new.
    expect(hub.asked()).toEqual(asked);
  });

  it('asks all at once where the version came with the sign-in', async () => {
    const { letIn, asked, ui } = await create();
    // With a known version the other questions need not wait for the answer to the first.
    ui.backend.serverVersion = '1.1.264';
    await letIn();
    expect(asked()).toEqual([VERSION, UNREAD, GROUPS, ZONES]);
  });

  it('comes at most every ten seconds', async () => {
    const { letIn, answer, asked } = await create();
    await letIn();
    // The version fails, which leaves one open question for the rooms; a repeated load would show
    // as something added to it.
    await answer(VERSION);
    // 9999 ms after the first sign-in the next one loads nothing; one millisecond more makes it
    // 10,000 and it does.
    await vi.advanceTimersByTimeAsync(9999);
    await letIn();
    expect(asked()).toEqual([ZONES]);
    await vi.advanceTimersByTimeAsync(1);
    await letIn();
    expect(asked()).toEqual([ZONES, VERSION]);
  });

  it('comes sooner when the line was lost: the home may have changed', async () => {
    const { letIn, answer, asked, ui } = await create();
    await letIn();
    await answer(VERSION);
    await vi.advanceTimersByTimeAsync(3000);
    // The line was last seen just now, later than the load three seconds ago, so that load no
    // longer counts as fresh.
    vi.spyOn(ui.socket, 'lastSeen', 'get').mockReturnValue(new Date());
    await letIn();
    expect(asked()).toEqual([ZONES, VERSION]);
  });
});

describe('a hub that refuses the token', () => {
  const REFRESH = `${ENVIRONMENT.main_url}/site/v2/user/refresh`;
  const { TokenExpiredError } = LOCALIZATION_EN.errors;

  async function inside() {
    // The real ones take more than the fake clock's time.
    vi.spyOn(navigator, 'locks', 'get').mockReturnValue(undefined as never);
    const home = await create();
    home.ui.showView('rooms');
    const { backend } = home.ui;
    return {
      ...home,
      backend,
      // Reads the services at each call, so it shows the state of that moment.
      state: () => [backend.token, backend.refresh_token, home.ui.view?.view],
    };
  }

  it('gets a new one; when it refuses that too, people are told, and the cloud makes one every ten seconds', async () => {
    const { http, refuse, letIn, state, notices } = await inside();
    const offer = async (number: number) => {
      // Two refusals must lead to one request: `expectOne` fails when it finds a second.
      await refuse();
      // The relay may refuse the same one.
      await refuse();
      const user = { token: `access ${number}`, refresh_token: `refresh ${number}` };
      http.expectOne(REFRESH).flush({ user });
      await settle();
    };
    await offer(2);
    expect(state()).toEqual(['access 2', 'refresh 2', 'rooms']);
    // The new token is refused at once, but within ten seconds the cloud is not asked again.
    await refuse();
    http.expectNone(REFRESH);
    await vi.advanceTimersByTimeAsync(10_000);
    expect(notices).toEqual([]);
    await offer(3);
    expect(notices).toEqual([NAMES_EN.signInRefused]);
    // After a sign-in that the hub accepted, the next renewal is silent again, so the one notice
    // remains the earlier one.
    await letIn();
    await vi.advanceTimersByTimeAsync(10_000);
    await offer(4);
    expect(notices).toHaveLength(1);
  });

  it('tells when the device cannot keep the new one', async () => {
    const { http, refuse, store, notices } = await inside();
    // Applies the change to an empty record and fails only if something would be left to write.
    vi.spyOn(store, 'update').mockImplementation(async (_, change) => {
      if (Object.keys(change({})).length) throw new Error('full');
    });
    await refuse();
    http.expectOne(REFRESH).flush({ user: { token: 'access 2' } });
    await settle();
    expect(notices).toEqual([NAMES_EN.notStored]);
  });

  it('waits for a cloud that is silent', async () => {
    const { http, refuse, state, disconnect } = await inside();
    await refuse();
    http.expectOne(REFRESH).error(new ProgressEvent('error'));
    await settle();
    // An error of the network says nothing about the token, so both tokens and the open view stay.
    expect(state()).toEqual(['access', 'refresh', 'rooms']);
    expect(disconnect).not.toHaveBeenCalled();
    // The clock has not moved since the failure, so the next attempt does not have to wait ten
    // seconds.
    await refuse();
    http.expectOne(REFRESH);
  });

  it('ends at the welcome screen, with a word, when the cloud refuses as well', async () => {
    const { ui, http, refuse, state, notices, disconnect } = await inside();
    ui.headerNotificationsVisible = true;
    await refuse();
    // Unlike a network error, this answer is final: both tokens go and the line is closed.
    http.expectOne(REFRESH).flush(null, { status: 401, statusText: 'No' });
    await vi.advanceTimersByTimeAsync(1000);
    expect(state()).toEqual(['', '', 'welcome']);
    expect(ui.headerNotificationsVisible).toBe(false);
    expect(notices).toEqual([TokenExpiredError]);
    expect(disconnect).toHaveBeenCalledOnce();
  });

  it('does not throw out who has registered in the meantime', async () => {
    const { http, refuse, state, backend, notices } = await inside();
    await refuse();
    // A new token arrives while the cloud still works on the old one, whose answer then comes too
    // late and must not replace it.
    backend.token = 'registered';
    http.expectOne(REFRESH).flush({ user: { token: 'access 2', refresh_token: 'refresh 2' } });
    await settle();
    expect(state()).toEqual(['registered', '', 'rooms']);
    expect(notices).toEqual([]);
  });
});

describe('links to files on the hub', () => {
  // The options in turn: add the token and the hub's id, use the hub's own address in place of the
  // outside one, add the socket's id as the session. A slash at the end of the address is not
  // doubled.
  it.each<[string, boolean[], string]>([
    ['https://out/', [true], 'https://out/stream/cam/main.m3u8?token=access&server_id=hub'],
    ['https://out', [false, false, true], 'https://out/stream/cam/main.m3u8?session=s1'],
    [
      'https://out',
      [true, true, true],
      'http://in/stream/cam/main.m3u8?token=access&server_id=hub&session=s1',
    ],
    ['', [], '/stream/cam/main.m3u8'],
  ])('from %j with %j', async (externalUrl, options, link) => {
    const { ui } = await create();
    ui.storage.server_id = 'hub';
    ui.servers.add({ id: 'hub', url: 'http://in', active: true });
    vi.spyOn(ui.socket, 'externalUrl', 'get').mockReturnValue(externalUrl);
    vi.spyOn(ui.socket, 'socket', 'get').mockReturnValue({ id: 's1' } as never);
    expect(ui.getUrl('cam', 'stream', 'main.m3u8', ...options)).toBe(link);
  });
});

it('finds the open custom page again when the hub has others before it', async () => {
  const { ui, answer } = await create();
  const load = async (...idents: string[]) => {
    ui.getCustomSettings();
    await answer(VERSION, { version: '1.1.264' });
    await answer('/api/v2/settings/custom', { settings: idents.map((ident) => ({ ident, name: ident })) });
    return ui.selectedCustomId;
  };
  await load('meters', 'pantry');
  // 1001 is the page at place 1, "pantry".
  ui.show({ id: 1001 });
  // After the reload "pantry" stands at place 2, so the selection is found by ident and not by
  // place; once the page is gone, nothing is selected.
  expect(await load('shopping', 'meters', 'pantry')).toBe(2);
  expect(await load('meters')).toBeUndefined();
});

it('follows the look and the language of another window', async () => {
  const { ui, store } = await create({ settings: { localization: 'ru', theme: 'dark' } });
  const elsewhere = ui.storage.changedElsewhereSub() as Subject<string>;
  const dressed = vi.fn();
  ui.themeSub().subscribe(dressed);
  ui.loadRooms([
    { id: 1, title: 'Floor', is_parent: true, devices: [] },
    { id: 2, title: 'Den', parent_id: 1, devices: [] },
    { id: 3, title: 'Shed', parent_id: null, devices: [] },
  ]);
  // The shed has no floor, so the first tab is the top level, whose title comes from the texts of
  // the language.
  const [outside] = ui.frames.table.rooms.rooms.headerItems!;
  // The title of the open frame is a finished text, so it has to be translated when the language
  // changes.
  ui.frames.title = ui.lcl.menu.cameras;
  // Written straight into the store, as another window would do it, and only then announced.
  store.values.set('settings', { localization: 'en', theme: 'light' });
  elsewhere.next('settings');
  await settle();
  expect([ui.lc_code, ui.storage.settings.theme, dressed.mock.calls.length]).toEqual(['en', 'light', 1]);
  const { menu, zones } = LOCALIZATION_EN;
  // The tab is the object from before the change: its title is worked out at each call.
  expect([outside.title(), ui.frames.title, ui.headerLeftMenu![0].name]).toEqual([
    zones.default_parent,
    menu.cameras,
    menu.rooms,
  ]);
});

it('says under a form the first thing that is wrong with what can be seen', async () => {
  const { ui } = await create();
  const form = new FormGroup({
    id: new FormControl('', Validators.required),
    login: new FormControl('ann', Validators.minLength(8)),
    email: new FormControl('ann', Validators.pattern('.+@.+')),
  });
  // The empty `id` is invalid too, but hidden, so it must not supply the message.
  const inputs = [{ name: 'id', required: true, hidden: true }, { name: 'login' }, { name: 'email' }];
  const text = ui.lcl.errors.minlength.replace(':length:', '8');
  ui.checkErrors(form, inputs);
  // Login and email are both wrong; only the first in the order of the inputs is reported, under
  // its name and as the message.
  expect(ui.errors).toEqual({ login: text, message: text });
  form.patchValue({ login: 'long enough' });
  ui.checkErrors(form, inputs);
  expect(ui.errors.message).toBe(ui.lcl.errors.email);
});

it('switches developer mode with the sixth click within a second', async () => {
  const { ui } = await create();
  const click = (times: number) => Array.from({ length: times }, () => ui.clickDevMode());
  click(5);
  // A second ends the count. Otherwise the first click after it would be the sixth and switch the
  // mode.
  vi.advanceTimersByTime(1000);
  click(5);
  expect(ui.developerMode).toBe(false);
  click(1);
  expect(ui.developerMode).toBe(true);
});
