/* Node's own tests, since the servers do not run in a browser: `npx tsx --test demo/servers.test.ts` */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { after, afterEach, before, test } from 'node:test';
import { io, type Socket } from 'socket.io-client';
import { DEMO_ACCOUNT, PUBLIC_HUB, startDemo, type Demo } from './demo';
import { open, openCopy, seal, sealCopy, type Envelope } from './envelope';
import type { Fields } from './shape';

/**
 * It has the form of a key, 64 hexadecimal digits, so a message sealed with it is turned away for
 * not opening and not for a malformed key.
 */
const OTHER_KEY = '5'.repeat(64);

/**
 * One demo serves all tests here, one after the other. What a test changes in it, such as the
 * hub's version or the accounts, is still there for the tests below.
 */
let demo: Demo;
let guests: Guest[] = [];

before(async () => (demo = await startDemo({ lamps: 500, live: false, language: 'en' })));
after(() => demo.stop());
// Closing the sockets keeps one test's clients from hearing the next one's events. The complaints
// are emptied in place, because the logbook's array is readonly as a field and `complaints()`
// hands out that same array. What was received stays in the logbook; `next` looks only at what
// comes later.
afterEach(() => {
  for (const { socket } of guests) socket.close();
  guests = [];
  demo.logbook.complaints.length = 0;
});

/** A client that says what it is told to. */
class Guest {
  readonly socket: Socket;

  /**
   * The defaults are read at each call, so a guest can be made only after `before` has started the
   * demo. `forceNew` gives each guest a connection of its own, even to the same address, and
   * without `reconnection` a line that was cut stays cut, which the relay test relies on.
   */
  constructor(
    url: string,
    readonly login = demo.user.login,
    readonly key = demo.user.key,
  ) {
    this.socket = io(url, { reconnection: false, forceNew: true });
    guests.push(this);
  }

  /**
   * The listener is in place as soon as this is called, before the first `await`. Callers
   * therefore take the promise first, send next and await last; the other way round a quick answer
   * could be missed. An exception comes unsealed and is returned as it is, everything else is
   * opened with the guest's key. After 5 seconds of silence the promise rejects.
   */
  async hears<T = Fields>(event: string): Promise<T> {
    const [payload] = (await once(this.socket as never, event, { signal: AbortSignal.timeout(5000) })) as [T];
    return event === 'exception' ? payload : (open(payload as Envelope, this.key) as T);
  }

  says(event: string, payload: unknown): void {
    this.socket.emit(event, seal(payload, this.key));
  }

  /**
   * The token goes out twice, once inside the sealed part and once beside it in plain fields.
   * `seal` gives `data` and `iv_date`, which are spread among the plain ones.
   */
  authenticate(token: string, serverId = demo.home.id): void {
    const device_info = { user_agent: 'test' };
    this.socket.emit('authenticate', {
      ...seal({ device_id: 'a1', device_info, token }, this.key),
      email: this.login,
      server_id: serverId,
      device_id: '',
      push_provider: 'onesignal',
      notification: true,
      server_name: 'Home',
      version: '1.1.264',
      token,
      localization: 'en',
    });
  }

  /**
   * Waits for the good answer only. A refusal comes as "exception", which would leave this waiting
   * until its time runs out, so tests that expect one call `authenticate` themselves. An omitted
   * `serverId` is passed on as undefined and so becomes the demo home's id.
   */
  async comesIn(serverId?: string): Promise<Fields> {
    const answer = this.hears('authenticate');
    this.authenticate(newToken(), serverId);
    return answer;
  }

  /**
   * The fields stand in the order that the hub insists on: headers, method, path, id. The answer
   * is not matched by its id: the next "request" event settles the promise, whichever call it
   * belongs to, so calls whose answers matter go one at a time.
   */
  async asks(method: string, path: string, more: Fields = {}): Promise<Fields> {
    const answer = this.hears('request');
    const headers = { Authorization: `Bearer ${newToken()}` };
    this.says('request', { headers, method, path, id: '0123456789abcdef', ...more });
    return answer;
  }
}

/**
 * Signs in again at each call, so a test gets a token given after any earlier `expire()`.
 */
const newToken = (): string => demo.accounts.signIn(demo.account).token;

const complaints = (): string[] => demo.logbook.complaints;

/**
 * The answer is always read as JSON, so this rejects on any other body; the camera pictures below
 * are fetched directly for that reason. Error statuses do not reject, they are returned for the
 * test to compare.
 */
async function call(
  url: string,
  method = 'GET',
  body?: object,
  token?: string,
): Promise<{ status: number; body: Fields }> {
  const headers: Record<string, string> = { Accept: 'application/json' };
  if (method !== 'GET') headers['Content-Type'] = 'application/json';
  if (token) headers['Authorization'] = `Bearer ${token}`;
  const response = await fetch(url, { method, headers, body: body && JSON.stringify(body) });
  return { status: response.status, body: (await response.json()) as Fields };
}

const site = (path: string, method?: string, body?: object, token?: string) =>
  call(`${demo.cloudUrl}/site/${path}`, method, body, token);

// The key is the bytes 0 to 31 written as hexadecimal, "000102" up to "1f". With the counter fixed
// as well, the sealed text can be compared letter by letter, and each sample is then opened again.
// The second one has letters outside ASCII, where a wrong text encoding would show.
test('seals as hubs do', () => {
  const key = Array.from({ length: 32 }, (_, byte) => byte.toString(16).padStart(2, '0')).join('');
  for (const [counter, payload, data] of [
    [
      '9642720',
      { path: 'device', data: { command: 'power', ident: 'lamp-1', value: true, id: 1 } },
      'a118cef076cae3ff85a6c67483d7e39690597d56ac69a430294adada8fd39c846fa9f0983d7380432a0ba867c412ca04' +
        'ce8b438f11ccb4ebd2f1b47914ae1d46d763f07cae94e2151efeacff4a31fd39355d4898a875ea3cd894be5941988a14',
    ],
    ['9642720', { title: 'Кухня' }, 'a19b0e7031ddc7d64f35684c45f2167069293934ef60f61e03bf0688d380a7d2'],
    ['9900000', { a: 1 }, '4b23b364db73533a5ad8f0f5797011be'],
  ] as const) {
    assert.deepEqual(seal(payload, key, counter), { data, iv_date: counter });
    assert.deepEqual(open({ data, iv_date: counter }, key), payload);
  }
  // Copies are tested by opening them again, without a fixed text to compare. Another password has
  // to throw and must not return something unreadable.
  const copy = sealCopy({ id: 'vesk-1' }, 'secret-123');
  assert.deepEqual(openCopy(copy, 'secret-123'), { id: 'vesk-1' });
  assert.throws(() => openCopy(copy, ''));
});

test('serves a client that speaks properly, without a complaint', async () => {
  const guest = new Guest(demo.hubUrl);
  const { user_id, version, external_url } = await guest.comesIn();
  assert.deepEqual([user_id, version, external_url], [1, demo.home.version, demo.cloudUrl]);

  // The list of channels goes back just as it came. `await channels` is finished before `says` is
  // called, so the subscription follows the answer.
  const channels = guest.hears('channels');
  guest.socket.emit('get-channels');
  guest.says('subscribe-to-channel', await channels);

  const { id, body } = await guest.asks('get', '/version');
  assert.deepEqual([id, (body as Fields)['version']], ['0123456789abcdef', demo.home.version]);

  // Both listeners are set before the order is sent, since the answer and the change of the device
  // are separate events and either could come first.
  const [answer, change] = [guest.hears('post-data'), guest.hears('device')];
  // The opposite of the lamp's present state, so that the order really changes something and a
  // "device" event can be expected.
  const value = !(demo.home.snapshot('device') as { ident: string; status: Fields }[]).find(
    ({ ident }) => ident === 'hall_light',
  )!.status['power'];
  guest.says('post-data', { path: 'device', data: { command: 'power', ident: 'hall_light', value, id: 1 } });
  assert.deepEqual(await answer, { id: 1, result: null });
  assert.equal(((await change) as never as { ident: string }[])[0].ident, 'hall_light');

  // The lamp was switched before this subscription, so the first batch of the log has to contain
  // lines from before it.
  const log = guest.hears<Fields[]>('logs');
  guest.says('subscribe-logs', { value: true });
  assert.ok((await log).some(({ message }) => String(message).includes('hall_light power')));
  assert.deepEqual(complaints(), []);
});

// Each message breaks one rule, and the list at the end is compared whole and in order. A message
// added here needs its complaint at the same place there.
test('says what a client does wrong', async () => {
  const guest = new Guest(demo.hubUrl);
  // The logbook reports only what comes after the question, so this has to stand before the guest
  // authenticates.
  const silent = demo.logbook.next('authenticate');
  guest.socket.emit('get-data');
  await guest.comesIn();
  await silent;
  const headers = { Authorization: `Bearer ${newToken()}` };
  const id = 'fedcba9876543210';
  guest.socket.emit('get-date');
  guest.socket.emit('request', { path: '/version' });
  // Sealed properly, but with a key that is not this guest's, so the hub cannot open it.
  guest.socket.emit('subscribe-logs', seal({ value: true }, OTHER_KEY));
  guest.says('subscribe-logs', { value: 1 });
  guest.says('request', { headers, method: 'GET', path: '/version', id });
  // The same fields as a proper request with `path` before `method`. JSON keeps the order of keys,
  // which is how the hub can notice.
  guest.says('request', { headers, path: '/version', method: 'get', id });
  guest.says('request', { headers, method: 'get', path: '/no/such/call', id });
  guest.says('request', { headers: { Authorization: 'Bearer null' }, method: 'get', path: '/version', id });
  guest.says('post-data', { path: 'device', data: { command: 'fly', ident: 'hall_light' } });
  // The guest's own key is put into a log line. The expected complaint shows stars in its place,
  // so the key is not repeated in the logbook's complaints.
  const item = { level: 'log', message: `key ${guest.key}`, stack: '', source: 'console' };
  const items = [{ ...item, ts: new Date().toISOString(), url: '' }];
  guest.says('client-log', { device_id: 'a1', version: '1.1.264', items });
  // The same order goes out twice with one id. Only the second counts as a repeat, although the
  // requests above carry that id too.
  const order = { method: 'post', path: '/api/v2/events/read', id, body: { ids: [] } };
  for (let twice = 0; twice < 2; twice++) guest.says('request', { headers, ...order });
  await guest.asks('get', '/version');

  assert.deepEqual(complaints(), [
    'local: "get-data" before the authentication',
    'local: unknown event "get-date"',
    'local: "request" is not sealed',
    `local: "subscribe-logs" does not open with the key of ${guest.login}`,
    'local: subscribe-logs.value must be true or false',
    'local: request.method must be "get" or "post" or "put" or "delete"',
    'local: request must have its fields in the order headers, method, path, id',
    'local: get /no/such/call: Cannot GET /no/such/call',
    'local: get /version with a token that nobody gave',
    'local: hall_light fly: hall_light does not know the command "fly"',
    'local: a key or token in the log: key ***  ',
    'local: post /api/v2/events/read came twice',
  ]);
});

test('keeps strangers out', async () => {
  // The login and the token are right and only the key is wrong. The second guest below is the
  // reverse, with the right key and a token that is none, and gets a different exception.
  const stranger = new Guest(demo.hubUrl, demo.user.login, OTHER_KEY);
  const refusal = stranger.hears('exception');
  stranger.authenticate(newToken());
  assert.equal((await refusal)['code'], 'ACCESS_DENIED');

  const guest = new Guest(demo.hubUrl);
  const bad = guest.hears('exception');
  guest.authenticate('made-up');
  assert.equal((await bad)['name'], 'JsonWebTokenError');
});

test('lets an old token be renewed once, on the line and in the cloud', async () => {
  const { body } = await site('v2/user/login', 'POST', { user: DEMO_ACCOUNT });
  const { token, refresh_token } = body['user'] as Record<string, string>;
  assert.equal((body['servers'] as { serverData: Fields }[])[0].serverData['id'], demo.home.id);

  const guest = new Guest(demo.hubUrl);
  // The guest is let in before the tokens run out. The later request fails by the token in its own
  // headers, while the line itself stays open.
  await guest.comesIn();
  demo.controls.expire();
  const expired = await site('v1/user/servers', 'GET', undefined, token);
  assert.deepEqual([expired.status, expired.body['name']], [401, 'TokenExpiredError']);
  const told = guest.hears('exception');
  guest.says('request', {
    headers: { Authorization: `Bearer ${token}` },
    method: 'get',
    path: '/version',
    id: '0123456789abcdef',
  });
  assert.equal((await told)['name'], 'TokenExpiredError');

  // The refresh token is sent as the bearer in place of the ordinary one. It works once: the new
  // token is accepted, and using the same refresh token again two lines below gives 401.
  const renewed = await site('v2/user/refresh', 'GET', undefined, refresh_token);
  const fresh = (renewed.body['user'] as Record<string, string>)['token'];
  assert.equal((await site('v1/user/servers', 'GET', undefined, fresh)).status, 200);
  assert.equal((await site('v2/user/refresh', 'GET', undefined, refresh_token)).status, 401);
  assert.deepEqual(complaints(), []);
});

test('reaches the hub through the relay while its own address is gone', async () => {
  const near = new Guest(demo.hubUrl);
  await near.comesIn();
  // Listening starts before the hub goes, or the disconnection could pass unheard. The fetch
  // afterwards must fail to connect, not return an error status.
  const gone = once(near.socket as never, 'disconnect');
  await demo.controls.hub('unreachable');
  await gone;
  await assert.rejects(fetch(demo.hubUrl));

  const far = new Guest(demo.cloudUrl);
  await far.comesIn();
  // With the hub off, the relay keeps the guest's socket and answers in the hub's place with an
  // exception.
  await demo.controls.hub('off');
  const away = far.hears('exception');
  far.socket.emit('get-data');
  assert.equal((await away)['code'], 'GATEWAY_NOT_CONNECTED_CLOUD');

  await demo.controls.hub('on');
  // The guest on the relay asks without authenticating again: its session has outlasted the hub's
  // absence. New guests can then come in by both ways.
  assert.ok((await far.asks('get', '/version'))['body']);
  await new Guest(demo.hubUrl).comesIn();
  await new Guest(demo.cloudUrl, PUBLIC_HUB.login, PUBLIC_HUB.key).comesIn(PUBLIC_HUB.id);
});

test('answers late, or never', async () => {
  const guest = new Guest(demo.hubUrl);
  await guest.comesIn();
  // A part of the call's name is enough, as "refs/measure" below shows for "get
  // /api/v2/refs/measure".
  demo.controls.delay('lost', 'get /version');
  demo.controls.delay(300, 'refs/measure');
  const start = Date.now();
  // Not awaited, because the hub never answers this call. Should its wait run out, the rejection
  // is caught here and does not fail the test run.
  void guest.asks('get', '/version').catch(() => undefined);
  const { body } = await guest.asks('get', '/api/v2/refs/measure');
  assert.ok(Array.isArray(body) && Date.now() - start >= 300);
  demo.controls.prompt();
  assert.ok((await guest.asks('get', '/version'))['body']);
});

test('lets a new device in when the administrator agrees', async () => {
  const hello = { email: 'boris@example.com', key: OTHER_KEY };
  demo.controls.pairing('asked');
  const reply = await call(`${demo.hubUrl}/api/hello`, 'POST', hello);
  assert.match(String(reply.body['message']), /administrator/);

  const guest = new Guest(demo.hubUrl, hello.email, hello.key);
  // Approval must come after the request has reached the hub, so the test waits for the logbook's
  // entry before it calls `approve`. `comesIn` is not awaited until then, since its answer is
  // being held back.
  const held = demo.logbook.next('authenticate');
  const accepted = guest.comesIn();
  await held;
  demo.controls.approve();
  assert.ok((await accepted)['user_id']);
  demo.controls.pairing('open');
  const strong = await call(`${demo.hubUrl}/api/hello`, 'POST', { ...hello, crypto: true });
  assert.match(String(strong.body['key']), /^[0-9a-f]{64}$/);
});

test('takes orders at its control address, and shows cameras to who is signed in', async () => {
  const order = async (path: string) => (await call(`${demo.controlUrl}/${path}`)).body;
  // Set before the guest comes in, because the version is told in the answer to the
  // authentication.
  await order('version/1.1.200');
  const guest = new Guest(demo.hubUrl);
  assert.equal((await guest.comesIn())['version'], '1.1.200');
  await order('version/1.1.265');

  const watching = new Guest(demo.hubUrl);
  await watching.comesIn();
  // A single "device" event has to carry all 500 changes; were they spread over several, the count
  // below would be too small.
  const burst = watching.hears<{ ident: string }[]>('device');
  await order('burst/500');
  // A rule of the house may act in the same moment.
  assert.equal((await burst).filter(({ ident }) => ident.startsWith('load_')).length, 500);
  const notice = watching.hears('notify');
  await order('notice/stream-started/hall_camera');
  assert.deepEqual(await notice, { system: true, type: 'stream-started', ident: 'hall_camera' });
  assert.ok(Array.isArray((await order('nonsense'))['known words']));

  // The token travels in the address here, not in a header. Without it the picture is refused with
  // 401.
  const picture = `${demo.cloudUrl}/preview/hall_camera/1.jpeg?server_id=${demo.home.id}`;
  assert.equal((await fetch(picture)).status, 401);
  const shown = await fetch(`${picture}&token=${newToken()}`);
  assert.deepEqual([shown.status, shown.headers.get('content-type')], [200, 'image/jpeg']);
});

test('keeps accounts: registration, a forgotten password, copies of connections', async () => {
  const person = { email: 'vera@example.com', password: 'long enough' };
  const user = { ...person, password_confirmation: person.password };
  const token = ((await site('v1/user', 'POST', { user })).body['user'] as Fields)['token'] as string;
  const taken = await site('v1/user', 'POST', { user });
  // The address that is already taken is reported under `username`, though it was sent as `email`.
  assert.ok((taken.body['errors'] as Fields)['username']);

  const serverData = sealCopy({ id: 'vesk-1' }, 'secret');
  const saved = await site('v1/user/save_user_server', 'POST', { serverData, serverId: null }, token);
  const { id } = saved.body['server'] as { id: number };
  // With the id of the saved copy this changes that copy and adds none, which is why one server
  // with the image "x" is expected below. Deleting only marks it with `deletedAt`, so it stays in
  // the list.
  await site('v1/user/save_user_server', 'POST', { serverData, serverId: id, image: 'x' }, token);
  await site(`v1/user/save_server/${id}?identifier=vesk-1`, 'DELETE', undefined, token);
  const { servers } = (await site('v1/user/servers', 'GET', undefined, token)).body as { servers: Fields[] };
  assert.deepEqual([servers.length, servers[0]['image'], Boolean(servers[0]['deletedAt'])], [1, 'x', true]);
  assert.deepEqual(complaints(), []);

  const letter = demo.logbook.next<{ link: string }>('letter');
  await site('v1/user/forgot', 'POST', { user: { email: person.email } });
  // The whole link is read as a query, so `code` is found only at its start or behind an "&".
  const code = new URLSearchParams((await letter).link).get('code')!;
  const next = { code, password: 'another one', password_confirmation: 'another one' };
  await site('v1/user/reset', 'POST', next);
  const again = { email: person.email, password: next.password };
  assert.equal((await site('v2/user/login', 'POST', { user: again })).status, 200);
  assert.equal((await site('v2/user/login', 'POST', { user: person })).status, 422);

  // The complaints were empty a few lines above, so the text without a seal has to be the only
  // one.
  await site('v1/user/save_user_server', 'POST', { serverData: '{}', serverId: null }, token);
  assert.deepEqual(complaints(), ['POST /site/v1/user/save_user_server.serverData must be a sealed copy']);
});
