/** Whether a finger on the element can move the page up or down; what lies over the page does not go with it. */
export function canScroll(element: Element): boolean {
  for (let area: Element | null = element; area; area = area.parentElement) {
    const { overflowY, position } = getComputedStyle(area);
    if (['auto', 'scroll'].includes(overflowY) && area.scrollHeight > area.clientHeight) return true;
    if (position === 'fixed') return false;
  }
  return false;
}
