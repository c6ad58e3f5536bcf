import type { Page } from 'playwright-core';
import { mainThread } from './main-thread';
import { median, type Bench } from './page';

const LAMPS = 500;
const RUNS = 7;
/** The interface applies one batch a second. */
const BATCH = 1100;

/** All lamps change at once: what the interface needs for it, and what the bare changes to the page need. */
export async function measureBatches({ browser, demo }: Bench, page: Page) {
  const change = async () => {
    demo.controls.burst(LAMPS);
    await page.waitForTimeout(BATCH);
  };
  const app = [];
  const byHand = [];
  for (let run = 0; run < RUNS; run++) {
    await page.evaluate(recordChanges);
    await change();
    await page.evaluate(() => (window as unknown as Recorder).recorded());
    // Back to where it was, so that the recorded changes are changes again.
    app.push(await mainThread(browser, page, change));
    byHand.push(
      await mainThread(browser, page, async () => {
        await page.evaluate(() => (window as unknown as Recorder).repeat());
        await page.waitForTimeout(BATCH);
      }),
    );
    await change();
  }
  return {
    app: median(app.map(({ busy }) => busy)),
    longest: median(app.map(({ longest }) => longest)),
    byHand: median(byHand.map(({ busy }) => busy)),
  };
}

interface Recorder {
  recorded(): void;
  repeat(): void;
}

/** Notes what a batch changes on the page. Repeating that is hand-written DOM that does the same. */
function recordChanges(): void {
  const steps: (() => void)[] = [];
  const observer = new MutationObserver((records) => {
    for (const { type, target, attributeName } of records) {
      if (type === 'characterData') {
        const text = target.nodeValue;
        steps.push(() => (target.nodeValue = text));
      } else {
        const element = target as Element;
        const value = element.getAttribute(attributeName!);
        steps.push(() => element.setAttribute(attributeName!, value ?? ''));
      }
    }
  });
  observer.observe(document.body, { subtree: true, attributes: true, characterData: true });
  Object.assign(window, {
    recorded: () => observer.disconnect(),
    repeat: () => steps.forEach((step) => step()),
  });
}

/** Ten minutes of 50 changes a second, as fast as they can be taken. */
export async function measureHeap({ demo }: Bench, page: Page): Promise<{ growth: number }> {
  const session = await page.context().newCDPSession(page);
  const used = async () => {
    await session.send('HeapProfiler.collectGarbage');
    return (await session.send('Runtime.getHeapUsage')).usedSize;
  };
  const change = async (times: number) => {
    for (let time = 0; time < times; time++) {
      demo.controls.burst(LAMPS);
      await page.waitForTimeout(100);
    }
    await page.waitForTimeout(BATCH);
  };
  await change(10);
  const before = await used();
  await change(30_000 / LAMPS);
  return { growth: Math.max(0, (await used()) - before) };
}
