/*
 * Plays a hub that stores a new alarm but rejects the command without a reason, and expects the
 * controls to list that alarm once, though "Add alarm" was pressed only once and never answered.
 */
import { TestBed } from '@angular/core/testing';
import { SocketService } from '../core/link/socket.service';
import type { DeviceCommand } from '../core/records/hub';
import { kitProviders } from '../testing/kit';
import { StationControlsComponent } from './station-controls.component';

it('shows an alarm whose answer was lost before it could be made again', async () => {
  const alarms: object[] = [];
  const deviceCommand = ({ command }: DeviceCommand) => {
    if (command === 'snapshot') return Promise.resolve({ alarms: { items: [...alarms] } });
    alarms.push({ id: 1, time: '07:00', days: ['Sunday'], enabled: true });
    // Becomes an empty error key in the component, which then asks for a new snapshot.
    return Promise.reject();
  };
  TestBed.configureTestingModule({
    providers: [
      ...kitProviders({ names: {}, deviceCommand }),
      { provide: SocketService, useValue: { deviceCommand } },
    ],
  });
  const fixture = TestBed.createComponent(StationControlsComponent);
  fixture.componentRef.setInput('device', { ident: 'station' });
  fixture.componentRef.setInput('func', {});
  const host: HTMLElement = fixture.nativeElement;
  // A button not yet drawn makes the click throw, so waitFor tries again.
  const press = (text: string) =>
    vi.waitFor(() => {
      fixture.detectChanges();
      [...host.querySelectorAll('button')].find((button) => button.textContent!.trim() === text)!.click();
    });
  // With a weekday the draft is valid even after 07:00 today.
  await press('Sun');
  await press('Add alarm');
  await vi.waitFor(() => {
    fixture.detectChanges();
    expect(host.querySelectorAll('.alarm').length).toBe(1);
  });
});
