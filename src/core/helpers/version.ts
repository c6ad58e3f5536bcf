import satisfies from 'semver/functions/satisfies';

/** Whether a hub version lies in a range such as ">=1.1.256"; an unknown version lies in none. */
export function hubMatches(version: string | null | undefined, range: string): boolean {
  // It comes from the hub as it is.
  return typeof version === 'string' && satisfies(version, range);
}
