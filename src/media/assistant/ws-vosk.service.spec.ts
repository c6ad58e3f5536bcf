/*
 * Drives the service through a fake socket and plain objects in place of its partners. `line`
 * builds the service, hands it a `dial` that collects sockets, and records what reaches the
 * partners: `heard` for sounds and cameras in order, `notices` for the arguments of `onException`.
 * A test calls `connect`, fires events on the socket and compares the two lists or the service's
 * subjects. Tests about the microphone decide by hand when, and whether, it is granted.
 */
import { NgZone } from '@angular/core';
import type { Socket } from 'socket.io-client';
import { NativeMicrophone } from '../../core/platform/native-microphone';
import type { PlatformName } from '../../core/platform/platform';
import { FakeSocket } from '../../testing/fake-hub';
import { WsVoskService } from './ws-vosk.service';

/** The assistant's end of the line. */
class AssistantSocket extends FakeSocket {
  /**
   * Points back to the socket itself, so that what is sent through `volatile` lands in the same
   * fake as everything else.
   */
  readonly volatile = this;
  readonly io = {
    on: () => {},
    off: () => {},
    engine: { transport: { name: 'websocket', ws: { bufferedAmount: 0 } } },
  };
}

/** A microphone that the test opens, with silence in it. */
function microphone() {
  // One entry for each call of `getUserMedia`, in the order of the calls; a request stays pending
  // until the test calls `give` or `refuse`.
  const asked: { give: () => MediaStreamTrack; refuse: () => void }[] = [];
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(
    () =>
      new Promise((resolve, reject) => {
        asked.push({
          give: () => {
            // A real stream, not a stub: its track has a `readyState` that changes from `live` to
            // `ended` when the service stops it.
            const { stream } = new AudioContext({ sampleRate: 16_000 }).createMediaStreamDestination();
            resolve(stream);
            return stream.getTracks()[0];
          },
          refuse: () => reject(new DOMException('Permission denied', 'NotAllowedError')),
        });
      }),
  );
  return asked;
}

function line(name: PlatformName = 'web') {
  const sockets: AssistantSocket[] = [];
  const heard: unknown[] = [];
  const notices: unknown[][] = [];
  const hub = { authenticatedUserId: 1 };
  const cameras = {
    // The service passes itself as owner when a line ends, and nothing when the assistant asks for
    // closing; the two texts keep these apart.
    close: (owner?: object) => heard.push(owner ? 'close own camera' : 'close camera'),
    open: vi.fn(async ({ ident }: { ident: string }) => void heard.push(`open ${ident}`)),
  };
  const audio = {
    loadBeepSet: () => {},
    unloadBeepSet: () => {},
    playBeep: (type: string) => heard.push(type),
    playTts: ({ byteLength }: ArrayBuffer) => heard.push(`speech of ${byteLength}`),
  };
  const errors = { log: () => {}, onException: (...notice: unknown[]) => notices.push(notice) };
  // The order must match the constructor of `WsVoskService`. The cast below hides a mismatch from
  // the compiler, so a new parameter there needs its partner at the same place here.
  const partners = [hub, { server_id: 'vesk-1' }, audio, cameras, errors, { names: { noMicrophone: 'No!' } }];
  const service = new WsVoskService(
    ...([...partners, new NgZone({}), { name }, new NativeMicrophone()] as unknown as ConstructorParameters<
      typeof WsVoskService
    >),
  );
  // Has to be replaced before `connectToAssistant`, which dials at once.
  service.dial = (url, path) => {
    const socket = new AssistantSocket(`${url} ${path}`);
    sockets.push(socket);
    return socket as unknown as Socket;
  };
  // Without sound unless asked, so that most tests need no microphone.
  const connect = (audio = false) => {
    service.connectToAssistant('http://hub', '/voice', { audio });
    const socket = sockets.at(-1)!;
    socket.open();
    // A second `connect` closes the camera of the former line, which is recorded too; the test
    // starts from an empty list.
    heard.length = 0;
    return socket;
  };
  return { service, sockets, connect, hub, cameras, heard, notices };
}

describe('WsVoskService', () => {
  afterEach(() => vi.restoreAllMocks());

  it('does what the assistant says', async () => {
    const { connect, heard, notices, cameras } = line();
    const socket = connect();
    socket.fire('beep-start');
    socket.fire('beep-end');
    socket.fire('tts-audio', new ArrayBuffer(8));
    socket.fire('ui-action', { plugin_ident: 'a', ui_action: { type: 'camera.open', ident: 'gate' } });
    socket.fire('ui-action', { plugin_ident: 'a', ui_action: { type: 'camera.close' } });
    // Leaves no trace in the list below, which has a single `close camera`: a message with such a
    // `plugin_ident` must lead to no action.
    socket.fire('ui-action', { plugin_ident: '<a>', ui_action: { type: 'camera.close' } });
    expect(heard).toEqual(['start', 'finish', 'speech of 8', 'open gate', 'close camera']);

    // The failure arrives a microtask later, so the notice `Done`, though fired after the camera
    // action, gets number 1 and the camera's gets 2.
    cameras.open.mockRejectedValueOnce(new Error('Camera is off'));
    socket.fire('ui-action', { plugin_ident: 'a', ui_action: { type: 'camera.open', ident: 'gate' } });
    socket.fire('log', { code: 'assistant', message: 'Done', timeout: 5000 });
    await vi.waitFor(() =>
      expect(notices).toEqual([
        ['notify', 'Done', 'assistant', '1', 5000],
        ['notify', 'Camera is off', 'assistant_camera', '2', 10_000],
      ]),
    );
  });

  it('passes questions and results on, with a limit even where none was named', () => {
    const { service, connect } = line();
    const socket = connect();
    const before = Date.now();
    socket.fire('log', { code: 'confirmation' });
    expect(service.confirmation$.value?.options).toEqual([]);
    // Neither `expiresAt` nor `timeout` was sent, so the limit of 60 seconds counts from the
    // moment of arrival.
    expect(service.confirmation$.value!.expiresAt - before).toBeGreaterThanOrEqual(60_000);
    expect(service.commandResult$.value).toBeNull();
    socket.fire('log', { details: { devices: [] } });
    expect(service.commandResult$.value?.result).toBe('no_match');
    socket.fire('log', { details: { devices: [{}] } });
    expect(service.commandResult$.value?.result).toBe('matched');
    socket.drop();
    expect(service.confirmation$.value).toBeNull();
  });

  it('shows no camera to another user, and sends no words without a line', () => {
    const { service, connect, hub, heard } = line();
    const socket = connect();
    // The user changes while the socket stays connected. That is enough to drop the camera action,
    // but a command needs just the connection, so `light` goes out and `lost`, sent after the
    // drop, does not.
    hub.authenticatedUserId = 2;
    socket.fire('ui-action', { plugin_ident: 'a', ui_action: { type: 'camera.open', ident: 'gate' } });
    service.emitCommand('light');
    socket.drop();
    service.emitCommand('lost');
    expect([heard, socket.payloads('command')]).toEqual([['close own camera'], [{ command: 'light' }]]);
  });

  it('closes a microphone that is given after it was switched off', async () => {
    const asked = microphone();
    const { service, connect } = line();
    connect(true);
    // The first request is still pending here. The second `connect` makes a request of its own,
    // and the late answer to the first must end its track without touching the second.
    service.disconnectAssistant();
    connect(true);
    const late = asked[0].give();
    const current = asked[1].give();
    await vi.waitFor(() => expect(late.readyState).toBe('ended'));
    expect(current.readyState).toBe('live');
    service.disconnectAssistant();
    await vi.waitFor(() => expect(current.readyState).toBe('ended'));
  });

  it('takes the microphone of an iPhone when its user agrees', async () => {
    const calls: string[] = [];
    let isAllowed = false;
    const note = (name: string) => () => void calls.push(name);
    vi.stubGlobal('audioinput', {
      initialize: (_: object, done: () => void) => done(),
      // No permission yet, which forces the way through `getMicrophonePermission`, whose answer
      // the test changes midway.
      checkMicrophonePermission: (done: (isGiven: boolean) => void) => done(false),
      getMicrophonePermission: (done: (isGiven: boolean) => void) => done(isAllowed),
      start: ({ sampleRate, streamToWebAudio }: Record<string, unknown>) =>
        calls.push(`start ${sampleRate} ${streamToWebAudio}`),
      connect: note('connect'),
      stop: note('stop'),
      disconnect: note('disconnect'),
    });
    const { service, connect, notices } = line('ios');
    connect(true);
    await vi.waitFor(() => expect(notices).toHaveLength(1));
    expect(calls).toEqual([]);

    isAllowed = true;
    connect(true);
    await vi.waitFor(() => expect(calls).toEqual(['start 16000 true', 'connect']));
    service.disconnectAssistant();
    expect(calls.slice(2)).toEqual(['stop', 'disconnect']);
    vi.unstubAllGlobals();
  });

  it('says once that there is no microphone, until it is switched on anew', async () => {
    const asked = microphone();
    const { service, connect, notices } = line();
    const socket = connect(true);
    const refuse = async () => {
      asked.at(-1)!.refuse();
      // A full turn of the event loop, so that the refusal has passed through all its promises
      // before anything is checked.
      await new Promise((resolve) => setTimeout(resolve));
    };
    await refuse();
    // The same socket drops and opens again, as on a reconnect: the recorder asks and is refused a
    // second time, yet there is still one notice.
    socket.drop();
    socket.open();
    await refuse();
    expect([notices, socket.connected]).toEqual([[['error', 'No!', 'microphone']], true]);
    service.disconnectAssistant();
    // Disconnecting alone keeps the mark that the refusal was told; `stopRecording` clears it,
    // which makes the second notice possible.
    service.stopRecording();
    connect(true);
    await refuse();
    expect(notices).toHaveLength(2);
  });
});
