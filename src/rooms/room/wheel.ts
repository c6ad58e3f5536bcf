const LINE = 16;

/** A wheel turns a row that is too long sideways; at its end the page scrolls on. */
export function scrollSideways(event: WheelEvent, row: HTMLElement): void {
  if (event.ctrlKey || event.shiftKey || Math.abs(event.deltaX) >= Math.abs(event.deltaY)) return;
  const unit = event.deltaMode === 1 ? LINE : event.deltaMode === 2 ? row.clientWidth : 1;
  const amount = event.deltaY * unit;
  const end = row.scrollWidth - row.clientWidth;
  const canMove = amount > 0 ? row.scrollLeft < end - 1 : row.scrollLeft > 0;
  if (end <= 0 || !canMove) return;
  row.scrollLeft = Math.min(end, Math.max(0, row.scrollLeft + amount));
  event.preventDefault();
  event.stopPropagation();
}
