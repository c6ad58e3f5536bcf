import type { Browser, Page } from 'playwright-core';
import type { Demo } from '../demo/demo';

export interface Bench {
  browser: Browser;
  demo: Demo;
  /** The interface's address. */
  base: string;
}

/** Opens the home on a device that has never seen it; `prepare` has the page before its first script runs. */
export async function openHome(
  { browser, demo, base }: Bench,
  prepare?: (page: Page) => Promise<unknown>,
): Promise<Page> {
  const context = await browser.newContext({
    viewport: { width: 1280, height: 800 },
    locale: 'en-US',
    hasTouch: true,
  });
  const page = await context.newPage();
  // The tool that runs these files calls it in every function that goes to the page.
  await page.addInitScript({ content: 'globalThis.__name = (value) => value' });
  // With copies in the cloud the logo stays for a second at least.
  await page.addInitScript(() => {
    // Pages of plugins stand in frames that have no storage.
    if (window === top)
      localStorage.setItem('smart-home-settings', '{"localization":"en","cloudSyncDisconnected":true}');
  });
  await page.addInitScript(watchFirstTile);
  await prepare?.(page);
  await page.goto(new URL(`?${demo.link({ localization: 'en' })}`, base).href);
  await page.waitForFunction(() => 'firstTile' in window);
  return page;
}

/** The floor with 500 lamps. */
export async function openLamps(bench: Bench): Promise<Page> {
  const page = await openHome(bench);
  await page.getByText('Load', { exact: true }).first().click();
  await page.waitForTimeout(2000);
  return page;
}

/** Rooms are drawn as soon as their tree is there: a tile that is lit has heard from the hub. */
function watchFirstTile(): void {
  const look = () => {
    if (document.querySelector('app-device-icon[aria-pressed="true"]'))
      Object.assign(window, { firstTile: performance.now() });
    else requestAnimationFrame(look);
  };
  look();
}

export const median = (values: number[]): number => [...values].sort((a, b) => a - b)[values.length >> 1];
