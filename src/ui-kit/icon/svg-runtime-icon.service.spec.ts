/*
 * Runs the service against a storage kept in a map and a fetch that answers from an object, then
 * looks at the symbols it puts into the document. Tests fill the served texts by address, resolve
 * a name and find the symbol by the id they get back. The addresses asked for and the texts stored
 * show whether an icon came from the network, from storage or from the page.
 */
import type { IconPack } from '../../core/records/hub';
import type { StorageService } from '../../core/store/storage.service';
import { SvgRuntimeIconService, TABLER_ICONS } from './svg-runtime-icon.service';

const SVG = 'xmlns="http://www.w3.org/2000/svg"';
/**
 * Without arguments a drawing that the service accepts; a test replaces the content, the
 * attributes of the root, or both.
 */
const drawing = (content = '<path d="M0 0h9"/>', root = 'viewBox="0 0 24 24"') =>
  `<svg ${SVG} ${root}>${content}</svg>`;

let stored: Map<string, string>;
let storage: { server_id?: string };
let icons: SvgRuntimeIconService;
let served: Record<string, string>;
let asked: string[];

beforeEach(() => {
  // Symbols of the test before would otherwise still be found by their ids, and the new service
  // would go on filling the same sprite.
  document.getElementById('runtime-svg-definitions')?.remove();
  [stored, served, asked] = [new Map(), {}, []];
  // The service reads server_id from this object at each call, so a test can move to another hub
  // by assigning to it.
  storage = Object.assign(
    { server_id: 'home' },
    {
      getString: (key: string) => Promise.resolve(stored.get(key)),
      set: (key: string, text: string) => Promise.resolve(stored.set(key, text)),
      delete: (key: string) => Promise.resolve(stored.delete(key)),
    },
  );
  icons = new SvgRuntimeIconService(storage as StorageService);
  // An address that no test has served gives undefined for its text and so answers 404.
  vi.spyOn(window, 'fetch').mockImplementation((address) => {
    asked.push(String(address));
    const text = served[String(address)];
    return Promise.resolve(new Response(text, { status: text ? 200 : 404 }));
  });
});

// The rows cover a prefix before the colon, capitals, underscores and repeated spaces in names,
// and a base address with a closing slash or with a place for the name. In the last row é is
// percent-encoded in the address but stays as it is in the id.
it.each<[string, IconPack, string, string]>([
  ['Tabler:Air_Filter', { provider: ' Tabler ' }, `${TABLER_ICONS}/air-filter.svg`, 'rt-tabler-air-filter'],
  ['big  lamp', { provider: 'x', base_url: 'https://i.c/a/' }, 'https://i.c/a/big-lamp.svg', 'rt-x-big-lamp'],
  ['é', { provider: 'x', baseUrl: 'https://i.c/{name}?v=1' }, 'https://i.c/%C3%A9?v=1', 'rt-x-é'],
])('fetches %s once, and keeps it', async (name, pack, address, id) => {
  served[address] = drawing();
  // The second call comes while the first is still loading and shares its promise; the third,
  // below, finds the symbol registered. Hence a single address asked for.
  expect(await Promise.all([icons.resolve(name, pack), icons.resolve(name, pack)])).toEqual([id, id]);
  expect(await icons.resolve(name, pack)).toBe(id);
  expect(document.getElementById(id)!.outerHTML).toContain('<path d="M0 0h9"');
  expect([asked, [...stored.values()]]).toEqual([[address], [drawing()]]);
});

it('fetches again what was stored badly, and stores nothing that is no drawing', async () => {
  const pack: IconPack = { provider: 'x', base_url: 'https://i.c', version: -1 };
  // Version -1 is not positive and falls back to 1, and the base address stands percent-encoded
  // within the key.
  const key = 'runtime-icon:v1:x:https%3A%2F%2Fi.c:lamp';
  stored.set(key, '<p>Sign in</p>');
  await expect(icons.resolve('lamp', pack)).rejects.toThrow('Failed to load runtime icon: x/lamp (404)');
  // The bad text is deleted before the fetch, so it is gone even though the fetch fails.
  expect(stored.size).toBe(0);
  served['https://i.c/lamp.svg'] = '<p>Sign in</p>';
  await expect(icons.resolve('lamp', pack)).rejects.toThrow('Invalid SVG payload for runtime icon');
  // This time the answer is 200, but making the symbol throws before anything is stored.
  expect(stored.size).toBe(0);
  served['https://i.c/lamp.svg'] = drawing();
  await icons.resolve('lamp', pack);
  expect([...stored.keys()]).toEqual([key]);
});

// In the order of the checks: provider, name, address. The last row passes the first two and fails
// because the pack has no address and its provider is not tabler.
it.each([
  [{}, 'lamp', 'Runtime icon provider is not specified'],
  [{ provider: 'x' }, ' ', 'Runtime icon name is empty'],
  [{ provider: 'x' }, 'lamp', 'Unsupported runtime icon provider: x'],
])('says what is missing in %o', async (pack, name, message) => {
  await expect(icons.resolve(name, pack as IconPack)).rejects.toThrow(message);
});

it('takes shapes and colours from outside, and nothing that runs, looks elsewhere or changes the page', async () => {
  // The doubled backslash reaches the drawing as a single one, which makes \75 the CSS escape for
  // the letter u.
  served['https://i.c/evil.svg'] = drawing(
    `<defs><linearGradient id="g"><stop offset="0" stop-color="red"/></linearGradient></defs>
     <path class="a" fill="url(#g)" onclick="x()" style="position:fixed" d="M1 1"/>
     <rect fill="url(https://spy/)" width="1"/><rect fill="\\75rl(https://spy/)" width="2"/>
     <use href="https://spy/#a"/><use href="#g"/>
     <use xmlns:x="http://www.w3.org/1999/xlink" x:href="https://spy/#a"/>
     <path mask="image-set('https://spy/' 1x)" cursor="image(&quot;https://spy/&quot;)" d="M3 3"/>
     <script>x()</script><style>*{}</style><foreignObject><b ${SVG}/></foreignObject><image href="https://spy/"/>
     <a href="javascript:x()"><path d="M2 2"/></a>`,
    'width="24" height="12" id="menu" class="b" fill="none" onload="x()"',
  );
  const id = await icons.resolve('evil', { provider: 'x', base_url: 'https://i.c' });
  const symbol = document.getElementById(id)!;
  // The viewBox is made from width 24 and height 12, and the id is the symbol's own instead of
  // menu. Refused attributes leave their element behind, as the bare use shows, while refused
  // elements go with all they contain, like the path inside the link. The number in the prefix
  // depends on how many drawings were made before, so it is cut out.
  expect(symbol.outerHTML.replace(/\s*\n\s*/g, '').replace(/drawing-\d+-/g, '')).toBe(
    `<symbol id="${id}" viewBox="0 0 24 12" class="b" fill="none">` +
      '<defs><linearGradient id="g"><stop offset="0" stop-color="red"></stop></linearGradient></defs>' +
      '<path class="a" fill="url(#g)" d="M1 1"></path><rect width="1"></rect><rect width="2"></rect>' +
      '<use></use><use href="#g"></use><use></use><path d="M3 3"></path></symbol>',
  );
});

it('refuses a few lines that would take for ever to draw', async () => {
  // Each level uses the one below nine times. Six levels need only 54 use elements but would draw
  // the path 9^6 = 531441 times; the count follows the references and gives up beyond 5000.
  const repeat = (level: number) => `<g id="l${level + 1}">${`<use href="#l${level}"/>`.repeat(9)}</g>`;
  served['https://i.c/endless.svg'] = drawing(`<path id="l0"/>${[0, 1, 2, 3, 4, 5].map(repeat).join('')}`);
  const icon = icons.resolve('endless', { provider: 'x', base_url: 'https://i.c' });
  await expect(icon).rejects.toThrow('Too many parts');
});

it('draws the icons of each hub, though both call their sets the same', async () => {
  served['https://home/lamp.svg'] = drawing('<path d="M1 1"/>');
  served['https://friends/lamp.svg'] = drawing('<path d="M2 2"/>');
  const shown = async (base_url: string) => {
    const id = await icons.resolve('lamp', { provider: 'x', base_url });
    return document.getElementById(id)!.querySelector('path')!.getAttribute('d');
  };
  expect(await shown('https://home')).toBe('M1 1');
  // Both hubs lead to the id rt-x-lamp. Without the change of hub the second call would find that
  // id registered and return the first drawing.
  storage.server_id = 'friends';
  expect(await shown('https://friends')).toBe('M2 2');
});

it('keeps the gradients of two drawings apart that call them the same', async () => {
  const [red, blue] = await Promise.all(
    ['red', 'blue'].map(async (name) => {
      served[`https://i.c/${name}.svg`] = drawing(
        '<linearGradient id="a"/><path fill="url(#a)"/><use href="#a"/>',
      );
      const id = await icons.resolve(name, { provider: 'x', base_url: 'https://i.c' });
      return document.getElementById(id)!;
    }),
  );
  for (const symbol of [red, blue]) {
    const { id } = symbol.querySelector('linearGradient')!;
    // Counted in the whole document, where both drawings stand by now: an id used by both would
    // give 2. The fill and the href must follow the renamed gradient, or they would point at
    // nothing.
    expect(document.querySelectorAll(`#${id}`)).toHaveLength(1);
    expect(symbol.querySelector('path')!.getAttribute('fill')).toBe(`url(#${id})`);
    expect(symbol.querySelector('use')!.getAttribute('href')).toBe(`#${id}`);
  }
});
