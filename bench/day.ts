/*
 * Drives one page through laps of the same walk and compares what remains at rest after the last
 * lap with what remained after an early one. Two demo homes share one set of accounts, so that the
 * page can change between them. Each lap starts and stops its own stream of changes and ends in
 * `rest`, which yields the heap and the leftovers. Errors gather in one list over all laps. The
 * helpers wait for what the page shows before they go on, and `walk` and `wear` go back until no
 * way back is left.
 */
import type { Locator, Page } from 'playwright-core';
import { startDemo, type Demo } from '../demo/demo';
import { agreeToLink } from '../e2e/home';
import { KINDS, countLeftovers, leftovers, type Leftovers } from './leftovers';
import { openHome, type Bench } from './page';
import { startChanges } from './swipes';

/** While one page gives way to the next, a second tap counts as the same. */
const MOVING = 600;
const THEMES = ['Classic dark', 'Light', 'Green', 'Dark'];
/** What the browser itself says of a line that was cut on purpose, and of a camera whose stream is about to start. */
const EXPECTED = /net::ERR_|WebSocket connection to|status of 50[234]|status of 404 .*\.m3u8/;

interface Rest {
  heap: number;
  things: Leftovers;
}

export interface Day {
  laps: number;
  errors: string[];
  growth: number;
  /** What there is more of than after the first lap. */
  left: Leftovers;
}

/** Somebody walks through all views again and again, while lines are lost, and hubs and themes change. */
export async function measureDay(bench: Bench, minutes: number): Promise<Day> {
  const { demo } = bench;
  await demo.clips.make();
  const lake = await startDemo({ language: 'en', id: 'vesk-0000AA', live: false });
  // One cloud account for both.
  lake.hub.world.tokens = demo.accounts;
  const page = await openHome(bench, countLeftovers);
  const errors: string[] = [];
  page.on('pageerror', ({ stack, message }) => errors.push(stack ?? message));
  page.on('console', (line) => {
    // The address belongs to the tested text: a missing stream is only let through if ".m3u8"
    // follows "status of 404", and that stands in the location when the message itself does not
    // name the file.
    const text = `${line.text()} ${line.location().url}`;
    if (line.type() === 'error' && !EXPECTED.test(text)) errors.push(text);
  });
  const { token } = demo.accounts.signIn(demo.account);
  const link = lake.link({ localization: 'en', name: 'Lake house', token });
  await page.goto(new URL(`?${link}`, bench.base).href);
  await agreeToLink(page);
  await connected(page);

  const lap = async (theme: string): Promise<Rest> => {
    await changeHub(page, 'Home');
    // Runs on through the walk, the lost lines and both changes of hub, and ends before `rest`,
    // which needs a quiet page.
    const stop = startChanges(demo);
    await walk(page, demo);
    await loseLines(page, demo);
    await wear(page, theme);
    await changeHub(page, 'Lake house');
    await changeHub(page, 'Home');
    stop();
    return rest(page);
  };
  // What is loaded once and kept comes with the first laps.
  await lap(THEMES[3]);
  // The lap before is thrown away, this one is the measure for all that follow. Both wear the same
  // theme.
  const first = await lap(THEMES[3]);
  const end = Date.now() + minutes * 60_000;
  let last = first;
  let laps = 0;
  // The clock is only asked between laps, so a lap that has begun is finished. `!laps` makes sure
  // of one lap even with 0 minutes; otherwise `last` would still be `first` and nothing could have
  // grown. Themes go round: lap 0 wears "Classic dark", lap 3 "Dark", lap 4 "Classic dark" again.
  for (; Date.now() < end || !laps; laps++) {
    last = await lap(THEMES[laps % THEMES.length]);
    if (process.env['DAY_LOG'])
      console.log(
        laps,
        last.heap,
        KINDS.map((kind) => last.things[kind].length),
      );
  }
  await page.context().close();
  await lake.stop();
  const left = Object.fromEntries(KINDS.map((kind) => [kind, more(first.things[kind], last.things[kind])]));
  return { laps, errors, growth: Math.max(0, last.heap - first.heap), left: left as Leftovers };
}

/** Those of `after` that have no like in `before`. */
function more(before: string[], after: string[]): string[] {
  // A copy, as each match is struck off: duplicates count one by one. With A, B before and A, A, C
  // after, the first A uses up the only A, so A and C are returned.
  const unmatched = [...before];
  return after.filter((place) => {
    const at = unmatched.indexOf(place);
    if (at >= 0) unmatched.splice(at, 1);
    return at < 0;
  });
}

const connected = (page: Page): Promise<void> =>
  page.getByRole('button', { name: 'Connected directly' }).waitFor();

const drawer = (page: Page): Locator => page.locator('app-navigation-drawer');

async function choose(page: Page, entry: string): Promise<void> {
  await page.locator('app-header').getByRole('button', { name: 'Menu', exact: true }).click();
  await drawer(page).getByRole('button', { name: entry, exact: true }).first().click();
  await page.waitForTimeout(MOVING);
}

/** Every view of the menu, every page of the settings, a room, a device and a film. */
async function walk(page: Page, demo: Demo): Promise<void> {
  // The names are read from the open menu, so a new view is walked through without a change here.
  // The menu has to be gone again before `choose` opens it by the same button.
  await page.locator('app-header').getByRole('button', { name: 'Menu', exact: true }).click();
  await drawer(page).locator('nav.open').waitFor();
  const views = (await drawer(page).locator('button:not(.toggle)').allInnerTexts()).map((text) =>
    text.trim(),
  );
  await page.keyboard.press('Escape');
  await drawer(page).waitFor({ state: 'detached' });
  // `changeHub` takes this entry, as it needs a hub to be picked afterwards.
  for (const view of views.filter((name) => name !== 'Change server')) {
    await choose(page, view);
    if (view === 'Cameras') await watch(page);
    if (view === 'Settings') await lookThrough(page);
    await leave(page);
  }
  // Empties the array itself, so that one lap's entries do not pile up on the next's.
  demo.logbook.received.length = 0;
}

async function watch(page: Page): Promise<void> {
  for (const name of ['Gate camera', 'Entrance camera', 'Garage camera']) {
    const camera = page.getByRole('group', { name });
    const play = camera.getByRole('button', { name: 'Play', exact: true });
    // Play may not be in sight yet; a click near the camera's upper left corner comes first then.
    // The click on Play waits until the button is there.
    if (!(await play.isVisible())) await camera.click({ position: { x: 150, y: 50 } });
    await play.click();
  }
  await page.waitForTimeout(3000);
}

async function lookThrough(page: Page): Promise<void> {
  const sections = page.locator('app-settings > nav button');
  await sections.first().waitFor();
  // Counted anew on each round, so a section that appears meanwhile gets its turn.
  for (let index = 0; index < (await sections.count()); index++) {
    await sections.nth(index).click();
    await page.waitForTimeout(MOVING);
  }
}

/** As often as there is a way back. */
async function leave(page: Page): Promise<void> {
  const back = page.getByRole('button', { name: 'Back', exact: true });
  while (await back.isVisible()) {
    await back.click();
    await page.waitForTimeout(MOVING);
  }
}

async function loseLines(page: Page, { controls }: Demo): Promise<void> {
  controls.drop();
  // Without the pause `connected` could be content with the button from before the line was cut.
  await page.waitForTimeout(1000);
  await connected(page);
  await controls.hub('off');
  // The loss has to show before the hub comes back, or the last wait could be met by the old
  // state.
  await page.getByRole('button', { name: 'No connection' }).waitFor();
  await controls.hub('on');
  await connected(page);
}

async function wear(page: Page, theme: string): Promise<void> {
  await choose(page, 'Settings');
  await page.locator('app-settings > nav').getByText('Common settings').click();
  await page.getByRole('button', { name: 'Theme', exact: true }).click();
  await page.locator('app-select .option').getByText(theme, { exact: true }).click();
  await page.waitForTimeout(MOVING);
  await leave(page);
}

async function changeHub(page: Page, name: string): Promise<void> {
  await choose(page, 'Change server');
  await page.locator('app-hub-menu').getByRole('button', { name, exact: true }).click();
  // The title goes first: the button alone could still speak of the hub that is being left.
  await page.locator('app-header .title').filter({ hasText: name }).waitFor();
  await connected(page);
  await page.waitForTimeout(MOVING);
}

/** What is there when nobody does anything. What is only there at times does not count. */
async function rest(page: Page): Promise<Rest> {
  const session = await page.context().newCDPSession(page);
  await page.waitForTimeout(5000);
  // Console entries can hold on to the objects that were logged, and these would count as growth.
  await session.send('Runtime.discardConsoleEntries');
  const looks: Rest[] = [];
  for (let look = 0; look < 5; look++) {
    // Before each look, since `leftovers` only drops media elements that have been collected.
    await session.send('HeapProfiler.collectGarbage');
    const { usedSize } = await session.send('Runtime.getHeapUsage');
    looks.push({ heap: usedSize, things: await leftovers(page) });
    await page.waitForTimeout(700);
  }
  // `rest` runs once a lap on the same page, so its sessions would add up.
  await session.detach();
  // The shortest list of the five looks, the earliest among equals: with 3, 2, 4, 2, 3 timers it
  // is the second. Each kind is taken by itself, so the lists and the heap may come from different
  // looks.
  const fewest = (kind: (typeof KINDS)[number]) =>
    looks.map(({ things }) => things[kind]).reduce((few, next) => (next.length < few.length ? next : few));
  return {
    heap: Math.min(...looks.map(({ heap }) => heap)),
    things: Object.fromEntries(KINDS.map((kind) => [kind, fewest(kind)])) as Leftovers,
  };
}
