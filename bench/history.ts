/*
 * Gives two views far more data than usual by replacing the demo home's `request`, then measures
 * how the page copes. The replacement has to be in place before the view asks, and it is not taken
 * back: later pages on the same demo get these answers too.
 */
import type { Page } from 'playwright-core';
import { mainThread } from './main-thread';
import { openHome, type Bench } from './page';
import { smoothness } from './swipes';

const EVENTS = 5000;
const POINTS = 10_000;

/** The home answers calls to `path` otherwise. */
function answer(
  { demo }: Bench,
  path: string,
  change: (reply: () => unknown, path: string) => unknown,
): void {
  // The replaced function, called with the home as its `this`. A second `answer` wraps the first.
  const { request } = demo.home;
  demo.home.request = (method, asked, ...rest) =>
    asked.startsWith(path)
      ? change(() => request.call(demo.home, method, `${asked}&limit=${EVENTS}`, ...rest), asked)
      : request.call(demo.home, method, asked, ...rest);
}

/** Somebody rolls through a journal of 5000 events. */
export async function measureJournal(bench: Bench) {
  answer(bench, '/api/v2/events?', (reply) => reply());
  const page = await openHome(bench);
  await page.locator('app-footer').getByText('Events').click();
  // Row 4999 counting from 0. It lies far below the window, so it only has to be attached.
  await page
    .locator('app-events .row')
    .nth(EVENTS - 1)
    .waitFor({ state: 'attached', timeout: 60_000 });
  // Until the pictures are there.
  await page.waitForTimeout(15_000);
  // The wheel acts on what is under the pointer.
  await page.mouse.move(600, 400);
  const result = await smoothness(bench.browser, page, async () => {
    for (let turn = 0; turn < 100; turn++) {
      await page.mouse.wheel(0, 400);
      await page.waitForTimeout(16);
    }
  });
  await page.context().close();
  return result;
}

/** A year of readings becomes a line. */
export async function measureChart(bench: Bench) {
  const times = Array.from({ length: POINTS }, (_, index) => `${index}`);
  // Between 19 and 21, in about 32 waves over the 10 000 points.
  const values = times.map((_, index) => 20 + Math.sin(index / 50));
  answer(bench, '/api/v3/stats', () => [{ ident: 'a', title: 'A', times, values }]);
  const page = await openHome(bench);
  await page.getByRole('button', { name: 'Menu', exact: true }).click();
  await page.locator('app-navigation-drawer').getByText('Statistics', { exact: true }).click();
  await page.locator('app-stats-legend .row').first().waitFor();
  const draw = async (view: string) => {
    // Outside the trace, so that the figure holds only what "Apply" sets off.
    await chooseView(page, view);
    return mainThread(bench.browser, page, async () => {
      await page.getByRole('button', { name: 'Apply' }).click();
      await page.locator('app-stats-legend .row').first().waitFor();
      await page.waitForTimeout(1500);
    });
  };
  // Drawn once unmeasured, so that the work of a first drawing does not count.
  await draw('Temperature');
  const { longest } = await draw('Humidity');
  await page.context().close();
  return { longest };
}

async function chooseView(page: Page, view: string): Promise<void> {
  await page.getByRole('button', { name: 'Filter' }).click();
  await page.locator('app-select .field').first().click();
  await page.locator('app-select .option').getByText(view, { exact: true }).click();
}
