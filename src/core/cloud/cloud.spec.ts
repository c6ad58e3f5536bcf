/*
 * Checks how the cloud account behaves over HTTP: which headers a request carries, how failures
 * are worded, how an expired access token is renewed, and how saved connections are sealed under a
 * password. The tests run the real interceptors and request code, while a testing controller takes
 * the place of the network and a memory store keeps the tokens. Store and services are made anew
 * before each test. A request is taken from the controller and then answered by hand, so the order
 * of the answers is part of what is tested.
 */
import { HttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting, TestRequest } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { MemoryStore, memoryStorage } from '../../testing/memory-store';
import { ENVIRONMENT } from '../environment';
import { ErrorService } from '../log/error.service';
import { OPEN_STORE } from '../store/key-value-store';
import { BackendService, TokenChange } from './backend.service';
import { HTTP_PROVIDERS } from './interceptors';
import { RequestService } from './request.service';
import { readServerCopy, serverCopyKey, writeServerCopy } from './server-copy';

const CLOUD = ENVIRONMENT.main_url;
const REFRESH = `${CLOUD}/site/v2/user/refresh`;
/**
 * Spread into flush as body and options. Both parts are needed: a renewal starts only for status
 * 401 together with this name in the body.
 */
const expired = [
  { name: 'TokenExpiredError', message: 'jwt expired' },
  { status: 401, statusText: 'No' },
] as const;

let backend: BackendService;
let http: HttpTestingController;
let store: MemoryStore;
let notices: unknown[];
let printed: unknown[];

// The testing provider has to follow HTTP_PROVIDERS, as it replaces the backend that they bring
// but leaves their interceptors at work.
beforeEach(async () => {
  printed = [];
  notices = [];
  vi.spyOn(console, 'log').mockImplementation((...values) => void printed.push(...values));
  store = new MemoryStore({ token: 'access', refresh_token: 'refresh' });
  const openStore = { provide: OPEN_STORE, useValue: async () => store };
  TestBed.configureTestingModule({ providers: [HTTP_PROVIDERS, provideHttpClientTesting(), openStore] });
  backend = TestBed.inject(BackendService);
  backend.hubAddresses = () => ['https://h/', 'https://out/hub', ''];
  http = TestBed.inject(HttpTestingController);
  TestBed.inject(ErrorService)
    .exceptionSub()
    .subscribe((notice) => notices.push(notice.message));
  await backend.getToken();
  // The tokens come out of the store asynchronously. A test that began earlier could still find no
  // refresh token.
  await vi.waitFor(() => expect(backend.refresh_token).toBe('refresh'));
});
afterEach(() => {
  // Fails the test when a request was sent that it did not take, so a needless renewal or repeat
  // shows up even where no test line asks about it.
  http.verify();
  vi.restoreAllMocks();
});

/**
 * Header names keep the spelling of whoever set them, so they are put in lower case before they
 * are compared.
 */
const headers = ({ request }: TestRequest) =>
  Object.fromEntries(request.headers.keys().map((name) => [name.toLowerCase(), request.headers.get(name)]));

/** The next request to an address, when the client has got that far. */
const next = (url: string) => vi.waitFor(() => http.expectOne(url));

describe('headers', () => {
  const json = { accept: 'application/json' };
  const bearer = { authorization: 'Bearer access' };
  const hub = { serverid: 'hub-1' };
  /** Answered, or the request would fail while another test runs. */
  const sentTo = (url: string) => {
    // Works without waiting because a request without OUTLIVES_PAGE passes the interceptors
    // synchronously: it is there as soon as somebody subscribes.
    const call = http.expectOne(url);
    call.flush(null);
    return headers(call);
  };

  beforeEach(() => backend.setServerId('hub-1'));

  // What everybody else is asked for says neither who asks nor for which hub.
  it.each([
    ['GET', 'https://h/a', { ...bearer, ...hub, ...json }],
    ['GET', 'https://out/a.jpeg', { ...bearer, ...hub }],
    ['DELETE', `${CLOUD}/a`, { ...bearer, ...hub, ...json, 'content-type': 'application/json' }],
    ['GET', 'https://h/a.jpeg?token=abc&server_id=1', { authorization: 'Bearer abc', ...hub, ...json }],
    ['GET', 'https://elsewhere/a.jpeg?token=abc', { authorization: 'Bearer abc', ...json }],
    ['GET', 'https://h:81/a', json],
    ['GET', `${ENVIRONMENT.hub_url}/version`, json],
  ])('of %s %s', (method, url, expected) => {
    TestBed.inject(HttpClient).request(method, url).subscribe();
    expect(sentTo(url)).toEqual(expected);
  });

  // The interceptor looks for the caller's headers without regard to case. So hub-2 stays although
  // hub-1 is set, and text/plain is not replaced by the JSON type that a POST would get.
  it('stay away when there is nothing to say, and leave what the caller says', () => {
    backend.token = '';
    const own = { 'Content-Type': 'text/plain', ServerID: 'hub-2' };
    TestBed.inject(HttpClient).post(`${CLOUD}/a`, 'x', { headers: own }).subscribe();
    expect(sentTo(`${CLOUD}/a`)).toEqual({ serverid: 'hub-2', 'content-type': 'text/plain', ...json });
  });

  it('hold nothing that would keep the browser from sending the request', () => {
    // The escape is a Cyrillic letter that looks like a Latin s. The id is then left out as a
    // whole, while the bearer token still goes along.
    backend.setServerId('ve\u0455k-1');
    TestBed.inject(HttpClient).get(`${CLOUD}/a`).subscribe();
    expect(sentTo(`${CLOUD}/a`)).toEqual({ ...bearer, ...json });
  });
});

describe('a failed request', () => {
  // Turns the rejection into a plain result that can be compared. The address carries a token so
  // that the tests can see whether it gets into a notice or the log.
  const failing = async (body: object | string | null, status: number, statusText: string, options = {}) => {
    const answer = backend.request.post('https://h/a?token=secret', { password: 'p' }, options);
    (await next('https://h/a?token=secret')).flush(body, { status, statusText });
    return answer.catch((error: unknown) => error);
  };

  it.each([
    [{ message: 'x' }, 'x', { message: 'x', errors: { message: 'x' } }],
    [{ errors: { message: 'y' } }, 'y', { errors: { message: 'y' } }],
    [
      { message: 'x', errors: { username: 'taken' } },
      'x',
      { message: 'x', errors: { message: 'x', username: 'taken' } },
    ],
    [
      '<html>',
      expect.stringContaining('502 Bad'),
      { errors: { message: expect.stringContaining('502 Bad') } },
    ],
  ])('with the answer %j shows a text, and rejects with it', async (body, notice, rejected) => {
    // The body's own message comes first, then errors.message, then the text that Angular makes of
    // the status. Fields that the cloud named, such as username, are kept beside the message.
    expect(await failing(body, 502, 'Bad Gateway')).toEqual(rejected);
    expect(notices).toEqual([notice]);
    expect(printed.join()).toContain('https://h/a?token=<<<TOKEN>>>');
    expect(notices.concat(printed).join()).not.toContain('secret');
  });

  // Only the notice is dropped: the rejection still has errors.message, which the caller needs to
  // show the failure itself.
  it('leaves the notice to the caller who wants that', async () => {
    expect(await failing({ message: 'x' }, 400, 'Bad', { ignoreError: true })).toHaveProperty(
      'errors.message',
      'x',
    );
    expect(notices).toEqual([]);
  });

  it.each([
    [5000, { timeout: 5000 }],
    [30_000, {}],
  ])('ends after %i ms without an answer', async (limit, options) => {
    // Must come before the request, whose timeout would otherwise run on the real clock.
    vi.useFakeTimers();
    const failed = vi.fn();
    backend.request.get('https://h/a', options).catch(failed);
    const request = http.expectOne('https://h/a');
    // One millisecond short of the limit the request must still be open. With 5000 that is 4999,
    // and the next step of 1 ends it.
    await vi.advanceTimersByTimeAsync(limit - 1);
    expect(request.cancelled).toBe(false);
    await vi.advanceTimersByTimeAsync(1);
    expect(request.cancelled).toBe(true);
    // A timeout has no status, so the failure holds no body, just the text for a server that did
    // not answer.
    expect(failed).toHaveBeenCalledWith({ errors: { message: notices[0] } });
    expect(notices).toEqual(['Server unavailable']);
    vi.useRealTimers();
  });
});

describe('an expired token', () => {
  it('is renewed once for all who wait, and their requests are repeated', async () => {
    const changes: TokenChange[] = [];
    backend.tokenChangeSub().subscribe((change) => changes.push(change));
    const answers = ['a', 'b'].map((path) => backend.request.get(`https://h/${path}`));
    // Both refusals are in before the renewal is answered, so the two requests have to share it:
    // expectOne does not accept two at the refresh address.
    for (const path of ['a', 'b']) http.expectOne(`https://h/${path}`).flush(...expired);

    const refresh = await next(REFRESH);
    // The renewal itself is sent with the refresh token. The interceptor would have put the access
    // token there if the caller had not set the header.
    expect(headers(refresh)['authorization']).toBe('Bearer refresh');
    expect(backend.token).toBe('access');
    refresh.flush({ user: { token: 'access 2', refresh_token: 'refresh 2' } });

    for (const path of ['a', 'b']) {
      // The repeat passes through the interceptors again, and that is how it gets the new token.
      const repeated = await next(`https://h/${path}`);
      expect(headers(repeated)['authorization']).toBe('Bearer access 2');
      repeated.flush({ path });
    }
    expect(await Promise.all(answers)).toEqual([{ path: 'a' }, { path: 'b' }]);
    expect(changes).toEqual([{ oldToken: 'access', newToken: 'access 2' }]);
    expect(Object.fromEntries(store.values)).toMatchObject({ token: 'access 2', refresh_token: 'refresh 2' });
  });

  it('is asked for once more when the answer does not come, which may only be late', async () => {
    vi.useFakeTimers();
    const refreshed = backend.refreshToken();
    const first = await next(REFRESH);
    // As long as askTwice waits for the first answer. The first request stays open and may still
    // bring something.
    await vi.advanceTimersByTimeAsync(4000);
    // The second request is refused before the first is answered. Promise.any passes over that
    // refusal and goes on waiting, so the late answer still counts.
    (await next(REFRESH)).flush(null, { status: 401, statusText: 'Used' });
    first.flush({ user: { token: 'access 2' } });
    await refreshed;
    expect(backend.token).toBe('access 2');
    vi.useRealTimers();
  });

  it.each([
    ['is forgotten with the refresh token when the cloud refuses', 401, '', null],
    ['stays for another try when the cloud has a problem', 503, 'refresh', null],
    ['stays for another try when something before the cloud refuses', 403, 'refresh', '<html>Blocked</html>'],
    ['stays for another try when nobody answers', 0, 'refresh', null],
  ])('%s', async (_, status, left, body) => {
    const answer = backend.request.get('https://h/a');
    http.expectOne('https://h/a').flush(...expired);
    const refresh = await next(REFRESH);
    // Status 0 cannot be flushed as an answer; an error event is what Angular reports as a request
    // that nobody answered.
    if (status) refresh.flush(body, { status, statusText: 'No' });
    else refresh.error(new ProgressEvent('error'));
    // Whatever became of the renewal, the caller gets the failure of the original request, and
    // without a notice.
    await expect(answer).rejects.toHaveProperty('errors.message', 'jwt expired');
    expect(notices).toEqual([]);
    expect([backend.token, backend.refresh_token]).toEqual(['access', left]);
  });

  it('is not renewed twice for one request', async () => {
    const answer = backend.request.get('https://h/a');
    http.expectOne('https://h/a').flush(...expired);
    (await next(REFRESH)).flush({ user: { token: 'access 2' } });
    // The repeat is sent with mayRefresh false, so a second expiry goes the way of any other
    // failure, with a notice.
    (await next('https://h/a')).flush(...expired);
    await expect(answer).rejects.toHaveProperty('name', 'TokenExpiredError');
    expect(notices).toEqual(['jwt expired']);
    expect(backend.refresh_token).toBe('refresh');
  });

  it('does not repeat a request in the name of somebody else, who has signed in meanwhile', async () => {
    // This renewal succeeds, so the failure alone would not prevent a repeat. What does is the
    // look at the request's signal after the renewal.
    backend.request.onRefreshToken = async () => backend.account.end();
    const deleted = backend.deleteProfile();
    http.expectOne(`${CLOUD}/site/v1/user`).flush(...expired);
    await expect(deleted).rejects.toHaveProperty('name', 'TokenExpiredError');
  });

  it('does not bring back somebody who signed out meanwhile', async () => {
    const refreshed = backend.refreshToken();
    const refresh = await next(REFRESH);
    // Has to happen between the request and its answer: the answer then belongs to a session that
    // is over, and its tokens must be dropped.
    backend.token = '';
    refresh.flush({ user: { token: 'access 2', refresh_token: 'refresh 2' } });
    await expect(refreshed).rejects.toThrow();
    expect([backend.token, backend.refresh_token]).toEqual(['', '']);
  });

  describe('in two windows', () => {
    /** Another window on the same store, as it was when both were opened. */
    const openAnother = async () => {
      // Built by hand, since the injector would give the same service again. Both share one HTTP
      // client, whose interceptor asks the first service for credentials, not this one.
      const other = new BackendService(
        { http: TestBed.inject(HttpClient), errors: TestBed.inject(ErrorService) } as RequestService,
        await memoryStorage(store),
      );
      expect(other.refresh_token).toBe('refresh');
      return other;
    };
    const renewed = { user: { token: 'access 2', refresh_token: 'refresh 2' } };

    it.each([false, true])('is renewed by one for both; storage was full before: %s', async (wasFull) => {
      const other = await openAnother();
      // Rejects a single call; later ones reach the store again.
      if (wasFull) vi.spyOn(store, 'update').mockRejectedValueOnce(new Error('full'));
      for (let time = 0; time < 2; time++) other.refresh_token = 'refresh';
      const both = [backend.refreshToken(), other.refreshToken()];
      // Just one request may appear. The window that did not send it must still end up with the
      // new pair.
      (await next(REFRESH)).flush(renewed);
      await Promise.all(both);
      expect([other.token, other.refresh_token]).toEqual(['access 2', 'refresh 2']);
    });

    it('is looked for in the store after a refusal, where the browser has no locks', async () => {
      // Without locks oneWindowAtATime lets both begin at once, hence two requests with the same
      // refresh token.
      vi.spyOn(navigator, 'locks', 'get').mockReturnValue(undefined as never);
      const other = await openAnother();
      const both = [backend.refreshToken(), other.refreshToken()];
      const [first, second] = await vi.waitFor(() => {
        const requests = http.match(REFRESH);
        expect(requests).toHaveLength(2);
        return requests;
      });
      // The refusal comes while the store still holds the old pair, so the refused window must not
      // give up on its first look.
      second.flush(null, { status: 401, statusText: 'No' });
      first.flush(renewed);
      await Promise.all(both);
      expect([other.token, other.refresh_token]).toEqual(['access 2', 'refresh 2']);
      expect(store.values.get('refresh_token')).toBe('refresh 2');
    });

    it('is renewed although a window that had begun with it has been put to sleep', async () => {
      // Replaces the 35 seconds of waiting for a turn with 20 ms, counted from here on.
      vi.spyOn(AbortSignal, 'timeout').mockReturnValue(AbortSignal.timeout(20));
      let wake = () => {};
      // Holds the lock until wake is called. When the signal ends the wait, the renewal goes on
      // without the lock.
      void navigator.locks.request('vesk-tokens', () => new Promise<void>((awake) => (wake = awake)));
      const refreshed = backend.refreshToken();
      (await next(REFRESH)).flush(renewed);
      await refreshed;
      // Gives the lock back, or it would stay taken for the tests that follow.
      wake();
      expect(backend.token).toBe('access 2');
    });

    it('gives way to another sign-in, also where the store was full before', async () => {
      const other = await openAnother();
      vi.spyOn(store, 'update').mockRejectedValueOnce(new Error('full'));
      // This write is the one that fails, so the other window holds a refresh token that the store
      // did not take from it. It must not survive beside somebody else's access token.
      other.refresh_token = 'refresh';
      backend.token = 'of somebody else';
      await other.followTokens();
      expect([other.token, other.refresh_token]).toEqual(['of somebody else', '']);
    });

    it('is not kept where somebody else has signed in meanwhile', async () => {
      const other = await openAnother();
      const refreshed = backend.refreshToken();
      const refresh = await next(REFRESH);
      // The other sign-in reaches the store while the renewal is under way. Its answer comes later
      // but must not overwrite the newer pair.
      other.takeTokens({ token: 'of Ben', refresh_token: 'refresh Ben' });
      refresh.flush(renewed);
      await expect(refreshed).rejects.toThrow();
      expect(Object.fromEntries(store.values)).toMatchObject({
        token: 'of Ben',
        refresh_token: 'refresh Ben',
      });
    });

    it('is not renewed after a sign-out in one of them', async () => {
      const other = await openAnother();
      backend.token = '';
      // No request is taken here, so one sent in spite of the sign-out would be found by the check
      // after the test.
      await expect(other.refreshToken()).rejects.toThrow();
      expect(other.refresh_token).toBe('');
    });
  });
});

it('takes the refresh token of another sign-in away with its access token', async () => {
  const changes: TokenChange[] = [];
  backend.tokenChangeSub().subscribe((change) => changes.push(change));
  // Setting the same token again is no change: three assignments give two entries, and the refresh
  // token survives the first.
  backend.token = 'access';
  expect(backend.refresh_token).toBe('refresh');
  backend.token = 'registered';
  expect(backend.refresh_token).toBe('');
  backend.token = '';
  expect(changes).toEqual([{ oldToken: 'access', newToken: 'registered' }, { oldToken: 'registered' }]);
  await vi.waitFor(() =>
    expect(Object.fromEntries(store.values)).toMatchObject({ token: '', refresh_token: '' }),
  );
});

it.each([
  ['wrong', [{ id: 2, serverData: writeServerCopy({ id: 'other' }, serverCopyKey('other')) }], 0],
  ['new', [], 1],
])('seals old copies anew only under a password that is right: a %s one', async (_, others, sealed) => {
  const old = { id: 1, serverData: writeServerCopy({ id: 'old' }, serverCopyKey('')) };
  const answer = backend.getCloudServersEx('typed');
  http.expectOne(`${CLOUD}/site/v1/user/servers`).flush({ servers: [old, ...others] });
  // In the first case a copy that the typed password does not open marks it as wrong, and nothing
  // is saved. With just the old copy nothing speaks against it, so that copy is sealed anew.
  expect((await answer).isWrong).toBe(!sealed);
  expect(http.match(`${CLOUD}/site/v1/user/save_user_server`)).toHaveLength(sealed);
});

it('does not take a cloud that says nothing for one without copies: they would be made once more', async () => {
  const answer = backend.getCloudServersEx('typed');
  // This is a success without a body, so the HTTP client has nothing to reject. The rejection must
  // come from the code that reads the list.
  http.expectOne(`${CLOUD}/site/v1/user/servers`).flush(null);
  await expect(answer).rejects.toThrow();
});

it('opens the copies of saved connections, and protects old ones with the sync password', async () => {
  const key = serverCopyKey('secret-123');
  const copies = [
    { id: 1, serverData: writeServerCopy({ id: 'mine' }, key) },
    { id: 2, serverData: writeServerCopy({ id: 'old' }, serverCopyKey('')) },
    { id: 3, serverData: writeServerCopy({ id: 'other' }, serverCopyKey('other')) },
    { id: 4, serverData: { id: 'plain' } },
    { id: 5, serverData: 'text' },
  ];
  const answer = backend.getCloudServersEx('secret-123');
  // The answer gets its own clone, so that opening copies in place could not alter those that the
  // expectation reads.
  http.expectOne(`${CLOUD}/site/v1/user/servers`).flush({ servers: structuredClone(copies) });
  expect((await answer).servers?.map((copy) => copy.serverData)).toEqual([
    { id: 'mine' },
    { id: 'old' },
    copies[2].serverData,
    { id: 'plain' },
    'text',
  ]);
  // Of the five, just the old copy is saved. The one under another password stays sealed, and the
  // unsealed ones are passed on as they are.
  const { body } = http.expectOne(`${CLOUD}/site/v1/user/save_user_server`).request;
  expect(body.serverId).toBe(2);
  expect(readServerCopy(body.serverData, key)).toEqual({ id: 'old' });
});

it('seals what the former sync password opens anew with the next one, but nothing that was deleted', async () => {
  // Hides the helper of the same name, so this test takes its requests straight from the
  // controller.
  const [former, next] = ['former', 'next'].map(serverCopyKey);
  const copies = [
    { id: 1, serverData: writeServerCopy({ id: 'home' }, former) },
    { id: 2, serverData: writeServerCopy({ id: 'flat' }, former), deletedAt: 'now' },
    { id: 3, serverData: writeServerCopy({ id: 'other' }, serverCopyKey('other')) },
  ];
  const answer = backend.getCloudServersEx('next', 'former');
  http.expectOne(`${CLOUD}/site/v1/user/servers`).flush({ servers: copies });
  // No copy here was sealed with the new password. That the former one opens some is enough for it
  // not to count as wrong.
  expect((await answer).isWrong).toBe(false);
  // Exactly one save is accepted: copy 2 is deleted and copy 3 opens with neither password, so
  // copy 1 remains.
  const { body } = http.expectOne(`${CLOUD}/site/v1/user/save_user_server`).request;
  expect([body.serverId, readServerCopy(body.serverData, next)]).toEqual([1, { id: 'home' }]);
});
