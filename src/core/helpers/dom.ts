let knownWidth: number | undefined;
addEventListener('resize', () => (knownWidth = undefined));

/** Measured once for each size of the window: templates ask often, and every measuring would lay out the page. */
export const clientWidth = (): number => (knownWidth ??= document.documentElement.clientWidth);

export const clientHeight = (): number => document.documentElement.clientHeight;

export function setTransform(element: HTMLElement, transform: string): void {
  element.style.transform = transform;
  element.style.webkitTransform = transform;
}

export function setOpacity(element: HTMLElement, opacity: number): void {
  element.style.opacity = String(opacity);
}
