/**
 * Builds the class list for an element from an animation name and the caller's own classes, given
 * as text or as flags by class name.
 */
const ANIMATIONS = new Set([
  'fadeIn',
  'fadeOut',
  'fadeInLeft',
  'fadeInRight',
  'fadeOutLeft',
  'fadeOutRight',
  'fadeInDown',
  'fadeInUp',
  'fadeOutUp',
  'zoomIn',
  'zoomOut',
  'bounceOut',
  'pulse',
  'heartBeat',
]);

/** The classes that play `name` on an element, and the caller's own ones. */
export function animationClasses(
  animated: boolean,
  name: string,
  extra: string | Record<string, unknown> | null | undefined,
): string[] {
  const classes = animated ? ['animate__animated'] : [];
  // A name outside the set adds nothing, which leaves just the base class.
  if (animated && ANIMATIONS.has(name)) classes.push(`animate__${name}`);
  if (typeof extra === 'string') {
    // Blanks at either end make `split` yield empty strings, which are dropped.
    classes.push(...extra.split(/\s+/).filter(Boolean));
  } else if (extra) {
    classes.push(...Object.keys(extra).filter((key) => extra[key]));
  }
  return classes;
}
