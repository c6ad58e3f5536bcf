/*
 * Feeds the preview component one undecodable picture twice and checks that its button becomes
 * usable again after both.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { SocketService } from '../../core/link/socket.service';
import { CameraPreviewComponent } from './camera-preview.component';

test('a camera that sends the same broken picture again can be asked anew each time', async () => {
  vi.spyOn(console, 'log').mockReturnValue(undefined);
  const frames = new Subject<unknown>();
  const socket = TestBed.inject(SocketService);
  vi.spyOn(socket, 'videoSub').mockReturnValue(frames);
  vi.spyOn(socket, 'send').mockReturnValue(undefined);
  const fixture = TestBed.createComponent(CameraPreviewComponent);
  fixture.componentRef.setInput('ident', 'gate');
  fixture.componentRef.setInput('disableCache', true);
  const retry = () => {
    fixture.changeDetectorRef.markForCheck();
    fixture.detectChanges();
    return (fixture.nativeElement as HTMLElement).querySelector('button');
  };
  retry();
  // The data is the same in both rounds, so the image gets the same source. Unless the first
  // failure empties it, no second error event comes and the button stays disabled.
  for (const counter of [1, 2]) {
    frames.next({ ident: 'gate', counter, data: 'AAAA' });
    await vi.waitFor(() => expect(retry()?.disabled).toBe(false));
  }
  vi.restoreAllMocks();
});
