/*
 * Runs the push registrar with the real services over an in-memory store and a fake HTTP backend,
 * and reads what it does from the save_notification requests. Each test begins with start, which
 * fills the store, sets the list of hubs and waits for the sign-in to be loaded. From there the
 * tests remove hubs, sign out and in, or fail requests, then compare the hub, email, token and
 * on/off flag that were sent. The order of steps matters, because matching a request takes it out
 * of the fake backend's queue.
 */
import {
  HttpTestingController,
  provideHttpClientTesting,
  type TestRequest,
} from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { MemoryStore } from '../../testing/memory-store';
import type { PushRegistration } from '../cloud/backend.service';
import { HTTP_PROVIDERS } from '../cloud/interceptors';
import { ENVIRONMENT } from '../environment';
import { ServerList, type ServerFields } from '../servers/server-list';
import { OPEN_STORE } from '../store/key-value-store';
import { UiService } from '../ui/ui.service';
import { Platform } from './platform';
import { PushRegistrar } from './push-registrar';

afterEach(() => vi.restoreAllMocks());

/**
 * The id doubles as name and host, so entries of one hub under two accounts differ only in their
 * email.
 */
const hub = (id: string, email: string) => ({ id, email, name: id, url: `http://${id}`, key: 'k' });

/**
 * What is passed as kept is spread last, so a test can add stored values such as push_token or
 * replace the defaults.
 */
async function start(items: ServerFields[], kept: object = {}) {
  vi.spyOn(console, 'log').mockReturnValue();
  const store = new MemoryStore({ device_id: 'phone', token: 'access', servers: { items }, ...kept });
  const openStore = { provide: OPEN_STORE, useValue: async () => store };
  TestBed.configureTestingModule({ providers: [HTTP_PROVIDERS, provideHttpClientTesting(), openStore] });
  const ui = TestBed.inject(UiService);
  ui.servers = new ServerList({ items });
  // The stored token arrives asynchronously; going on sooner would run the test as if nobody were
  // signed in.
  await vi.waitFor(() => expect(ui.backend.token).toBe('access'));
  return { store, ui, http: TestBed.inject(HttpTestingController) };
}

it('takes the notices of the hubs that are saved here, and none while nobody is signed in', async () => {
  const items = [hub('home', 'ann'), hub('home', 'guest'), hub('flat', 'ann')];
  const { store, ui, http } = await start(items);

  let isSilent = false;
  const expectSent = (...wanted: [string, string, boolean][]) =>
    vi.waitFor(() => {
      // A match removes the requests it returns, so each call sees only what was sent since the
      // one before, and an empty call demands that nothing new came.
      const sent = http.match(`${ENVIRONMENT.main_url}/site/v1/user/save_notification`);
      const told = sent.map(({ request }) => {
        const { gateway_identifier, email, notification } = request.body as Record<string, unknown>;
        return [gateway_identifier, email, notification];
      });
      for (const request of sent)
        if (isSilent) request.error(new ProgressEvent('error'));
        else request.flush({});
      expect(told).toEqual(wanted);
    });
  const find = (email: string, id: string) =>
    ui.servers.items.find((one) => one.id === id && one.email === email)!;

  // The same hub stays saved under ann, so the cloud hears true for her entry rather than false
  // for the hub.
  await ui.removeHub(find('guest', 'home'));
  await expectSent(['home', 'ann', true]);
  isSilent = true;
  await ui.removeHub(find('ann', 'flat'));
  await expectSent(['flat', 'ann', false]);
  isSilent = false;
  // The cloud is told once the line is back.
  window.dispatchEvent(new Event('online'));
  // The failed request for flat is repeated, and push-due is empty only after this one has been
  // answered.
  await expectSent(['flat', 'ann', false]);
  await vi.waitFor(() => expect(store.values.get('push-due')).toEqual({}));

  const addedAgain = hub('flat', 'ann');
  const opened = TestBed.inject(PushRegistrar).comeBack(addedAgain);
  await expectSent(['flat', 'ann', true]);
  await opened;
  // From then on there is nothing to say.
  await TestBed.inject(PushRegistrar).comeBack(addedAgain);
  await expectSent();

  ui.exitProfile();
  expect(ui.backend.token).toBe('');
  await expectSent(['home', 'ann', false]);
  ui.backend.token = 'another';
  await expectSent(['home', 'ann', true]);
});

it('says nothing old after what somebody has decided while the cloud was being told', async () => {
  const [home, flat] = [hub('home', 'ann'), hub('flat', 'ann')];
  const { http } = await start([home, flat], { 'push-due': { home, flat } });
  const heard: TestRequest[] = [];
  const hear = (count: number) =>
    vi.waitFor(() => {
      heard.push(...http.match(`${ENVIRONMENT.main_url}/site/v1/user/save_notification`));
      expect(heard).toHaveLength(count);
    });
  // Two hubs are due but one request is out: the second waits for an answer to the first.
  await hear(1);
  const push = TestBed.inject(PushRegistrar);
  for (const record of [home, flat]) void push.register({ ...record, enableNotifications: false });
  await hear(3);
  heard[0].flush({});
  await hear(4);
  // The first request left before the decision and may say true; the three after it may not.
  const last = heard.slice(1);
  expect(last.map(({ request }) => (request.body as PushRegistration).notification)).not.toContain(true);
  for (const request of last) request.flush({});
});

it('lets no notice reach the phone of who has left, whatever the cloud has heard', async () => {
  const { store, ui, http } = await start([hub('home', 'ann')], { push_token: 'old' });
  const push = TestBed.inject(PushRegistrar);
  // Platform works out these fields when it is created, so the shared instance is overwritten to
  // pass for a phone.
  Object.assign(TestBed.inject(Platform), { native: true, name: 'android' });
  await vi.waitFor(() => expect(ui.storage.push_token).toBe('old'));
  const sent = () =>
    http.match(`${ENVIRONMENT.main_url}/site/v1/user/save_notification`).map(({ request }) => {
      const { device_identifier, notification } = request.body as PushRegistration;
      return [request.headers.get('Authorization'), device_identifier, notification];
    });
  // Only the first deletion fails; later ones succeed.
  const deleteToken = vi.fn().mockRejectedValueOnce('no line');
  Object.assign(push, { messaging: { deleteToken, getToken: async () => ({ token: 'new' }) } });

  ui.exitProfile();
  // The cloud is silent, and somebody else signs in before there is a line.
  expect(sent()).toEqual([['Bearer access', 'old', false]]);
  await vi.waitFor(() => expect(deleteToken).toHaveBeenCalledOnce());
  ui.backend.token = 'another';
  await vi.waitFor(() => expect(sent()).toEqual([['Bearer another', 'old', true]]));
  window.dispatchEvent(new Event('online'));
  // Once online, the next user is registered under the new token.
  await vi.waitFor(() => expect(sent()).toContainEqual(['Bearer another', 'new', true]));
  expect([store.values.get('push_token'), store.values.has('push-moving')]).toEqual(['new', false]);
});
