/*
 * Renders the camera player over a stubbed socket and checks when a live picture ends, comes back
 * or has its camera switched on again. The tests change the device or the stubbed entry in place,
 * then send news, a command or a DOM event, and compare the display with the commands posted. Most
 * run on fake timers, which they must advance for deferred steps to happen.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { UiDeviceActionsService } from '../../core/home/ui-device-actions.service';
import { SocketService } from '../../core/link/socket.service';
import { UiService } from '../../core/ui/ui.service';
import { CameraComponent } from './camera.component';

test('a camera at the wall that came later than its hub plays again, and is no longer marked', async () => {
  vi.useFakeTimers();
  const socket = TestBed.inject(SocketService);
  const garage = { ident: 'garage', status: { connected: true } };
  vi.spyOn(socket, 'data', 'get').mockReturnValue({ device: [garage] } as never);
  const fixture = TestBed.createComponent(CameraComponent);
  fixture.componentRef.setInput('device', { ident: 'garage', title: 'Garage', functions: [] });
  // The closing "#" matters: the display appends "?" and the time to each address, which lands in
  // the fragment and leaves the image data whole.
  fixture.componentRef.setInput(
    'streamAddress',
    'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"/>#',
  );
  fixture.componentRef.setInput('startPlay', true);
  // Lets time pass, renders, and gives the live image, which stands last after any preview. Null
  // means that the display has gone.
  const picture = async (after = 0) => {
    await vi.advanceTimersByTimeAsync(after);
    fixture.changeDetectorRef.markForCheck();
    fixture.detectChanges();
    return (fixture.nativeElement as HTMLElement).querySelector('app-camera-stream img:last-child');
  };
  (await picture())!.dispatchEvent(new Event('error'));
  expect(await picture()).toBeNull();
  // The mark is set 1000 ms after the error, once the display has been destroyed, since its own
  // end clears the mark.
  await picture(2000);
  expect(garage).toHaveProperty('stream_error', true);
  // With the 2000 ms before, this passes the 60,000 ms until the next try.
  (await picture(60_000))!.dispatchEvent(new Event('load'));
  // Runs past the 5000 ms check for a first picture, which would mark the camera again had the
  // load event not counted.
  expect(await picture(10_000)).not.toBeNull();
  expect(garage).toHaveProperty('stream_error', false);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** A player of the hub's own stream, whose camera is on. */
function create(startPlay: boolean) {
  const socket = TestBed.inject(SocketService);
  const news = new Subject<never>();
  vi.spyOn(socket, 'data', 'get').mockReturnValue({
    device: [{ ident: 'gate', status: { format: 'hls' } }],
  } as never);
  vi.spyOn(socket, 'refreshExSub').mockReturnValue(news);
  const post = vi.spyOn(socket, 'postData').mockReturnValue();
  // Without a model, the player reads on and off from this value; starting with true lets a later
  // false count as going off.
  const device = { ident: 'gate', title: 'Gate', functions: [], value: true };
  const fixture = TestBed.createComponent(CameraComponent);
  fixture.componentRef.setInput('device', device);
  fixture.componentRef.setInput('startPlay', startPlay);
  // Keeps the values of the power commands in the order they were posted, and drops other
  // commands.
  const power = () =>
    post.mock.calls.flatMap(([{ data }]) => (data!['command'] === 'power' ? [data!['value']] : []));
  return { fixture, device, news, power };
}

// The last column lists the power commands. In the first row Play sends true, the news that the
// camera is off sends true again, and destroying the player sends false.
test.each([
  ['goes on, also where the news is of an earlier visit', false, false, [true, true, false]],
  ['ends where somebody has switched it off here', true, false, [true, false]],
  ['ends there although it plays by itself, until he switches it on again', true, true, [true, true, false]],
])('a player whose camera goes off %s', async (_, byHand, startPlay, expected) => {
  vi.useFakeTimers();
  const { fixture, device, news, power } = create(startPlay);
  const draw = () => {
    fixture.changeDetectorRef.markForCheck();
    fixture.detectChanges();
  };
  const isLive = async () => {
    draw();
    await vi.advanceTimersByTimeAsync(1);
    draw();
    return (fixture.nativeElement as HTMLElement).querySelector('video') !== null;
  };
  await isLive();
  fixture.componentInstance.doPlay(true);
  expect(await isLive()).toBe(true);
  device.value = false;
  // The command must come before the news. It uses up the change from on to off, so the news finds
  // nothing new and does not switch the camera on again.
  if (byHand) TestBed.inject(UiDeviceActionsService).commands.next(device as never);
  news.next(undefined as never);
  expect(await isLive()).toBe(!byHand);
  // Long after the controls of a film that runs have gone.
  await vi.advanceTimersByTimeAsync(12_000);
  draw();
  expect((fixture.nativeElement as HTMLElement).querySelector('.title') !== null).toBe(byHand);
  const switchOn = async () => {
    device.value = true;
    TestBed.inject(UiDeviceActionsService).commands.next(device as never);
    return isLive();
  };
  if (byHand) expect(await switchOn()).toBe(startPlay);
  // Destroyed before the comparison, because leaving posts the last false.
  fixture.destroy();
  expect(power()).toEqual(expected);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('a film that nobody sees leaves the camera off, and goes on when somebody looks at it again', () => {
  const { fixture, device, news, power } = create(true);
  fixture.detectChanges();
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  device.value = false;
  news.next(undefined as never);
  // The news reaches the player, but a hidden document keeps the second command back until the
  // visibility event below.
  expect(power()).toEqual([true]);
  hidden.mockReturnValue(false);
  TestBed.inject(UiService).uiEvents.visibilityChangeSubject.next(new Event('visibilitychange'));
  expect(power()).toEqual([true, true]);
  vi.restoreAllMocks();
});
