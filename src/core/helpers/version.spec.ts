/*
 * Checks that versions are compared as numbers (1.1.1000 lies above 1.1.256), that all bounds must
 * hold, and that incomplete or trial versions fit no range.
 */
import { hubMatches } from './version';

it.each([
  ['1.1.256', '>=1.1.256', true],
  ['1.1.255', '>=1.1.256', false],
  ['1.2.0', '>=1.1.256', true],
  ['1.1.1000', '>=1.1.256', true],
  ['v1.1.200+build.7', '>=1.1.140 <1.1.256', true],
  ['1.1.256', '>=1.1.140 <1.1.256', false],
  ['2.0.0-beta.1', '>=1.1.256', false],
  ['1.1', '>=1.0.0', false],
  ['', '>=0.0.0', false],
  [null, '>=0.0.0', false],
  [7 as never, '>=0.0.0', false],
])('hub %s in %s: %s', (version, range, expected) => expect(hubMatches(version, range)).toBe(expected));
