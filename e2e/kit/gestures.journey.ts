/*
 * Checks how a slider, a pager, tiles to be sorted and a list tell one gesture from another. Each
 * journey opens a page of the kit, measures elements on the screen, plays a finger or a mouse
 * between those points, and reads the outcome from a text that the page writes. The logs grow, so
 * later expectations contain the earlier ones.
 */
import assert from 'node:assert/strict';
import type { Page } from 'playwright-core';
import type { Journey } from '../run';
import { Finger, type Point } from './finger';
import { open } from './open';

async function middle(page: Page, selector: string): Promise<Point & { left: number; width: number }> {
  const box = await page.locator(selector).first().boundingBox();
  assert(box, `${selector} is not to be seen`);
  return { x: box.x + box.width / 2, y: box.y + box.height / 2, left: box.x, width: box.width };
}

/**
 * Looks every 50 ms for up to two seconds, then compares once more so that a failure shows both
 * texts. It returns at the first match, so a text that must stay unchanged needs a wait before the
 * call.
 */
async function shows(page: Page, selector: string, text: string): Promise<void> {
  const element = page.locator(selector);
  for (let waited = 0; waited < 2000; waited += 50) {
    if ((await element.innerText()).trim() === text) return;
    await page.waitForTimeout(50);
  }
  assert.equal((await element.innerText()).trim(), text);
}

export const journeys: Journey[] = [
  {
    name: 'a slider follows finger, mouse and keys, and lets the page scroll',
    async run({ page, base }) {
      await open(page, base, 'slider');
      const finger = await Finger.on(page);
      const bar = await middle(page, '.slider');
      // A share of the bar's width from its left end: 0.25 is where the slider reads 25.
      const at = (part: number): Point => ({ x: bar.left + bar.width * part, y: bar.y });

      await finger.tap(at(0.25));
      await finger.swipe(at(0.25), at(0.75));
      await shows(page, '#slider-log', 'start 25 start 75');

      // 3 pixels sideways against 80 down is a scroll: the slider has started, and has to cancel
      // instead of keeping a value.
      await finger.swipe(at(0.5), { x: at(0.5).x + 3, y: bar.y + 80 });
      await shows(page, '#slider-log', 'start 25 start 75 start cancel');

      // The mouse may leave the thin bar while it drags.
      await page.mouse.move(at(0.1).x, bar.y);
      await page.mouse.down();
      await page.mouse.move(at(0.4).x, bar.y + 60, { steps: 3 });
      await page.mouse.up();
      // The key goes on from where the mouse let go, 40 to 41, so dragging has to leave the focus
      // on the slider.
      await page.keyboard.press('ArrowRight');
      await shows(page, '#slider-log', 'start 25 start 75 start cancel start 40 start 41');
    },
  },
  {
    name: 'pages turn with the finger, and a tap after that is no click',
    async run({ page, base }) {
      await open(page, base, 'pager');
      const finger = await Finger.on(page);
      const { x, y, width } = await middle(page, 'app-swipe-pager');
      // Counted from the middle of the pager, so 0 is the centre and -0.15 lies to the left of it.
      const across = (part: number): Point => ({ x: x + width * part, y });

      // 35 % of the width to the left is enough to turn the page even with a rest at the end.
      await finger.swipe(across(0.2), across(-0.15));
      // Comes while the page is still turning, so it must not count; the same tap half a second
      // later does.
      await finger.tap(across(0));
      await shows(page, '#pager-state', '1, clicks: 0');
      await page.waitForTimeout(500);
      await finger.tap(across(0));
      await shows(page, '#pager-state', '1, clicks: 1');

      // Too little, too slow; straight down; on a control that needs the finger itself.
      await finger.swipe(across(0.2), across(0.05));
      await finger.swipe(across(0), { x, y: y - 100 });
      const input = await middle(page, '.swipe-page:not([aria-hidden]) input');
      await finger.swipe(input, { x: input.x - 200, y: input.y });
      // The expected text is already there, so a wrong turn needs time to show itself first.
      await page.waitForTimeout(300);
      await shows(page, '#pager-state', '1, clicks: 1');

      // Thrown, and then to a page far away.
      await finger.swipe(across(0.2), across(0), true);
      await shows(page, '#pager-state', '2, clicks: 1');
      await page.waitForTimeout(500);
      await page.getByRole('button', { name: 'Home' }).click();
      await shows(page, '#pager-state', 'top, clicks: 1');
    },
  },
  {
    name: 'tiles change places under the mouse and under the finger',
    async run({ page, base }) {
      await open(page, base, 'order');
      await shows(page, '#order-state', 'kitchen hall study bath garage attic porch');
      await page.getByRole('button', { name: 'Edit' }).click();

      const [kitchen, bath] = [await middle(page, '#kitchen'), await middle(page, '#bath')];
      await page.mouse.move(kitchen.x, kitchen.y);
      await page.mouse.down();
      // Dropped on the fourth place, the kitchen moves there and the three tiles after it each
      // move up by one.
      await page.mouse.move(bath.x, bath.y, { steps: 6 });
      await page.mouse.up();
      await shows(page, '#order-state', 'hall study bath kitchen garage attic porch');

      const finger = await Finger.on(page);
      // Measured again, because the mouse has just changed the order.
      const [porch, hall] = [await middle(page, '#porch'), await middle(page, '#hall')];
      await finger.swipe(porch, hall);
      await shows(page, '#order-state', 'porch hall study bath kitchen garage attic');
    },
  },
  {
    name: 'a tap is for what the finger came down on, not for what the page moves under it',
    async run({ page, base }) {
      await open(page, base, 'list');
      const finger = await Finger.on(page);
      const [lamp, socket] = [
        await page.getByText('Floor lamp').boundingBox(),
        await page.getByText('Socket').boundingBox(),
      ];
      assert(lamp && socket);
      const point = { x: socket.x + 20, y: socket.y + 10 };

      await finger.down(point);
      // Pushes the list down by the distance between the two lines, so that the lamp lies under
      // the resting finger where the socket was.
      await page.locator('#list').evaluate((section, height) => {
        section.insertAdjacentHTML('beforebegin', `<div style="height: ${height}px">`);
      }, socket.y - lamp.y);
      await finger.up();
      // The log is empty already, so a stray click has to get its chance before the check.
      await page.waitForTimeout(100);
      await shows(page, '#list-log', '');
      await finger.tap(point);
      await shows(page, '#list-log', 'click Floor lamp;');
    },
  },
];
