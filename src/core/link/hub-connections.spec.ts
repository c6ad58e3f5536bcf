/*
 * Drives the two lines to the hub through fake sockets and fake time; one test alone uses the real
 * dialler. Most tests connect, open a line, let the token promise settle, answer "authenticate"
 * and then look at what was sent, published or shown. The amounts of time they let pass are tied
 * to the delays of the connections: 1 s to the redial after a loss, 10 s between checks, 250 ms of
 * quiet after a token change and 5 s of waiting in the outbox. Changing one of those moves the
 * numbers here.
 */
import { fakeHub } from '../../testing/fake-hub';
import { PostDataCommand } from '../records/hub';
import { dialHub } from './hub-connection';

const idOf = (command: unknown) => (command as PostDataCommand).data['id'];

describe('the connections to the hub', () => {
  beforeEach(() => {
    vi.useFakeTimers();
    vi.spyOn(console, 'log').mockReturnValue();
    vi.spyOn(console, 'error').mockReturnValue();
  });

  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  // Gives back just the sockets that this call has dialled, the local one first because the hub
  // opens it first. Cutting from the end keeps those of an earlier hub out when a test connects
  // twice.
  const connect = (fake: ReturnType<typeof fakeHub>, id = 'vesk-1', cloud = true) => {
    fake.hub.connect(id, `http://${id}`, cloud, true, 'Home');
    return fake.sockets.slice(cloud ? -2 : -1);
  };

  it('authenticates when the transport is up, then asks for the live state', async () => {
    const fake = fakeHub();
    const replies: unknown[] = [];
    fake.hub.authSub().subscribe((reply) => replies.push(reply));
    const [local] = connect(fake);
    local.open();
    // The sign-in goes out when the promise of getToken has settled, not within open(). Advancing
    // by nothing lets that happen without starting a later check.
    await vi.advanceTimersByTimeAsync(0);

    const [{ message, payload }] = local.sent;
    expect(payload).toEqual({ device_id: 'push-user', device_info: fake.hub.deviceInfo, token: 'T' });
    // Compared as a list of entries, so the order of the fields counts as well as their values.
    expect(Object.entries(message as object).slice(2)).toEqual([
      ['email', 'ann@home'],
      ['server_id', 'vesk-1'],
      ['device_id', 'push-user'],
      ['push_provider', 'onesignal'],
      ['notification', true],
      ['server_name', 'Home'],
      ['version', '1.1.264'],
      ['token', 'T'],
      ['localization', 'en'],
    ]);

    const reply = { user_id: '12', version: '1.1.265', external_url: 'https://out', virtual_battery: null };
    local.say('authenticate', reply);
    // The connection is marked as up before these are asked for, so they leave at once instead of
    // waiting in the outbox.
    expect(local.sent.slice(1).map(({ event }) => event)).toEqual([
      'get-data',
      'get-summary',
      'get-channels',
      'get-room-sensors',
    ]);
    expect(fake.hub.authenticatedUserId).toBe(12);
    expect(fake.hub.externalUrl).toBe('https://out');
    expect(fake.backend.serverVersion).toBe('1.1.265');
    expect(replies).toEqual([reply]);

    local.say('channels', ['a']);
    expect(local.payloads('subscribe-to-channel')).toEqual([['a']]);
  });

  it('calls the hub away when it has been gone for more than a moment', async () => {
    const { hub, sockets } = fakeHub();
    hub.connect('vesk-1', 'http://vesk-1');
    const [local] = sockets;
    const comeBack = async () => {
      local.open();
      await vi.advanceTimersByTimeAsync(0);
      local.say('authenticate', { user_id: 1 });
    };
    await comeBack();
    await vi.advanceTimersByTimeAsync(60_000);
    expect([hub.reach.away, hub.reach.lastSeen]).toEqual([false, null]);
    // Fake time stands still until the drop, so the date that the disconnect handler passes on
    // equals this one.
    const gone = new Date();
    local.drop();
    // The limit lies between 2 s and 2.6 s. The redial after 1 s does not help, since nobody opens
    // the transport.
    await vi.advanceTimersByTimeAsync(2000);
    expect(hub.reach.away).toBe(false);
    await vi.advanceTimersByTimeAsync(600);
    expect([hub.reach.away, hub.reach.lastSeen]).toEqual([true, gone]);
    await comeBack();
    expect(hub.reach.away).toBe(false);
  });

  it('calls a hub away that hangs up at each dial', async () => {
    const { hub, sockets, authenticate } = fakeHub();
    hub.connect('vesk-1', 'http://vesk-1');
    await authenticate(sockets[0]);
    // Just the first drop loses a working link; the later ones find none and do not start the wait
    // again. Three rounds make 3 s, which is past the limit, and an open transport without a reply
    // to the sign-in does not count as being back.
    for (let dials = 0; dials < 3; dials++) {
      sockets[0].drop();
      await vi.advanceTimersByTimeAsync(1000);
      sockets[0].open();
    }
    expect(hub.reach.away).toBe(true);
  });

  it('dials at once when the network is back', async () => {
    const fake = fakeHub();
    const [local, cloud] = connect(fake);
    await fake.authenticate(local);
    dispatchEvent(new Event('online'));
    local.drop();
    await vi.advanceTimersByTimeAsync(3000);
    // Both lines were dialled 1 s after the drop, and their next check is due at 11 s. The event
    // at 3 s has to bring it forward.
    const before = [local.dials, cloud.dials];
    dispatchEvent(new Event('online'));
    await vi.advanceTimersByTimeAsync(0);
    expect([local.dials, cloud.dials]).toEqual(before.map((dials) => dials + 1));
  });

  it('names the push token on phones with cloud push', async () => {
    const fake = fakeHub('android');
    const [local] = connect(fake);
    local.open();
    await vi.advanceTimersByTimeAsync(0);
    // Further fields may be there: this looks at those that differ from the "onesignal" sign-in of
    // the first test.
    expect(local.sent[0].message).toMatchObject({
      device_identifier: 'push-token',
      previous_device_identifier: 'push-user',
      installation_id: 'push-user',
      push_provider: 'fcm',
      push_platform: 'android',
    });
  });

  // A positive whole number counts, also as text; all else becomes null. A plain Number() would
  // turn '' into 0 and true into 1, which would pass for a user.
  it.each([
    [12, 12],
    ['12', 12],
    [0, null],
    [-3, null],
    [1.5, null],
    ['', null],
    [true, null],
    [undefined, null],
  ])('reads the user id %s as %s', async (user_id, expected) => {
    const fake = fakeHub();
    await fake.authenticate(connect(fake)[0], { user_id: user_id as number });
    expect(fake.hub.authenticatedUserId).toBe(expected);
  });

  it('uses the relay only while the hub itself is away', async () => {
    const fake = fakeHub();
    const [local, cloud] = connect(fake);
    await fake.authenticate(cloud);
    expect(fake.hub.connectedCloud).toBe(true);

    await fake.authenticate(local);
    expect(cloud.connected).toBe(false);
    expect([fake.hub.connectedLocal, fake.hub.connectedCloud]).toEqual([true, false]);
    // The check of the relay goes on every 10 s, but it does not dial while the local line serves.
    await vi.advanceTimersByTimeAsync(30_000);
    expect(cloud.dials).toBe(1);

    local.drop();
    expect(fake.hub.connected).toBe(false);
    // Both are dialled at 1 s and looked at again at 11 s, so 10 s show exactly one more dial on
    // either line.
    await vi.advanceTimersByTimeAsync(10_000);
    expect(local.dials).toBe(2);
    expect(cloud.dials).toBe(2);
    const replies: unknown[] = [];
    fake.hub.postDataSub().subscribe((reply) => replies.push(reply));
    await fake.authenticate(cloud);
    // Closing the relay took its listeners off. This reply gets through because the redial has
    // attached them again.
    cloud.say('post-data', { id: 1 });
    expect(replies).toEqual([{ id: 1 }]);
  });

  it('stays with the relay where another hub has the address of the home', async () => {
    const fake = fakeHub();
    const [local, cloud] = connect(fake);
    const refuse = () => local.fire('exception', { message: 'Who are you?', code: 'ACCESS_DENIED' });
    // The local transport stands but never lets the client in. The line in use must therefore be
    // the one that has signed in, not the first that is open.
    local.open();
    await fake.authenticate(cloud);
    fake.hub.postData({ data: { command: 'open' } });
    await vi.advanceTimersByTimeAsync(30_000);
    refuse();
    await vi.advanceTimersByTimeAsync(30_000);
    expect([fake.hub.connectedCloud, fake.hub.protoLocal, fake.notices]).toEqual([true, false, []]);
    expect(cloud.payloads('post-data')).toHaveLength(1);

    cloud.drop();
    // The same refusal is news now, since no line serves any more.
    refuse();
    expect(fake.notices).toHaveLength(1);
  });

  it('asks again every 10 s until the hub accepts the client, then leaves the connection alone', async () => {
    const fake = fakeHub();
    const [local] = connect(fake, 'vesk-1', false);
    local.open();
    // Asked at 0 s when the transport opens, then by the checks at 10 s and 20 s: three times.
    await vi.advanceTimersByTimeAsync(20_000);
    expect(local.payloads('authenticate')).toHaveLength(3);
    // An empty reply is enough to count as accepted. The check at 30 s then finds the line fully
    // up and does not start another.
    local.say('authenticate', {});
    await vi.advanceTimersByTimeAsync(60_000);
    expect(local.payloads('authenticate')).toHaveLength(3);
  });

  it('sends what waits for the hub in the order in which it was meant, and tells what has waited too long', async () => {
    const fake = fakeHub();
    const [local, cloud] = connect(fake);
    await fake.authenticate(local);
    const replies: unknown[] = [];
    fake.hub.postDataSub().subscribe((reply) => replies.push(reply));
    const press = (id: number, notSent?: () => void) =>
      fake.hub.postData({ data: { command: 'press', id } }, notSent);
    const pressed = () => [local, cloud].flatMap((line) => line.payloads('post-data')).map(idOf);

    local.drop();
    // Presses 1 to 3 find no line, 4 and 5 find one that is open but not signed in, and 6 finds
    // one that is up. The oldest has waited 1.5 s by then, within the 5 s, and 6 must not overtake
    // the rest.
    for (const id of [1, 2, 3]) {
      press(id);
      await vi.advanceTimersByTimeAsync(400);
    }
    cloud.open();
    press(4);
    await vi.advanceTimersByTimeAsync(300);
    press(5);
    await fake.authenticate(cloud);
    press(6);
    expect(pressed()).toEqual([1, 2, 3, 4, 5, 6]);

    cloud.drop();
    local.open();
    const notSent = vi.fn();
    press(7, notSent);
    // The 5 s run out between the two advances. The press then comes back as a reply with its own
    // id, so that whoever waits for that id hears of it, and its callback runs once.
    await vi.advanceTimersByTimeAsync(4900);
    expect(replies).toEqual([]);
    await vi.advanceTimersByTimeAsync(600);
    expect(replies).toEqual([{ id: 7, error: 'Not connected' }]);
    expect(notSent).toHaveBeenCalledOnce();
    await fake.authenticate(local);
    await vi.advanceTimersByTimeAsync(5000);
    // What was reported as not sent must not go out after all when the line comes up: a door would
    // open long after the tap.
    expect(pressed()).toHaveLength(6);

    local.drop();
    press(8);
    // A clock that is put back by an hour must not keep the press waiting for that hour: it is
    // given up within 600 ms.
    vi.setSystemTime(Date.now() - 3_600_000);
    await vi.advanceTimersByTimeAsync(600);
    expect(replies).toHaveLength(2);
  });

  it('believes nobody who answers without the key once the hub has sealed, on neither line, and says so', async () => {
    const fake = fakeHub();
    const replies: unknown[] = [];
    fake.hub.postDataSub().subscribe((reply) => replies.push(reply));
    const [local, cloud] = connect(fake);
    await fake.authenticate(cloud);
    cloud.drop();
    for (const line of [local, cloud]) {
      line.open();
      await vi.advanceTimersByTimeAsync(0);
      // Taking the sign-in out leaves the list empty, so the check below also proves that the
      // plain "channels" has drawn no subscription.
      const [signIn] = line.sent.splice(0);
      // The client's own sign-in, sent straight back, must not pass for an answer of the hub.
      line.fire('authenticate', signIn.message);
      line.fire('authenticate', { user_id: 2 });
      line.fire('channels', { data: { command: 'open' }, encrypt: false });
      line.fire('post-data', { id: 'false' });
      expect([fake.hub.connected, replies, line.sent]).toEqual([false, [], []]);
    }
    expect(fake.notices).toHaveLength(4);
    local.fire('exception', { message: 'Never sealed' });
    expect(fake.notices).toHaveLength(5);

    // Old hubs know no better.
    fake.storage.seals = false;
    // The line is the same one that was refused above; the flag is what has changed.
    local.fire('authenticate', { user_id: 2 });
    local.fire('post-data', { id: 'plain' });
    expect([fake.hub.authenticatedUserId, replies]).toEqual([2, [{ id: 'plain' }]]);
  });

  it('takes news in plain from a hub that seals, once it has let the client in, but nothing to act on', async () => {
    const fake = fakeHub();
    const heard: unknown[] = [];
    for (const event of ['device', 'request']) fake.hub.on(event, () => heard.push(event));
    fake.hub.postDataSub().subscribe((reply) => heard.push(reply));
    const [local] = connect(fake);
    fake.storage.seals = true;
    const news = { data: [{ ident: 'leak' }], encrypt: false };
    local.open();
    // Too early: the very message that is heard at the end counts for nothing before the sign-in.
    local.fire('device', news);
    await fake.authenticate(local);
    local.sent.length = 0;
    for (const event of ['authenticate', 'channels', 'request', 'post-data']) local.fire(event, news);
    // Plain news has to say encrypt: false itself. Without it, neither the object nor the bare
    // list is heard.
    local.fire('device', { data: news.data });
    local.fire('device', news.data);
    expect([heard, local.sent]).toEqual([[], []]);
    local.fire('device', news);
    expect(heard).toEqual(['device']);
  });

  it('says that a hub was left once there is nothing more to print about it', () => {
    const fake = fakeHub();
    connect(fake);
    let printed = 0;
    // The count is taken inside the handler, so a line logged after it would turn up in the slice
    // below.
    fake.hub.disconnectSub().subscribe(() => (printed = fake.lines.length));
    fake.hub.disconnect();
    expect([printed > 0, fake.lines.slice(printed)]).toEqual([true, []]);
  });

  it('keeps what was meant for one hub from the next one', async () => {
    const fake = fakeHub();
    const [first] = connect(fake, 'vesk-1', false);
    first.open();
    // The line is open but not signed in, so the command waits in the outbox, which the next
    // connect() clears before it dials.
    fake.hub.send('post-data', { data: { command: 'open' } });
    const [second] = connect(fake, 'vesk-2', false);
    await fake.authenticate(second);
    await vi.advanceTimersByTimeAsync(5000);
    expect(second.payloads('post-data')).toEqual([]);
    expect(first.connected).toBe(false);
    // Leaving a hub lets go of its socket and stops its check, so nothing dials it again.
    expect(first.dials).toBe(1);
  });

  it('does not mistake a hub that answers late for the one chosen meanwhile', async () => {
    const fake = fakeHub();
    const [first] = connect(fake, 'vesk-1', false);
    const listener = vi.fn();
    // With off() replaced, the handlers stay attached. That puts the comparison of sockets in the
    // listeners to the test, not their removal.
    first.off = listener;
    connect(fake, 'vesk-2', false);
    expect(listener).toHaveBeenCalled();
    first.open();
    expect(fake.hub.protoLocal).toBe(false);
  });

  it('ends a dial that nobody answers: browsers make one at a time to an address', () => {
    const close = vi.spyOn(WebSocket.prototype, 'close');
    dialHub(location.origin);
    // The library gives up a dial after 20 s by default. The engine has no id by then, which means
    // that nobody has answered, and the transport is closed.
    vi.advanceTimersByTime(20_000);
    expect(close).toHaveBeenCalledTimes(1);
    dialHub(location.origin).disconnect();
    expect(close).toHaveBeenCalledTimes(2);
  });

  it('answers several token changes with one authentication', async () => {
    const fake = fakeHub();
    const [local] = connect(fake);
    await fake.authenticate(local);
    const change = (newToken: string) => {
      const oldToken = fake.backend.token;
      fake.backend.token = newToken;
      fake.tokenChanges.next({ oldToken, newToken });
    };
    change('U');
    await vi.advanceTimersByTimeAsync(200);
    change('V');
    fake.tokenChanges.next({ oldToken: 'V', newToken: 'V' });
    // U would have been due at 250 ms, but V started the wait anew at 200 ms. Nothing goes out
    // until 450 ms, and then one sign-in with V.
    await vi.advanceTimersByTimeAsync(249);
    expect(local.payloads('authenticate')).toHaveLength(1);
    await vi.advanceTimersByTimeAsync(1);
    expect(local.payloads('authenticate')).toHaveLength(2);

    // The connection that comes up meanwhile says the new one by itself.
    change('W');
    // Opening signs in with W and notes it on the connection, so the timer finds nothing left to
    // tell: three sign-ins, not four.
    local.open();
    await vi.advanceTimersByTimeAsync(250);
    expect(local.payloads('authenticate')).toHaveLength(3);
  });

  // Token errors are published but not shown. The gateway code is swallowed completely, but just
  // from the relay: the same code from the local line is published and shown.
  it.each([
    { from: 'local', name: 'Error', code: 'A', published: 1, shown: 1 },
    { from: 'local', name: 'TokenExpiredError', code: 'A', published: 1, shown: 0 },
    { from: 'local', name: 'JsonWebTokenError', code: 'A', published: 1, shown: 0 },
    { from: 'local', name: 'Error', code: 'GATEWAY_NOT_CONNECTED_CLOUD', published: 1, shown: 1 },
    { from: 'cloud', name: 'Error', code: 'GATEWAY_NOT_CONNECTED_CLOUD', published: 0, shown: 0 },
  ])('shows the hub error $name $code from the $from connection $shown times', async (row) => {
    const fake = fakeHub();
    const [local, cloud] = connect(fake);
    await fake.authenticate(row.from === 'local' ? local : cloud);
    const published: unknown[] = [];
    fake.hub.errorSub().subscribe((exception) => published.push(exception));
    const exception = { name: row.name, code: row.code, message: 'No', server_id: 'vesk-1', timeout: 5 };
    (row.from === 'local' ? local : cloud).fire('exception', exception);
    expect(published).toHaveLength(row.published);
    expect(fake.notices).toEqual(row.shown ? [['error', 'No', row.code, 'vesk-1', 5]] : []);
  });

  it('drops a payload that does not open and tells nobody what was in it', async () => {
    const fake = fakeHub();
    const [local] = connect(fake);
    local.fire('post-data', { data: 'secret{', iv_date: '1' });
    // The error does not come out of fire(): it is caught around the event and handed to the
    // zone's error handler. The exact text shows that it names the event and nothing of the
    // payload.
    expect(fake.uncaught.map(String)).toEqual(['Error: The payload of "post-data" does not open']);
  });

  it('sends a command without a command, and says so', async () => {
    const fake = fakeHub();
    const [local] = connect(fake);
    await fake.authenticate(local);
    // The command is handed to the outbox before the error is thrown, so the caller gets the error
    // and the hub still gets the command.
    expect(() => fake.hub.postData({ data: { ident: 'lamp', value: 1 } })).toThrow('Command not defined');
    expect(local.payloads('post-data')).toHaveLength(1);
  });

  // A unit is left when its number goes above 1024, not at 1024 itself. Decimals are cut, not
  // rounded: 1,100,000 bytes are 1.049 MB and show as 1.04.
  it.each([
    [1024, '1024 B'],
    [1536, '1.5 KB'],
    [1_048_576, '1024 KB'],
    [1_100_000, '1.04 MB'],
    [2_097_152, '2 MB'],
  ])('shows %i bytes as %s', (bytes, text) => {
    const { hub } = fakeHub();
    hub.usage.add('bytes_in', bytes);
    expect(hub.usage.display_bytes_in).toBe(text);
  });
});
