/*
 * Keeps pages of the demo home open while the home changes, and checks that they end up saying the
 * same as pages opened afterwards. Each place is a function that walks a page there from the
 * start. `compare` walks the old pages first, makes the change, then walks one fresh page per
 * place and reads both until nothing is apart or patience runs out. The walks run before and after
 * the change, so they must find things under old names and new ones.
 */
import assert from 'node:assert/strict';
import type { Page } from 'playwright-core';
import type { Demo } from '../demo/demo';
import type { Status } from '../demo/home/device';
import { speak } from '../demo/home/text';
import { button, MOVING, openHome } from './home';
import type { Journey, JourneyContext } from './run';

type Go = (page: Page) => Promise<void>;

/** So high that nothing waits to be scrolled into view. */
const TALL = { width: 1440, height: 2000 };
/** Rooms and devices get this behind their names. */
const LATER = ' two';
const PATIENCE = 20_000;

/**
 * The same walk serves before and after the renaming: `Bedroom` finds “Bedroom” and “Bedroom two”,
 * but no longer name. The name goes into the pattern as it is, so it must not hold signs that mean
 * something there.
 */
const called = (name: string) => new RegExp(`^\\s*${name}(${LATER})?\\s*$`);

const tap = async (page: Page, text: string, place = 'body'): Promise<void> => {
  await page.locator(place).getByText(called(text)).first().click();
  await page.waitForTimeout(MOVING);
};
const view =
  (entry: string): Go =>
  async (page) => {
    await button(page, 'Menu').first().click();
    await tap(page, entry, 'app-navigation-drawer');
  };
const room =
  (floor: string, name: string): Go =>
  async (page) => {
    await tap(page, floor);
    await tap(page, name, 'app-room:visible');
  };
/**
 * The dot ends the name, so a title that merely begins alike is not taken.
 */
const device =
  (floor: string, name: string, title: string): Go =>
  async (page) => {
    await room(floor, name)(page);
    await button(page, new RegExp(`^Open device: ${title}(${LATER})?\\.`)).click();
    await page.waitForTimeout(MOVING);
  };

/** Together with those below they have each kind of control. */
const WATCHED: Record<string, Go> = {
  'cards and shortcuts': async () => undefined,
  'a dashboard': view('Evening'),
  'a lamp': device('First floor', 'Living room', 'Backlight'),
  'a thermostat': device('First floor', 'Living room', 'Climate'),
};

/**
 * Nothing here may be among what `changeAll` deletes, for each walk is repeated after it.
 */
const CUT_OFF: Record<string, Go> = {
  tiles: room('Second floor', 'Bedroom'),
  'a player': device('First floor', 'Living room', 'Television'),
  'a page with tabs': device('First floor', 'Hallway', 'Vacuum cleaner'),
};

/** All that people see, hear or press: texts, names, states, values, icons. */
function read(): string[] {
  // This function runs inside the browser, so it can use nothing from the module around it; even
  // the pattern has to stand in here.
  const states = /^(aria-(label|pressed|checked|valuenow|valuetext|disabled)|disabled)$/;
  const found: string[] = [];
  // A rejected node takes its whole subtree with it; skipping it would still visit its children.
  const nodes = document.createTreeWalker(document.querySelector('app-main')!, NodeFilter.SHOW_ALL, (node) =>
    node instanceof Element && node.matches('style, [role=status], app-navigation')
      ? NodeFilter.FILTER_REJECT
      : NodeFilter.FILTER_ACCEPT,
  );
  while (nodes.nextNode()) {
    const node = nodes.currentNode;
    if (node instanceof Text) found.push(node.data.trim());
    if (!(node instanceof Element)) continue;
    const marks = [...node.attributes].filter(({ name }) => states.test(name)).map(({ value }) => value);
    // What was typed or ticked lives in the properties; the attributes keep only the initial
    // values.
    if (node instanceof HTMLInputElement)
      marks.push(node.type === 'checkbox' ? `${node.checked}` : node.value);
    if (node.localName === 'use') marks.push(node.getAttribute('href')!);
    // A pressed button labelled Lamp gives `button: Lamp, true`; a bare `disabled` has an empty
    // value and still leaves `button: `.
    if (marks.length) found.push(`${node.localName}: ${marks.join(', ')}`);
  }
  // Clocks go on.
  return found.filter(Boolean).map((text) => text.replace(/\b\d+((:\d\d)+| min)\b/g, '…'));
}

/** What only one of two lists has. */
const apart = (left: string[], right: string[]): string[] => [
  ...left.filter((text) => !right.includes(text)).map((text) => `open: ${text}`),
  ...right.filter((text) => !left.includes(text)).map((text) => `fresh: ${text}`),
];

/** What has a meaning of its own, or follows from something else. */
const KEPT = new Set(['connected', 'call', 'silent', 'track', 'now']);

function other(value: unknown): unknown {
  if (typeof value === 'boolean') return !value;
  // 5 becomes 4, 1 becomes 2 and 0 becomes 1, so a number from zero up changes without going below
  // zero.
  if (typeof value === 'number') return value > 1 ? value - 1 : value + 1;
  if (!value || typeof value !== 'object' || Array.isArray(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([key, part]) => [key, other(part)]));
}

/** Somebody else goes through the whole house: each step, switch, choice, colour, song and name is another one; two devices go. */
function changeAll(demo: Demo): void {
  const { home } = demo;
  const [owner] = home.users;
  const { devices } = home['house'];
  for (const { id, ident, name, status, tiles } of devices) {
    const news: Status = {};
    for (const [field, value] of Object.entries(status)) if (!KEPT.has(field)) news[field] = other(value);
    for (const { model, buttons = [] } of tiles.flatMap((tile) => tile.functions ?? [])) {
      const field = model?.split('.').at(-1) ?? '';
      const at = buttons.findIndex(({ value }) => value === status[field]);
      // Replaces what `other` gave with a choice that exists. After the last of three buttons
      // comes the first, (2 + 1) % 3 = 0; a single button keeps its value.
      if (at >= 0) news[field] = buttons[(at + 1) % buttons.length].value;
    }
    home.set(ident, news);
    home.request('put', `/api/v3/devices/${id}`, { name: speak(name, 'en') + LATER }, owner);
  }
  changeRooms(demo);
  // Picked by `ident`, which the renaming above leaves alone, into a list of its own, so deleting
  // does not disturb the loop.
  const gone = devices.filter(({ ident }) => ['garage_charger', 'gate_camera'].includes(ident));
  for (const { id } of gone) home.request('delete', `/api/v3/devices/${id}`, undefined, owner);
  home.command({ path: 'media', data: { command: 'previous', ident: 'apple_tv_living' } }, owner);
  home.passHours(3);
}

/** Floors and rooms have other names and places; one goes. */
function changeRooms({ home }: Demo): void {
  const [owner] = home.users;
  const { zones } = home['house'];
  // Has to be found before the loop below renames it.
  const gone = zones.find(({ label }) => speak(label, 'en') === 'Terrace')!;
  home.request('delete', `/api/v2/zones/${gone.id}`, undefined, owner);
  for (const { id, label } of zones) {
    const name = speak(label, 'en') + LATER;
    home.request('put', `/api/v2/zones/${id}`, { name, name_en: name }, owner);
  }
  const rooms = zones.filter(({ is_parent }) => !is_parent);
  // Positions 1, 2, 3 become 99, 98, 97, which turns the order of the rooms round; parents keep
  // theirs.
  const items = Object.fromEntries(rooms.map(({ id, position }) => [id, 100 - position]));
  home.request('post', '/api/v2/zones/position', { items }, owner);
}

/** Whoever has a page open reads the same there after the change as somebody who opens it only then. */
async function compare(
  context: JourneyContext,
  places: Record<string, Go>,
  change: () => Promise<void> | void,
): Promise<void> {
  const { demo, page } = context;
  // What changes by itself would make the difference.
  demo.home.stop();
  // Each window has a browser context of its own, so a fresh page starts with nothing that the old
  // one has stored.
  const open = async (go: Go): Promise<Page> => {
    const window = await (await page.context().browser()!.newContext({ locale: 'en-US' })).newPage();
    await openHome({ ...context, page: window }, TALL);
    await go(window);
    return window;
  };

  // One after the other: a computer that starts many at once is slow enough to fail by itself.
  const old: Record<string, Page> = {};
  for (const [place, go] of Object.entries(places)) old[place] = await open(go);
  await change();
  const found: Record<string, string[]> = {};
  for (const [place, go] of Object.entries(places)) {
    const fresh = await open(go);
    const differences = async () => apart(await old[place].evaluate(read), await fresh.evaluate(read));
    const end = Date.now() + PATIENCE;
    let lines = await differences();
    while (lines.length && Date.now() < end) {
      await page.waitForTimeout(500);
      lines = await differences();
    }
    if (lines.length) found[place] = lines;
    for (const window of [old[place], fresh]) await window.context().close();
  }
  // Checked after the last place, so a failure lists the differences of them all.
  assert.deepEqual(found, {});
}

export const journeys: Journey[] = [
  {
    name: 'an open page says what a fresh one says, whatever others have changed',
    run: (context) => compare(context, WATCHED, () => changeAll(context.demo)),
  },
  {
    name: 'an open page says what a fresh one says, also when the line was down meanwhile',
    run: (context) =>
      compare(context, CUT_OFF, async () => {
        // Off before the changes and on again after them: the open pages get no word of a change
        // as it happens and must catch up once the line is back.
        await context.demo.controls.hub('off');
        changeAll(context.demo);
        await context.page.waitForTimeout(1000);
        await context.demo.controls.hub('on');
      }),
  },
];
