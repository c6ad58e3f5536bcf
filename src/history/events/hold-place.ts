/** Where in the window the rows are looked for whose place counts. */
const SAMPLES = [0.1, 0.3, 0.5, 0.7, 0.9];

/**
 * Rows come and go above what somebody reads: what it returns, called once they are drawn, puts the text back where it
 * was. Some browsers do so by themselves, but not for rows that are drawn anew.
 */
export function holdPlace(scroller: HTMLElement): () => void {
  const { left, top, width, height } = scroller.getBoundingClientRect();
  const rows = SAMPLES.flatMap((part) =>
    document
      .elementsFromPoint(left + width / 2, top + height * part)
      .filter(({ id }) => id.startsWith('event-')),
  );
  if (!scroller.scrollTop || !rows.length) return () => {};
  const before = new Map(rows.map((row) => [row.id, row.getBoundingClientRect().top]));
  // Both together would move it twice.
  scroller.style.overflowAnchor = 'none';
  return () => {
    const shifts = [...before].flatMap(([id, place]) => {
      const row = document.getElementById(id);
      return row ? [row.getBoundingClientRect().top - place] : [];
    });
    // One that has been read goes to its day; the others tell how far the page has moved.
    shifts.sort((a, b) => a - b);
    scroller.scrollTop += shifts[shifts.length >> 1] ?? 0;
    requestAnimationFrame(() => (scroller.style.overflowAnchor = ''));
  };
}
