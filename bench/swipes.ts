import type { Browser, Page } from 'playwright-core';
import type { Demo } from '../demo/demo';
import { Finger } from '../e2e/kit/finger';
import { mainThread } from './main-thread';
import { median, type Bench } from './page';

const SWIPES = 10;
const FRAME = 1000 / 60;

/** A finger pulls the page of 500 lamps to and fro while 50 of them change every second. */
export async function measureSwipes(bench: Bench, page: Page) {
  const finger = await Finger.on(page);
  return underChanges(bench, page, async () => {
    await finger.down({ x: 900, y: 200 });
    for (let swipe = 0; swipe < SWIPES; swipe++) {
      await finger.move({ x: 900, y: 200 }, { x: 1100, y: 200 }, 30);
      await finger.move({ x: 1100, y: 200 }, { x: 900, y: 200 }, 30);
    }
    await finger.up();
  });
}

/** The same while 50 lamps change every second. */
export async function underChanges({ browser, demo }: Bench, page: Page, work: () => Promise<void>) {
  const stop = startChanges(demo);
  const result = await smoothness(browser, page, work);
  stop();
  return result;
}

/** 50 lamps change every second, until the returned function is called. */
export function startChanges({ home }: Demo): () => void {
  let lamp = 0;
  const changes = setInterval(() => {
    const ident = `load_${lamp % 500}`;
    const power = Math.floor(lamp / 500) % 2 === 1;
    home.set(ident, { power, power_load: lamp % 100 });
    lamp++;
  }, 20);
  return () => clearInterval(changes);
}

/** How the page keeps up with somebody: its longest task, and the frames that it missed. */
export async function smoothness(browser: Browser, page: Page, work: () => Promise<void>) {
  await page.evaluate(countFrames);
  const { longest } = await mainThread(browser, page, work);
  const gaps = await page.evaluate(() => (window as unknown as { gaps: number[] }).gaps);
  const missed = gaps.map((gap) => Math.max(0, Math.round(gap / FRAME) - 1));
  return { longest, frames: gaps.length, dropped: missed.reduce((sum, count) => sum + count, 0) };
}

/** A finger turns from the next floor to that with 500 lamps. */
export async function measureTurns({ browser }: Bench, page: Page) {
  const finger = await Finger.on(page);
  const turn = async (from: number, to: number) => {
    await finger.down({ x: from, y: 200 });
    await finger.move({ x: from, y: 200 }, { x: to, y: 200 }, 30);
    await finger.up();
    await page.waitForTimeout(1000);
  };
  const longest: number[] = [];
  for (let time = 0; time < 3; time++) {
    await turn(300, 1000);
    // Else nothing would turn back.
    await page.getByText('Lamp 1', { exact: true }).waitFor({ state: 'detached' });
    longest.push((await mainThread(browser, page, () => turn(1000, 300))).longest);
  }
  return { longest: median(longest) };
}

function countFrames(): void {
  const gaps: number[] = [];
  let last = performance.now();
  const count = (now: number) => {
    gaps.push(now - last);
    last = now;
    requestAnimationFrame(count);
  };
  requestAnimationFrame(count);
  Object.assign(window, { gaps });
}
