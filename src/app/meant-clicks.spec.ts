/*
 * Lays out two rows, taps the upper one at a fixed point, changes the page between the press and
 * the mouse events, and compares what the rows heard with the expected text. The listeners under
 * test go on the document once and serve every case, while the body is filled anew each time.
 */
import { keepMeantClicks } from './meant-clicks';

describe('taps', () => {
  beforeAll(keepMeantClicks);
  // Other tests draw on the same page: an icon called like a row would be taken for it.
  afterEach(() => document.body.replaceChildren());

  // An empty result means that the event went to the div around both rows, where no row listens.
  it.each<[string, (lamp: HTMLElement) => void, string]>([
    ['on a row that goes press no neighbour', (lamp) => lamp.remove(), ''],
    ['on a row that moves press no neighbour', (lamp) => lamp.before(lamp.nextSibling!), ''],
    ['reach what is drawn anew', (lamp) => (lamp.innerHTML = '<i>Lamp</i>'), 'mousedown lamp click lamp'],
    ['reach what shows something else', (lamp) => lamp.prepend(lamp.lastChild!), 'mousedown lamp click lamp'],
  ])('%s', (_, change, expected) => {
    document.body.innerHTML = `
      <style>p, i { display: block; height: 40px; margin: 0 }</style>
      <div><p id="lamp"><i>Lamp</i><i>on</i></p><p id="heater"><i>Heater</i><i>off</i></p></div>`;
    const heard: string[] = [];
    for (const row of document.querySelectorAll('p'))
      for (const type of ['mousedown', 'click']) row.addEventListener(type, () => heard.push(type, row.id));
    const lamp = document.querySelector<HTMLElement>('#lamp')!;
    const { x, y } = lamp.getBoundingClientRect();
    const at = { clientX: x + 5, clientY: y + 5, bubbles: true, composed: true, detail: 1 };
    // Looked up for each event, because after the change another element may lie under the same
    // point.
    const there = () => document.elementFromPoint(at.clientX, at.clientY)!;

    there().dispatchEvent(new PointerEvent('pointerdown', { ...at, pointerType: 'touch' }));
    change(lamp);
    for (const type of ['mousedown', 'mouseup', 'click']) there().dispatchEvent(new MouseEvent(type, at));
    expect(heard.join(' ')).toBe(expected);
  });
});
