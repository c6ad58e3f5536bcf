/**
 * A tap is for what the finger came down on. A page moves when the line is lost, a device comes or a notice goes, and the
 * browser would press and click what lies under the finger at the end. As with a mouse, what is around both gets the
 * click: a button that was drawn anew meanwhile, but not the neighbour of a row that has gone.
 */
export function keepMeantClicks(): void {
  /** What was pressed, and all around it. */
  let pressed: Element[] = [];
  let start = { clientX: 0, clientY: 0, pointerType: '' };

  const check = (event: MouseEvent): void => {
    const clicked = event.target as Element;
    const meant = pressed.find((element) => element.contains(clicked));
    const isClick = event.type === 'click';
    // Keys and programs click without a pointer; a mouse may let go elsewhere.
    const isTap = isClick ? event.detail > 0 : start.pointerType === 'touch';
    // Between two buttons the browser may have understood the thumb.
    const isNear = () => document.elementFromPoint(start.clientX, start.clientY) === pressed[0];
    const isMeant = !isTap || !meant || meant === clicked || isNear();
    if (isClick) pressed = [];
    if (isMeant) return;
    event.stopImmediatePropagation();
    event.preventDefault();
    meant.dispatchEvent(new MouseEvent(event.type, event));
  };

  document.addEventListener(
    'pointerdown',
    (event) => {
      const path = event.composedPath() as Element[];
      pressed = path.slice(path.indexOf(event.target as Element));
      start = event;
    },
    true,
  );
  // Browsers send a mouse's events after a tap, too.
  for (const type of ['mousedown', 'mouseup', 'click'] as const) document.addEventListener(type, check, true);
}
