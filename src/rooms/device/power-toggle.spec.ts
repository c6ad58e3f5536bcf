/*
 * Runs PowerToggle on fake timers with a stub ui that sends nothing and keeps the callback
 * instead. A test presses, plays the hub by calling answer with nothing for success or with a
 * failure, and moves the clock. The results are read mainly from device.pendingToggle, which sits
 * on the device and not in the toggle object.
 */
import type { RoomDevice } from '../../core/records/home';
import { PowerToggle } from './power-toggle';

describe('the power toggle of a tile', () => {
  // Each press replaces it, so a test that needs an earlier callback has to copy it first.
  let answer: (failure?: unknown) => void;
  const ui = {
    clickIcon: (_: RoomDevice, callback: (failure: unknown) => void) => (answer = callback),
    update: vi.fn(),
  };
  const lamp = (fields: Partial<RoomDevice> = {}): RoomDevice => ({
    device_id: 1,
    ident: 'lamp',
    title: '',
    value: 1,
    ...fields,
  });

  beforeEach(() => vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  // With a valueIconState on the device, that field is toggled in place of value, even when it is
  // 0.
  it.each([
    [{}, 'value', 0],
    [{ valueIconState: 0 }, 'valueIconState', 1],
  ])('shows at once what a device with %j will be', (fields, key, value) => {
    const device = lamp(fields);
    new PowerToggle(ui).press(device);
    expect(device.pendingToggle).toEqual({ key, value, sending: true });
  });

  it('waits for the live value after a good answer, five seconds at most; a bad one ends it', () => {
    const device = lamp();
    const toggle = new PowerToggle(ui);
    toggle.press(device);
    answer();
    expect(device.pendingToggle?.sending).toBe(false);
    // The hold counts from the press, not from the answer: 4999 ms keep the mark and one more ends
    // it.
    vi.advanceTimersByTime(4999);
    expect(device.pendingToggle).toBeDefined();
    vi.advanceTimersByTime(1);
    expect(device.pendingToggle).toBeUndefined();

    toggle.press(device);
    answer('refused');
    expect(device.pendingToggle).toBeUndefined();
  });

  it('takes a refused tap back also when its tile has gone', () => {
    const device = lamp();
    const toggle = new PowerToggle(ui);
    toggle.press(device);
    toggle.clear(device);
    // The tests share this mock, so earlier calls are wiped and only the refusal can satisfy the
    // check.
    ui.update.mockClear();
    answer('refused');
    expect(ui.update).toHaveBeenCalled();
  });

  it('never touches the toggle of another view', () => {
    const device = lamp();
    const first = new PowerToggle(ui);
    first.press(device);
    const late = answer;
    vi.advanceTimersByTime(3000);
    new PowerToggle(ui).press(device);
    const second = device.pendingToggle;

    late('refused');
    first.clear(device);
    // The clock now stands at 7000, past the first hold of 5000, while the second press has run
    // for only 4000 and must still be there.
    vi.advanceTimersByTime(4000);
    expect(device.pendingToggle).toBe(second);
  });
});
