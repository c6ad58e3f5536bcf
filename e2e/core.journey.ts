import assert from 'node:assert/strict';
import { createServer } from 'node:http';
import type { Locator, Page } from 'playwright-core';
import { Server } from 'socket.io';
import { close, listen } from '../demo/http';
import { SOCKETS } from '../demo/hub/hub-server';
import type { Demo } from '../demo/demo';
import { agreeToLink, openKnownHome } from './home';
import type { Journey, JourneyContext } from './run';

const LIGHT = 'hall_light';
/** Within 10 s a lost hub is looked for again, and the relay in its place. */
const FOUND_AGAIN = { timeout: 15_000 };

const status = (page: Page, text: string): Locator => page.getByRole('button', { name: text });
const direct = (page: Page): Locator => status(page, 'Connected directly');
const light = (page: Page, on: boolean): Locator =>
  page.getByRole('button', { name: 'Toggle power: Light', pressed: on });

async function open(context: JourneyContext): Promise<void> {
  await openKnownHome(context);
  await direct(context.page).waitFor();
}

async function openHall(context: JourneyContext): Promise<void> {
  await open(context);
  await context.page.getByText('Hallway').first().click();
  await light(context.page, true).waitFor();
}

/** By which way the commands for the light came. */
const ways = (demo: Demo): string[] =>
  demo.logbook.received
    .filter(({ event, payload }) => event === 'post-data' && JSON.stringify(payload).includes(LIGHT))
    .map(({ transport }) => transport);

export const journeys: Journey[] = [
  {
    name: 'what happens at home is seen, also what happened while the line was cut',
    async run(context) {
      const { page, demo } = context;
      await openHall(context);
      demo.home.set(LIGHT, { power: false });
      await light(page, false).waitFor();

      demo.controls.drop();
      demo.home.set(LIGHT, { power: true });
      await light(page, true).waitFor();
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'through the relay while the hub is out of reach, and directly again when it is back',
    async run(context) {
      const { page, demo } = context;
      await openHall(context);
      await demo.controls.hub('unreachable');
      await status(page, 'Connected to the home through the cloud').waitFor(FOUND_AGAIN);
      await light(page, true).click();
      await light(page, false).waitFor();

      await demo.controls.hub('on');
      await direct(page).waitFor(FOUND_AGAIN);
      await light(page, false).click();
      await light(page, true).waitFor();
      assert.deepEqual(ways(demo), ['cloud', 'local']);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'whoever answers at the home’s address without its key is given no command, and the person hears of him',
    async run(context) {
      const { page, demo, base } = context;
      await open(context);
      // The next start knows how the home speaks.
      await page.getByText('Living room').first().waitFor();
      await page.waitForTimeout(1000);
      await demo.controls.hub('off');
      const heard: string[] = [];
      const http = createServer();
      const stranger = new Server(http, SOCKETS);
      stranger.on('connection', (socket) =>
        socket.onAny((event: string) => {
          heard.push(event);
          if (event !== 'authenticate') return;
          socket.emit('authenticate', { user_id: 1 });
          socket.emit('channels', { data: { ident: 'front_door', command: 'lock' }, encrypt: false });
        }),
      );
      await listen(http, demo.hubServer.port);
      await page.goto(base);
      await page.locator('.notice', { hasText: 'does not know the key' }).waitFor(FOUND_AGAIN);
      assert.deepEqual([...new Set(heard)], ['authenticate']);

      stranger.disconnectSockets(true);
      await close(http);
      await demo.controls.hub('on');
      await direct(page).waitFor(FOUND_AGAIN);
    },
  },
  {
    name: 'a phone that has just woken up finds its line dead: a tap reaches the hub, and without one it signs in anew',
    async run(context) {
      const { page, demo } = context;
      await page.addInitScript(() => {
        const { now } = Date;
        Date.now = () => now() + Number(document.documentElement.dataset['slept'] ?? 0);
      });
      await openHall(context);
      await page.evaluate(() => (document.documentElement.dataset['slept'] = '90000'));
      const command = demo.logbook.next('post-data');
      await light(page, true).click();
      await command;
      await light(page, false).waitFor();
      await page.waitForTimeout(6000);
      await light(page, false).waitFor();

      const signIn = demo.logbook.next('authenticate');
      await page.evaluate(() => {
        document.documentElement.dataset['slept'] = '180000';
        document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
      });
      await signIn;
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'a token that expired overnight is renewed once for two windows, and nobody notices',
    async run(context) {
      const { page, demo, base } = context;
      await open(context);
      const other = await page.context().newPage();
      await other.goto(base);
      await direct(other).waitFor();
      // Closed overnight: a page that is still open would use the refresh token up.
      const windows = [page, other];
      await Promise.all(windows.map((window) => window.goto('about:blank')));
      demo.controls.expire();
      await Promise.all(windows.map((window) => window.goto(base)));
      for (const window of windows) {
        await window.getByText('Living room').first().waitFor();
        await direct(window).waitFor();
        assert.equal(await window.locator('app-error-info .notice').count(), 0);
      }
      assert.equal(demo.logbook.of('GET /site/v2/user/refresh').length, 1);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'a cloud that has no new token to give for a moment keeps nobody out for longer',
    async run(context) {
      const { page, demo, base } = context;
      await open(context);
      await page.goto('about:blank');
      demo.controls.expire();
      const nothing = { json: null, headers: { 'Access-Control-Allow-Origin': '*' } };
      const refresh = `${demo.cloudUrl}/site/v2/user/refresh`;
      await page.context().route(refresh, (route) => route.fulfill(nothing), { times: 1 });
      await page.goto(base);
      await direct(page).waitFor({ timeout: 30_000 });
    },
  },
  {
    name: 'a page that is reloaded or closed while its token is renewed stays signed in',
    async run(context) {
      const { page, demo, base } = context;
      const REFRESH = 'GET /site/v2/user/refresh';
      await open(context);
      const browser = await page.context().newCDPSession(page);
      await browser.send('ServiceWorker.enable');
      demo.controls.delay(500, REFRESH);
      const askForTokens = async () => {
        await page.goto('about:blank');
        demo.controls.expire();
        const asked = demo.logbook.next(REFRESH);
        await page.goto(base);
        await asked;
      };

      await askForTokens();
      await page.reload();
      await direct(page).waitFor();

      await askForTokens();
      await page.goto('about:blank');
      // By then the answer has come, and the browser has put everything away.
      await page.waitForTimeout(1000);
      await browser.send('ServiceWorker.stopAllWorkers');
      await page.goto(base);
      await direct(page).waitFor();
      assert.equal(demo.logbook.of(REFRESH).length, 2);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'a wrong key is told and opens nothing; the right one does',
    async run({ page, demo, base }) {
      const follow = (link: string) => page.goto(new URL(`?${link}`, base).href);
      await follow(demo.link({ localization: 'en', key: 'ab'.repeat(32) }));
      await page.getByText('The hub does not know this login and key').waitFor();
      await status(page, 'No connection').waitFor();
      const heard = new Set(demo.logbook.received.map(({ event }) => event));
      assert.deepEqual(
        [...heard].filter((event) => !event.startsWith('GET ')),
        ['authenticate'],
      );

      await follow(demo.link({ localization: 'en' }));
      await agreeToLink(page);
      await page.getByText('Living room').first().waitFor();
      await direct(page).waitFor();
    },
  },
];
