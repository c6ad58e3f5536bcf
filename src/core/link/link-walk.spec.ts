/*
 * Plays random stories of homes with bad lines and checks messages as they leave. Each decision
 * has a number that travels inside its message, so the replaced emit can find the decision again
 * and note a fault: wrong home, too late, twice, out of order, or sent after its sender heard of a
 * failure. Between the steps the walk itself answers for hub and relay. A calm stretch ends it,
 * after which nobody may still be waiting; the test wants no faults.
 */
import { Dice } from '../../testing/dice';
import { fakeHub, FakeSocket } from '../../testing/fake-hub';
import { PostDataCommand, TunnelRequest } from '../records/hub';
import { RequestTunnel } from './request-tunnel';

const WALKS = 100;
const STEPS = 60;
const HOUR = 3_600_000;
/** Nobody expects a change any more that has not left until then. */
const TOO_LATE = 61_000;

interface Decision {
  kind: 'command' | 'get' | 'post';
  home: string;
  at: number;
  sent: number;
  /** What became of it, as its sender has heard. */
  told?: 'done' | 'failed';
}

/**
 * Advancing the clock runs timers but does not wait for promises, so the empty awaits let the
 * chains that those timers have set off run on before the walk goes on.
 */
async function pass(time: number): Promise<void> {
  vi.advanceTimersByTime(time);
  for (let turn = 0; turn < 5; turn++) await null;
}

/** Somebody uses homes whose lines break and whose hubs are slow or silent; returns what went wrong. */
async function walk(seed: number): Promise<string[]> {
  const dice = new Dice(seed);
  const { hub, storage, sockets, backend, errors, zone } = fakeHub();
  const tunnel = new RequestTunnel(hub, backend, errors, zone);
  const decisions: Decision[] = [];
  const faults: string[] = [];
  const homes = new Map<FakeSocket, string>();
  let home = '';
  let trouble = 1;
  let lived = 0;
  const wait = async (time: number) => {
    await pass(time);
    lived += time;
  };
  /** Its timers know nothing of it. */
  const sleep = () => {
    lived += HOUR;
    vi.setSystemTime(Date.now() + HOUR);
  };
  const open = (id: string, email: string) => {
    home = `${id} ${email}`;
    storage.email = email;
    hub.connect(id, 'http://hub', true);
    for (const socket of sockets) if (!homes.has(socket)) homes.set(socket, home);
  };
  // The number is the place in the list, since push returns the new length. A command carries it
  // as its id and a request as its path: the third decision travels as id 2 or as /2.
  const decide = (kind: Decision['kind']) => {
    const decision: Decision = { kind, home, at: lived, sent: 0 };
    const id = decisions.push(decision) - 1;
    const tell = (told: Decision['told']) => () => (decision.told = told);
    if (kind === 'command') hub.postData({ data: { command: 'press', id } });
    else tunnel.sendRequest(kind, `/${id}`).then(tell('done'), tell('failed'));
  };
  hub.postDataSub().subscribe(({ id, error }) => {
    decisions[Number(id)].told = error ? 'failed' : 'done';
  });

  let last = -1;
  let unanswered: { socket: FakeSocket; event: string; payload: unknown }[] = [];
  const { emit } = FakeSocket.prototype;
  // The real emit runs first, because the payload is read from what it has just put into sent. On
  // a dead line the message goes no further and does not count as sent.
  vi.spyOn(FakeSocket.prototype, 'emit').mockImplementation(function (this: FakeSocket, event, message) {
    emit.call(this, event, message);
    if (this.dead) return;
    const { payload } = this.sent.at(-1)!;
    unanswered.push({ socket: this, event, payload });
    const { data, path } = (payload ?? {}) as Partial<PostDataCommand & TunnelRequest>;
    const id = Number(event === 'post-data' ? data?.['id'] : event === 'request' ? path?.slice(1) : NaN);
    const decision = decisions[id];
    if (!decision) return;
    if (decision.home !== homes.get(this)) faults.push(`${id} went to another home`);
    if (decision.kind !== 'get' && lived - decision.at > TOO_LATE) faults.push(`${id} was sent too late`);
    if (decision.told === 'failed') faults.push(`${id} was sent after all`);
    if (++decision.sent > 1 && decision.kind !== 'get') faults.push(`${id} was sent twice`);
    if (decision.kind !== 'command') return;
    if (id < last) faults.push(`${id} came after ${last}`);
    last = id;
  });

  /** The hubs and the relay take dials, and answer what they have heard. */
  const serve = () => {
    unanswered = unanswered.filter(({ socket }) => socket.connected);
    for (const socket of sockets) if (socket.dialling && !dice.chance(0.4 * trouble)) socket.open();
    // Splice empties the list before the loop, so a question that is put back waits for the next
    // round. With trouble at 1, about 30 of 100 are put back, a fifth of the other 70, that is 14,
    // are never answered, and 56 go on to their answer.
    for (const question of unanswered.splice(0)) {
      const { socket, event, payload } = question;
      if (dice.chance(0.3 * trouble)) unanswered.push(question);
      else if (dice.chance(0.2 * trouble)) continue;
      else if (event === 'authenticate') socket.say(event, { user_id: 1 });
      else if (event === 'post-data') socket.say(event, { id: (payload as PostDataCommand).data['id'] });
      else if (event === 'request') socket.say(event, { id: (payload as TunnelRequest).id, body: 'done' });
    }
  };

  const steps = [
    ...(['command', 'command', 'command', 'get', 'post'] as const).map((kind) => () => decide(kind)),
    () => sockets.forEach((socket) => socket.connected && dice.chance(0.5) && socket.drop()),
    () => (sockets.at(-2)!.dead = !sockets.at(-2)!.dead),
    () => dice.chance(0.3) && open(dice.oneOf(['vesk-1', 'vesk-2']), dice.oneOf(['ann@home', 'tim@home'])),
    () => dice.chance(0.3) && sleep(),
  ];
  open('vesk-1', 'ann@home');
  for (let step = 0; step < STEPS; step++) {
    dice.oneOf(steps)();
    await wait(dice.oneOf([0, 10, 300, 1200, 6000]));
    serve();
  }
  trouble = 0;
  for (const socket of sockets) socket.dead = false;
  // Seventy calm seconds are more than TOO_LATE, so by the end whatever still waited must have
  // been answered or given up.
  for (let second = 0; second < 70; second++) {
    serve();
    await wait(1000);
  }
  if (!hub.connected) faults.push('the home did not come back');
  decisions.forEach(({ kind, sent, told }, id) => {
    // Whoever gives a numbered command waits for its answer himself.
    if (!told && !(kind === 'command' && sent)) faults.push(`nobody heard of ${id}`);
  });
  // All walks share the prototype and the fake clock: the next one must find the plain emit, and
  // no timers of this one.
  vi.mocked(FakeSocket.prototype.emit).mockRestore();
  vi.clearAllTimers();
  return faults;
}

it('What people decide reaches their own home once and in order, or they hear that it did not', async () => {
  vi.useFakeTimers();
  for (const level of ['log', 'error', 'warn'] as const) vi.spyOn(console, level).mockReturnValue();
  for (let seed = 1; seed <= WALKS; seed++) expect(await walk(seed), `seed ${seed}`).toEqual([]);
  vi.restoreAllMocks();
  vi.useRealTimers();
});
