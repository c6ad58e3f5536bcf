/*
 * Drives a running home in a browser through what surrounds its views: header, footer, drawer,
 * prompts, connection state and choice of hub. A journey takes `page` from its context, and `demo`
 * where it needs the hub's side, and opens the home before it touches anything. Most checks are
 * waits on locators, which end as soon as the state is there and fail by timeout. What must not
 * happen has no state to wait for, so a fixed pause comes before such a check. A message expected
 * in the demo's logbook is awaited in two steps: the promise is taken before the press that causes
 * it, and read afterwards.
 */
import assert from 'node:assert/strict';
import type { Locator, Page } from 'playwright-core';
import { HubError } from '../demo/contract';
import { Finger } from './kit/finger';
import {
  button,
  MOVING,
  openDevice,
  openHome,
  openLakeHouse,
  openRoom,
  orders,
  PHONE,
  startLakeHouse,
  WIDE,
} from './home';
import type { Journey } from './run';

/**
 * Takes the last match, because a label may occur more than once within the footer.
 */
const footer = (page: Page, label: string): Locator => page.locator('app-footer').getByText(label).last();
const title = (page: Page): Locator => page.locator('app-header .title');

/**
 * A string matches anywhere in the text and in any case, so 'Hallway' also accepts a longer title
 * that contains it. Where nothing else may stand in the title, callers pass an anchored
 * expression. There is no assertion here: a text that never comes ends in the timeout of
 * `waitFor`.
 */
async function reads(element: Locator, text: string | RegExp): Promise<void> {
  await element.filter({ hasText: text }).first().waitFor();
}

/** Opens the drawer and returns it. */
async function drawer(page: Page): Promise<Locator> {
  // Only the click is awaited. The locator returned is looked up anew at each use, so the caller's
  // next action waits for the drawer to appear. The text 'Settings' tells it from other navigation
  // regions on the page.
  await button(page, 'Menu').click();
  return page.getByRole('navigation').filter({ hasText: 'Settings' });
}

export const journeys: Journey[] = [
  {
    name: 'from view to view by footer, drawer and back',
    async run(context) {
      const { page, demo } = context;
      await openHome(context, PHONE);
      // The list of a page that must be loaded first.
      await button(page, 'More: Multimedia').click();
      await page.getByRole('menuitem', { name: 'Station', exact: true }).click();
      await reads(title(page), /^\s*Station/);
      // Also the button of the open view has its list.
      await button(page, 'More: Multimedia').click();
      const television = page.getByRole('menuitem', { name: 'Television' });
      await television.click();
      // Choosing the entry has to close the menu as well, and the footer is used only after it has
      // gone.
      await television.waitFor({ state: 'detached' });
      await footer(page, 'Cameras').click();
      await reads(title(page), 'Cameras');

      // A device from the menu opens in its room, and back leads through that room.
      await button(await drawer(page), 'Lock').click();
      await reads(title(page), 'Hallway');
      await button(page, 'Back').click();
      // The check before the step back accepts any title with 'Hallway' in it. This one needs the
      // room's name alone, so it fails as long as a device's name still stands beside it.
      await reads(title(page), /^\s*Hallway\s*$/);
      await footer(page, 'Cameras').click();
      await reads(title(page), 'Cameras');
      await page.locator('app-footer').getByText('Dashboard').first().click();
      await reads(title(page), 'Home');

      // The devices of the room just left must be gone first. Otherwise the search for a tile
      // below would find an old one at once and tap that instead of one that has just arrived.
      await page.locator('app-device').first().waitFor({ state: 'detached' });
      // The second of two quick taps was not meant for what has just come.
      await page
        .getByText('Hallway')
        .first()
        .evaluate((room: HTMLElement) => {
          room.click();
          // The second tap comes from a timer within the page, because a click from the test would
          // first wait until the tile is stable and so come too late. It looks every 10 ms and
          // taps the first tile as soon as it exists. `evaluate` returns without waiting for the
          // timer.
          const timer = setInterval(() => {
            const tile = document.querySelector<HTMLElement>('app-device .name');
            if (!tile) return;
            clearInterval(timer);
            tile.click();
          }, 10);
        });
      // Gives a wrongly opened device the time to show itself; without the pause the title could
      // be read before it changes.
      await page.waitForTimeout(MOVING);
      await reads(title(page), /^\s*Hallway\s*$/);
      // A single step back must reach the home, which also shows that the two taps opened one view
      // and not two.
      await button(page, 'Back').click();
      await reads(title(page), 'Home');
      await button(page, 'Menu').waitFor();
      await button(page, 'Back').waitFor({ state: 'detached' });

      // An answer that never comes holds up its own page alone.
      demo.controls.delay('lost', 'get /api');
      await button(await drawer(page), 'Events').click();
      await reads(title(page), 'Events');
      // Lets the page finish moving in while its answer is still held back, so that the way home
      // is tried from a page that stands there waiting.
      await page.waitForTimeout(MOVING);
      await page.locator('app-footer').getByText('Dashboard').first().click();
      await reads(title(page), 'Home');
      await button(page, 'Edit').waitFor();
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'fingers turn the floors, leave a room and scroll the footer without opening anything',
    async run(context) {
      const { page } = context;
      await openHome(context, PHONE);
      const finger = await Finger.on(page);
      // The locator matches the tab only while it is selected, so waiting for it is the check that
      // this floor is shown.
      const second = page.getByRole('tab', { name: 'Second floor', selected: true });
      // Over a row of shortcuts the browser must not go back in its history, and a heading turns the floor too.
      await finger.swipe({ x: 60, y: 305 }, { x: 330, y: 310 });
      await page.waitForTimeout(MOVING);
      // From x 300 to 100, 200 px to the left, which leads on to the second floor. Had the swipe
      // to the right before it left the program, there would be no tab to wait for.
      await finger.swipe({ x: 300, y: 135 }, { x: 100, y: 140 });
      await second.waitFor();
      await page.waitForTimeout(MOVING);

      await page.getByText('Bedroom').first().click();
      await button(page, 'Back').waitFor();
      await page.waitForTimeout(MOVING);
      // The same movement to the right that could turn a floor here leaves the room. The second
      // floor must still be the selected one afterwards, so one swipe may not do both.
      await finger.swipe({ x: 100, y: 120 }, { x: 300, y: 125 });
      await second.waitFor();

      const box = await footer(page, 'Cameras').boundingBox();
      assert(box);
      // Moves just 12 px, from 20 to 32 px inside the label. That is little enough to be mistaken
      // for a tap, which would open the cameras; the title is read after 300 ms to catch this.
      await finger.swipe({ x: box.x + 20, y: box.y }, { x: box.x + 32, y: box.y });
      await page.waitForTimeout(300);
      await reads(title(page), 'Home');
    },
  },
  {
    name: 'by keyboard: a row follows the focus, a page takes it along, and back gives it back',
    async run(context) {
      const { page } = context;
      await openHome(context, PHONE);
      await page.locator('app-device-icon').first().focus();
      // The first shortcut has the focus already, so six presses check the six stops after it.
      // Each of them must lie within a `.shortcuts` row, or the script in the page throws.
      for (let step = 0; step < 6; step++) {
        await page.keyboard.press('Tab');
        const hidden = await page.evaluate(() => {
          const row = document.activeElement!.closest('.shortcuts')!;
          // While more than 1 px is left to scroll, the last 44 px of the row count as covered;
          // the 1 px allows for rounding. With the row's right edge at 390 the limit is then 346:
          // a shortcut ending at 350 gives 4 and fails, one ending at 340 gives -6 and passes. At
          // the end of the row the limit is 390 itself.
          const fade = row.scrollLeft + row.clientWidth < row.scrollWidth - 1 ? 44 : 0;
          const { right } = row.getBoundingClientRect();
          return document.activeElement!.getBoundingClientRect().right - (right - fade);
        });
        assert(hidden <= 0, `${hidden} px of shortcut ${step + 1} are out of sight`);
      }

      // Waits for the focus instead of reading it once, since it moves only after the view has
      // changed. The values are handed over as an argument because the function runs in the page
      // and cannot see the variables of the test.
      const focused = (selector: string, text: string) =>
        page.waitForFunction(
          ([wanted, start]) => {
            const { activeElement } = document;
            return activeElement?.matches(wanted) && activeElement.textContent.trim().startsWith(start);
          },
          [selector, text],
        );
      await page.locator('app-room .heading', { hasText: 'Kitchen' }).focus();
      await page.keyboard.press('Enter');
      await focused('app-header [role=heading]', 'Kitchen');
      assert.equal(await page.title(), 'Kitchen – Home');
      // Two buttons in turn at one place.
      await button(page, 'Edit').focus();
      // The focus is set once, before the loop. The second Enter therefore works only if 'Cancel'
      // has taken over the focus from 'Edit', and the last check needs it to return.
      for (const next of ['Cancel', 'Edit']) {
        await page.keyboard.press('Enter');
        await button(page, next).and(page.locator(':focus')).waitFor();
      }
      // The browser's own button leads to the rooms, closes what lies over them, and then leaves the program.
      await page.goBack();
      await focused('app-room .heading', 'Kitchen');
      assert.equal(await page.title(), 'Home');
      await button(page, 'Menu').click();
      await page.locator('app-navigation-drawer nav.open').waitFor();
      await page.goBack();
      await page.locator('app-navigation-drawer').waitFor({ state: 'detached' });
      await page.goBack();
      // This is the address the tab had before the program was opened, so no entry of the program
      // is left over in the history.
      await page.waitForURL('about:blank');
    },
  },
  {
    name: 'by screen reader: a press without a pointer opens a view, steps once and moves no slider',
    async run(context) {
      const { page, demo } = context;
      await openRoom(context, PHONE, 'Living room');
      const told = orders(demo);
      // Sends the mouse events straight to the element, with no pointer events before them and
      // with no position, so their coordinates are 0. A slider that took them for a real press
      // would jump to some place.
      const press = (control: Locator) =>
        control.evaluate((element) => {
          for (const type of ['mousedown', 'mouseup', 'click'])
            element.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true }));
        });
      await openDevice(page, 'Humidifier');
      await press(button(page, 'Increase Target humidity'));
      await button(page, 'Back').click();
      await page.waitForTimeout(MOVING);
      await openDevice(page, 'Television');
      await press(page.getByRole('slider', { name: 'Track position' }));
      await press(button(page, 'Events'));
      await reads(title(page), 'Events');
      // Exactly one order: if both `mousedown` and `click` counted as a step, there would be two.
      // The list for the television stays empty although its slider was pressed in the same way.
      assert.deepEqual(told('living_humidifier'), [['set_target_humidity_4', 50]]);
      assert.deepEqual(told('apple_tv_living'), []);
    },
  },
  {
    name: 'texts and icons come although their files failed at first; an icon stays when something is called like it',
    async run(context) {
      const { page } = context;
      const failed = new Set<string>();
      // For some browsers an address that has failed once has failed for good.
      await page.route('**/*.js', async (route) => {
        // The file is really fetched, so that its content decides and not its name. The route has
        // to be in place before the home is opened, or the files would be loaded already.
        const response = await route.fetch();
        const text = await response.text();
        const [part] = /<symbol id="footer-events"|Could not load quick commands/.exec(text) ?? [];
        // Every request for such a file is aborted as long as its address fits the pattern, so
        // asking again for the same address cannot help. The set keeps each mark once, however
        // often its file is tried; a size of 2 below means that both have failed.
        if (part) failed.add(part);
        if (part) await route.abort();
        else await route.fulfill({ response });
      });
      await openHome(context, PHONE);
      // A `use` whose target is missing draws nothing and has a box of width 0, so a width above 0
      // shows that the symbol was found.
      const isDrawn = () =>
        document.querySelector<SVGUseElement>('use[href="#footer-events"]')!.getBBox().width > 0;
      await page.waitForFunction(isDrawn);
      assert.equal(failed.size, 2);
      // Now two elements have the same id, and a reference by id goes to the first in the
      // document. The icon must still be drawn.
      await page.evaluate(() => (document.querySelector('app-main')!.id = 'footer-events'));
      assert(await page.evaluate(isDrawn));
      // Files that are fetched ahead may still be on their way.
      await page.unrouteAll({ behavior: 'ignoreErrors' });
    },
  },
  {
    name: 'a page whose file does not come says so, and leads to a new start',
    async run(context) {
      const { page } = context;
      await openHome(context, PHONE);
      // Set up only after the home is open, so it hits just the files that are loaded from now on.
      await page.route('**/*.js', (route) => route.abort());
      await footer(page, 'Cameras').click();
      await page.getByText('Part of the program did not load').waitFor();
      const again = button(page, 'Start again');
      await again.waitFor();
      // The new start loads the files again and would fail as well if they were still blocked.
      await page.unroute('**/*.js');
      // The wait begins before the click; the other way round, a quick load could be over before
      // anybody listens.
      await Promise.all([page.waitForEvent('load'), again.click()]);
    },
  },
  {
    name: 'what the hub wants within reach is switched in the drawer',
    async run(context) {
      const { page, demo } = context;
      await openHome(context, PHONE);
      const security = button(await drawer(page), 'Security');
      const set = async (value: boolean): Promise<void> => {
        // Not awaited yet: the promise must exist before the click, or the command could pass
        // unnoticed. It is awaited twice below, which gives the same message both times.
        const command = demo.logbook.next<{ data: object }>('post-data');
        await security.click();
        const { ident } = (await command).data as { ident: string };
        assert.deepEqual(
          [ident, ((await command).data as { value: boolean }).value],
          ['hall_security', value],
        );
        // The mark follows the hub, not the finger.
        await security.and(page.locator(`[aria-pressed=${value}]`)).waitFor();
      };
      await set(true);
      await set(false);
      await page.keyboard.press('Escape');
      await security.waitFor({ state: 'detached' });

      // Where no rooms are shown, somebody else has switched it meanwhile.
      await footer(page, 'Events').click();
      await reads(title(page), 'Events');
      // Changed at the hub while the drawer is closed. On opening, the mark must already be on,
      // and the next press must send false; a drawer that still believed in its old state would
      // send true. `security` can be used again because a locator is looked up anew each time.
      demo.home.set('hall_security', { power: true });
      await drawer(page);
      await security.and(page.locator('[aria-pressed=true]')).waitFor();
      await set(false);
    },
  },
  {
    name: 'a new device gets a room; a refusal is a notice that waits until it was read',
    async run(context) {
      const { page, demo } = context;
      await openHome(context, PHONE);
      demo.home.welcomeDevice('New lamp');
      demo.home.welcomeDevice('New socket');
      const prompt = page.getByRole('dialog', { name: 'New device detected' });
      const name = prompt.getByRole('textbox');
      await prompt.waitFor();
      // Both devices are waiting, and the prompt takes them in the order in which they came: the
      // lamp first, the socket after it is saved.
      assert.equal(await name.inputValue(), 'New lamp');

      // It is not saved without a room.
      await name.fill('Porch');
      await button(prompt, 'Save').click();
      await prompt.locator('.input-error').waitFor();

      // The filter lets other requests pass, so the promise stands for the next `put` however much
      // is asked in between. It is read only after the second attempt to save.
      const saved = demo.logbook.next<{ method: string; path: string; body: object }>(
        'request',
        ({ method }) => method === 'put',
      );
      await button(prompt, 'Choose device zone:').click();
      const last = prompt.locator('.option').last();
      // Boxes are measured on the screen, so the last room is scrolled into view first. Its lower
      // edge may touch the circle's upper edge but not pass it: 600 + 48 = 648 is fine above a
      // circle at 650.
      await last.scrollIntoViewIfNeeded();
      const [room, circle] = [await last.boundingBox(), await page.locator('.indicator').boundingBox()];
      assert(room!.y + room!.height <= circle!.y, 'the last room stands clear of the footer');
      await button(prompt, 'Kitchen').click();

      // What the hub refuses is not lost.
      const { request } = demo.home;
      demo.home.request = () => {
        throw new HubError('The lamp is asleep');
      };
      await button(prompt, 'Save').click();
      const notices = page.locator('app-error-info .notice');
      await notices.waitFor();
      assert.equal(await name.inputValue(), 'Porch');
      // `splice(0)` takes the complaints out of the logbook while reading them, so this expected
      // one is not left there.
      assert.match(demo.logbook.complaints.splice(0).join(), /The lamp is asleep/);
      demo.home.request = request;
      await button(prompt, 'Save').click();
      const { method, path, body } = await saved;
      assert.match(`${method} ${path}`, /^put \/api\/v2\/devices\/unassigned\/\d+$/);
      // The number of the room is taken over from the body, so the comparison pins the name, the
      // icon and the set of fields.
      const kitchen = (body as { zone_id: number }).zone_id;
      assert.deepEqual(body, { name: 'Porch', zone_id: kitchen, icon: 'socket' });

      // The prompt stays open and changes to the next device, so its new name is the sign that the
      // first one is done. Skipping the second leaves nothing to ask, and the prompt goes.
      await page.waitForFunction(() => document.querySelector('input')?.value === 'New socket');
      await button(prompt, 'Skip').click();
      await prompt.waitFor({ state: 'detached' });

      // Hidden after three seconds, and still in the list behind the lit icon.
      await notices.waitFor({ state: 'detached' });
      const icon = page.getByRole('button', { name: /^Notifications/ });
      await page.locator('app-connection-status.highlight').waitFor();
      // They make room for whoever goes back, or opens the menu below them.
      for (const leave of [() => page.goBack(), () => button(page, 'Menu').click()]) {
        await icon.click();
        await notices.waitFor();
        await leave();
        await notices.waitFor({ state: 'detached' });
      }
      await icon.click();
      await button(notices, 'Close').click();
      await notices.waitFor({ state: 'detached' });
      // Closing the notice counts as having read it, and the icon is no longer lit. Merely hiding
      // it, as in the loop above, keeps it in the list.
      assert.equal(await page.locator('app-connection-status.highlight').count(), 0);
    },
  },
  {
    name: 'from one hub to another, and back to the list without a choice',
    async run(context) {
      const { page, demo } = context;
      const lake = await startLakeHouse(context);
      // The second hub is stopped in `finally`, so it does not keep running when a step in between
      // fails.
      try {
        await openHome(context, WIDE);
        await openLakeHouse(context, lake);
        await reads(title(page), 'Lake house');

        const menu = await drawer(page);
        await button(menu, 'About').click();
        await reads(title(page), 'About');
        await button(await drawer(page), 'Change server').click();
        const home = button(page, 'Home');
        await home.waitFor();
        await page.keyboard.press('Escape');
        await home.waitFor({ state: 'detached' });
        await reads(title(page), 'About');
        assert.equal(await page.locator('app-header app-up-down').count(), 0);

        await button(await drawer(page), 'Change server').click();
        await home.waitFor();
        // Closed and opened again before it was gone.
        await title(page).getByRole('button').dblclick();
        // Counted before the choice, since earlier sign-ins are in the logbook too. The half
        // second after the sign-in gives a second connection the time to turn up; then the count
        // must have grown by exactly one.
        const before = demo.logbook.of('authenticate').length;
        const signedIn = demo.logbook.next('authenticate');
        await home.click();
        await signedIn;
        await reads(title(page), 'Home');
        await page.waitForTimeout(500);
        assert.equal(demo.logbook.of('authenticate').length, before + 1, 'one connection for one choice');

        // Edit mode ends with its home, and the next one has the button again.
        await button(page, 'Edit').click();
        await button(page, 'Cancel').waitFor();
        await button(await drawer(page), 'Change server').click();
        await button(page, 'Lake house').click();
        await button(page, 'Edit').waitFor();
        // An element with opacity 0 still counts as visible for `waitFor`, so the button's opacity
        // is read separately.
        await page.waitForFunction(
          () => getComputedStyle(document.getElementById('header-button-edit')!).opacity === '1',
        );
      } finally {
        await lake.stop();
      }
    },
  },
  {
    name: 'light by day and dark by night, and room for what stands beside the page',
    async run(context) {
      const { page } = context;
      const settings = { theme: 'dark', themeChange: true, localization: 'en', animation: true };
      // Runs before the page's own scripts, so the settings are there when the program first reads
      // them. They ask for the dark theme, but with `themeChange` on the hour decides: at noon the
      // body has to be light.
      await page.addInitScript(
        (text) => localStorage.setItem('smart-home-settings', text),
        JSON.stringify(settings),
      );
      const noon = new Date();
      noon.setHours(12, 0, 0, 0);
      // The clock has to be replaced before the home is opened, so that the program starts with
      // noon and its timers follow the replaced clock.
      await page.clock.install({ time: noon });
      await openHome(context, WIDE);
      await page.locator('body.light').waitFor();
      await page.getByText('Living room').first().click();
      const rooms = page.getByRole('navigation').filter({ hasText: 'Grounds' });
      await button(rooms, 'Terrace').click();
      await reads(title(page), 'Terrace');
      await page.setViewportSize({ width: 899, height: 800 });
      await rooms.waitFor({ state: 'detached' });

      // Ten hours after noon is 22:00. The theme must change through the program's own timers,
      // without loading the page again.
      await page.clock.fastForward('10:00:00');
      await page.locator('body.dark').waitFor();
    },
  },
  {
    name: 'a lost hub shows everywhere, and comes back by itself',
    async run(context) {
      const { page, demo } = context;
      await openHome(context, PHONE);
      await button(page, 'Edit').click();
      await demo.controls.hub('off');
      await page.getByRole('button', { name: 'No connection' }).waitFor();
      // Nothing but this leads out of edit mode.
      await button(page, 'Cancel').click();
      await page.locator('app-footer .disconnected').waitFor();
      assert.equal(await button(page, 'Edit').count(), 0);
      // Six visits without a connection, three to each view. Whatever they would ask the hub piles
      // up until it returns, which is what the count at the end is about.
      for (const view of ['Cameras', 'Events', 'Cameras', 'Events', 'Cameras', 'Events']) {
        await footer(page, view).click();
        await reads(title(page), view);
      }
      const questions = () =>
        demo.logbook.of<{ path: string }>('request').filter(({ path }) => path === '/version').length;
      // Taken while the hub is still off, so the difference covers only what is asked once it is
      // back. If each of the six visits asked for itself, the difference would be at least 6 and
      // over the limit of 4.
      const before = questions();
      await demo.controls.hub('on');
      // It is looked for every ten seconds.
      await page.getByRole('button', { name: /Connected/ }).waitFor({ timeout: 15_000 });
      // Late questions must have time to arrive, because the count is read only once.
      await page.waitForTimeout(1500);
      // What each page wanted to know meanwhile is asked once.
      assert(questions() - before <= 4, `${questions() - before} questions for the version`);
    },
  },
];
