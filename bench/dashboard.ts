/*
 * Opens a dashboard by the page's own controls and takes two figures from the same page: the
 * mutations that a single new value causes, then how smoothly it runs under steady changes. The
 * single value comes first, so that its count holds nothing of the changes made for the second.
 */
import type { Page } from 'playwright-core';
import { openHome, type Bench } from './page';
import { underChanges } from './swipes';

/** A panel on the wall: 60 items with 240 live values, of which 50 change every second. */
export async function measureDashboard(bench: Bench) {
  const page = await openHome(bench);
  await page.locator('app-footer').getByText('Dashboard').last().click();
  await page.locator('app-dashboard-picker').getByText('Load', { exact: true }).click();
  await page.getByText('Lamps 237').waitFor();
  await page.waitForTimeout(2000);
  const redrawn = await redrawnFor(bench, page);
  const pace = await underChanges(bench, page, () => page.waitForTimeout(10_000));
  await page.context().close();
  return { ...pace, redrawn };
}

/** How many places on the page change when one value does. */
async function redrawnFor({ demo }: Bench, page: Page): Promise<number> {
  await page.evaluate(() => {
    const records: MutationRecord[] = [];
    new MutationObserver((more) => void records.push(...more)).observe(document.body, {
      subtree: true,
      attributes: true,
      characterData: true,
      childList: true,
    });
    Object.assign(window, { records });
  });
  demo.home.set('load_0', { power_load: 777 });
  await page.getByText('777 W').waitFor();
  // Time for what follows the new text. An attribute that is set twice counts as two, since each
  // mutation has a record of its own.
  await page.waitForTimeout(2000);
  return page.evaluate(() => (window as unknown as { records: MutationRecord[] }).records.length);
}
