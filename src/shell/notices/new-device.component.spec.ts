/*
 * Runs the prompt with the injected UI and socket services, of which single methods are replaced
 * by spies. The helper queues two devices before the first drawing, since the component offers the
 * head of the queue as soon as it starts. The tests then send updates, press buttons and read the
 * name field, where undefined means that no prompt is shown.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { SocketService } from '../../core/link/socket.service';
import type { RoomDevice } from '../../core/records/home';
import { UiService } from '../../core/ui/ui.service';
import { NewDeviceComponent } from './new-device.component';

function open({ allowed = true } = {}) {
  const updates = new Subject<unknown>();
  const ui = TestBed.inject(UiService);
  const socket = TestBed.inject(SocketService);
  // The component subscribes when it is first drawn, so the spied stream must be in place before
  // that.
  vi.spyOn(socket, 'deviceUpdateSub').mockReturnValue(updates as never);
  vi.spyOn(ui, 'checkUserRoleFunction').mockReturnValue(allowed);
  socket.unassignedDevices = [
    { id: 1, name: 'Lamp' },
    { id: 2, name: 'Socket' },
  ];
  const fixture = TestBed.createComponent(NewDeviceComponent);
  const host: HTMLElement = fixture.nativeElement;
  const draw = () => fixture.detectChanges();
  draw();
  return {
    socket,
    ui,
    /** The hub says that devices have changed. */
    update: () => updates.next(null),
    // Draws first, because the prompt depends on plain service fields such as editMode, which the
    // template reads anew only then.
    name: () => {
      draw();
      return host.querySelector('input')?.value;
    },
    press: (selector: string) => host.querySelector<HTMLElement>(selector)!.click(),
  };
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue(undefined);
});
afterEach(() => vi.useRealTimers());

it('asks about one device after the other, and never again about one that was skipped', () => {
  const { socket, update, name, press } = open();
  // An update while the lamp is still on offer changes nothing; only an answer moves on.
  update();
  expect(name()).toBe('Lamp');
  press('.secondary .button');
  expect(name()).toBe('Socket');
  press('.secondary .button');
  expect(name()).toBeUndefined();
  expect([socket.unassignedDevices, socket.skipUnassignedDevices]).toEqual([[], [{ id: 1 }, { id: 2 }]]);
});

it('asks no more about a device that was closed, or that has got its room elsewhere; one without is not saved', () => {
  const { socket, ui, update, name, press } = open();
  const save = vi.spyOn(socket, 'saveUnassignedDevice').mockResolvedValue(undefined);
  update();
  name();
  press('.primary .button');
  // Neither device has a zone_id, so the required room is empty: save() stops at the invalid form,
  // marks the error and keeps the lamp.
  expect([save.mock.calls.length, name(), ui.errors['zone_id']]).toEqual([0, 'Lamp', ui.lcl.errors.required]);
  press('.close');
  expect(name()).toBe('Socket');
  vi.spyOn(ui, 'findDeviceById').mockReturnValue({} as RoomDevice);
  // Whenever the rooms change, the offered device is looked up. Here it is found, so it leaves the
  // queue unanswered.
  ui.roomsSubject.next(null as never);
  expect(name()).toBeUndefined();
});

it('lets the next device be skipped while the answer about the last one is lost', () => {
  const { socket, ui, update, name, press } = open();
  socket.unassignedDevices[0].zone_id = 1;
  vi.spyOn(socket, 'saveUnassignedDevice').mockReturnValue(new Promise(() => {}));
  update();
  name();
  press('.primary .button');
  // The hub has got it: the device has its room.
  vi.spyOn(ui, 'findDeviceById').mockImplementation((id) => (id === 1 ? ({} as RoomDevice) : null));
  // Only id 1 is found in a room, so the lamp is dropped and device 2 takes its place.
  ui.roomsSubject.next(null as never);
  expect(name()).toBe('Socket');
  press('.secondary .button');
  expect(name()).toBeUndefined();
});

it('goes after five minutes and with the hub, and comes with the next news', () => {
  const { socket, update, name } = open();
  vi.advanceTimersByTime(299_999);
  expect(name()).toBe('Lamp');
  vi.advanceTimersByTime(1);
  expect(name()).toBeUndefined();
  // Time has hidden the prompt but left the queue alone, so an update offers the lamp again.
  // Replacing the queue then hides it without any event, because an offered device must still be
  // in it.
  update();
  socket.unassignedDevices = [];
  expect(name()).toBeUndefined();
});

it('waits for the end of edit mode', () => {
  const { ui, update, name } = open();
  ui.editMode = true;
  update();
  expect(name()).toBeUndefined();
  // The lamp is already chosen and edit mode merely hid it, so no further update is needed.
  ui.editMode = false;
  expect(name()).toBe('Lamp');
});

it('asks only who may edit devices', () => {
  const { update, name } = open({ allowed: false });
  update();
  expect(name()).toBeUndefined();
});
