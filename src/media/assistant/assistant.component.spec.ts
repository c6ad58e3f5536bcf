/*
 * Checks when the assistant connects, what it streams and when it lets go, with every service
 * replaced by a small fake. The client function builds the component and hands back controls:
 * signals to fire, questions to answer and a log of what the component did. A question to the hub
 * stays open until answer is called, which lets a test change the world in between. Expectations
 * compare the log in order, so an extra or a missing connection fails too.
 */
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, NEVER, Subject } from 'rxjs';
import { BackendService } from '../../core/cloud/backend.service';
import { ENVIRONMENT } from '../../core/environment';
import { SocketService } from '../../core/link/socket.service';
import { ErrorService } from '../../core/log/error.service';
import { Platform, type PlatformName } from '../../core/platform/platform';
import type { AssistantSettings } from '../../core/settings/assistant';
import { StorageService } from '../../core/store/storage.service';
import { UiService } from '../../core/ui/ui.service';
import { AssistantComponent } from './assistant.component';
import { LocalSpeechService, type SpeechAvailability } from './local-speech.service';
import { WsVoskService } from './ws-vosk.service';

/** A client whose assistant is switched on; the hub answers when the test does. */
function client(name: PlatformName = 'web', socketFields: object = {}) {
  // Calls to the fakes in the order they came; answer empties it, so each expectation sees only
  // what is new.
  const events: string[] = [];
  // The resolvers of open questions, oldest first.
  const asked: ((settings: AssistantSettings | null) => void)[] = [];
  const [auth, left, rooms, hubs, record] = Array.from({ length: 5 }, () => new Subject<never>());
  const tokens = new Subject<{ newToken?: string }>();
  const availabilityChanges$ = new BehaviorSubject<SpeechAvailability | null>(null);
  const socket = {
    connected: true,
    connectedLocal: true,
    serverId: 'vesk-1',
    serverUrl: 'http://hub:8080/',
    authSub: () => auth,
    disconnectSub: () => left,
    getAssistantEx: () => new Promise((resolve) => asked.push(resolve)),
    ...socketFields,
  };
  const ui = {
    useLocalVosk: true,
    roomsSub: () => rooms,
    changeServerSub: () => hubs,
    visibilityChangeSub: () => NEVER,
    backSub: () => NEVER,
    addSub: () => NEVER,
    saveSub: () => NEVER,
    swipeSub: () => NEVER,
  };
  const assistant = {
    // "sound" means that audio itself is sent, "words" that only recognised text is.
    connectToAssistant: (url: string, path: string | null, { audio }: { audio: boolean }) =>
      events.push(`${url}${path} ${audio ? 'sound' : 'words'}`),
    disconnectAssistant: () => events.push('off'),
    stopRecording: () => {},
  };
  const speech = {
    availabilityChanges$,
    // Logged for iOS only, so the expectations for other platforms need not mention it.
    setActive: (on: boolean) => name === 'ios' && events.push(on ? 'recognise' : 'deaf'),
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: SocketService, useValue: socket },
      { provide: UiService, useValue: ui },
      { provide: StorageService, useValue: { record: true, recordSub: () => record } },
      { provide: BackendService, useValue: { tokenChangeSub: () => tokens } },
      { provide: ErrorService, useValue: { log: () => {} } },
      { provide: Platform, useValue: { name } },
      { provide: WsVoskService, useValue: assistant },
      { provide: LocalSpeechService, useValue: speech },
    ],
  });
  // The fakes are registered before this line, because creating the component fixes the providers.
  const fixture = TestBed.createComponent(AssistantComponent);
  fixture.detectChanges();
  return {
    events,
    socket,
    availabilityChanges$,
    tell: (what: 'auth' | 'left' | 'rooms' | 'hubs') =>
      ({ auth, left, rooms, hubs })[what].next(null as never),
    switch: (value: boolean) => record.next({ value } as never),
    // Called without a token, this is a sign-out.
    take: (newToken?: string) => tokens.next({ newToken }),
    /** The hub answers the oldest question. */
    async answer(settings: AssistantSettings | null = { proxy_socket_path: '/voice' }) {
      asked.shift()?.(settings);
      // A timer runs after the pending promise callbacks, so the component has dealt with the
      // settings before the log is read.
      await new Promise((resolve) => setTimeout(resolve));
      return events.splice(0);
    },
    waiting: () => asked.length,
  };
}

describe('AssistantComponent', () => {
  it('connects once the hub has said where, and lets go at once', async () => {
    const home = client();
    // The server address ends in a slash and the path begins with one; the joined address is
    // expected to have just one.
    expect(await home.answer()).toEqual(['http://hub:8080/voice sound']);
    home.switch(false);
    expect(home.events).toEqual(['off']);
  });

  it('lets go when the user signs out, and not when the token is renewed', async () => {
    const home = client();
    await home.answer();
    home.take('another');
    expect(home.events).toEqual([]);
    home.take();
    // The rooms change after the sign-out as well, and still there must be one "off" and no new
    // connection.
    home.tell('rooms');
    expect(home.events).toEqual(['off']);
  });

  it('opens no microphone when the answer comes too late', async () => {
    const home = client();
    // Switched off while the question is open: the only event is the "off", and the late settings
    // open nothing.
    home.switch(false);
    expect(await home.answer()).toEqual(['off']);

    home.switch(true);
    // The question went to the first hub, so its answer must not connect anything once another hub
    // is chosen.
    home.socket.serverId = 'vesk-2';
    home.tell('hubs');
    expect(await home.answer()).toEqual(['off']);

    home.tell('auth');
    // The line drops between question and answer.
    home.tell('left');
    expect(await home.answer()).toEqual(['off']);

    home.tell('auth');
    // Here no signal is sent at all, so the component has to look at the connection again when the
    // answer arrives. Nothing was open, hence no "off" either.
    home.socket.connectedLocal = false;
    expect(await home.answer()).toEqual([]);
  });

  it('opens the line anew once for rooms that come in several steps', () => {
    // Fake timers come before the client, so that any delay it sets is under the test's control.
    vi.useFakeTimers();
    const home = client();
    for (let step = 0; step < 3; step++) home.tell('rooms');
    vi.advanceTimersByTime(1000);
    // One question from the start, which nobody answers, and a single one for all three steps.
    expect(home.waiting()).toBe(2);
    vi.useRealTimers();
  });

  it('sends no sound through the cloud', () => {
    expect(client('web', { connectedLocal: false }).waiting()).toBe(0);
    // Once a component has been created, the module takes no new providers until it is reset.
    TestBed.resetTestingModule();
    // The cloud's own address rules out sound even when the connection claims to be local.
    expect(client('web', { serverUrl: ENVIRONMENT.main_url }).waiting()).toBe(0);
  });

  it('streams from an iPhone that recognises nothing, until there is another hub', async () => {
    const home = client('ios');
    expect(await home.answer()).toEqual(['http://hub:8080/voice words', 'recognise']);
    home.availabilityChanges$.next({ available: false, reason: 'error' });
    // Recognition is stopped first, and then the line is opened again with audio, without a new
    // question to the hub.
    expect(home.events.splice(0)).toEqual(['deaf', 'http://hub:8080/voice sound']);
    home.tell('hubs');
    home.tell('auth');
    // A new hub clears the failure: the phone starts with words and its own recognition again,
    // though availability has not changed.
    expect(await home.answer()).toEqual(['off', 'deaf', 'http://hub:8080/voice words', 'recognise']);
  });
});
