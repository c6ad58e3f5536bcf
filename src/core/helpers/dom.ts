let knownWidth: number | undefined;
addEventListener('resize', () => (knownWidth = undefined));

/** Measured once for each size of the window: templates ask often, and every measuring would lay out the page. */
export const clientWidth = (): number => (knownWidth ??= document.documentElement.clientWidth);

export const clientHeight = (): number => document.documentElement.clientHeight;

/**
 * On its side, zoomed in, or with large text a window is too low for anything that stays while the page scrolls. The
 * "em" is the size of text that the person has chosen.
 */
export const lowWindow = matchMedia('(max-height: 36em)');

/** The owner of the device wants as little movement as possible. */
export const reducedMotion = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches;

/** How to scroll, given the client's own setting. Browsers do not ask the device's by themselves. */
export const scrollBehavior = (animated: boolean): ScrollBehavior =>
  animated && !reducedMotion() ? 'smooth' : 'instant';

export function setTransform(element: HTMLElement, transform: string): void {
  element.style.transform = transform;
  element.style.webkitTransform = transform;
}

export function setOpacity(element: HTMLElement, opacity: number): void {
  element.style.opacity = String(opacity);
}
