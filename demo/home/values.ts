/** Says what is wrong with a value, or null when nothing is. */
export type Check = (value: unknown) => string | null;

/**
 * JSON.stringify returns undefined for undefined, functions and symbols, and the message then says
 * 'nothing'.
 */
const shown = (value: unknown): string => JSON.stringify(value) ?? 'nothing';

export const nothing: Check = (value) =>
  value === undefined || value === null ? null : `takes no value, got ${shown(value)}`;

export const anything: Check = () => null;

export const flag: Check = (value) =>
  typeof value === 'boolean' ? null : `the value must be true or false, got ${shown(value)}`;

/**
 * Both ends count as inside. NaN fails because its comparisons are false, and the text "5" fails
 * on its type.
 */
export function between(min: number, max: number): Check {
  return (value) =>
    typeof value === 'number' && value >= min && value <= max
      ? null
      : `the value must be a number from ${min} to ${max}, got ${shown(value)}`;
}

/**
 * No conversion takes place, so "1" does not pass for 1, and objects match only by identity.
 */
export function oneOf(...values: unknown[]): Check {
  return (value) =>
    values.includes(value)
      ? null
      : `the value must be one of ${values.map(shown).join(', ')}, got ${shown(value)}`;
}

export const colour: Check = (value) => {
  // A missing value turns into an empty object, so it fails on its channels instead of throwing.
  const parts = (value ?? {}) as Record<string, unknown>;
  return ['red', 'green', 'blue'].every((name) => between(0, 255)(parts[name]) === null)
    ? null
    : `the value must hold red, green and blue from 0 to 255, got ${shown(value)}`;
};
