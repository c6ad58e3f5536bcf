import assert from 'node:assert/strict';
import type { Locator, Page } from 'playwright-core';
import { HubError } from '../demo/contract';
import {
  button,
  DESKTOP,
  middle,
  MOVING,
  openDevice,
  openHome,
  openRoom,
  orders,
  PHONE,
  TABLET,
} from './home';
import { Finger } from './kit/finger';
import type { Journey } from './run';

const names = (page: Page): Promise<string[]> => page.locator('app-device .name').allTextContents();

export const journeys: Journey[] = [
  {
    name: 'a tile switches, dims, and takes back what the hub refuses',
    async run(context) {
      const { page, demo } = context;
      await openRoom(context, DESKTOP, 'Living room');
      const told = orders(demo);

      const lamp = button(page, 'Toggle power: Floor lamp');
      demo.controls.delay(1500, 'post-data');
      await lamp.click();
      await lamp.and(page.locator('.pending[aria-pressed=false]')).waitFor();
      await lamp.click({ force: true });
      await page.locator('.power.pending').waitFor({ state: 'detached' });
      assert.deepEqual(told('living_floor_lamp'), [['power', false]], 'a second tap waits for the answer');
      demo.controls.prompt();

      await button(page, 'Controls: Chandelier').click();
      const range = page.getByRole('slider', { name: 'Chandelier: Brightness' });
      const box = await range.boundingBox();
      assert(box);
      await page.mouse.move(box.x + box.width * 0.8, box.y + 20);
      await page.mouse.down();
      await page.mouse.move(box.x + box.width * 0.3, box.y + 300, { steps: 8 });
      await page.mouse.up();
      await range.and(page.locator('[aria-valuenow="30"]:not([aria-disabled])')).waitFor();
      assert.deepEqual(told('living_chandelier'), [['set_brightness', 30]]);
      // Keys do not wait for the command that runs.
      demo.controls.delay(1000, 'post-data');
      for (const _ of [1, 2, 3]) await range.press('ArrowRight');
      await range.and(page.locator('[aria-valuenow="33"]')).waitFor();
      const isFree = await button(page, 'Toggle power: Chandelier').evaluate((power) => {
        const { x, y } = power.getBoundingClientRect();
        return power.contains(document.elementFromPoint(x + 10, y + 10));
      });
      assert(isFree, 'nor does the rest of the tile');
      await page.waitForTimeout(1200);
      assert.deepEqual(told('living_chandelier'), [
        ['set_brightness', 31],
        ['set_brightness', 33],
      ]);
      demo.controls.prompt();

      const player = button(page, 'Toggle power: Record player');
      await player.click();
      await page.getByText('Command failed', { exact: true }).waitFor();
      assert.equal(await player.getAttribute('aria-pressed'), 'false');
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'steps are sent when they are over, and switch the "off" flag off first',
    async run(context) {
      const { page, demo } = context;
      await openRoom(context, PHONE, 'Living room');
      await openDevice(page, 'Humidifier');
      const told = orders(demo);
      const finger = await Finger.on(page);
      const more = await middle(button(page, 'Increase Target humidity'));

      for (const _ of [1, 2, 3]) await finger.tap(more);
      await page.waitForTimeout(1200);
      assert.deepEqual(told('living_humidifier'), [['set_target_humidity_4', 60]]);

      // Who has second thoughts while a command runs goes on from what is shown.
      const less = await middle(button(page, 'Decrease Target humidity'));
      demo.controls.delay(2000, 'post-data');
      for (const point of [more, less]) {
        await finger.tap(point);
        await page.waitForTimeout(800);
      }
      demo.controls.prompt();
      assert.deepEqual(told('living_humidifier'), [
        ['set_target_humidity_4', 65],
        ['set_target_humidity_4', 60],
      ]);

      // A thumb that scrolls sets nothing, wherever it lands.
      await page.setViewportSize({ ...PHONE, height: 480 });
      const card = page.locator('app-device-view .scroll');
      await card.evaluate((area) => area.scrollTo(0, 0));
      const thumb = await middle(button(page, 'Increase Target humidity'));
      await finger.swipe(thumb, { x: thumb.x, y: thumb.y - 90 });
      await page.waitForTimeout(600);
      assert.ok((await card.evaluate((area) => area.scrollTop)) > 40);
      await page.setViewportSize(PHONE);
      assert.deepEqual(told('living_humidifier'), []);

      // Whoever changes his mind within the pause, also while it is off already.
      for (const _ of [1, 2]) {
        await button(page, 'Off').evaluate((off: HTMLElement) => {
          off.parentElement!.querySelector('button')!.click();
          off.click();
        });
        await button(page, 'Off').and(page.locator('[aria-pressed=true]')).waitFor();
        await page.locator('.stepper b').getByText('60').waitFor({ timeout: 3000 });
      }
      await page.waitForTimeout(600);
      await finger.down(more);
      await page.waitForTimeout(1250);
      await finger.up();
      await page.waitForTimeout(1200);
      assert.deepEqual(told('living_humidifier'), [
        ['force_off_target_humidity_4', true],
        ['force_off_target_humidity_4', false],
        ['set_target_humidity_4', 70],
      ]);

      // A value that still waits goes out although the screen has been left.
      await button(page, 'Decrease Target humidity').press('Enter');
      await button(page, 'Back').click();
      await page.waitForTimeout(1000);
      assert.deepEqual(told('living_humidifier'), [['set_target_humidity_4', 65]]);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'tiles and rooms stand where mouse, finger and keys put them, unless the hub refuses',
    async run(context) {
      const { page, demo } = context;
      await openRoom(context, TABLET, 'Study');
      const before = await names(page);
      const handle = (index: number) => page.locator('.editing .handle').nth(index);
      const drag = async (from: Locator, to: Locator) => {
        const [start, end] = [await middle(from), await middle(to)];
        await page.mouse.move(start.x, start.y);
        await page.mouse.down();
        await page.mouse.move(end.x, end.y, { steps: 4 });
        await page.mouse.up();
      };
      const ready = () => page.waitForTimeout(1000);
      // The page also asks by itself, for what is new.
      const change = <Body>() => demo.logbook.next<{ body: Body }>('request', ({ body }) => Boolean(body));

      // The first two tiles belong to one device.
      await button(page, 'Edit').click();
      await ready();
      const { request } = demo.home;
      demo.home.request = () => {
        throw new HubError('Not now');
      };
      let asked = change<{ positions: unknown[] }>();
      await drag(handle(0), handle(1));
      const { body } = await asked;
      assert.deepEqual(body.positions.slice(0, 2), [
        { device_id: 2101, identifier: 'key-1', position: 1 },
        { device_id: 2101, identifier: 'key-2', position: 0 },
      ]);
      await ready();
      assert.deepEqual(await names(page), before, 'refused');

      demo.home.request = request;
      demo.logbook.complaints.length = 0;
      asked = change();
      await drag(handle(0), handle(1));
      assert.deepEqual((await asked).body, body, 'the same drag asks again');
      await ready();
      await button(page, 'Cancel').click();
      await ready();
      assert.deepEqual(await names(page), [before[1], before[0], ...before.slice(2)]);

      await button(page, 'Back').click();
      await ready();
      await button(page, 'Edit').click();
      await ready();
      const finger = await Finger.on(page);
      const ordered = change<{ items: Record<string, number> }>();
      await finger.swipe(await middle(handle(0)), await middle(handle(1)));
      const { items } = (await ordered).body;
      assert.deepEqual([items['15'], items['13']], [1, 0]);
      await button(page, 'Edit').waitFor();
      const first = page.locator('.room-container .heading').first();
      assert.equal(await first.textContent(), 'Kitchen');

      // Arrows go on from where the card is by now.
      await button(page, 'Edit').click();
      await ready();
      await first.focus();
      for (const place of [1, 2]) {
        const moved = change<{ items: Record<string, number> }>();
        await page.keyboard.press('ArrowRight');
        assert.equal((await moved).body.items['13'], place);
        await page.getByText(`${place + 1} / `).waitFor({ state: 'attached' });
      }
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'a shortcut takes back what the hub refuses, and leads to more when it is held; a finger turns devices',
    async run(context) {
      const { page, demo } = context;
      await openRoom(context, PHONE, 'Living room');
      const finger = await Finger.on(page);
      await openDevice(page, 'Chandelier');
      const title = page.locator('app-header').getByText('Floor lamp');
      await finger.swipe({ x: 300, y: 170 }, { x: 80, y: 175 });
      await title.waitFor();
      await page.waitForTimeout(MOVING);
      await finger.swipe({ x: 80, y: 170 }, { x: 300, y: 175 });
      await title.waitFor({ state: 'detached' });
      await button(page, 'Back').click();
      await page.waitForTimeout(MOVING);
      await button(page, 'Back').click();
      await page.waitForTimeout(MOVING);

      const told = orders(demo);
      // The name belongs to it, too.
      await finger.down(await middle(button(page, 'Floor lamp').locator('.label')));
      await page.waitForTimeout(1100);
      await finger.up();
      const menu = page.getByRole('dialog', { name: 'Floor lamp' });
      await button(menu, 'Power').click();
      await menu.locator('app-switcher button').first().click();
      await page.waitForTimeout(300);
      assert.deepEqual(told('living_floor_lamp'), [['power', false]]);
      demo.home.set('living_floor_lamp', { power: true });
      await button(menu, 'on').and(page.locator('[aria-pressed=true]')).waitFor();
      await button(menu, 'Close').click();
      await menu.waitFor({ state: 'detached' });
      await finger.swipe({ x: 340, y: 220 }, { x: 60, y: 225 });
      await page.getByRole('heading', { name: 'Bedroom' }).waitFor();
      await page.waitForTimeout(MOVING);
      await finger.swipe({ x: 60, y: 220 }, { x: 340, y: 225 });
      await page.getByRole('heading', { name: 'Living room' }).waitFor();
      await page.waitForTimeout(MOVING);

      const player = button(page, /^Record player/);
      await player.press('Enter');
      await player.and(page.locator('[aria-pressed=true]')).waitFor();
      await player.locator('.mark').waitFor();
      await player.and(page.locator('[aria-pressed=false]')).waitFor();
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'who taps twice before a page has come to rest stands where the last tap led, with a way back',
    async run(context) {
      const { page } = context;
      await openHome(context, DESKTOP);
      const rooms = page.getByRole('navigation').filter({ hasText: 'Grounds' });
      await page.locator('.room-container').getByText('Living room').dispatchEvent('click');
      await button(rooms, 'Study').dispatchEvent('click');
      await page.waitForTimeout(MOVING);
      await page.locator('app-header').getByText('Study').waitFor();
      const lamp = button(page, /^Open device: Lamp\./);
      await lamp.click();
      await button(page, 'Edit').dispatchEvent('click');
      await page.waitForTimeout(MOVING);
      await button(page, 'Back').click();
      await lamp.waitFor();
      await page.waitForTimeout(MOVING);
      await button(page, 'Back').click();
      await page.locator('.room-container').getByText('Kitchen').dispatchEvent('click');
      const card = page.locator('app-toolbar-extension').getByRole('group', { name: 'Kitchen' });
      assert.doesNotMatch(await card.innerText(), /Voltage/, 'only the study measures it');
    },
  },
  {
    name: 'an alarm is told in words on card, tile and screen; a device that is away takes no command',
    async run(context) {
      const { page, demo } = context;
      const { home } = demo;
      home.stop();
      const say = home.snapshot.bind(home);
      home.snapshot = (event) =>
        event === 'room-sensors' ? { measures: {}, items: [], force: true } : say(event);
      await openRoom(context, PHONE, 'Bathroom');
      await page.getByRole('group', { name: 'Bathroom' }).getByText('Leak: Leak sensor').waitFor();
      await button(page, 'Open device: Leak sensor. Connected. Leak').waitFor();
      await openDevice(page, 'Leak sensor');
      const notice = page.getByRole('main').getByRole('status');
      await notice.getByText('Leak', { exact: true }).waitFor();
      await page.locator('app-device-view-info').getByText('On', { exact: true }).waitFor();
      for (const _ of [1, 2]) {
        await button(page, 'Back').click();
        await page.waitForTimeout(MOVING);
      }
      const bathroom = page.getByRole('group', { name: 'Bathroom', exact: true });
      await bathroom.getByRole('heading', { name: /Leak: Leak sensor/ }).waitFor();
      await button(bathroom, 'Light').waitFor();

      await page.locator('.room-container').getByText('Living room').click();
      await page.waitForTimeout(MOVING);
      const first = await page.locator('app-device').first().boundingBox();
      assert(first && first.y < 130, 'no sensor says anything: there is no card for them');
      await openDevice(page, 'Speaker');
      await notice.getByText('The device is offline').waitFor();
      await button(page, 'Turn on').and(page.locator(':disabled')).waitFor();
    },
  },
  {
    name: 'what another phone chooses, renames or moves is so on the open pages',
    async run(context) {
      const { page, demo } = context;
      const ask = (method: string, path: string, body = {}) =>
        demo.home.request(method, path, body, demo.user);
      const { devices } = ask('get', '/api/v3/devices/list') as { devices: { id: number; ident: string }[] };
      const change = (ident: string, body: object) =>
        ask('put', `/api/v3/devices/${devices.find((device) => device.ident === ident)!.id}`, body);

      await openRoom(context, PHONE, 'Boiler room');
      await openDevice(page, 'Boiler');
      // Also after a choice made here.
      const switched = demo.logbook.next('post-data');
      await page.getByRole('tab', { name: 'Hot water' }).click();
      await switched;
      await page.getByRole('tab', { name: 'Hot water', selected: true }).waitFor();
      await page.waitForTimeout(MOVING);
      demo.home.set('boiler', { section: 'heating' });
      await page.getByRole('tab', { name: 'Heating', selected: true }).waitFor();
      change('boiler', { name: 'Heater' });
      change('bath_leak', { zone_id: 12 });
      await page.locator('app-header').getByText('Heater').waitFor();
      for (const _ of [1, 2]) {
        await button(page, 'Back').click();
        await page.waitForTimeout(MOVING);
      }
      await button(page, 'Heater').waitFor();
      await page.getByRole('heading', { name: /Leak: Leak sensor/ }).waitFor();
      await page.getByRole('heading', { name: 'Bathroom', exact: true }).waitFor();

      // The room goes while its tiles are being sorted.
      await page.getByRole('heading', { name: 'Kitchen' }).click();
      await page.waitForTimeout(MOVING);
      await button(page, 'Edit').click();
      await button(page, 'Cancel').waitFor();
      ask('delete', '/api/v2/zones/13');
      demo.controls.notice('device-update');
      await button(page, 'Menu').waitFor();
      await page.getByRole('heading', { name: 'Kitchen' }).waitFor({ state: 'detached' });
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'while the home is out of reach one line says so, and a tap is answered at once',
    async run(context) {
      const { page, demo } = context;
      await openHome(context, PHONE);
      const told = orders(demo);
      const place = await middle(button(page, 'Floor lamp'));
      await demo.controls.hub('off');
      const line = page.getByRole('status').getByText('No connection to the home');
      await line.waitFor();
      const lamp = button(page, /^Floor lamp/);
      await lamp.click();
      await button(page, 'Floor lamp. Command failed')
        .and(page.locator('[aria-pressed=true]'))
        .waitFor({ timeout: 1000 });

      // What moves up when the line goes takes no tap that was on its way.
      const hit = page.locator('app-connection-line').evaluate(
        (element, { x, y }) =>
          new Promise((resolve) => {
            new MutationObserver(() => resolve(document.elementFromPoint(x, y)?.localName)).observe(element, {
              childList: true,
            });
          }),
        place,
      );
      await demo.controls.hub('on');
      await line.waitFor({ state: 'detached', timeout: 20_000 });
      assert.equal(await hit, 'app-content');
      await button(page, 'Floor lamp').waitFor();
      assert.deepEqual(told('living_floor_lamp'), [], 'and is not sent later');
      const command = demo.logbook.next('post-data');
      await button(page, 'Floor lamp').click();
      await command;
    },
  },
  {
    name: 'large text, low windows and colours of the system leave every reading and every state to be seen',
    async run(context) {
      const { page } = context;
      await openRoom(context, { width: 360, height: 740 }, 'Living room');
      const cut = () =>
        page
          .locator('app-room-icons .value, app-room-icons .value *, app-device .reading b, app-footer .label')
          .evaluateAll((values) =>
            values
              .filter(({ scrollWidth, clientWidth }) => clientWidth > 0 && scrollWidth > clientWidth + 1)
              .map(({ textContent }) => textContent),
          );
      const lineHeight = () =>
        page
          .locator('app-device .reading span')
          .first()
          .evaluate((name) => parseFloat(getComputedStyle(name).lineHeight));
      const normal = await lineHeight();
      for (const size of [1, 1.5, 2]) {
        await page.addStyleTag({ content: `html { font-size: ${100 * size}% }` });
        assert.deepEqual(
          [await cut(), await lineHeight()],
          [[], normal * size],
          `text of ${size} times the size`,
        );
      }

      // On its side the sensors scroll away with the rest.
      await page.setViewportSize({ width: 740, height: 360 });
      const first = page.locator('app-device').first();
      await first.scrollIntoViewIfNeeded();
      await page.getByText('Temperature').first().waitFor();
      await page.locator('.frame.current').evaluate((frame) => frame.scrollTo(0, 400));
      assert((await middle(page.locator('app-room'))).y < 0);

      await page.setViewportSize(PHONE);
      await button(page, 'Back').click();
      await page.waitForTimeout(MOVING);
      assert.deepEqual(await cut(), [], 'on the cards at 200 %');
      await page.emulateMedia({ forcedColors: 'active' });
      const ground = (name: string) =>
        button(page, name).evaluate((element) => getComputedStyle(element).backgroundColor);
      assert.notEqual(await ground('Floor lamp'), await ground('Backlight'));
    },
  },
];
