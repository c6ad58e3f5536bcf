/*
 * Tests the rules and scenes of a whole FamilyHome under a fake clock. start() builds the home and
 * hands out helpers that change devices, read them back and collect notifications. A rule acts
 * when its conditions begin to hold, so the tests set the opposite value first and then the one
 * that counts. home.start() is called only where time itself has to set things off.
 */
import type { LiveDevice } from '../../../src/core/records/live';
import { FamilyHome } from '../home';

/** An evening at home: time goes on, and nothing happens that the test does not cause. */
function start() {
  // Must come before the home is built, or its rules would take their first look at the real time.
  vi.useFakeTimers({ now: new Date(2026, 10, 12, 21, 48) });
  const home = new FamilyHome({ language: 'en' });
  const [owner] = home.users;
  const messages: unknown[] = [];
  home.subscribe((event, payload) => {
    if (event === 'notify') messages.push((payload as { message: string }).message);
  });
  const status = (ident: string) =>
    (home.snapshot('device') as LiveDevice[]).find((device) => device.ident === ident)!.status!;
  const happens = async (ident: string, fields: Record<string, unknown>) => {
    home.set(ident, fields);
    // Runs what is due at once and lets promises settle before the test looks.
    await vi.advanceTimersByTimeAsync(0);
  };
  const call = (method: string, path: string, body?: unknown) => home.request(method, path, body, owner);
  return { home, messages, status, happens, call };
}

afterEach(() => vi.useRealTimers());

it('switches the light when somebody comes, if the other one is off', async () => {
  const { happens, status } = start();
  await happens('hall_motion', { motion: false });
  await happens('hall_motion', { motion: true });
  expect(status('hall_mirror')['power'], 'the light is on').toBe(false);
  // Motion is still on, so this change alone completes the conditions.
  await happens('hall_light', { power: false });
  expect(status('hall_mirror')['power']).toBe(true);
});

it('waits as long as a condition must hold', async () => {
  const { home, happens, status } = start();
  await happens('bath_leak', { leak: false });
  home.start();
  await happens('bath_leak', { leak: true });
  // Nothing else changes after the leak: the meter must still be on after 3 seconds and off after
  // 6, by the passing of time alone.
  await vi.advanceTimersByTimeAsync(3000);
  expect(status('water_meter')['power']).toBe(true);
  await vi.advanceTimersByTimeAsync(3000);
  expect(status('water_meter')['power']).toBe(false);
  home.stop();
});

it('runs the evening scene with its late steps, and tells what a sensor says', async () => {
  const { home, happens, status, messages } = start();
  await happens('home_mode', { mode: 'home' });
  await happens('living_floor_lamp', { power: false });
  await happens('kitchen_worktop', { power: false });
  await happens('home_mode', { mode: 'evening' });
  expect([status('living_floor_lamp')['power'], status('living_chandelier')['brightness']]).toEqual([
    true,
    40,
  ]);
  expect(status('kitchen_worktop')['power']).toBe(false);
  home.start();
  // Moves the clock ten minutes on without running timers; the second that follows lets the home
  // notice that the late step is due.
  vi.setSystemTime(Date.now() + 600_000);
  await vi.advanceTimersByTimeAsync(1000);
  home.stop();
  expect(status('kitchen_worktop')['power']).toBe(true);

  await happens('bath_leak', { leak: false });
  await happens('bath_leak', { leak: true });
  expect(messages).toContain('Water on the floor! Sensor: on');
});

it('takes a new rule only when it makes sense', () => {
  const { call } = start();
  const { actions } = call('get', '/api/v2/actions') as { actions: Record<string, unknown>[] };
  const [{ id: _, ...rule }] = actions;
  // Returns a function, because toThrow() has to make the call itself. The copied rule is accepted
  // unchanged, so a refusal comes from the changes.
  const save = (changes: object) => () =>
    call('post', '/api/v2/actions?response=minimal', { ...rule, ...changes });
  expect(save({})()).toEqual({ ok: true });
  expect(save({ conditions: [] })).toThrow('The rule has no conditions');
  expect(save({ device_id: null })).toThrow('nothing to do');
  expect(save({ device_name: 'scripts', action_name: '77', device_id: -1, device_parameter: null })).toThrow(
    '77',
  );
  expect(save({ selected: true })).toThrow('selected');
});
