/*
 * Tests how `RequestTunnel` carries calls to the hub over two fake sockets, one local and one
 * through the cloud. A test signs a socket in with `authenticate`, sends through the tunnel, looks
 * at what the socket was given and answers with `say`. Time is faked, so limits, retries and
 * queues run only when a test moves the clock. Promises are watched through `outcome` instead of
 * awaited, because one that is still pending would block the test.
 */
import { fakeHub, FakeSocket } from '../../testing/fake-hub';
import { TunnelRequest } from '../records/hub';
import { RequestTunnel } from './request-tunnel';

describe('the request tunnel', () => {
  // The fake clock has to be in place before `setUp` builds the hub and the tunnel, or their
  // timers would run in real time.
  beforeEach(() => {
    vi.useFakeTimers();
    vi.spyOn(console, 'log').mockReturnValue();
  });

  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  function setUp() {
    const fake = fakeHub();
    const tunnel = new RequestTunnel(fake.hub, fake.backend, fake.errors, fake.zone);
    // The sockets can be picked up only after the connect: the first is the local one, the second
    // the cloud. A later connect adds its socket behind them, which the last test finds at index
    // 2.
    fake.hub.connect('vesk-1', 'http://hub', true);
    const [local, cloud] = fake.sockets;
    /** What became of a request: its reply, or how it failed. */
    const outcome = (promise: Promise<unknown>) => {
      // `settled` stays unset while the promise is pending. Both ways of ending are handled, so an
      // expected rejection does not show up as an unhandled one.
      const result: { body?: unknown; error?: unknown; settled?: true } = {};
      promise.then(
        (body) => Object.assign(result, { settled: true, body }),
        (error) => Object.assign(result, { settled: true, error }),
      );
      return result;
    };
    const requests = (socket: FakeSocket) => socket.payloads('request') as TunnelRequest[];
    return { ...fake, tunnel, local, cloud, outcome, requests };
  }

  it('carries a call to the hub and its reply back', async () => {
    const { tunnel, local, authenticate, outcome, requests } = setUp();
    await authenticate(local);
    const result = outcome(tunnel.sendRequest('post', '/api/v2/zones', { name: 'Attic' }));
    const [request] = requests(local);
    expect(request).toEqual({
      headers: { Authorization: 'Bearer T' },
      method: 'post',
      path: '/api/v2/zones',
      id: expect.stringMatching(/^[0-9a-f]{16}$/),
      body: { name: 'Attic' },
    });
    // A reply with a foreign id comes first and must not settle the call; only the matching one
    // may.
    local.say('request', { id: 'another', body: 1 });
    local.say('request', { id: request.id, body: { id: 5 } });
    // Moving the clock by 0 ms lets the promise callbacks run before the result is read.
    await vi.advanceTimersByTimeAsync(0);
    expect(result).toEqual({ settled: true, body: { id: 5 } });
    expect(tunnel.pendingRequests.size).toBe(0);
  });

  // The rows go down the order of choice for the text: the message in the body, its code, the
  // message of the error itself, then the fixed text. The first row has all three and shows `M`.
  it.each([
    [{ error: { body: { message: 'M', code: 'C' }, message: 'E' } }, 'M'],
    [{ error: { body: { code: 'C' }, message: 'E' } }, 'C'],
    [{ error: { message: 'E' } }, 'E'],
    [{ error: {} }, 'Unknown Error!'],
  ])('shows the error reply %o as "%s" and rejects with it', async (reply, text) => {
    const { tunnel, local, authenticate, outcome, requests, notices } = setUp();
    await authenticate(local);
    const result = outcome(tunnel.sendRequest('get', '/version'));
    local.say('request', { id: requests(local)[0].id, ...reply });
    await vi.advanceTimersByTimeAsync(0);
    // The caller gets the whole error object, while the notice shows only the text.
    expect(result).toEqual({ settled: true, error: reply.error });
    expect(notices).toEqual([['error', text]]);
  });

  it.each([[{}], [{ body: null }], [{ body: '' }]])(
    'takes the empty reply %o for a success',
    async (reply) => {
      const { tunnel, local, authenticate, outcome, requests } = setUp();
      await authenticate(local);
      const result = outcome(tunnel.sendRequest('post', '/api/v2/settings/restart'));
      local.say('request', { id: requests(local)[0].id, ...reply });
      await vi.advanceTimersByTimeAsync(0);
      // A pending request has no error either, so the missing error proves a success only together
      // with this.
      expect(result.settled).toBe(true);
      expect(result.error).toBeUndefined();
    },
  );

  it('asks a GET again on the other connection, but no other request', async () => {
    const { tunnel, local, cloud, authenticate, outcome, requests, lines } = setUp();
    await authenticate(cloud);
    const read = outcome(tunnel.sendRequest('get', '/version'));
    const write = outcome(tunnel.sendRequest('post', '/api/v2/zones', {}, { timeout: 5000 }));
    // Takes only the first of the two, the GET, to compare it with what the other connection gets
    // later.
    const [sent] = requests(cloud);

    cloud.drop();
    await authenticate(local);
    // The retry does not come in the same moment as the sign-in; it shows up within the next 250
    // ms.
    expect(requests(local)).toEqual([]);
    await vi.advanceTimersByTimeAsync(250);
    // The payload is equal down to the id, so the reply on the new line still finds the waiting
    // call.
    expect(requests(local)).toEqual([sent]);
    expect(lines).toContain('[socket-request-failover] disconnect: retry get /version count=1');
    local.say('request', { id: sent.id, body: 'ok' });

    // 250 and 4000 ms are still below the limit of 5000 that the POST was given, so it is pending.
    // The next 1000 ms take it past the limit, and it ends without a reply.
    await vi.advanceTimersByTimeAsync(4000);
    expect([read.body, write.settled]).toEqual(['ok', undefined]);
    await vi.advanceTimersByTimeAsync(1000);
    expect(write).toEqual({ settled: true, error: undefined });
    // The one request is the GET. The hub may already have carried out the POST before the line
    // dropped, so sending it again could do the work twice.
    expect(requests(local)).toHaveLength(1);
  });

  it('asks with the token of the moment, however long the request has waited for the hub', async () => {
    const { tunnel, local, authenticate, outcome, requests, backend } = setUp();
    // The call is made with an empty token and the new one is set before sign-in. The header shows
    // the new one, so it is filled in when the request goes out.
    backend.token = '';
    outcome(tunnel.sendRequest('get', '/version'));
    backend.token = 'new';
    await authenticate(local);
    await vi.advanceTimersByTimeAsync(250);
    expect(requests(local)[0].headers).toEqual({ Authorization: 'Bearer new' });
  });

  it('sends what found the line dead over the next one, once', async () => {
    const { tunnel, local, authenticate, outcome, requests } = setUp();
    await authenticate(local);
    // Both calls are made while the line is dead but not yet reported as dropped. The POST may go
    // out again here, unlike the one in the failover test, because it never reached the hub.
    local.dead = true;
    const write = outcome(tunnel.sendRequest('post', '/api/v2/zones', {}));
    const read = outcome(tunnel.sendRequest('get', '/version'));
    local.drop('ping timeout');
    local.dead = false;
    await authenticate(local);
    // Long enough for a second copy to turn up, which would make the list longer than two.
    await vi.advanceTimersByTimeAsync(5000);
    expect(requests(local).map(({ method }) => method)).toEqual(['post', 'get']);
    for (const { id } of requests(local)) local.say('request', { id, body: 'ok' });
    await vi.advanceTimersByTimeAsync(0);
    expect([write.body, read.body]).toEqual(['ok', 'ok']);
  });

  it('sends what has waited for the line before anything newer, once', async () => {
    const { tunnel, local, authenticate, outcome, requests } = setUp();
    outcome(tunnel.sendRequest('put', '/off'));
    await vi.advanceTimersByTimeAsync(100);
    await authenticate(local);
    // Sent right after sign-in, when `/off` may still be in the queue. If the newer call overtook
    // it, the hub would end up with the older wish.
    outcome(tunnel.sendRequest('put', '/on'));
    await vi.advanceTimersByTimeAsync(1000);
    expect(requests(local).map(({ path }) => path)).toEqual(['/off', '/on']);
  });

  it('keeps the relay open until its last request has ended', async () => {
    const { tunnel, local, cloud, authenticate, requests } = setUp();
    await authenticate(cloud);
    void tunnel.sendRequest('post', '/api/v2/zones', {});
    await authenticate(local);
    await vi.advanceTimersByTimeAsync(5000);
    // The local line has been ready for 5 s, yet the cloud socket stays, since the reply to its
    // POST can come only there.
    expect(cloud.connected).toBe(true);
    cloud.say('request', { id: requests(cloud)[0].id, body: {} });
    await vi.advanceTimersByTimeAsync(250);
    expect(cloud.connected).toBe(false);
  });

  it('waits for a connection and says so every 5 s', async () => {
    const { tunnel, local, authenticate, outcome, requests, lines } = setUp();
    const result = outcome(tunnel.sendRequest('get', '/version'));
    // The first line is written at the call and the second follows within 9.9 s; a third would be
    // due at 10 s.
    await vi.advanceTimersByTimeAsync(9900);
    expect(lines.filter((line) => line.includes('no connection'))).toEqual([
      '[socket-request-failover] send: no connection for get /version',
      '[socket-request-failover] no-connection: no connection for get /version',
    ]);
    await authenticate(local);
    await vi.advanceTimersByTimeAsync(250);
    expect(requests(local)).toHaveLength(1);
    // 9900, 250 and 49 900 ms make 60 050 since the call, and by then the request has ended
    // without a reply.
    await vi.advanceTimersByTimeAsync(49_900);
    expect(result).toEqual({ settled: true, error: undefined });
  });

  it('restarts the time limit with each progress reply that was asked for', async () => {
    const { tunnel, local, authenticate, outcome, requests } = setUp();
    await authenticate(local);
    const progress: unknown[] = [];
    const asked = outcome(
      tunnel.sendRequest(
        'post',
        '/api/plugins',
        {},
        { timeout: 1000, onPluginProgress: (list) => progress.push(list) },
      ),
    );
    const silent = outcome(tunnel.sendRequest('post', '/api/plugins', {}, { timeout: 1000 }));
    // The hub is told of the wish for progress only when the caller has passed a callback.
    expect(requests(local).map(({ reportPluginProgress }) => reportPluginProgress)).toEqual([
      true,
      undefined,
    ]);
    await vi.advanceTimersByTimeAsync(900);
    for (const { id } of requests(local)) local.say('request', { id, pluginProgress: ['half'] });
    // The clock now stands at 1800 ms. The progress at 900 moved the limit of the first call to
    // 1900, while the second ended at 1000 although it was sent the same progress.
    await vi.advanceTimersByTimeAsync(900);
    expect(progress).toEqual([['half']]);
    expect([asked.settled, silent.settled]).toEqual([undefined, true]);
    local.say('request', { id: requests(local)[0].id, body: 'done' });
    await vi.advanceTimersByTimeAsync(0);
    expect(asked.body).toBe('done');
  });

  it('takes back what has not gone out', async () => {
    const { tunnel, local, authenticate, outcome, requests } = setUp();
    // The promises themselves are kept, because `withdraw` and `isSent` find a request by the
    // promise that was handed out.
    const [first, second] = ['/api/v2/zones', '/api/v2/scripts'].map((path) =>
      tunnel.sendRequest('post', path, {}),
    );
    const taken = outcome(first);
    tunnel.withdraw(first);
    await authenticate(local);
    await vi.advanceTimersByTimeAsync(250);
    // This one has already gone out, so taking it back has no effect: it still counts as sent and
    // pending.
    tunnel.withdraw(second);
    expect(requests(local).map(({ path }) => path)).toEqual(['/api/v2/scripts']);
    expect([taken, tunnel.isSent(second), tunnel.pendingRequests.size]).toEqual([
      { settled: true, error: undefined },
      true,
      1,
    ]);
  });

  // The last value is how many requests the new socket should get. For the same home and user it
  // is 2: the GET asked again and the POST that was waiting.
  it.each([
    ['another hub', 'vesk-2', 'ann@home', 0],
    ['another user of the hub', 'vesk-1', 'tim@home', 0],
    ['the same again', 'vesk-1', 'ann@home', 2],
  ])('keeps what waits for its own home and user: %s', async (_, id, email, sent) => {
    const { tunnel, hub, storage, local, sockets, authenticate, outcome, requests } = setUp();
    await authenticate(local);
    // The GET goes out before the drop and the POST is called after it, so both a sent and a
    // waiting request are covered.
    const read = outcome(tunnel.sendRequest('get', '/api/v2/zones/devices'));
    local.drop();
    const write = outcome(tunnel.sendRequest('post', '/api/v2/zones', {}));
    // The user has to change before the connect, so that the new connection is made under the
    // other name.
    storage.email = email;
    hub.connect(id, 'http://hub');
    await authenticate(sockets[2]);
    await vi.advanceTimersByTimeAsync(250);
    expect(requests(sockets[2])).toHaveLength(sent);
    // For another home or user both calls must end, so that no caller waits for a reply that
    // cannot come.
    expect([read.settled, write.settled]).toEqual(sent ? [undefined, undefined] : [true, true]);
  });
});
