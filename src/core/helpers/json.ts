type Replacer = (this: unknown, key: string, value: unknown) => unknown;

/** The JSON text of a value; the empty text for a value that has none. */
export function jsonStringify(value: unknown, replacer?: Replacer | null, indent?: number | string): string {
  try {
    return JSON.stringify(value, replacer as Replacer, indent) ?? '';
  } catch (error) {
    console.log('jsonStringify error', error);
    return '';
  }
}
