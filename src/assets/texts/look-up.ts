/** The text under a key that is formed at run time; none when the section lacks it. */
export function textOf(section: object, key: string): string | undefined {
  const text: unknown = Object.hasOwn(section, key) ? section[key as keyof typeof section] : undefined;
  return typeof text === 'string' ? text : undefined;
}

/** Puts a value in the place of the first `placeholder`, whatever characters the value holds. */
export function fillText(text: string, placeholder: string, value: string | number): string {
  return text.replace(placeholder, () => String(value));
}
