/** The text under a key that is formed at run time; none when the section lacks it. */
export function textOf(section: object, key: string): string | undefined {
  const text: unknown = Object.hasOwn(section, key) ? section[key as keyof typeof section] : undefined;
  return typeof text === 'string' ? text : undefined;
}

/** Puts a value in the place of the first `placeholder`, whatever characters the value holds. */
export function fillText(text: string, placeholder: string, value: string | number): string {
  return text.replace(placeholder, () => String(value));
}

/** What another dictionary has in the place of the text. A text that is not the program's own stays. */
export const inOther = (text: string, from: object, to: object): string => find(text, from, to) ?? text;

function find(text: string, from: object, to: object): string | undefined {
  for (const [key, value] of Object.entries(from)) {
    const other: unknown = to[key as keyof typeof to];
    if (value === text) return other as string;
    const found = typeof value === 'object' ? find(text, value as object, other as object) : undefined;
    if (found !== undefined) return found;
  }
  return undefined;
}
