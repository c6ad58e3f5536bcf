interface TouchOptions {
  id?: number;
  /** When it happened, ms. */
  at?: number;
}

/** Lets one finger do something on an element; tells whether the browser may still act on it. */
export function touch(
  type: 'touchstart' | 'touchmove' | 'touchend' | 'touchcancel',
  target: Element,
  x: number,
  y: number,
  { id = 1, at }: TouchOptions = {},
): boolean {
  const finger = new Touch({ identifier: id, target, clientX: x, clientY: y });
  const touches = type === 'touchstart' || type === 'touchmove' ? [finger] : [];
  const event = new TouchEvent(type, { touches, changedTouches: [finger], bubbles: true, cancelable: true });
  if (at !== undefined) Object.defineProperty(event, 'timeStamp', { value: at });
  return target.dispatchEvent(event);
}
