/*
 * Drives a `vesk-summary` element from outside: the tests assign a model to the current `card` and
 * read what its shadow root then holds. A new card is attached before each test and removed after
 * it, and `draw`, `all` and `texts` work on whichever card is current. The last test needs no
 * card: it puts the runtime into the HTML text of an iframe and looks at what the element drew in
 * there.
 */
import type { SummaryElement, SummaryModel } from './summary-model';
import { injectSummaryRuntime, installSummaryRuntime } from './summary-runtime';

installSummaryRuntime();
// The second call must do nothing: a browser throws when a custom element name is defined twice.
installSummaryRuntime();

let card: SummaryElement;

beforeEach(() => {
  card = document.createElement('vesk-summary');
  document.body.append(card);
});

afterEach(() => card.remove());

const all = (selector: string) => [...card.shadowRoot!.querySelectorAll<HTMLElement>(selector)];
/**
 * White space is folded, so the indentation of the element's markup does not count in comparisons.
 */
const texts = (selector: string) =>
  all(selector).map((found) => found.textContent.replace(/\s+/g, ' ').trim());

/**
 * Takes anything, so that a test can hand over models that the types forbid.
 */
function draw(model: unknown): void {
  card.model = model as SummaryModel;
}

it('draws what a model holds, whatever it is, and nothing before there is one', () => {
  expect(card.shadowRoot!.innerHTML).toBe('');
  draw('text');
  // A model that is no object reads back as null, yet it draws the section with its empty grid.
  expect([card.model, all('section').length, all('section *:not(.grid)').length]).toEqual([null, 1, 0]);
  draw({
    title: '<b>A & "B"</b>',
    items: [null, 'x', { label: 0, value: { toString: 1 }, color: '"><i>' }],
    context: 7,
  });
  // The title's tags must show as text. An `i` inside the section would mean that the colour had
  // broken out of its attribute.
  expect([texts('h2'), all('b, section i').length]).toEqual([['<b>A & "B"</b>'], 0]);
  // Of three entries only the object becomes a tile. Its unknown colour falls back to neutral and
  // its absent kind to value.
  expect(all('.tile').map((tile) => [tile.tagName, tile.className])).toEqual([
    ['ARTICLE', 'tile neutral value'],
  ]);
  // Zero is a value and is shown, while null drops the whole field.
  draw({ context: [{ label: 'Zero', value: 0 }, { label: 'None', value: null }, null] });
  expect(texts('.context')).toEqual(['Zero0']);
});

it('shows a ratio and how full it is', () => {
  // Each row holds the fields, the text and the width of the bar, where undefined means no bar at
  // all. 15 of 10 stops at 100% and -5 of 10 at 0%. A total of zero or a value that is no number
  // leaves no bar.
  const cases: [object, string, string | undefined][] = [
    [{ value: 3, total: 10 }, '3/10', '30%'],
    [{ value: 15, total: 10 }, '15/10', '100%'],
    [{ value: 3, total: 0 }, '3/0', undefined],
    [{ value: '3', total: 10 }, '3', undefined],
    [{ value: '3 of 10', numericValue: -5, total: 10 }, '3 of 10', '0%'],
    [{ value: 3 }, '3', undefined],
  ];
  for (const [fields, value, width] of cases) {
    draw({ items: [{ kind: 'ratio', ...fields }] });
    expect([texts('strong')[0], all('.bar i')[0]?.style.width], JSON.stringify(fields)).toEqual([
      value,
      width,
    ]);
  }
});

it('puts the description where the model wants it', () => {
  // Matches come in document order, so the joined text tells which part stands above which.
  const order = (model: object) => {
    draw({ description: 'D', items: [{ value: 'V' }], ...model });
    return texts('.title, .description, .grid').join(' ');
  };
  expect([
    order({ title: 'T' }),
    order({ title: 'T', descriptionPosition: 'end' }),
    order({ title: 'T', descriptionPosition: 'start' }),
    order({ title: 'T', density: 'compact' }),
    order({ title: 'T', density: 'compact', descriptionPosition: 'end' }),
    order({ density: 'compact', descriptionPosition: 'end' }),
  ]).toEqual(['T D V', 'T D V', 'D T V', 'T D V', 'T V D', 'V D']);
  expect(all('header')).toHaveLength(0);
});

it('reports a tapped tile, and keeps the keyboard on it when the values change', () => {
  const reports: unknown[] = [];
  card.addEventListener('vesk-summary-event', (event) => reports.push((event as CustomEvent).detail));
  // The index on a button counts places in the model's list, including the null: the buttons are
  // 1, 2 and 3. Events with an empty name make no button.
  const items = [
    null,
    { id: 0, event: 'open', payload: { a: 1 } },
    { event: { name: 'own', payload: null }, payload: 7 },
    { event: 'plain' },
    { event: '' },
    { event: { name: '' } },
  ];
  draw({ items });
  expect(all('button').map((button) => button.dataset['index'])).toEqual(['1', '2', '3']);
  all('button').forEach((button) => button.click());
  // The id 0 is reported as text. A null payload within the event gives way to the 7 of the item.
  expect(reports).toEqual([
    { id: '0', name: 'open', payload: { a: 1 } },
    { id: null, name: 'own', payload: 7 },
    { id: null, name: 'plain', payload: null },
  ]);
  // A mouse button may be down on it, too.
  const [, pressed] = all('button');
  pressed.focus();
  draw({ items: items.map((item) => item && { ...item, value: 2 }) });
  // The very same node must survive the drawing, or focus and a half-finished click would be lost.
  expect([all('button')[1], card.shadowRoot!.activeElement]).toEqual([pressed, pressed]);
  draw({ items });
  // Empties the list that the card was given, so the tap finds no item at its index and reports
  // nothing.
  items.length = 0;
  all('button')[0].click();
  expect(reports).toHaveLength(3);
});

it('travels into the documents of plugins that use it, and works there by itself', async () => {
  // Three documents that stay as they are: the name occurs only in a style, the runtime's mark is
  // there already in other letter case, and `header` is no `head`.
  const stays = [
    '<head></head><style>vesk-summary { color: red }</style>',
    '<head></head><script data-VESK-summary-runtime></script><vesk-summary></vesk-summary>',
    '<header></header><vesk-summary></vesk-summary>',
  ];
  for (const document of stays) expect(injectSummaryRuntime(document)).toBe(document);

  const frame = document.createElement('iframe');
  frame.srcdoc = injectSummaryRuntime(
    `<!doctype html><HEAD lang="en"><script>
      const card = document.createElement("vesk-summary");
      card.model = { title: "It's $& here" };
      addEventListener("load", () => document.body.append(card));
    </script></head><body></body>`,
  );
  document.body.append(frame);
  await new Promise((loaded) => frame.addEventListener('load', loaded));
  const drawn = frame.contentDocument!.querySelector('vesk-summary')!;
  expect(drawn.shadowRoot!.querySelector('h2')!.textContent).toBe("It's $& here");
  frame.remove();
});
