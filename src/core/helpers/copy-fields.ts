/** Names that would change what an object is instead of what it holds. */
const UNSAFE = new Set(['__proto__', 'constructor', 'prototype']);

export const isSafeKey = (key: string): boolean => !UNSAFE.has(key);

/**
 * Copies every field of a record that came from outside (hub, cloud, link, store) onto an object. A field that
 * the object only computes keeps its own value.
 */
export function copyFields<T extends object>(target: T, source: object | null | undefined): T {
  for (const [key, value] of Object.entries(source ?? {})) {
    if (isSafeKey(key)) Reflect.set(target, key, value);
  }
  return target;
}

/** Takes over a whole newer record: what it lacks goes, except for the fields that the client has added. */
export function renewFields<T extends object>(kept: T, incoming: T, added?: ReadonlySet<string>): T {
  for (const key of Object.keys(kept)) {
    if (!added?.has(key) && !Object.hasOwn(incoming, key)) delete kept[key as keyof T];
  }
  return copyFields(kept, incoming);
}
