/*
 * Plays through the dashboards of the app on wall panel, tablet and phone, comparing what a widget
 * shows with the commands that reach the demo home. A journey opens a dashboard through the footer
 * and the picker, takes a reader from `orders(demo)`, acts by mouse, key or finger, and then asks
 * the reader what was sent. Promises for a log entry are created before the action that causes it
 * and awaited afterwards. Short fixed pauses stand before checks that nothing more was sent, since
 * silence cannot be waited for in another way.
 */
import assert from 'node:assert/strict';
import type { Locator, Page } from 'playwright-core';
import type { Demo } from '../demo/demo';
import type { Room } from '../src/core/records/home';
import { button, DESKTOP, middle, MOVING, openHome, orders, PHONE, TABLET } from './home';
import { Finger } from './kit/finger';
import type { Journey, JourneyContext } from './run';

interface Asked {
  path: string;
  body: { ident: string; command: string; value: unknown };
}

/** The home, signed in, with one of its dashboards open. */
async function openDashboard(context: JourneyContext, size: typeof PHONE, dashboard: string): Promise<void> {
  const { page } = context;
  await openHome(context, size);
  await page.locator('app-footer').getByText('Dashboard').last().click();
  await choose(page, dashboard);
}

/** Takes a dashboard in the picker. */
async function choose(page: Page, dashboard: string): Promise<void> {
  const title = page.getByText(dashboard, { exact: true });
  await page.locator('app-dashboard-picker').getByRole('button').filter({ has: title }).click();
  await page.locator('app-header').getByText(dashboard, { exact: true }).waitFor();
  // The new title alone does not end the wait: callers measure boxes and press buttons right after
  // this, and need the board to stand still.
  await page.waitForTimeout(MOVING);
}

/** The box of an item, by a text in it. */
const item = (page: Page, text: string | RegExp): Locator =>
  page.locator('.item-container').filter({ has: page.getByText(text, { exact: true }) });

/**
 * Waits until the attribute has exactly this value. An element without `aria-pressed` matches
 * neither state, so the wait then runs into its timeout.
 */
const pressed = (element: Locator, on = true): Promise<void> =>
  element.and(element.page().locator(`[aria-pressed=${on}]`)).waitFor();

/**
 * Uses the raw mouse, so the target may lie outside the element that was grabbed. The steps in
 * between give the page a row of move events instead of one jump.
 */
async function drag(page: Page, from: Locator, to: { x: number; y: number }, steps = 8): Promise<void> {
  const start = await middle(from);
  await page.mouse.move(start.x, start.y);
  await page.mouse.down();
  await page.mouse.move(to.x, to.y, { steps });
  await page.mouse.up();
}

/** The lines of an item after it was moved; ask before the move. */
const moved = async (demo: Demo, type: string) => {
  const { data } = await demo.logbook.next<{ path: string; data: { value: Record<string, unknown> } }>(
    'post-data',
    ({ path }) => path === 'device2',
  );
  // The type tells whether the message is about the intended widget: "switch" for the charger,
  // "switch2" for the water supply. The result is in the order column start, column end, row
  // start, row end.
  const { value } = data;
  assert.equal(value['type'], type);
  return [value['colStart'], value['colEnd'], value['rowStart'], value['rowEnd']];
};

export const journeys: Journey[] = [
  {
    name: 'a panel on the wall: every widget does what it shows, by mouse and keyboard',
    async run(context) {
      const { page, demo } = context;
      // The simulated home is held until `start()` below, because its own changes could shift the
      // wattage that is compared here.
      demo.home.stop();
      await openDashboard(context, DESKTOP, 'Evening');
      // A look returns only what is new for the device: the chandelier gives 30 at the first look
      // and just 31 at the second.
      const told = orders(demo);

      const load = page
        .locator('app-dashboard app-room-icons')
        .getByText(/^\d+W$/)
        .first();
      // `parseInt` stops at the unit, so "120W" gives 120, and the sum expected after the lamp
      // goes off is "111W", 9 less.
      const watts = Number.parseInt(await load.innerText());
      const lamp = button(page, 'Floor lamp: Power');
      await lamp.click();
      await pressed(lamp, false);
      assert.deepEqual(told('living_floor_lamp'), [['power', false]]);
      // The sums of a room come by themselves, while its devices are silent.
      await page.waitForTimeout(1200);
      demo.home.passHours(0);
      await load.and(page.getByText(`${watts - 9}W`)).waitFor({ timeout: 5000 });
      demo.home.start();
      await item(page, 'Lantern').getByText('Connection error').waitFor();

      // Let go far away from the slider.
      const brightness = page.getByRole('slider', { name: 'Chandelier: Brightness' });
      const box = await brightness.boundingBox();
      assert(box);
      // Only the horizontal place counts: 30 percent of the width gives 30, although the button is
      // released 400 pixels below the upper edge of the slider.
      await drag(page, brightness, { x: box.x + box.width * 0.3, y: box.y + 400 });
      await brightness.and(page.locator('[aria-valuenow="30"]')).waitFor();
      assert.deepEqual(told('living_chandelier'), [['set_brightness', 30]]);
      await brightness.press('ArrowRight');
      // Leaves time for a surplus command to arrive, so that the comparison below would notice it.
      await page.waitForTimeout(300);
      assert.deepEqual(told('living_chandelier'), [['set_brightness', 31]]);

      await button(page, 'Curtains: Close').click();
      await pressed(button(page, 'Curtains: Close'));
      assert.deepEqual(told('living_curtains'), [['move', 1]]);
      await page.getByRole('switch', { name: 'Lock: Front door' }).click();
      await page.getByRole('switch', { name: 'Lock: Front door', checked: true }).waitFor();
      assert.deepEqual(told('hall_lock'), [['power', true]]);
      await button(page, 'Night').click();
      await pressed(button(page, 'Night'));
      assert.deepEqual(told('home_mode'), [['set_mode', 'night']]);

      const television = item(page, 'Television');
      await button(television, 'Pause').click();
      await button(television, 'Play').waitFor();
      await button(television, 'Next').click();
      await page.waitForTimeout(300);
      assert.deepEqual(told('apple_tv_living'), [
        ['pause', undefined],
        ['next', undefined],
      ]);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'tables and steps: a tap on a reading switches the device, steps go out when they are over',
    async run(context) {
      const { page, demo } = context;
      await openDashboard(context, DESKTOP, 'House');
      // A tap on a reading goes out as a request with an answer and not as "post-data", so this
      // waits on the request log instead of using `orders`.
      const asked = demo.logbook.next<Asked>('request', ({ path }) => path.endsWith('/devices/command'));
      const row = page.getByRole('row', { name: /Kitchen/ });
      await row.getByRole('button', { name: /Island/ }).click();
      const { body } = await asked;
      assert.deepEqual(body, { ident: 'kitchen_island', command: 'power', value: false });
      await row.getByRole('button', { name: /Island\s+Off/ }).waitFor();
      await page
        .getByRole('row', { name: /Terrace/ })
        .getByText('● Fault')
        .waitFor();

      // One button for its opposite; both ends while it stands between them.
      const curtains = orders(demo);
      // The name is matched by its beginning, so "Open" and "Close" would both count. At an end of
      // the rail only the opposite command is offered, hence 1.
      assert.equal(await button(page, /^Curtains: /).count(), 1);
      demo.home.set('bedroom_curtains', { curtain: 0 });
      await button(page, 'Curtains: Close').click();
      await button(page, 'Curtains: Open').waitFor({ state: 'hidden' });
      assert.deepEqual(curtains('bedroom_curtains'), [['move', 1]]);

      // The other tab has another table; edit mode is not for this dashboard.
      await page.getByText('Equipment', { exact: true }).first().click();
      await page.getByText('Heating pressure').waitFor();
      assert.equal(await row.count(), 0);
      assert.equal(await button(page, 'Edit').count(), 0);

      await button(page, 'Back').click();
      await choose(page, 'Climate');
      // A fresh reader, so that nothing sent from the "House" dashboard is counted here.
      const told = orders(demo);
      const cooling = item(page, 'Cooling');
      // At once, however busy the machine is.
      await button(cooling, /^Decrease/).evaluate((minus: HTMLElement) =>
        [1, 2, 3].forEach(() => minus.click()),
      );
      await cooling.getByText('23.5').waitFor();
      // The steps are gathered and go out after a quiet moment. Three clicks must therefore leave
      // one target, 23.5, and not three; the permission has to come before it.
      await page.waitForTimeout(1200);
      // It was forbidden: whoever steps it allows it again.
      assert.deepEqual(told('living_climate'), [
        ['set_block_power_1', false],
        ['set_target_temperature_2', 23.5],
      ]);
      await button(cooling, 'Block').click();
      await pressed(button(cooling, 'Block'));
      // The second press falls on a button that is already pressed. The log must still hold only
      // the one command that blocks.
      await button(cooling, 'Block').click();
      await page.waitForTimeout(300);
      assert.deepEqual(told('living_climate'), [['set_block_power_1', true]]);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'a finger swipes cameras, scrolls past sliders, and holds a lamp for more; a tablet is turned',
    async run(context) {
      const { page, demo } = context;
      await openDashboard(context, PHONE, 'Upstairs');
      const finger = await Finger.on(page);
      const told = orders(demo);
      const camera = page.locator('.item.camera').first();
      const place = await middle(camera);
      // Matches only while the second dot is the active one, so one locator serves both
      // directions: it appears after the swipe to the left and is gone after the swipe back.
      const current = camera.locator('.dots i').nth(1).and(page.locator('.active'));
      await finger.swipe({ x: place.x + 60, y: place.y }, { x: place.x - 20, y: place.y });
      await current.waitFor();
      await finger.swipe({ x: place.x - 40, y: place.y }, { x: place.x + 40, y: place.y });
      await current.waitFor({ state: 'detached' });

      const lamp = button(page, 'Night light: Power').first();
      const at = await middle(lamp);
      // Both swipes begin on the lamp itself, one sideways and one upwards. Neither may count as a
      // tap, and the title checked below must still be "Upstairs".
      await finger.swipe(at, { x: at.x + 120, y: at.y });
      await finger.swipe(at, { x: at.x, y: at.y - 120 });
      await page.waitForTimeout(300);
      assert.deepEqual(told('nursery_night_light'), [], 'a swipe switches nothing');
      await page.locator('app-header').getByText('Upstairs').waitFor();

      const light = page.getByRole('slider', { name: /^Light: / });
      await light.scrollIntoViewIfNeeded();
      const upright = await light.boundingBox();
      assert(upright);
      // Starts 8 pixels above the lower end, on the slider itself, so that a downward stroke could
      // be taken for a change of brightness. The page must scroll instead.
      const foot = { x: upright.x + upright.width / 2, y: upright.y + upright.height - 8 };
      await finger.swipe(foot, { x: foot.x, y: foot.y + 120 });
      assert((await light.boundingBox())!.y > upright.y + 60, 'the page has gone with the finger');
      assert.deepEqual(told('nursery_light'), []);
      await lamp.scrollIntoViewIfNeeded();

      // Measured again, because scrolling has moved the lamp since `at` was taken.
      await finger.tap(await middle(lamp));
      await pressed(lamp, false);
      // The dialog has to open while the finger is still down. Letting go must not switch the lamp
      // as well: the list below has one "power", the one from the tap before.
      await finger.down(await middle(lamp));
      const more = page.getByRole('dialog', { name: 'Night light' });
      await more.waitFor();
      await finger.up();
      await page.waitForTimeout(300);
      const slider = more.getByRole('slider');
      const track = await slider.boundingBox();
      assert(track);
      // An upright slider counts from below: a point at 20 percent of the height from the top
      // stands for 80. The sideways offset has no influence on the value.
      await finger.swipe(await middle(slider), { x: track.x + 20, y: track.y + track.height * 0.2 });
      await slider.and(page.locator('[aria-valuenow="80"]')).waitFor();
      assert.deepEqual(told('nursery_night_light'), [
        ['power', false],
        ['set_brightness', 80],
      ]);
      await finger.tap({ x: 350, y: 700 });
      await more.waitFor({ state: 'detached' });

      // The computed style lists the width of each column, separated by spaces, so the number of
      // pieces is the number of columns.
      const columns = () =>
        page
          .locator('.container')
          .evaluate((grid) => getComputedStyle(grid).gridTemplateColumns.split(' ').length);
      const seen: number[][] = [];
      // The third size is the tablet turned, with width and height exchanged. The sizes follow
      // each other on the same open page, so the layout has to adapt without a reload.
      for (const size of [PHONE, TABLET, { width: TABLET.height, height: TABLET.width }, DESKTOP]) {
        await page.setViewportSize(size);
        await page.waitForTimeout(300);
        seen.push([await columns(), await button(page, 'Edit').count()]);
      }
      assert.deepEqual(
        seen,
        [
          [4, 0],
          [12, 0],
          [12, 0],
          [24, 1],
        ],
        'columns, and the pencil where items can be moved',
      );
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'items stand where mouse and keys put them, also after a reload; the chosen dashboard is remembered',
    async run(context) {
      const { page, demo } = context;
      await openDashboard(context, DESKTOP, 'Energy');
      await button(page, 'Edit').click();
      const charger = item(page, 'Charger');
      const box = await charger.boundingBox();
      assert(box);

      let place = moved(demo, 'switch');
      await drag(page, button(page, 'Move: Charger'), { x: box.x + box.width + 20, y: box.y + 20 });
      assert.deepEqual(await place, [16, 21, 3, 5]);
      place = moved(demo, 'switch');
      // The charger spans five columns, 16 to 21, so a fifth of its width is one column. Pulling
      // the edge to 2.5 columns from the old left side leaves 16 to 18, with the rows unchanged.
      const cell = box.width / 5;
      await drag(
        page,
        button(page, 'Resize: Charger'),
        { x: box.x + 2.5 * cell, y: box.y + box.height - 20 },
        20,
      );
      assert.deepEqual(await place, [16, 18, 3, 5]);
      place = moved(demo, 'switch2');
      await button(page, 'Move: Water supply').press('ArrowUp');
      assert.deepEqual(await place, [15, 25, 10, 12]);

      // The number before the click is kept, because the log already holds the three moves above.
      const commands = demo.logbook.of('post-data').length;
      await button(page, 'Move: Charger').click();
      assert.equal(demo.logbook.of('post-data').length, commands, 'nothing was moved');
      const finger = await Finger.on(page);
      // A stroke of 300 pixels across the board must neither leave edit mode nor turn to another
      // dashboard: "Cancel" and then the charger are still expected.
      await finger.swipe({ x: 300, y: 500 }, { x: 600, y: 500 });
      await page.waitForTimeout(MOVING);
      await button(page, 'Cancel').click();
      await pressed(button(page, 'Charger: Power'));

      await page.reload();
      await button(page, 'Not now').click();
      await button(page, 'Set up later').click();
      await page.locator('app-footer').getByText('Dashboard').last().click();
      // The picker marks the remembered dashboard with `aria-current`. Filtering by its name makes
      // the click fail if another one is marked.
      await page.locator('app-dashboard-picker [aria-current]').filter({ hasText: 'Energy' }).click();
      // Inline styles hold text, hence '16' and '18'. They match the resize made before "Cancel",
      // so cancelling does not take back moves that were already sent.
      const lines = await item(page, 'Charger').evaluate(({ style }) => [
        style.gridColumnStart,
        style.gridColumnEnd,
      ]);
      assert.deepEqual(lines, ['16', '18']);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'a panel without its hub stays as it was, and goes on where it stopped',
    async run(context) {
      const { page, demo } = context;
      await openDashboard(context, DESKTOP, 'Energy');
      await demo.controls.hub('off');
      await button(page, /No connection/).waitFor();
      await item(page, 'Charger').waitFor();
      await demo.controls.hub('on');
      await button(page, /Connected directly/).waitFor({ timeout: 30_000 });
      // Reading starts after the return of the hub, so the single "power" below also shows that
      // the press was not sent twice.
      const told = orders(demo);
      await button(page, 'Charger: Power').click();
      await pressed(button(page, 'Charger: Power'), false);
      await page.waitForTimeout(300);
      assert.deepEqual(told('garage_charger'), [['power', false]]);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'the home opens with the dashboard that the hub names for the start; keys turn its cameras',
    async run({ page, demo, base }) {
      const { request } = demo.home;
      // Wraps the request handler before the page is opened, so that the first answer about the
      // zones is already changed. `apply` keeps `demo.home` as `this` for the original function.
      demo.home.request = (...call) => {
        const reply = request.apply(demo.home, call);
        const tiles = call[1].startsWith('/api/v2/zones/devices')
          ? (reply as Room[]).flatMap(({ devices }) => devices)
          : [];
        // Not every answer contains the tile: for other paths `tiles` is empty and `board` is
        // undefined, which is why the next statement checks it first.
        const board = tiles.find(({ ident }) => ident === 'home_mode')?.dashboard as { options: string };
        // Another one stands in the footer.
        if (board) board.options = 'icon=night';
        return reply;
      };
      await page.setViewportSize(DESKTOP);
      // Goes to the page directly, without choosing a dashboard. "Evening" in the header can then
      // only come from the start setting.
      await page.goto(new URL(`?${demo.link({ localization: 'en' })}`, base).href);
      await page.locator('app-header').getByText('Evening', { exact: true }).waitFor();
      const cameras = page.getByRole('group', { name: '1 / 2' });
      await cameras.press('ArrowRight');
      // Looked up anew by its new name: the position is part of the label, so the locator for "1 /
      // 2" no longer matches after the turn.
      await page.getByRole('group', { name: '2 / 2' }).waitFor();
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
];
