export const clientWidth = (): number => document.documentElement.clientWidth;

export const clientHeight = (): number => document.documentElement.clientHeight;

export function setTransform(element: HTMLElement, transform: string): void {
  element.style.transform = transform;
  element.style.webkitTransform = transform;
}

export function setOpacity(element: HTMLElement, opacity: number): void {
  element.style.opacity = String(opacity);
}
