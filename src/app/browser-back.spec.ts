/*
 * Drives BrowserBack with real Layers and a hand-made UiService that switches pages through a
 * Subject, counting calls of history.pushState and history.back. Both are spies without effect, so
 * popstate is dispatched by hand. The test is one story: each part builds on the page and the
 * counts before it.
 */
import type { NgZone } from '@angular/core';
import { Subject } from 'rxjs';
import type { Platform } from '../core/platform/platform';
import { Layers } from '../core/ui/layers';
import type { UiService } from '../core/ui/ui.service';
import { BrowserBack } from './browser-back';

it('leaves a step for every page and layer; closes layers first, and stays where something holds it back', () => {
  const pushed = vi.spyOn(history, 'pushState').mockReturnValue(undefined);
  const left = vi.spyOn(history, 'back').mockReturnValue(undefined);
  const switched = new Subject<void>();
  const frames = { frameCurrent: 'rooms', subFrameCurrent: 'rooms', frameSub: () => switched };
  const open = (subFrameCurrent: string): void => {
    Object.assign(frames, { subFrameCurrent });
    switched.next();
  };
  let question = true;
  const clickBack = (): void => void (question || open('rooms'));
  const run = (work: () => void) => work();
  const zone = { run, runOutsideAngular: run } as NgZone;
  const layers = new Layers();
  new BrowserBack({ frames, clickBack } as unknown as UiService, zone, layers, {
    native: false,
  } as Platform);
  // A null state reads as step 0, so after each press keepStep decides whether a new step is
  // needed.
  const pressBack = (): boolean => dispatchEvent(new PopStateEvent('popstate', { state: null }));

  open('room');
  open('room');
  expect(pushed).toHaveBeenCalledTimes(1);
  pressBack();
  expect([frames.subFrameCurrent, pushed.mock.calls.length]).toEqual(['room', 2]);
  const close = layers.add(() => close());
  pressBack();
  // Opening the layer pushed the third step; the fourth replaced the one spent on closing it, as
  // the page is still room.
  expect([layers.closeTop(), frames.subFrameCurrent, pushed.mock.calls.length]).toEqual([false, 'room', 4]);
  question = false;
  pressBack();
  expect([frames.subFrameCurrent, pushed.mock.calls.length, left.mock.calls.length]).toEqual(['rooms', 4, 0]);
  // Somebody rings at the door: the call stays, and the program with it.
  const endCall = layers.add(() => {});
  // This layer's closer does nothing, so it stays open: five steps after adding it, six once the
  // press has replaced the spent one.
  pressBack();
  expect([pushed.mock.calls.length, left.mock.calls.length]).toEqual([6, 0]);
  endCall();
  pressBack();
  expect(left).toHaveBeenCalledOnce();
  vi.restoreAllMocks();
});
