/*
 * Runs the hub editor and the hub list against a store in memory, a fake HTTP backend and a socket
 * whose `connect` does nothing. `start` sets up two hubs and `open` adds an editor on one of them;
 * the tests then fill its form, call `save` or `delete`, and answer the requests in an order of
 * their own. Where a save waits for the hub, its promise is kept and awaited only after the
 * answer, or the test would hang. Results are read from the store, and `closed` counts the calls
 * to go back.
 */
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { HTTP_PROVIDERS } from '../core/cloud/interceptors';
import { ENVIRONMENT } from '../core/environment';
import { SocketService } from '../core/link/socket.service';
import { ServerList, type ServerFields } from '../core/servers/server-list';
import { OPEN_STORE } from '../core/store/key-value-store';
import { UiService } from '../core/ui/ui.service';
import { MemoryStore } from '../testing/memory-store';
import { useOwnLocks } from '../testing/own-locks';
import { ListComponent } from '../ui-kit/list/list.component';
import { ServerEditComponent } from './server-edit.component';
import { ServersComponent } from './servers.component';

/**
 * `more` comes last and wins, also over the id: `hub('vesk-2', { id: 'vesk-1' })` keeps the name
 * and url of vesk-2. The key has 64 hexadecimal digits, as `newConnectionKey` makes them.
 */
const hub = (id: string, more: ServerFields = {}): ServerFields => ({
  id,
  name: id,
  url: `http://${id}`,
  email: 'ann',
  key: 'a1'.repeat(32),
  ...more,
});
const UPLOAD = `${ENVIRONMENT.main_url}/site/v1/user/save_user_server`;
const COPIES = `${ENVIRONMENT.main_url}/site/v1/user/servers`;
const COPY = `${ENVIRONMENT.main_url}/site/v1/user/save_server/7?identifier=vesk-2`;
/**
 * One turn of the event loop: promise callbacks that are already due run before it resolves.
 */
const settle = () => new Promise((over) => setTimeout(over));

/** A device with two hubs; the first one is in use. */
async function start(changes: ServerFields = {}) {
  const items = [hub('vesk-1', { active: true }), hub('vesk-2', changes)];
  const settings = { cloudSyncKey: 'secret', localization: 'en' };
  // The rooms entry lets the deletion tests see whether data kept under a hub's id goes with the
  // hub.
  const store = new MemoryStore({ settings, device_id: 'phone', servers: { items }, 'vesk-2-rooms': [] });
  TestBed.configureTestingModule({
    providers: [
      HTTP_PROVIDERS,
      provideHttpClientTesting(),
      { provide: OPEN_STORE, useValue: async () => store },
    ],
  });
  // Nothing of the form or the list is rendered, so the tests reach protected members by brackets
  // instead of clicking.
  for (const component of [ServerEditComponent, ListComponent]) TestBed.overrideTemplate(component, '');
  vi.spyOn(TestBed.inject(SocketService), 'connect').mockReturnValue();
  const ui = TestBed.inject(UiService);
  await settle();
  ui.servers = new ServerList({ items });
  ui.setServer();
  // Looks into the store, not at the list in memory, and afresh at each call: it shows what has
  // really been written.
  const stored = () => (store.values.get('servers') as ServerList).items;
  return { http: TestBed.inject(HttpTestingController), stored, store, ui };
}

/** The editor without its looks, opened on the second hub. */
async function open(changes: ServerFields = {}, place = 1) {
  // `changes` always go to the second hub, whichever one `place` opens: 1 is the second, 0 the one
  // in use.
  const device = await start(changes);
  const { ui } = device;
  const closed = vi.fn();
  ui.backSub().subscribe(closed);

  const fixture = TestBed.createComponent(ServerEditComponent);
  // Has to be set before the first `detectChanges`, which is when Angular initialises the
  // component.
  fixture.componentInstance.server = ui.servers.items[place];
  fixture.detectChanges();
  return { ...device, editor: fixture.componentInstance, closed, fixture };
}

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  useOwnLocks();
});
afterEach(() => {
  // Components and services are torn down first, while `connect` is still replaced.
  TestBed.resetTestingModule();
  vi.restoreAllMocks();
});

it('saves although the hub is silent, and notes the copy that the cloud makes late', async () => {
  const { editor, http, closed, stored, ui, fixture } = await open();
  editor['form'].patchValue({ name: 'Flat', url: ' vesk-2:81/' });
  const saved = editor['save']();
  // `expectOne` throws until the request has been made, so `waitFor` repeats it. A request that it
  // has found is taken off the open ones, and a later call for the same address sees only new
  // ones.
  (await vi.waitFor(() => http.expectOne(COPIES))).flush({ servers: [] });
  const upload = await vi.waitFor(() => http.expectOne(UPLOAD));
  const hello = http.expectOne('http://vesk-2:81/api/hello');
  for (const { request } of [upload, hello]) expect(request.headers.get('ServerID')).toBe('vesk-2');
  // Whatever else is asked or stored meanwhile is of the hub in use.
  expect(ui.backend.getServerId()).toBe('vesk-1');
  // The editor closes with the answer: nobody should type there until then.
  fixture.detectChanges();
  expect((fixture.nativeElement as HTMLElement).inert).toBe(true);
  hello.error(new ProgressEvent('error'));
  await saved;
  expect(closed).toHaveBeenCalledOnce();

  upload.flush({ server: { id: 7 } });
  await settle();
  // The typed ' vesk-2:81/' has lost its space and slash and gained a scheme. The order counts
  // too: renamed to 'Flat', the second hub now stands first.
  expect(stored()).toMatchObject([
    { name: 'Flat', url: 'http://vesk-2:81', serverId: 7 },
    { name: 'vesk-1', active: true },
  ]);
});

it('takes numbers in a pairing code as the texts that they are', async () => {
  const { editor, stored } = await open();
  const code = { server_id: 7, server_address: 'http://vesk-7', login: 79_990_001_122, key: 'c3'.repeat(32) };
  // Goes in where the scanner would report, without a camera. `readPairing` makes texts of the
  // values, so the number 7 must arrive as the id '7'.
  editor['pairing'].scanSuccess(JSON.stringify(code));
  void editor['save']();
  await vi.waitFor(() =>
    expect(stored()).toContainEqual(expect.objectContaining({ id: '7', email: '79990001122' })),
  );
});

it.each([
  ['until the new one is stored', false, 'vesk-2'],
  ['for whoever has gone on before the new one answers', true, 'vesk-1'],
])('leaves the former hub in use %s', async (_, hasGone, expected) => {
  const { editor, http, stored, ui } = await open();
  editor['form'].patchValue({ active: true, email: 'bob' });
  const saved = editor['save']();
  await settle();
  // The new login is stored before the hub has answered, but the wish to use this hub is held
  // back: vesk-2 is still inactive.
  expect(stored().map(({ id, email, active }) => [id, email, Boolean(active)])).toEqual([
    ['vesk-1', 'ann', true],
    ['vesk-2', 'bob', false],
  ]);
  // Leaving before the answer gives up the switch, so vesk-1 stays the default although vesk-2
  // then answers well.
  if (hasGone) editor.onBack();
  http.expectOne('http://vesk-2/api/hello').flush({});
  await saved;
  expect(ui.servers.defaultId).toBe(expected);
  expect(ui.servers.items.filter(({ active }) => active)).toHaveLength(1);
});

it.each<[string, (ui: UiService) => void, object[]]>([
  ['deleted', (ui) => ui.removeHub(ui.servers.items[0]), [{ id: 'vesk-2', active: false }]],
  [
    'left for another one',
    (ui) => ui.changeServer(ui.serverList![1]),
    [
      { id: 'vesk-1', active: false },
      { id: 'vesk-2', active: true },
    ],
  ],
])('does not go back to a hub that was %s while it was silent', async (_, change, expected) => {
  // Opens the hub in use, so that the change made during the save takes away the very hub being
  // saved.
  const { editor, http, stored, ui } = await open({}, 0);
  editor['form'].patchValue({ email: 'bob' });
  const saved = editor['save']();
  await settle();
  change(ui);
  http.expectOne('http://vesk-1/api/hello').error(new ProgressEvent('error'));
  await saved;
  await settle();
  expect(stored()).toMatchObject(expected);
  expect(stored()).toHaveLength(expected.length);
  expect(ui.servers.defaultId).not.toBe('vesk-1');
});

it('shows each hub its own editor, also while the last one moves out', async () => {
  const { ui } = await start();
  ui.frames.setCurrent('settings', 'servers');
  const fixture = TestBed.createComponent(ServersComponent);
  const page = fixture.componentInstance;
  const editor = () => {
    fixture.detectChanges();
    return fixture.debugElement.query(By.directive(ServerEditComponent))
      .componentInstance as ServerEditComponent;
  };
  const [one, two] = ui.servers.items;
  page['choose'](one);
  const first = editor();
  // The first editor closes and the next hub is chosen without a `detectChanges` in between, so
  // the page meets both in a single pass.
  ui.backSubject.next(null);
  page.goBack();
  page['choose'](two);
  expect(editor()['form'].value.id).toBe('vesk-2');
  page.goBack();
  page['choose'](one);
  expect(editor()['form'].value.id).toBe('vesk-1');
  // The same hub, opened a second time, gets a new editor and not the earlier instance.
  expect(editor()).not.toBe(first);

  // On wide screens the menu leads to the list, too: from there back leaves the section.
  ui.frames.setCurrent('settings', 'servers');
  expect(page.goBack()).toBe(false);
});

it('offers a hub that was found nearby until it is saved', async () => {
  const { ui } = await start();
  const fixture = TestBed.createComponent(ServersComponent);
  const ids = () => {
    fixture.detectChanges();
    return fixture.componentInstance['servers'].map(({ id }) => id);
  };
  ids();
  fixture.componentInstance['newServer']({
    id: 'vesk-3',
    name: 'vesk-3',
    address: 'http://vesk-3',
    icon: 'save',
  });
  expect(ids()).toEqual(['vesk-3', 'vesk-1', 'vesk-2']);
  // Once a hub with the same id is saved, the offer goes: vesk-3 is listed once, and no longer
  // ahead of the others.
  ui.servers.add(hub('vesk-3'));
  expect(ids()).toEqual(['vesk-1', 'vesk-2', 'vesk-3']);
});

it('keeps the key that the hub gives for the strong protocol, here and in one copy', async () => {
  const { editor, http, stored } = await open({ cloudCryptoEx: true, serverId: 7 });
  const saved = editor['save']();
  // Each upload is preceded by a question for the copies that the cloud has, which must be
  // answered first.
  const upload = async () => {
    (await vi.waitFor(() => http.expectOne(COPIES))).flush({ servers: [] });
    return vi.waitFor(() => http.expectOne(UPLOAD));
  };
  (await upload()).flush({ server: { id: 7 } });
  http.expectOne('http://vesk-2/api/hello').flush({ key: 'strong' });
  await saved;
  // The key arrives after the first upload, so a second one follows. It carries the id 7 and thus
  // concerns the copy that exists already.
  expect((await upload()).request.body).toMatchObject({ serverId: 7 });
  expect(stored()[1].cloudCryptoKey).toBe('strong');
});

it('tells a hub nothing that it knows: login and key go through the home’s network', async () => {
  const { editor, http, closed, stored } = await open({ seals: true });
  editor['form'].patchValue({ name: 'Flat', cloudAutoConnect: true, enableNotifications: false });
  await editor['save']();
  http.expectNone('http://vesk-2/api/hello');
  // The cloud hears of it, for the notices.
  const { body } = http.expectOne(`${ENVIRONMENT.main_url}/site/v1/user/save_notification`).request;
  // 'phone' is the `device_id` that `start` puts in the store; the name and the refused notices
  // are those just typed.
  expect(body).toEqual({
    gateway_identifier: 'vesk-2',
    device_identifier: 'phone',
    server_name: 'Flat',
    notification: false,
    email: 'ann',
    push_provider: 'onesignal',
  });
  // One that speaks in plain since it has got an older firmware gets in again.
  expect(stored()[0]).toMatchObject({ name: 'Flat', seals: null });
  expect(closed).toHaveBeenCalledOnce();
});

it.each([
  ['leaves it to the person which hub comes after the one that is switched off', 2, [false, false]],
  ['leaves the only hub in use', 1, [true]],
])('%s', async (_, count, expected) => {
  const { editor, stored, ui } = await open({}, 0);
  // With the other hub removed, switching off the last one has no effect: it stays active and the
  // default.
  if (count === 1) await ui.removeHub(ui.servers.items[1]);
  editor['form'].patchValue({ active: false });
  await editor['save']();
  expect(stored().map(({ active }) => Boolean(active))).toEqual(expected);
  expect(ui.servers.default !== undefined).toBe(count === 1);
});

it.each([
  [true, ['vesk-1']],
  [false, ['vesk-1', 'vesk-2']],
])('deletes a hub here when its copy is gone from the cloud: %s', async (answers, left) => {
  const { editor, http, closed, stored, store } = await open({ serverId: 7 });
  const deleted = editor['delete']();
  // The editor closes at once, before the cloud has answered.
  expect(closed).toHaveBeenCalledOnce();
  await settle();
  const request = http.expectOne(COPY);
  if (answers) request.flush({});
  else request.error(new ProgressEvent('error'));
  await deleted;
  await settle();
  expect(stored().map(({ id }) => id)).toEqual(left);
  // Without an answer from the cloud both the hub and its rooms stay.
  expect(store.values.has('vesk-2-rooms')).toBe(!answers);
});

it('deletes one of two logins at a hub, and keeps what the other one has there', async () => {
  // Both entries now have the id vesk-1 and differ by login. Neither has a `serverId`, and the
  // deletion ends without an answer from the cloud.
  const { editor, stored, store } = await open({ id: 'vesk-1', email: 'bob' });
  await store.set('vesk-1-rooms', []);
  await editor['delete']();
  await settle();
  expect(stored().map(({ email }) => email)).toEqual(['ann']);
  expect(store.values.has('vesk-1-rooms')).toBe(true);
});
