import { actionOf, confirmed, installPlan, pendingItems, type Plugin } from './plugin-plan';

const plugin = (id: string, installed?: unknown): Plugin => ({ id, name: id, version: '2', installed });

it.each([
  [undefined, false, 0],
  [false, true, 1],
  ['1', true, 2],
  ['2', false, 3],
  ['2', true, 4],
])('installed %s, wanted %s: action %i', (installed, wanted, action) =>
  expect(actionOf(plugin('zigbee', installed), wanted)).toBe(action),
);

it('plans every plugin, waits for those that go in, and believes only what the hub has now', () => {
  const plugins = [plugin('knx'), plugin('pool'), plugin('dali', '1')];
  plugins.forEach((one, index) => (one.action = [0, 1, 2][index]));
  expect(installPlan(plugins, true, 'production')).toEqual({
    plugins: { knx: { action: 0 }, pool: { action: 1 }, dali: { action: 2 } },
    enabled: true,
    environment: 'production',
  });
  const items = pendingItems(plugins);
  const reply = { environment: 'production', plugins: [plugin('pool', '2'), plugin('dali', '1')] };
  expect(confirmed(items, reply).map(({ status }) => status)).toEqual(['installed', 'pending']);
});
