import { median, openHome, type Bench } from './page';

const STARTS = 5;
/** A phone of the middle class, not at the best place for its 4G: 8 Mbit/s, and a sixth of a second there and back. */
const SLOW_LINE = { offline: false, latency: 165, downloadThroughput: 1_012_500, uploadThroughput: 168_750 };
const SLOW_PHONE = { rate: 4 };

/** From nothing to a room full of tiles, for somebody who taps its card as soon as it stands there. */
export async function measureFirstRoom(bench: Bench, isSlow: boolean): Promise<number> {
  const times: number[] = [];
  for (let start = 0; start < STARTS; start++) {
    const page = await openHome(bench, async (opening) => {
      await opening.addInitScript(tapFirstCard);
      if (!isSlow) return;
      const devtools = await opening.context().newCDPSession(opening);
      await devtools.send('Network.emulateNetworkConditions', SLOW_LINE);
      await devtools.send('Emulation.setCPUThrottlingRate', SLOW_PHONE);
    });
    const time = await page.waitForFunction(() => (window as { firstRoom?: number }).firstRoom);
    times.push((await time.jsonValue())!);
    await page.context().close();
  }
  return median(times);
}

function tapFirstCard(): void {
  // Whoever drives a browser hears its console: each line then costs a whole stack trace, which nobody has at home.
  console.log = console.info = () => {};
  let isTapped = false;
  const look = () => {
    const card = document.querySelector<HTMLElement>('app-room .heading');
    if (card && !isTapped) {
      isTapped = true;
      card.click();
    }
    if (document.querySelector('app-device')) Object.assign(window, { firstRoom: performance.now() });
    else requestAnimationFrame(look);
  };
  if (window === top) requestAnimationFrame(look);
}
