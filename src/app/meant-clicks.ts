/**
 * Stops clicks on what has come under the finger only after it touched the screen: a page moves when the line is lost, a
 * device comes or a notice goes, and the browser clicks what lies there at the end.
 */
export function keepMeantClicks(): void {
  /** What was pressed, and all around it. */
  let pressed: Element[] = [];
  let at = { clientX: 0, clientY: 0 };

  const isMeant = (clicked: Element): boolean => {
    if (!pressed.length || clicked.contains(pressed[0])) return true;
    const there = document.elementFromPoint(at.clientX, at.clientY);
    // The icon of a button may have been drawn anew meanwhile.
    return pressed[0].isConnected
      ? there === pressed[0]
      : pressed.find((element) => element.isConnected)!.contains(there);
  };

  document.addEventListener(
    'pointerdown',
    (event) => {
      const path = event.composedPath() as Element[];
      pressed = path.slice(path.indexOf(event.target as Element));
      at = event;
    },
    true,
  );
  document.addEventListener(
    'click',
    (event) => {
      // Keys and programs click without a pointer.
      if (event.detail > 0 && !isMeant(event.target as Element)) {
        event.stopImmediatePropagation();
        event.preventDefault();
      }
      pressed = [];
    },
    true,
  );
}
