// Takes the pictures of the README from the demo home: `npm run pictures`.
import { chromium, type Page } from 'playwright-core';
import { startDemo } from '../demo/demo';
import { builtInterface } from '../e2e/build-interface';
import { serveInterface } from '../e2e/interface-server';
import { chromium as findChromium } from './chromium.mjs';

/**
 * The slash at the end makes this a folder: `rooms.png` resolved against it lands inside
 * pictures/, not beside it.
 */
const FOLDER = new URL('../pictures/', import.meta.url);

async function choose(page: Page, ...entries: string[]): Promise<void> {
  await page.getByRole('button', { name: 'Menu', exact: true }).click();
  const drawer = page.locator('app-navigation-drawer');
  // Each click is awaited before the next, and the search stays inside the drawer, so the same
  // words on the page behind are not hit.
  for (const entry of entries) await drawer.getByText(entry, { exact: true }).first().click();
}

/** Each large feature, and the way to it from the rooms. */
const PICTURES: Record<string, (page: Page) => Promise<void>> = {
  // Nothing to open: the page already stands at the rooms when this is called.
  rooms: async () => undefined,
  dashboard: (page) => choose(page, 'Evening'),
  plan: (page) => choose(page, 'Floor plan'),
  cameras: (page) => choose(page, 'Cameras'),
  journal: (page) => choose(page, 'Events'),
  statistics: (page) => choose(page, 'Statistics'),
  rules: async (page) => {
    await choose(page, 'Automation');
    for (const room of ['Kitchen', 'Hallway']) await page.getByText(room, { exact: true }).click();
  },
  settings: async (page) => {
    await choose(page, 'Settings');
    await page.locator('app-settings nav').getByText('Common settings').click();
  },
};

const demo = await startDemo({ language: 'en' });
const files = builtInterface();
/**
 * The demo has to run first, since the interface is served with the settings that lead to it.
 */
const server = await serveInterface({ folder: files, settings: demo.buildSettings() });
const browser = await chromium.launch({ executablePath: findChromium() });
for (const [name, open] of Object.entries(PICTURES)) {
  // A page made straight from the browser has a context of its own, so nothing stored for one
  // picture reaches the next.
  const page = await browser.newPage({ locale: 'en-US', viewport: { width: 1280, height: 800 } });
  await page.goto(`${server.url}?${demo.link()}`);
  // The ways above start from the rooms, so none is taken before the first room is there.
  await page.locator('app-room').first().waitFor();
  await open(page);
  // Charts grow, cameras load.
  await page.waitForTimeout(4000);
  await page.screenshot({ path: new URL(`${name}.png`, FOLDER).pathname });
  await page.close();
}
await browser.close();
await Promise.all([server.close(), demo.stop()]);
