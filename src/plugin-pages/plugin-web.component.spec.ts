/*
 * Runs the plugin page's component against a played hub and a real iframe whose document obeys the
 * test. The create function builds the host; begin then waits for the frame and for a new session,
 * and ask sends a request under a session and waits for its answer. What the document receives is
 * echoed to the window and gathered in heard, which is how the tests see the host's messages.
 * Since heard is shared by all helpers, a test empties it before it looks for a second message of
 * the same kind.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { SocketService } from '../core/link/socket.service';
import { StorageService } from '../core/store/storage.service';
import { UiService } from '../core/ui/ui.service';
import { kitProviders } from '../testing/kit';
import { memoryStorage } from '../testing/memory-store';
import { PluginWebComponent } from './plugin-web.component';
import { UiCacheService } from './ui-cache.service';

type Fields = Record<string, unknown>;

/**
 * Has the form that the component accepts; the same length in capitals is refused in the last
 * test.
 */
const REVISION = 'a'.repeat(64);
/**
 * Goes with every message that the helpers send in the document's name.
 */
const channel = { channel: 'vesk-plugin-ui', apiVersion: 1 };
/** Hands on to the page around the frame what it hears, and says what it is told to say. */
const PAGE = `<!doctype html><head></head><script>
  addEventListener('message', ({ data }) => {
    parent.postMessage(data.run ?? { heard: data }, '*');
  });
</script>`;

let heard: Fields[];
/**
 * Kept outside the hook, so that the very same function can be removed again.
 */
let listen: (event: MessageEvent<Fields>) => void;

beforeEach(() => {
  heard = [];
  listen = ({ data }) => {
    // Only echoes count; what the document says to the host passes the same window and is left
    // out.
    if (data['heard']) heard.push(data['heard'] as Fields);
  };
  window.addEventListener('message', listen);
});

afterEach(() => {
  window.removeEventListener('message', listen);
  // Here and not in the test, so that the clock is real again even after a failed one.
  vi.useRealTimers();
});

/** The host with a hub that the test plays, and a document that says what the test wants. */
async function create(inputs: Fields = {}) {
  const storage = await memoryStorage();
  storage.server_id = 'vesk-1';
  // With Russian set, the texts on the page are those in the code, and the tests can compare them
  // directly.
  storage.settings.localization = 'ru';
  // Each next makes the component call load, as when the line to the hub has come back.
  const auth = new Subject<void>();
  // Never says anything, for the subscriptions that these tests do not use.
  const none = new Subject<never>();
  const socket = {
    connected: true,
    authenticatedUserId: 1,
    data: { device: [] },
    authSub: () => auth,
    dashboardCameraSub: () => none,
    refreshExSub: () => none,
    getZones: async (): Promise<unknown> => [],
    deviceCommand: vi.fn(async (_: { value: string }): Promise<unknown> => ({})),
  };
  const loads: unknown[] = [];
  const uiCache = {
    html: PAGE,
    // The function that would ask the device is ignored, so the mapping revision comes from the
    // inputs alone.
    async load(...[hub, , revision]: string[]) {
      loads.push([hub, revision]);
      return uiCache.html;
    },
  };
  TestBed.configureTestingModule({
    providers: [
      kitProviders(),
      { provide: StorageService, useValue: storage },
      { provide: SocketService, useValue: socket },
      { provide: UiCacheService, useValue: uiCache },
      {
        provide: UiService,
        useValue: {
          functions: { edit_devices: true },
          fullScreen: false,
          themeSub: () => none,
          checkUserRoleFunction: () => true,
        },
      },
    ],
  });
  const fixture = TestBed.createComponent(PluginWebComponent);
  // Inputs given in one call reach the component as one change, which it relies on to tell a new
  // document from a new configuration.
  const set = (changes: Fields) => {
    for (const [name, value] of Object.entries(changes)) fixture.componentRef.setInput(name, value);
    fixture.detectChanges();
  };
  // Looked up each time, since every document gets a frame of its own.
  const frame = () => (fixture.nativeElement as HTMLElement).querySelector('iframe');
  const run = (message: unknown) => frame()!.contentWindow!.postMessage({ run: message }, '*');
  const last = (type: string) => heard.findLast((message) => message['type'] === type);
  // An iframe loads only inside the document, so this comes before the inputs that start the
  // loading.
  document.body.append(fixture.nativeElement);
  set({
    ident: 'plan',
    deviceId: 7,
    resource: 'plugin-ui-v1',
    revision: REVISION,
    configuration: '{}',
    ...inputs,
  });
  return {
    fixture,
    storage,
    socket,
    auth,
    loads,
    set,
    frame,
    run,
    last,
    // Draws first, since the text would otherwise lag behind the state.
    text: () => (fixture.detectChanges(), fixture.nativeElement.textContent as string),
    /** The document says that it listens, and learns its session. One that has gone may still be heard late. */
    async begin() {
      // Undefined at the first start; later it is the session that must be replaced.
      const before = last('init')?.['session'];
      await vi.waitFor(() => expect(frame()).toBeTruthy());
      // Says "ready" again at each try, as the document may not listen yet. Without an init the
      // session falls back to the former one, and the wait goes on.
      await vi.waitFor(() => {
        run({ ...channel, type: 'ready' });
        expect(last('init')?.['session'] ?? before).not.toBe(before);
      });
      return last('init')!['session'];
    },
    /** The host's answer; none when it has had time enough. */
    async ask(session: unknown, type: string, fields: Fields = {}) {
      // The type serves as request id, so a second request of the same type would find the first
      // answer unless heard is emptied.
      const answer = () => heard.find((message) => message['requestId'] === type);
      run({ ...channel, session, requestId: type, type, ...fields });
      await vi.waitFor(() => expect(answer()).toBeDefined(), 500).catch(() => undefined);
      return answer();
    },
  };
}

it('waits for the hub, and begins anew for another one', async () => {
  const host = await create();
  const first = await host.begin();
  expect(host.last('init')).toMatchObject({
    configuration: '{}',
    editable: true,
    language: expect.any(String),
  });

  // The connection goes first: without it load closes the document and waits, and the frame
  // disappears.
  host.socket.connected = false;
  host.auth.next();
  expect(host.text()).toContain('Ожидание подключения к серверу…');
  expect(host.frame()).toBeNull();
  host.storage.server_id = 'vesk-2';
  host.socket.connected = true;
  host.auth.next();
  const second = await host.begin();
  // One load for each hub: the lost connection alone fetched nothing.
  expect(host.loads).toEqual([
    ['vesk-1', REVISION],
    ['vesk-2', REVISION],
  ]);
  // The old session names a document that is gone, so silence is expected, not an error.
  expect(await host.ask(first, 'getZones')).toBeUndefined();
  expect(await host.ask(second, 'getZones')).toMatchObject({ type: 'reply', zones: [], rooms: [] });
});

it('a page that runs goes on running when the line to its hub comes back, but not for another user', async () => {
  const host = await create();
  const session = await host.begin();
  // Emptied so that the init found below is surely a new one; its session must still be the old
  // one.
  heard = [];
  host.auth.next();
  await vi.waitFor(() => expect(host.last('init')).toMatchObject({ session }));
  expect(await host.ask(session, 'getZones')).toMatchObject({ type: 'reply' });
  // The user is part of what load compares, so the same document is loaded anew under another
  // session.
  host.socket.authenticatedUserId = 2;
  host.auth.next();
  expect(await host.begin()).not.toBe(session);
});

it('drops the answer of a hub that has been left', async () => {
  const host = await create();
  const session = await host.begin();
  // The hub changes while its answer is under way, and the answer must not reach the document.
  host.socket.getZones = async () => {
    host.storage.server_id = 'vesk-2';
    return [];
  };
  expect(await host.ask(session, 'getZones')).toBeUndefined();
});

it('goes by the mapping that came between the document and its first word', async () => {
  const host = await create({ bindingsRevision: 1 });
  await vi.waitFor(() => expect(host.frame()).toBeTruthy());
  // The frame is there but the document has not spoken: the newer revision must be kept without an
  // init being sent.
  host.set({ bindingsRevision: 5 });
  await host.begin();
  expect(host.fixture.componentInstance['mappingRevision']).toBe(5);
});

it('keeps of a plan what the plugin has confirmed', async () => {
  // Saving is refused for any other configurationParam.
  const host = await create({ configurationParam: 'floorplan' });
  const session = await host.begin();
  const save = (configuration: unknown) => host.ask(session, 'saveConfiguration', { configuration });
  // Valid JSON, but a list and not an object.
  expect(await save('[]')).toMatchObject({ error: 'Конфигурация должна быть JSON-объектом' });
  heard = [];
  // The played hub answers with an empty object, which lacks the confirmation; the old
  // configuration must survive.
  expect(await save('{"a":1}')).toMatchObject({
    error: 'Плагин не подтвердил сохранение плана. Обновите плагин.',
  });
  expect(host.fixture.componentInstance.configuration).toBe('{}');
  heard = [];
  host.socket.deviceCommand.mockResolvedValue({ result: { saved: true } });
  expect(await save('{"a":1}')).toMatchObject({ type: 'reply', error: undefined });
  // The request id is built from the session, so it is the same for each attempt of one document.
  expect(JSON.parse(host.socket.deviceCommand.mock.lastCall![0].value)).toEqual({
    operation: 'configure',
    configuration: '{"a":1}',
    requestId: `${session}:configure`,
  });
  expect(host.fixture.componentInstance.configuration).toBe('{"a":1}');
});

it('fills the screen only when somebody has touched the page', async () => {
  const host = await create();
  const session = await host.begin();
  const error = 'Полный экран включается только касанием';
  // The request comes from a script and nobody has touched the page.
  expect(await host.ask(session, 'setFullscreen', { enabled: true })).toMatchObject({ error });
});

it('says for the next start that a page has been opened, until it has run for five seconds or is left', async () => {
  const host = await create();
  // Only setTimeout is played, so that the five seconds pass at once while the rest runs as usual.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const opening = () => localStorage.getItem('vesk-1_plugin-opening');
  await vi.waitFor(() => expect(host.frame()).toBeTruthy());
  expect(opening()).toBe('7');
  await host.begin();
  // Being ready is not enough to clear the note; the time after loading must pass too.
  expect(opening()).toBe('7');
  await vi.advanceTimersByTimeAsync(5000);
  expect(opening()).toBeNull();

  // Another device means another document, and so a new note with its id.
  host.set({ deviceId: 8 });
  await vi.waitFor(() => expect(opening()).toBe('8'));
  // A test cannot hide its own page, so the property is played and the event sent by hand. The
  // note must go at once, without the five seconds.
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  document.dispatchEvent(new Event('visibilitychange'));
  expect(opening()).toBeNull();
  hidden.mockRestore();
});

// Each case spoils one input and leaves the others good: an id of zero, an unknown resource, a
// revision in capitals.
it.each([[{ deviceId: 0 }], [{ resource: 'plugin-ui-v2' }], [{ revision: 'A'.repeat(64) }]])(
  'fetches nothing for %j',
  async (inputs) => {
    const host = await create(inputs);
    await vi.waitFor(() => expect(host.text()).toContain('Некорректное описание интерфейса плагина'));
    // The check comes before the cache is asked, so not even a stored document is looked for.
    expect(host.loads).toEqual([]);
  },
);
