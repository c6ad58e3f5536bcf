/** Whether two values mean the same: hubs report 1 for true, "20" for 20, and a number with a rounding error. */
export function valuesEqual(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (a === null || a === undefined || b === null || b === undefined) return false;
  const difference = Number(a) - Number(b);
  return !Number.isNaN(difference) && Math.abs(difference) < 0.000001;
}
