import type { Page } from 'playwright-core';

/** The page of all controls, with one of them on it. */
export async function open(page: Page, base: string, control: string): Promise<void> {
  // A change of the hash alone would not start the page anew.
  await page.goto('about:blank');
  await page.goto(new URL(`/?language=en#kit/${control}`, base).href);
  await page.locator(`#${control}`).waitFor();
}
