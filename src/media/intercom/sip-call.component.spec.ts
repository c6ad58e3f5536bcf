/*
 * Plays door calls through the component, with the hub replaced by subjects and mocked replies. A
 * test pushes device statuses in and then reads the buttons from a freshly rendered view, while
 * intercom states and notices are gathered for comparison. Time is faked, so a minute's limit
 * passes at once. The settings have to be read before the first report, which the shared setup
 * waits for.
 */
import { Component, Input } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import type { LiveDevice, RefreshItem } from '../../core/records/live';
import type { IntercomSettings } from '../../core/settings/intercom';
import { AudioService } from '../../core/sound/audio.service';
import { Layers } from '../../core/ui/layers';
import { UiService } from '../../core/ui/ui.service';
import { CameraComponent } from '../camera/camera.component';
import { SipCallComponent } from './sip-call.component';

/**
 * Takes the place of the camera component, so the inputs are declared for bindings to find them;
 * nothing is played.
 */
@Component({ selector: 'app-camera', template: '' })
class PlayerStub {
  @Input() device: unknown;
  @Input() play: unknown;
  @Input() config: unknown;
  @Input() startPlay: unknown;
  @Input() hiddenControls: unknown;
  @Input() disableCache: unknown;
  @Input() isForCall: unknown;
}

/**
 * One device both rings and opens. No device refuses a call here, so cancelling simply closes the
 * screen.
 */
const atDoor: IntercomSettings = {
  open_device: 'door',
  intercom_call: { ident: 'door', capability: 'call' },
};

async function start(settings: IntercomSettings, version = '1.1.140', known: LiveDevice[] = []) {
  const audio = {
    loadRingtone: vi.fn(),
    playRingtone: vi.fn(),
    stopRingtone: vi.fn(),
    unloadRingtone: vi.fn(),
  };
  TestBed.configureTestingModule({
    providers: [{ provide: AudioService, useValue: audio }],
  });
  TestBed.overrideComponent(SipCallComponent, {
    remove: { imports: [CameraComponent] },
    add: { imports: [PlayerStub] },
  });
  const ui = TestBed.inject(UiService);
  ui.setLocalization('en');
  // Set before the component exists: whether the door is already open is taken from here when the
  // settings are read.
  ui.socket.data.device = known;
  const devices = new Subject<RefreshItem | null>();
  vi.spyOn(ui.socket, 'refreshSub').mockReturnValue(devices);
  const lines = new Subject<never>();
  vi.spyOn(ui.socket, 'authSub').mockReturnValue(lines);
  vi.spyOn(ui.socket, 'getVersion').mockResolvedValue({ version });
  vi.spyOn(ui.socket, 'getIntercom').mockResolvedValue(settings);
  const states: unknown[] = [];
  ui.intercomSub().subscribe((state) => states.push(state));
  const notices: unknown[] = [];
  ui.error.exceptionSub().subscribe(({ message }) => notices.push(message));

  const fixture = TestBed.createComponent(SipCallComponent);
  fixture.detectChanges();
  // Lets the replies about version and settings arrive. Until then no calling device is known, and
  // a report would be ignored.
  await vi.advanceTimersByTimeAsync(0);
  const report = (status: Record<string, unknown>, ident = 'door') =>
    devices.next({ item: { ident, status } });
  const buttons = () => {
    // A report changes fields outside any template event, so the view is marked before it is
    // checked.
    fixture.changeDetectorRef.markForCheck();
    fixture.detectChanges();
    return [...(fixture.nativeElement as HTMLElement).querySelectorAll('button')];
  };
  const texts = () => buttons().map((button) => button.textContent!.trim());
  return { ui, audio, states, notices, lines, report, buttons, texts };
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue(undefined);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('rings while the door station says so, for a minute at most', async () => {
  const { audio, states, report, texts } = await start(atDoor);
  expect(states).toEqual([{ enabled: true }]);
  report({ call: true });
  expect(texts()).toEqual(['Cancel call', 'Open door']);
  report({ call: false });
  expect(texts()).toEqual([]);
  report({ call: true });
  vi.advanceTimersByTime(59_000);
  report({ call: true });
  // 118 seconds after the first of these rings, but only 59 after the last report, which began the
  // minute anew. One more second ends it.
  vi.advanceTimersByTime(59_000);
  expect(texts()).toHaveLength(2);
  vi.advanceTimersByTime(1000);
  expect(texts()).toEqual([]);
  expect(audio.stopRingtone).toHaveBeenCalled();
});

test('stays above what opens later, also for Back and Escape', async () => {
  const { report, buttons, texts } = await start(atDoor);
  report({ call: true });
  // Renders the ringing screen, so that its dialog is open before the later one and has to rise
  // above it.
  buttons();
  const later = document.body.appendChild(document.createElement('dialog'));
  const closeLater = vi.fn();
  later.showModal();
  const layers = TestBed.inject(Layers);
  layers.add(closeLater);
  // The screen rises from a timer of zero length, which has to run first.
  await vi.advanceTimersByTimeAsync(0);
  const [, open] = buttons();
  const { x, y } = open.getBoundingClientRect();
  expect(open.contains(document.elementFromPoint(x + 30, y + 30))).toBe(true);
  // The screen takes the request to close and does nothing with it while it rings, so the layer
  // below is not reached either.
  expect([layers.closeTop(), closeLater.mock.calls, texts().length]).toEqual([true, [], 2]);
  report({ call: false });
  // Rendering without the dialog also gives up its first place among the layers; only then does
  // closing reach the other one.
  expect(texts()).toEqual([]);
  layers.closeTop();
  expect(closeLater).toHaveBeenCalled();
  later.remove();
});

test('is silent once the door is open, or another hub is in use', async () => {
  const { ui, states, report, texts } = await start(atDoor);
  report({ call: true });
  report({ power_1: true });
  expect(texts()).toEqual([]);
  report({ call: true });
  ui.changeServerNext({});
  expect(texts()).toEqual([]);
  expect(states.at(-1)).toEqual({ enabled: false, active: false });
  // Leaving the hub forgot which device calls, so this report finds no match.
  report({ call: true });
  expect(texts()).toEqual([]);
});

test('rings for nobody who has signed out', async () => {
  const { ui, states, report, texts } = await start(atDoor);
  ui.backend.token = 'mine';
  report({ call: true });
  expect(texts()).toHaveLength(2);
  ui.backend.token = '';
  report({ call: true });
  expect(texts()).toEqual([]);
  expect(states.at(-1)).toEqual({ enabled: false, active: false });
});

test('rings no more for a door that was taken out of the settings', async () => {
  const { ui, states, lines, report, texts } = await start(atDoor);
  vi.mocked(ui.socket.getIntercom).mockResolvedValue({});
  // A new authentication reads the settings again, this time without a calling device.
  lines.next(undefined as never);
  await vi.advanceTimersByTimeAsync(0);
  report({ call: true });
  expect([texts(), states.at(-1)]).toEqual([[], { enabled: false }]);
});

test('rings on while the door still says that it is open, until it opens anew', async () => {
  const settings = { open_device: 'door', intercom_call: { ident: 'bell', capability: 'call' } };
  const door = { ident: 'door', status: { power_1: true } };
  // The door counts as open from the start, so the next report of it is no change and the ringing
  // goes on. Only false followed by true is an opening.
  const { report, texts } = await start(settings, '1.1.140', [door]);
  report({ call: true }, 'bell');
  report({ power_1: true });
  expect(texts()).toHaveLength(2);
  report({ power_1: false });
  report({ power_1: true });
  expect(texts()).toEqual([]);
});

test('can be silenced by those who have no device to end the call with', async () => {
  const { notices, report, buttons } = await start({
    ...atDoor,
    intercom_reject: { ident: 'bell', capability: 'set_silent' },
  });
  report({ call: true });
  buttons()[0].click();
  // The refusing device is in no room, hence the notice; the ringing stops all the same.
  expect([notices, buttons()]).toEqual([['Device not found!'], []]);
});

test('without a connection it says so, and is silent on request', async () => {
  const { ui, report, buttons, texts } = await start({
    ...atDoor,
    intercom_reject: { ident: 'door', capability: 'reject' },
  });
  const command = (type: string) => ({ type, data: { ident: 'door', command: type } });
  // Devices are looked up again with each command, so these rooms count at once, without waiting
  // for the settings to be read anew.
  ui.loadRooms([
    { id: 1, title: '', devices: [{ ident: 'door', functions: [command('power'), command('reject')] }] },
  ] as never);
  vi.spyOn(ui.socket, 'away', 'get').mockReturnValue(true);
  report({ call: true });
  buttons()[1].click();
  // A failed opening leaves the call as it is, with the reason shown on the screen itself.
  expect(texts()).toHaveLength(2);
  expect(document.querySelector('dialog [role=alert]')!.textContent).toBe('No connection to the home');
  buttons()[0].click();
  expect(texts()).toEqual([]);
});

test('a door whose device is not there says so, and old hubs have none', async () => {
  const { ui, notices, buttons } = await start(atDoor);
  ui.showIntercom();
  const [close, open] = buttons();
  open.click();
  expect(notices).toEqual(['Device not found!']);
  close.click();
  expect(buttons()).toEqual([]);
  // A test module that has been used cannot be configured again, and the second start does so.
  TestBed.resetTestingModule();
  // One version below the lowest accepted: reading stops before any state is announced, so the
  // list stays empty.
  expect((await start(atDoor, '1.1.139')).states).toEqual([]);
});
