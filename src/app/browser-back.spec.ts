import type { NgZone } from '@angular/core';
import { Subject } from 'rxjs';
import type { Platform } from '../core/platform/platform';
import type { UiService } from '../core/ui/ui.service';
import { BrowserBack } from './browser-back';

it('leaves a step for every page, and another one where a question holds the page back', () => {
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
  const zone = { run: (work: () => void) => work() } as NgZone;
  new BrowserBack({ frames, clickBack } as unknown as UiService, zone, { native: false } as Platform);
  const pressBack = (): boolean => dispatchEvent(new PopStateEvent('popstate', { state: null }));

  open('room');
  open('room');
  expect(pushed).toHaveBeenCalledTimes(1);
  pressBack();
  expect([frames.subFrameCurrent, pushed.mock.calls.length]).toEqual(['room', 2]);
  question = false;
  pressBack();
  expect([frames.subFrameCurrent, pushed.mock.calls.length, left.mock.calls.length]).toEqual(['rooms', 2, 0]);
  pressBack();
  expect(left).toHaveBeenCalledOnce();
  vi.restoreAllMocks();
});
