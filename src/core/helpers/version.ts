const numbersOf = (version: string): number[] | null =>
  /^\s*[v=]?(\d+)\.(\d+)\.(\d+)(?:\+[\w.-]+)?\s*$/.exec(version)?.slice(1).map(Number) ?? null;

const FITS: Record<string, (difference: number) => boolean> = {
  '>=': (difference) => difference >= 0,
  '>': (difference) => difference > 0,
  '<=': (difference) => difference <= 0,
  '<': (difference) => difference < 0,
  '=': (difference) => difference === 0,
};

/**
 * Whether a hub version lies in a range such as ">=1.1.256" or ">=1.1.140 <1.1.256". An unknown version lies in none, and
 * neither does one that is only on trial ("1.1.256-beta"): what it can do is not certain.
 */
export function hubMatches(version: string | null | undefined, range: string): boolean {
  // It comes from the hub as it is.
  const hub = typeof version === 'string' ? numbersOf(version) : null;
  if (!hub) return false;
  return range.split(/\s+/).every((part) => {
    const [, sign, bound] = /^(>=|<=|>|<|=?)(.+)$/.exec(part) ?? [];
    const wanted = numbersOf(bound ?? '');
    if (!wanted) return false;
    const difference = hub.map((number, place) => number - wanted[place]).find((one) => one !== 0) ?? 0;
    return FITS[sign || '='](difference);
  });
}
