/*
 * Checks the rows and headers of a list, and then a menu sheet, with finger, mouse and keyboard.
 * Points are measured from the right end of a line, where the buttons are pulled out, and the
 * page's log tells which action got through. An unchanged log matters as much as a new entry: it
 * shows that a drag was not also taken for a click.
 */
import assert from 'node:assert/strict';
import type { Page } from 'playwright-core';
import type { Journey } from '../run';
import { Finger, type Point } from './finger';
import { open } from './open';

/** A point in a line of the list, counted from its right end. */
async function inLine(page: Page, title: string, fromRight: number): Promise<Point> {
  const line = page.locator('.header, .row').filter({ has: page.getByText(title, { exact: true }) });
  // Scrolled first, because the box is measured against the window and would be out of date after
  // scrolling.
  await line.first().scrollIntoViewIfNeeded();
  const box = await line.first().boundingBox();
  assert(box, `${title} is not to be seen`);
  return { x: box.x + box.width - fromRight, y: box.y + box.height / 2 };
}

async function log(page: Page): Promise<string> {
  // A click that should not have happened gets time to reach the log.
  await page.waitForTimeout(250);
  return page.locator('#list-log').innerText();
}

export const journeys: Journey[] = [
  {
    name: 'a finger pulls the buttons out of a row, and a tap beside them only ends that',
    async run({ page, base }) {
      await open(page, base, 'list');
      const finger = await Finger.on(page);
      const buttons = page.locator('#zones app-list-actions app-button');

      // From 60 to 200 pixels off the right end: the finger goes 140 pixels to the left.
      await finger.swipe(await inLine(page, 'Floor lamp', 60), await inLine(page, 'Floor lamp', 200));
      await page.waitForTimeout(300);
      assert.equal(await buttons.count(), 3);
      // Lands on another row while the buttons are out, and must not be logged as a click on the
      // socket.
      await finger.tap(await inLine(page, 'Socket', 250));
      assert.equal(await log(page), '');

      await page.locator('#zones').getByRole('button', { name: 'Delete' }).tap();
      assert.equal(await log(page), 'delete Floor lamp;');
      // The way back, 90 pixels to the right, puts the buttons away.
      await finger.swipe(await inLine(page, 'Floor lamp', 150), await inLine(page, 'Floor lamp', 60));
      await page.waitForTimeout(300);
      assert.equal(await buttons.count(), 0);

      // From the middle of a row, and rather down than sideways, the finger scrolls.
      await finger.swipe(await inLine(page, 'Socket', 200), await inLine(page, 'Socket', 320));
      const end = await inLine(page, 'Socket', 40);
      // 40 pixels sideways and 60 up counts as scrolling, although it begins near the right end.
      await finger.swipe(end, { x: end.x - 40, y: end.y - 60 });
      assert.equal(await buttons.count(), 0);
    },
  },
  {
    name: 'the mouse drags a header open and holds it; the click after that is none',
    async run({ page, base }) {
      await open(page, base, 'list');
      const drag = async (from: Point, to: Point): Promise<void> => {
        await page.mouse.move(from.x, from.y);
        await page.mouse.down();
        // Several steps, so that the page sees a movement and not one jump.
        await page.mouse.move(to.x, to.y, { steps: 5 });
        await page.mouse.up();
      };
      const rule = 'Close the valve on a leak';
      await drag(await inLine(page, rule, 100), await inLine(page, rule, 200));
      assert.equal(await log(page), '');
      // Pressed on a button and let go on it, but dragged between: that closes the panel.
      await drag(await inLine(page, rule, 60), await inLine(page, rule, 20));
      assert.equal(await log(page), '');
      assert.equal(await page.locator('#rules app-list-actions').count(), 0);

      // Far enough from the right end to be on the header itself.
      const held = await inLine(page, rule, 200);
      await page.mouse.move(held.x, held.y);
      await page.mouse.down();
      // Pressed without moving for over a second, this counts as holding, and letting go must not
      // open the header as well.
      await page.waitForTimeout(1100);
      await page.mouse.up();
      assert.equal(await log(page), `hold ${rule};`);
      // An ordinary click works again right after that, so holding swallows only its own click.
      await page.mouse.click(held.x, held.y);
      assert.equal(await log(page), `hold ${rule}; open ${rule};`);
    },
  },
  {
    name: 'categories open by keyboard and come to the top; the menu sheet keeps the focus',
    async run({ page, base }) {
      await open(page, base, 'list');
      await page.getByRole('button', { name: 'Living room' }).first().focus();
      await page.keyboard.press('Enter');
      // Opening scrolls the category up; its place is measured when that has ended, with 2 pixels
      // to spare.
      await page.waitForTimeout(1000);
      const header = await page.locator('#zones #category1').boundingBox();
      assert(Math.abs(header!.y) < 2, `it stands at ${header!.y}`);
      await page.getByRole('button', { name: 'Air conditioner' }).press('Space');
      assert.equal(await log(page), 'select Living room; click Air conditioner;');

      await open(page, base, 'menu');
      await page.getByRole('button', { name: 'Menu' }).press('Enter');
      await page.getByRole('slider', { name: 'Speed' }).press('ArrowRight');
      await page.keyboard.press('Escape');
      await page.getByRole('dialog').waitFor({ state: 'detached' });
      // The arrow key has to reach the slider inside the sheet, and Escape must not add an entry.
      assert.equal(await page.locator('#menu-log').innerText(), 'Speed 60;');
      // Compared inside the page, since only there can the button be held against the focused
      // element.
      assert(
        await page.getByRole('button', { name: 'Menu' }).evaluate((menu) => menu === document.activeElement),
      );
    },
  },
];
