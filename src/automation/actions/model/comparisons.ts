import type { LocalizationDictionary } from '../../../assets/texts';

type Label = keyof LocalizationDictionary['actions'] & `condition_${string}`;

interface Comparison {
  label: Label;
  sign: string;
}

/** How a condition compares, by the hub's ids. */
export const COMPARISONS: Readonly<Partial<Record<number, Comparison>>> = {
  0: { label: 'condition_equals', sign: '=' },
  1: { label: 'condition_less', sign: '<' },
  2: { label: 'condition_more', sign: '>' },
  3: { label: 'condition_time_less', sign: '<' },
  4: { label: 'condition_time_more', sign: '>' },
  5: { label: 'condition_less_or_equal', sign: '<=' },
  6: { label: 'condition_more_or_equal', sign: '>=' },
  7: { label: 'condition_not_equals', sign: '<>' },
  8: { label: 'condition_time_equals', sign: '=' },
};

/** A time of day is equal, before or after. */
export const CLOCK_COMPARISONS: readonly unknown[] = [0, 1, 2];

/** Sunrise and sunset: equal, earlier, later. */
export const SUN_COMPARISONS: readonly unknown[] = [8, 3, 4];

/** What can only be chosen can only be equal or not. */
export const CHOICE_COMPARISONS: readonly unknown[] = [0, 7, 8];

/** The sign before a wanted value; equal goes without saying. */
export function comparisonPrefix(id: number): string {
  const sign = COMPARISONS[id]?.sign ?? '=';
  return sign === '=' ? '' : `${sign} `;
}
