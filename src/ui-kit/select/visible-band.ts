/** What of the screen is free for an opened panel, top to bottom, and the element that scrolls it there. */
export interface VisibleBand {
  top: number;
  bottom: number;
  scroller: Element | null;
}

const MARGIN = 12;

/** Everything that cuts `element` off narrows the band, as do the bars of the screen and the on-screen keyboard. */
export function visibleBand(element: Element): VisibleBand {
  const viewport = window.visualViewport;
  let top = viewport?.offsetTop ?? 0;
  let bottom = top + (viewport?.height ?? window.innerHeight);
  let scroller: Element | null = null;
  for (let parent = element.parentElement; parent; parent = parent.parentElement) {
    const { overflowY } = getComputedStyle(parent);
    const scrolls = ['auto', 'scroll', 'overlay'].includes(overflowY);
    if (!scrolls && overflowY !== 'hidden' && overflowY !== 'clip') continue;
    const edge = parent.getBoundingClientRect().top + parent.clientTop;
    top = Math.max(top, edge);
    bottom = Math.min(bottom, edge + parent.clientHeight);
    if (scrolls && !scroller && parent.scrollHeight > parent.clientHeight) scroller = parent;
  }
  const header = document.querySelector('app-root app-header')?.getBoundingClientRect();
  const footer = document.querySelector('app-root app-footer')?.getBoundingClientRect();
  if (header?.height) top = Math.max(top, header.bottom);
  if (footer?.height) bottom = Math.min(bottom, footer.top);
  return { top, bottom, scroller: scroller ?? document.scrollingElement };
}

/** Three options and a half: so much of a list always shows. */
const LEAST = 154;

/** The height of a list with which the whole control, from its title to its last option, stands in the band. */
export function roomFor(list: Element, control: Element, { top, bottom }: VisibleBand): number {
  const above = list.getBoundingClientRect().top - control.getBoundingClientRect().top;
  return Math.max(LEAST, bottom - top - above - 2 * MARGIN);
}

/** How far to scroll so that the box stands in the band: 0 when it does. What is too tall shows its top. */
export function shiftIntoBand(
  box: { top: number; bottom: number },
  band: { top: number; bottom: number },
): number {
  if (box.top >= band.top && box.bottom <= band.bottom) return 0;
  const showTop = box.top < band.top || box.bottom - box.top > band.bottom - band.top;
  return showTop ? box.top - band.top - MARGIN : box.bottom - band.bottom + MARGIN;
}
