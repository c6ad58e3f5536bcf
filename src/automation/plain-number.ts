/** "20,5" as the hub reads it; any other text stays as it was typed. */
export const plainNumber = (value: unknown): unknown =>
  typeof value === 'string' ? value.replace(/^(\s*-?\d+),(?=\d+\s*$)/, '$1.') : value;
