/*
 * Checks how the hub's version, known or not, decides what it can do and whether its user's rights
 * are looked at.
 */
import type { BackendService } from '../cloud/backend.service';
import { UiCapabilitiesService } from './ui-capabilities.service';

const on = (serverVersion?: string) => new UiCapabilitiesService({ serverVersion } as BackendService);

// Parts count as numbers: 99 is below 223, though as text it would come after.
it.each([
  ['1.1.223', true],
  ['1.1.99', false],
  ['1.2.0', true],
  ['', false],
  [undefined, false],
])('a hub of version %s is at least 1.1.223: %s', (version, expected) => {
  expect(on(version).checkServerVersion('>=1.1.223')).toBe(expected);
});

it.each([
  { right: 'one of several rights', names: ['view_events', 'view_stats'], now: true, before: true },
  { right: 'a missing right', names: 'view_events', now: false, before: true },
  { right: 'a strict right', names: 'view_stats', strict: true, now: true, before: false },
  { right: 'a right that hides something', names: 'view_stats', deny: true, now: true, before: false },
])('$right: $now, on older hubs $before', ({ names, strict, deny, now, before }) => {
  const check = (version?: string) =>
    on(version).checkUserRoleFunction({ view_stats: true }, names, undefined, strict, deny);
  // 1.1.201 is the first version in the default range; 1.1.200 and an unknown version both fall
  // outside it.
  expect([check('1.1.201'), check('1.1.200'), check()]).toEqual([now, before, before]);
});
