/*
 * Drives BatteryService with a hand-made socket, device and log, and checks what it posts to the
 * hub and what it writes down. Tests fire auth and refresh, or move the fake clock, to cause an
 * update, then look at the recorded posts and lines. The browser's battery is set to 31 percent
 * and charging before each test, so those values in a result show that the device gave no usable
 * reading.
 */
import { NgZone } from '@angular/core';
import { Subject } from 'rxjs';
import type { SocketService } from '../link/socket.service';
import type { ErrorService } from '../log/error.service';
import { BatteryService } from './battery.service';
import type { DeviceBattery } from './device-battery';

function create(reading: { batteryLevel?: unknown; isCharging?: unknown } | undefined) {
  const auth = new Subject<void>();
  const refresh = new Subject<void>();
  const socket = {
    connected: true,
    virtualBatteryDevice: { ident: 'tablet', path: '' } as { ident: string; path: string } | null,
    authSub: () => auth,
    refreshExSub: () => refresh,
    postData: vi.fn(),
  };
  const lines: unknown[][] = [];
  // Looks the reading up on each call, so a test can change device.reading later and the next
  // update sees it.
  const device = { reading, read: async () => device.reading };
  const battery = new BatteryService(
    { log: (...values: unknown[]) => lines.push(values) } as unknown as ErrorService,
    socket as unknown as SocketService,
    device as unknown as DeviceBattery,
    new NgZone({}),
  );
  // The reported values alone, oldest first, without ident and path.
  const sent = () => socket.postData.mock.calls.map(([{ data }]) => data.value);
  return { battery, socket, device, auth, refresh, lines, sent };
}

describe('BatteryService', () => {
  beforeEach(() => {
    // The clock behind Date.now is faked as well, and the ten-minute limit on complaints is
    // measured with it.
    vi.useFakeTimers();
    vi.spyOn(navigator as unknown as { getBattery(): unknown }, 'getBattery').mockResolvedValue({
      level: 0.31,
      charging: true,
    });
  });

  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  for (const [what, reading, expected] of [
    ['a part of one', { batteryLevel: 0.57, isCharging: false }, [57, false, 'device']],
    ['percents', { batteryLevel: 57 }, [57, null, 'device']],
    ['too much', { batteryLevel: 130, isCharging: 'no' }, [100, null, 'device']],
    ['no number: the browser is asked', { batteryLevel: NaN }, [31, true, 'browser']],
    ['no phone: the browser is asked', undefined, [31, true, 'browser']],
  ] as const)
    it(`reads ${what}`, async () => {
      // Levels up to 1 count as parts: 0.57 becomes 57. Above that they are percents, so 57 stays
      // and 130 is cut to 100. A charging word that is no boolean, like 'no', becomes null.
      const info = await create(reading).battery.getBatteryInfo();
      expect([info?.batteryLevel, info?.isCharging, info?.source]).toEqual(expected);
    });

  it('reports each change once, whatever made it look', async () => {
    const { battery, socket, device, auth, refresh, sent } = create({ batteryLevel: 0.5 });
    battery.startVirtualBatteryUpdates();
    // The second start must do nothing, or auth and refresh would have two subscribers each and a
    // second interval would run.
    battery.startVirtualBatteryUpdates();
    auth.next();
    refresh.next();
    // Moving the clock by nothing still lets the pending promises finish. Start, auth and refresh
    // have each read 50 by then, but they share the key "tablet:50:", so one post goes out.
    await vi.advanceTimersByTimeAsync(0);
    expect(socket.postData.mock.calls).toEqual([
      [
        {
          path: 'device',
          data: { ident: 'tablet', command: 'range', value: { battery_level: 50, is_charging: null } },
        },
      ],
    ]);

    device.reading = { batteryLevel: 0.49, isCharging: true };
    await vi.advanceTimersByTimeAsync(10 * 60 * 1000 - 1);
    expect(sent()).toHaveLength(1);
    await vi.advanceTimersByTimeAsync(1);
    expect(sent().slice(1)).toEqual([{ battery_level: 49, is_charging: true }]);
  });

  it('reports what changed while no hub was there as soon as one is', async () => {
    const { battery, socket, device, auth, sent } = create({ batteryLevel: 0.5 });
    battery.startVirtualBatteryUpdates();
    await vi.advanceTimersByTimeAsync(0);
    // The reading at the interval is dropped before its key is remembered. That is why the sign-in
    // below still finds 20 percent unsent.
    socket.connected = false;
    device.reading = { batteryLevel: 0.2 };
    await vi.advanceTimersByTimeAsync(battery.updateIntervalMs);
    expect(sent()).toHaveLength(1);
    socket.connected = true;
    auth.next();
    await vi.advanceTimersByTimeAsync(0);
    expect(sent()[1]).toEqual({ battery_level: 20, is_charging: null });
  });

  it('says at most every ten minutes that there is no battery, however often the hub has news', async () => {
    const { battery, refresh, lines } = create(undefined);
    vi.spyOn(navigator as unknown as { getBattery(): unknown }, 'getBattery').mockResolvedValue(undefined);
    battery.startVirtualBatteryUpdates();
    // Complaints are limited by their text, not by their reason: the refreshes repeat the same
    // text within two seconds, so the one line bears the reason "start".
    refresh.next();
    await vi.advanceTimersByTimeAsync(1000);
    refresh.next();
    await vi.advanceTimersByTimeAsync(1000);
    expect(lines).toEqual([['[battery-debug]', 'start', 'battery.not_available']]);
  });

  it('says at most every ten minutes that no device takes the reports', async () => {
    const { battery, socket, auth, lines } = create({ batteryLevel: 0.5 });
    socket.virtualBatteryDevice = null;
    battery.startVirtualBatteryUpdates();
    auth.next();
    // Nine minutes after the first complaint the second is held back. The interval then fires at
    // exactly ten minutes, which is no longer less than the limit, so a second line appears.
    await vi.advanceTimersByTimeAsync(9 * 60 * 1000);
    auth.next();
    expect(lines).toEqual([['[battery-debug]', 'start', 'virtual_battery.not_bound']]);
    await vi.advanceTimersByTimeAsync(60 * 1000);
    expect(lines).toHaveLength(2);
    expect(socket.postData).not.toHaveBeenCalled();
  });

  it('writes a reading down once', async () => {
    const { battery, device, lines } = create({ batteryLevel: 0.5 });
    await battery.logCurrentBattery('device-ready');
    await battery.logCurrentBattery('device-ready');
    // Now both sources fail. Their messages differ, so neither holds the other back, and the key
    // changes from "device:50:null" to "unavailable", which adds the last line.
    device.read = async () => {
      throw new Error('no plugin');
    };
    vi.spyOn(navigator as unknown as { getBattery(): unknown }, 'getBattery').mockRejectedValue(
      new Error('not allowed'),
    );
    await battery.logCurrentBattery('later');
    expect(lines).toEqual([
      ['[battery-debug]', 'device-ready', { batteryLevel: 50, isCharging: null, source: 'device' }],
      ['[battery-debug]', 'later', 'no plugin'],
      ['[battery-debug]', 'later', 'not allowed'],
      ['[battery-debug]', 'later', { available: false }],
    ]);
  });
});
