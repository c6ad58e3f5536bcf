/*
 * Feeds markup or models to the dashboard elements, sends them synthetic clicks, keys and pointer
 * events, and compares the vesk- events that reach a surrounding container. The container and the
 * event list are made anew for each test, whereas the element definitions are registered once for
 * the whole run. Maps are created through a helper that waits a turn, since a map sets itself up
 * only after the current one. The last test runs the injected elements in an iframe, apart from
 * the definitions made here.
 */
import { defineDashboardElements } from './dashboard-elements';
import { injectDashboardElements } from './dashboard-runtime';
import type { NetworkMapModel, NetworkMapNode } from './network-map-model';

type MapElement = HTMLElement & { model: NetworkMapModel; renderNetworkMap(): void };
type DialogElement = HTMLElement & { model: object; open: unknown; showModal(): void; close(): void };

// The second call must do nothing: a custom element name can be registered once, and another
// define() for it would throw.
defineDashboardElements();
defineDashboardElements();

let place: HTMLElement;
let events: [string, unknown][];

const NAMES = [
  'vesk-dashboard-action',
  'vesk-dashboard-tab-change',
  'vesk-device-select',
  'vesk-device-dialog-close',
  'vesk-network-map-action',
  'vesk-network-connect',
  'vesk-network-disconnect',
  'vesk-network-node-select',
];

beforeEach(() => {
  events = [];
  place = document.createElement('div');
  // Listening on the container proves that the events bubble. slice(5) cuts off 'vesk-', so
  // 'vesk-device-select' is recorded as 'device-select'.
  for (const name of NAMES) {
    place.addEventListener(name, (event) => events.push([name.slice(5), (event as CustomEvent).detail]));
  }
  document.body.append(place);
});

afterEach(() => place.remove());

const find = (selector: string) => place.querySelector<HTMLElement>(selector)!;
/**
 * The elements listen on themselves and not on the parts inside them, so a click that did not
 * bubble would go unnoticed.
 */
const click = (selector: string) =>
  find(selector).dispatchEvent(new MouseEvent('click', { bubbles: true, composed: true }));
const key = (target: Element, name: string) =>
  target.dispatchEvent(
    new KeyboardEvent('keydown', { key: name, bubbles: true, composed: true, cancelable: true }),
  );

it('turns clicks on a page into events, once also after it was moved', () => {
  place.innerHTML = `
    <vesk-dashboard-header>
      <button data-vesk-action="scan" data-payload='{"a":1}'><i>Scan</i></button>
      <button data-vesk-action="stop" data-payload="">Stop</button><b>Title</b>
    </vesk-dashboard-header>
    <vesk-dashboard-tabs role="navigation">
      <button role="tab" data-tab-id="a" aria-selected="true">A</button><button role="tab" data-tab-id="b">B</button>
      <button role="tab">C</button>
    </vesk-dashboard-tabs>
    <vesk-device-table><table>
      <thead><tr data-device-id="0"><th>Name</th></tr></thead>
      <tbody><tr data-device-id="7"><td>Lamp</td></tr><tr><td>Sum</td></tr></tbody>
    </table></vesk-device-table>`;
  // Appending children that are already there takes them out and puts them back, which runs
  // connectedCallback a second time. If that added a second listener, the events below would come
  // in pairs.
  place.append(...place.children);
  for (const selector of ['i', '[data-vesk-action=stop]', 'b', '[data-tab-id=b]', '[role=tab]:last-child']) {
    click(selector);
  }
  for (const selector of ['th', 'td', 'tr:last-child td']) click(selector);
  // Eight clicks give four events: the title, the tab without an id, the head row and the row
  // without a device id stay silent. An empty data-payload arrives as null, a filled one as its
  // unparsed text.
  expect(events).toEqual([
    ['dashboard-action', { id: 'scan', payload: '{"a":1}' }],
    ['dashboard-action', { id: 'stop', payload: null }],
    ['dashboard-tab-change', { id: 'b' }],
    ['device-select', { id: '7' }],
  ]);
  // Choosing B must also take the mark from A, and a role that the page has set itself has to
  // survive.
  const selected = [...place.querySelectorAll('[aria-selected=true]')].map(({ textContent }) => textContent);
  expect(selected).toEqual(['B', 'Lamp']);
  expect(find('vesk-dashboard-tabs').getAttribute('role')).toBe('navigation');
});

it('closes a dialog for whoever wants to leave it, and keeps Escape from what lies below', () => {
  place.innerHTML = '<vesk-device-dialog><input></vesk-device-dialog>';
  const dialog = find('vesk-device-dialog') as DialogElement;
  const below = vi.fn();
  document.addEventListener('keydown', below);
  const shadow = dialog.shadowRoot!;
  const close = shadow.querySelector('button')!;
  const isClosed = () => getComputedStyle(dialog).display === 'none';
  expect(isClosed()).toBe(true);
  // The title is written as text, so its angle brackets show up unchanged. Without a closeLabel
  // the button falls back to the built-in wording.
  dialog.model = { title: '<Lamp>' };
  expect([shadow.querySelector('h2')!.textContent, close.getAttribute('aria-label')]).toEqual([
    '<Lamp>',
    'Закрыть',
  ]);

  dialog.showModal();
  click('input');
  // The head lies in the shadow root, so for a listener on the dialog event.target is the dialog
  // itself. The dialog has to look at the composed path to tell this click from one on the shade.
  close.parentElement!.click();
  expect(isClosed()).toBe(false);
  close.click();
  dialog.open = true;
  key(find('input'), 'Escape');
  expect(below).not.toHaveBeenCalled();
  dialog.open = true;
  // A text was marked from within to without: that is no click on the shade.
  find('input').dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, composed: true }));
  // The press within the box makes the dialog ignore this click and is then forgotten, so the next
  // click on the shade closes it.
  dialog.click();
  expect(isClosed()).toBe(false);
  dialog.click();
  expect(isClosed()).toBe(true);
  // One event each for the close button, Escape and the second click on the shade.
  expect(events).toEqual(Array(3).fill(['device-dialog-close', {}]));

  dialog.showModal();
  // Anything but the boolean true closes the dialog, even the string 'true'. Closing by property
  // sends no event, so the count stays at three, and a closed dialog lets Escape through to the
  // document.
  dialog.open = 'true';
  expect([isClosed(), events.length]).toEqual([true, 3]);
  key(find('input'), 'Escape');
  expect(below).toHaveBeenCalledOnce();
  document.removeEventListener('keydown', below);
  dialog.model = {};
  expect(shadow.querySelector<HTMLElement>('.dialog-head')!.hidden).toBe(true);
});

/** A map that has been set up, with the model given before. */
async function map(model: object): Promise<MapElement> {
  // The model is assigned before the map is set up, when it is still an ordinary property of the
  // element. The timer below is queued after the map's own, so the first drawing exists once it
  // fires.
  const element = document.createElement('vesk-network-map') as MapElement;
  element.model = model;
  place.append(element);
  await new Promise((resolve) => setTimeout(resolve));
  return element;
}

const view = () =>
  find('svg')
    .getAttribute('viewBox')!
    .split(' ')
    .map((value) => Math.round(Number(value) * 10) / 10);
const node = (id: string) => `g[data-node-id="${id}"]`;
const positions = () =>
  [...place.querySelectorAll('g[data-node-id]')].map((element) =>
    element
      .getAttribute('transform')!
      .match(/-?[\d.]+/g)!
      .map((value) => Math.round(Number(value) * 10) / 10),
  );

it('lays nodes out on a spiral and shows all of them', async () => {
  // The null and the entry without an id are dropped, which leaves three nodes. The unusable width
  // becomes 1000 and the height 600, so node 1 lies at 500 + 1000 · 0.38 · √(0.5 / 3) = 655.1.
  const nodes = [{ id: 1 }, null, { x: 3 }, { id: 2 }, { id: 3 }] as NetworkMapNode[];
  const element = await map({ nodes, width: 'wide' });
  expect(positions()).toEqual([
    [655.1, 300],
    [301.9, 408.9],
    [530.3, 92.7],
  ]);
  // The margin is 12 % of 600, that is 72 on each side: the nodes span 353.2 across, and with 144
  // more the view is 497.3 wide after rounding.
  expect(view()).toEqual([229.9, 20.7, 497.3, 460.2]);

  // What only changes the look leaves the view alone.
  click('[data-map-action=zoom-in]');
  // Zooming in multiplies the size by 0.8, 497.3 to 397.8, and leaves the upper left corner where
  // it is.
  const zoomed = view();
  expect(zoomed.slice(0, 3)).toEqual([229.9, 20.7, 397.8]);
  element.model = {
    nodes,
    edges: [
      { source: 1, target: 2 },
      { source: 1, target: 9 },
    ],
  };
  expect([view(), place.querySelectorAll('line').length]).toEqual([zoomed, 1]);
  // A further node changes the key that the view is kept under, so the view is fitted anew. The
  // numeric x is used as given, whereas the text '20' is no finite number and y comes from the
  // spiral.
  element.model = { nodes: [...nodes, { id: 4, x: 10, y: '20' as never }] };
  expect(view()).not.toEqual(zoomed);
  expect(positions()[3][0]).toBe(10);

  element.model = { emptyLabel: 'Nobody here' };
  expect([find('[data-map-empty]').textContent, getComputedStyle(find('svg')).display]).toEqual([
    'Nobody here',
    'none',
  ]);
});

it('names a link by two clicks, from port to node', async () => {
  const terminal = { id: 'T', kind: 'terminal', x: 0, y: 0, inputs: [1, 2, 3].map((number) => ({ number })) };
  const model: NetworkMapModel = {
    nodes: [terminal as never, { id: 'R', x: 200, y: 0 }],
    edges: [{ source: 'T', target: 'R', sourceInput: 2, quality: 'bad' as never }],
    actions: [
      { id: 'connect' },
      { id: 'disconnect' },
      { id: 5 as never, payload: 1 },
      { id: 'scan', payload: [2] },
    ],
  };
  await map(model);
  const line = find('line');
  // Input 2 is the second of three ports, 120° on from the top and thus at 30°, at a distance of
  // 28 from the terminal's centre.
  expect(Number(line.getAttribute('x1'))).toBeCloseTo(28 * Math.cos(Math.PI / 6));
  expect(line.dataset['quality']).toBe('unknown');

  const pressed = () => place.querySelector('[data-map-action=connect]')!.getAttribute('aria-pressed');
  click('[data-map-action=connect]');
  expect(pressed()).toBe('true');
  // The terminal itself stands for its input 1. The port pressed next belongs to the same node and
  // so replaces that choice, which is why the link reports sourceInput 2.
  click(node('T'));
  click('[data-terminal-input="2"]');
  click(node('R'));
  expect(pressed()).toBeNull();
  click('[data-map-action=disconnect]');
  key(find(node('R')), 'Enter');
  click(node('T'));
  click(node('R'));
  // The button's id is text and the action's own id a number, so the two do not match and the
  // event carries no payload.
  click('[data-map-action="5"]');
  click('[data-map-action=scan]');
  expect(events).toEqual([
    ['network-map-action', { id: 'connect', payload: undefined, active: true }],
    ['network-connect', { source: 'T', target: 'R', sourceInput: 2 }],
    ['network-map-action', { id: 'disconnect', payload: undefined, active: true }],
    ['network-disconnect', { source: 'R', target: 'T', targetInput: 1 }],
    ['network-node-select', { id: 'R', node: model.nodes![1] }],
    ['network-map-action', { id: '5' }],
    ['network-map-action', { id: 'scan', payload: [2] }],
  ]);
  // The map writes the selection into the very object it was given.
  expect(model.selectedId).toBe('R');
});

it('fills the page until Escape, and lets go of the page when it is taken away', async () => {
  const element = await map({ nodes: [{ id: 1, x: 0, y: 0 }], legend: true });
  const isFull = () => element.classList.contains('network-map-fullscreen');
  click('[data-map-action=fullscreen]');
  expect([isFull(), find('[data-map-action=fullscreen]').textContent]).toEqual([true, '×']);
  // While the map is out of the page, Escape must not reach it. Put back, it still has its
  // full-screen class and listens again; the second Escape below would switch full screen back on
  // if the listener had stayed.
  element.remove();
  key(document.body, 'Escape');
  expect(isFull()).toBe(true);
  place.append(element);
  key(document.body, 'Escape');
  key(document.body, 'Escape');
  expect(isFull()).toBe(false);
  click(node('1'));
  expect([events.length, find('[data-map-legend]').children.length]).toEqual([1, 0]);
});

it('moves with the pointer that took hold of it, and keeps the keyboard where it was', async () => {
  const element = await map({
    nodes: [
      { id: 1, x: 0, y: 0 },
      { id: 2, x: 90, y: 0 },
    ],
    edges: [{ source: 1, target: 2 }],
  });
  const scene = find('[data-map-scene]');
  const start = view();
  const send = (target: EventTarget, type: string, x: number, more: PointerEventInit = {}) =>
    target.dispatchEvent(
      new PointerEvent(type, { bubbles: true, cancelable: true, pointerId: 1, clientX: x, ...more }),
    );
  // Neither a press on a node nor one with another button starts a drag, so the movement after
  // them changes nothing.
  send(find(node('1')), 'pointerdown', 0);
  send(scene, 'pointerdown', 0, { button: 2 });
  send(window, 'pointermove', 50);
  expect(view()).toEqual(start);
  send(scene, 'pointerdown', 0);
  send(window, 'pointermove', 500, { pointerId: 2 });
  send(window, 'pointermove', scene.clientWidth / 2);
  send(window, 'pointerup', 0);
  send(window, 'pointermove', 0);
  // The view starts at x = -72 with a width of 234. Half the scene's width to the right moves it
  // by 117, to -189; the second pointer and the movement after the release have no part in it.
  expect(view()[0]).toBeCloseTo(start[0] - start[2] / 2, 0);

  find(node('2')).focus();
  expect(find('line').classList.contains('map-highlight')).toBe(true);
  element.renderNetworkMap();
  expect(document.activeElement).toBe(find(node('2')));

  // What is being pressed stays until the click has come.
  const pressed = find(node('2'));
  send(pressed, 'pointerdown', 0);
  // The new model arrives during a press and is only remembered. The drawing is replaced shortly
  // after the release, hence the waiting below.
  element.model = { nodes: [{ id: 2, x: 90, y: 0 }] };
  expect(find(node('2'))).toBe(pressed);
  send(window, 'pointerup', 0);
  await vi.waitFor(() => expect(find('[data-network-svg]').contains(pressed)).toBe(false));
});

it('travels into the documents of plugins that use it, and works there by itself', async () => {
  // Naming the tag in a style rule does not count as using the element, so the document comes back
  // unchanged.
  const plain = '<!doctype html><head></head><style>vesk-network-map { margin: 0 }</style>';
  expect(injectDashboardElements(plain)).toBe(plain);

  const frame = document.createElement('iframe');
  frame.srcdoc = injectDashboardElements(
    `<!doctype html><html lang="ru-RU"><head></head><body><vesk-network-map id="map"></vesk-network-map>
    <script>map.model = { nodes: [{ id: 1 }] }</script></body></html>`,
  );
  document.body.append(frame);
  await new Promise((loaded) => frame.addEventListener('load', loaded));
  const page = frame.contentDocument!;
  // The inline script assigns the model while the document is still being parsed, so the map has
  // to pick it up when it sets itself up.
  await vi.waitFor(() => expect(page.querySelectorAll('g[data-node-id]')).toHaveLength(1));
  expect(page.querySelector('[data-map-action=fullscreen]')!.getAttribute('aria-label')).toBe(
    'На весь экран',
  );
  expect(page.querySelectorAll('[data-vesk-dashboard-styles=true]')).toHaveLength(1);
  frame.remove();
});
