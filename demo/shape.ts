/** Says what is wrong with a value that a client sent; nothing when it is as it should be. */
export interface Shape {
  /**
   * `name` is the path to the value and opens the message. `recordWith` appends ".field" and
   * `list` appends "[index]", which gives "subscribe-logs.value must be true or false".
   */
  (value: unknown, name: string): string | undefined;
  /** The field may be missing. */
  optional?: boolean;
}

export type Fields = Record<string, unknown>;

export const isRecord = (value: unknown): value is Fields =>
  value !== null && typeof value === 'object' && !Array.isArray(value);

/** The fields of what should be a record. */
export const fieldsOf = (value: unknown): Fields => (isRecord(value) ? value : {});

export const check =
  (fits: (value: unknown) => boolean, what: string): Shape =>
  (value, name) =>
    fits(value) ? undefined : `${name} must be ${what}`;

/**
 * The pattern must not have the `g` or `y` flag: `test` would then start from its last match and
 * give changing results.
 */
export const matches = (pattern: RegExp, what: string): Shape =>
  check((value) => typeof value === 'string' && pattern.test(value), what);

export const anything: Shape = () => undefined;
export const nothing = check((value) => value === undefined || value === null, 'empty');
export const text = check((value) => typeof value === 'string', 'a text');
/**
 * The `s` flag lets the dot match a line break too, so only the empty text fails.
 */
export const filled = matches(/./s, 'a text that says something');
export const flag = check((value) => typeof value === 'boolean', 'true or false');
/**
 * Refuses NaN, the infinities and digits in a text, since `Number.isFinite` converts nothing.
 */
export const number = check(Number.isFinite, 'a number');
export const hex = (digits: number): Shape =>
  matches(new RegExp(`^[0-9a-f]{${digits}}$`), `${digits} hexadecimal digits`);

export const oneOf = (...values: unknown[]): Shape =>
  check((value) => values.includes(value), values.map((value) => JSON.stringify(value)).join(' or '));

/**
 * Marks a new function, so a shared shape such as `text` stays required elsewhere.
 */
export const optional = (shape: Shape): Shape =>
  Object.assign((value: unknown, name: string) => shape(value, name), { optional: true });

/**
 * Accepts null and a missing field alike.
 */
export const orNull = (shape: Shape): Shape =>
  optional((value, name) => (value === null ? undefined : shape(value, name)));

export const list =
  (item: Shape, from = 0, to = Infinity): Shape =>
  (value, name) => {
    if (!Array.isArray(value)) return `${name} must be a list`;
    if (value.length < from || value.length > to) return `${name} must have ${from} to ${to} items`;
    return first(value.map((each, index) => item(each, `${name}[${index}]`)));
  };

/** All of the fields, no others, in this order. */
export function record(fields: Record<string, Shape>): Shape {
  return (value, name) => {
    const fault = recordWith(fields)(value, name);
    if (fault) return fault;
    const sent = Object.keys(value as Fields);
    const unknown = sent.find((field) => !Object.hasOwn(fields, field));
    if (unknown) return `${name} must not have the field "${unknown}"`;
    // The declared order without the fields that were not sent. For a, b, c with b optional, "a,
    // c" passes and "c, a" does not.
    const wanted = Object.keys(fields).filter((field) => sent.includes(field));
    return sent.join() === wanted.join()
      ? undefined
      : `${name} must have its fields in the order ${wanted.join(', ')}`;
  };
}

/** At least these fields. */
export function recordWith(fields: Record<string, Shape>): Shape {
  return (value, name) => {
    if (!isRecord(value)) return `${name} must be a record`;
    return first(
      Object.entries(fields).map(([field, shape]) => {
        // A field that is present with the value undefined is still checked, even when it is
        // optional.
        if (field in value) return shape(value[field], `${name}.${field}`);
        return shape.optional ? undefined : `${name}.${field} is missing`;
      }),
    );
  };
}

/**
 * Shapes call this only while checking a value, so it may be defined below them.
 */
const first = (faults: (string | undefined)[]): string | undefined => faults.find((fault) => fault);
