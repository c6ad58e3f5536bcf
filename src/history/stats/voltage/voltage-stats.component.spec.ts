/*
 * Follows the voltage panel through a lost first request to a good second one, with the socket
 * replaced by a fake whose sign-in signal the test fires itself.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { UiService } from '../../../core/ui/ui.service';
import { VoltageStatsComponent } from './voltage-stats.component';

it('asks again once the hub is back', async () => {
  const ui = TestBed.inject(UiService);
  const auth = new Subject<void>();
  const series = [{ id: 1, title: 'Socket', purpose: 'voltage_mains', points: [{ x: 0, y: 231 }] }];
  // The first request fails, and any later one succeeds.
  const sendRequest = vi
    .fn()
    .mockRejectedValueOnce(undefined)
    .mockResolvedValue({ start: 0, end: 1, series });
  Object.assign(ui.socket, { authSub: () => auth, sendRequest });
  const fixture = TestBed.createComponent(VoltageStatsComponent);
  const { componentRef, nativeElement } = fixture;
  componentRef.setInput('labels', ui.lcl.stats);
  componentRef.setInput('query', { live: false, startDate: '', endDate: '', devices: null, group: 'days' });
  const reads = (text: string) =>
    vi.waitFor(() => {
      // Rendered anew on each try, since the answers arrive in promises after the first rendering.
      fixture.detectChanges();
      expect(nativeElement.textContent).toContain(text);
    });
  await reads(ui.lcl.stats.voltage_unavailable);
  auth.next();
  await reads('Socket');
});
