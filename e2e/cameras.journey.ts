import assert from 'node:assert/strict';
import type { Locator, Page, WebSocketRoute } from 'playwright-core';
import type { Demo } from '../demo/demo';
import { Finger } from './kit/finger';
import { MOVING, openHome, openKnownHome, openLakeHouse, PHONE, startLakeHouse, WIDE } from './home';
import type { Journey, JourneyContext } from './run';

interface Command {
  path: string;
  data: { ident: string; command: string; value?: unknown; id?: string };
}

async function openCameras(context: JourneyContext, size = PHONE): Promise<void> {
  const { page } = context;
  await openHome(context, size);
  await showCameras(page);
}

async function showCameras(page: Page): Promise<void> {
  await page.locator('app-footer').getByText('Cameras').last().click();
  await camera(page, 'Gate camera').waitFor();
  await page.waitForTimeout(MOVING);
}

const camera = (page: Page, name: string): Locator => page.getByRole('group', { name });
const player = (page: Page, name: string): Locator =>
  page.locator('app-camera').filter({ has: camera(page, name) });

/** Its controls hide by themselves. */
async function press(page: Page, name: string, label: string): Promise<void> {
  const button = camera(page, name).getByRole('button', { name: label, exact: true });
  if (!(await button.isVisible())) await camera(page, name).click({ position: { x: 150, y: 50 } });
  await button.click();
}

const commands = (demo: Demo, command: string): Command[] =>
  demo.logbook.of<Command>('post-data').filter(({ data }) => data.command === command);

const nextCommand = (demo: Demo, command: string): Promise<Command> =>
  demo.logbook.next<Command>('post-data', ({ data }) => data.command === command);

/** The picture goes on: a video's time, a canvas's points, an image that has something to show. */
async function moves(page: Page, name: string): Promise<void> {
  const live = player(page, name).locator('video, canvas, app-camera-stream img').last();
  const look = () =>
    live.evaluate((element) => {
      if (element instanceof HTMLVideoElement) return element.readyState > 2 ? element.currentTime : 0;
      if (element instanceof HTMLImageElement) return element.naturalWidth && performance.now();
      const { width, height } = element as HTMLCanvasElement;
      const points = (element as HTMLCanvasElement).getContext('2d')!.getImageData(0, 0, width, height).data;
      return points.reduce((sum, point, at) => (sum + point * (at % 251)) % 1e9, 0);
    });
  const start = Date.now();
  for (let first = 0; ;) {
    const now = await look();
    if (first && now && now !== first) return;
    first ||= now;
    assert(Date.now() - start < 25_000, `${name} stands still`);
    await page.waitForTimeout(250);
  }
}

export const journeys: Journey[] = [
  {
    name: 'cameras of each kind play, survive a lost connection, and leave nothing behind',
    film: true,
    async run(context) {
      const { page, demo } = context;
      const films = new Set<string>();
      page.on('websocket', (socket) => {
        if (!socket.url().includes('jsmpeg')) return;
        films.add(socket.url());
        socket.on('close', () => films.delete(socket.url()));
      });
      await openCameras(context);
      const kinds = ['Gate camera', 'Entrance camera', 'Garage camera', 'Baby monitor'];
      const power = nextCommand(demo, 'power');
      for (const name of kinds) await press(page, name, 'Play');
      assert.deepEqual((await power).data, { ident: 'gate_camera', command: 'power', value: true });
      for (const name of kinds) await moves(page, name);

      await demo.controls.hub('unreachable');
      await page.getByRole('button', { name: 'No connection' }).waitFor();
      await demo.controls.hub('on');
      for (const name of kinds) await moves(page, name);

      // In and out of the whole screen, where also the keyboard's way leads back.
      const entrance = player(page, 'Entrance camera');
      await press(page, 'Entrance camera', 'Full screen');
      await page.locator('app-footer').waitFor({ state: 'detached' });
      assert.deepEqual(await entrance.boundingBox(), { x: 0, y: 0, ...PHONE });
      await page.keyboard.press('Escape');
      await page.locator('app-footer').waitFor();
      await press(page, 'Garage camera', 'Pause');
      await player(page, 'Garage camera').locator('app-camera-stream').waitFor({ state: 'detached' });

      await page.locator('app-footer').getByText('Dashboard').first().click();
      await page.locator('app-camera').first().waitFor({ state: 'detached' });
      await page.waitForTimeout(1000);
      assert.equal(films.size, 0);
      const off = commands(demo, 'power').filter(({ data }) => data.value === false);
      const stopped = off.map(({ data }) => data.ident);
      assert.deepEqual(stopped, ['gate_camera', 'nursery_camera'], 'also what was on before');
      const asked = () =>
        demo.logbook.received.filter(({ event }) => /stream|mjpeg|preview/.test(event)).length;
      const before = asked();
      await page.waitForTimeout(2500);
      assert.equal(asked(), before);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'a recorder falls silent or sends nothing: the last picture does not pass for a live one, until it goes on',
    film: true,
    async run(context) {
      const { page, demo } = context;
      let isSilent = false;
      let asked = 0;
      await page.routeWebSocket(/jsmpeg/, (line) => {
        line.connectToServer().onMessage((piece) => {
          if (!isSilent) line.send(piece);
        });
      });
      await page.route(/\d\.ts/, (route) => {
        asked++;
        return isSilent ? route.fulfill({ body: '' }) : route.continue();
      });
      await openCameras(context);
      const kinds = ['Gate camera', 'Entrance camera'];
      for (const name of kinds) await press(page, name, 'Play');
      for (const name of kinds) await moves(page, name);
      isSilent = true;
      asked = 0;
      const waits = (name: string) => player(page, name).locator('app-loader svg');
      for (const name of kinds) await waits(name).waitFor({ timeout: 20_000 });
      assert(asked < 20, `${asked} requests for one piece`);
      isSilent = false;
      for (const name of kinds) await moves(page, name);
      for (const name of kinds) await waits(name).waitFor({ state: 'detached' });
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'another hub in the middle of the streams: none goes on, and nobody there hears of them',
    film: true,
    async run(context) {
      const { page, demo } = context;
      // It knows the same cameras.
      const lake = await startLakeHouse(context);
      try {
        await openHome(context, WIDE);
        await openLakeHouse(context, lake);
        await openCameras(context);
        const film = page.waitForEvent('websocket', (socket) => socket.url().includes('jsmpeg'));
        const kinds = ['Gate camera', 'Entrance camera', 'Garage camera'];
        for (const name of kinds) await press(page, name, 'Play');
        for (const name of kinds) await moves(page, name);

        const before = lake.logbook.received.length;
        const asked: string[] = [];
        await page.getByRole('button', { name: 'Menu' }).click();
        await page.getByRole('button', { name: 'Change server' }).click();
        await page.getByRole('button', { name: 'Lake house' }).first().click();
        await page.locator('app-camera').first().waitFor({ state: 'detached' });
        page.on('request', (request) => asked.push(request.url()));
        await page.getByRole('button', { name: 'Connected directly' }).waitFor();
        await page.waitForTimeout(1500);
        assert((await film).isClosed());
        assert.deepEqual(
          asked.filter((address) => /stream|mjpeg|preview/.test(address)),
          [],
        );
        const heard = lake.logbook.received.slice(before).filter(({ event }) => event === 'post-data');
        assert.deepEqual(heard, []);
        assert.deepEqual([...demo.logbook.complaints, ...lake.logbook.complaints], []);
      } finally {
        await lake.stop();
      }
    },
  },
  {
    name: 'a film outlives its token, no foreign server hears who watches it, and its camera goes off again',
    film: true,
    async run(context) {
      const { page, demo } = context;
      demo.home.set('gate_camera', { power: false });
      await page.setViewportSize(PHONE);
      await openKnownHome(context);
      await showCameras(page);
      await press(page, 'Gate camera', 'Play');
      await moves(page, 'Gate camera');
      demo.controls.expire();
      await page.waitForFunction(() => !document.querySelector('video')?.currentTime);
      await moves(page, 'Gate camera');

      // A playlist may name any place in the world.
      await page.route('http://elsewhere.example/**', (route) => route.fulfill({ status: 404 }));
      await page.route(/main\.m3u8/, async (route) => {
        const response = await route.fetch();
        const body = (await response.text()).replace(/^\d+\.ts$/gm, 'http://elsewhere.example/$&');
        await route.fulfill({ response, body });
      });
      const headers = (await page.waitForRequest(/elsewhere/)).headers();
      assert.deepEqual([headers['authorization'], headers['serverid']], [undefined, undefined]);

      const off = nextCommand(demo, 'power');
      await page.locator('app-footer').getByText('Dashboard').first().click();
      assert.deepEqual((await off).data, { ident: 'gate_camera', command: 'power', value: false });

      // Also by somebody who closes the window in the middle of it.
      const on = nextCommand(demo, 'power');
      await page.waitForTimeout(MOVING);
      await page.locator('app-footer').getByText('Cameras').last().click();
      await press(page, 'Gate camera', 'Play');
      await on;
      const closed = nextCommand(demo, 'power');
      await page.goto('about:blank');
      assert.equal((await closed).data.value, false);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'a recorder that refuses an old token gets the new one',
    film: true,
    async run(context) {
      const { page, demo } = context;
      // Everybody else still takes it: a refusal there would renew it as well.
      let refused = '';
      let film: WebSocketRoute | undefined;
      await page.routeWebSocket(/jsmpeg/, (line) => {
        film = line;
        if (line.url() === refused) void line.close();
        else line.connectToServer();
      });
      await page.setViewportSize(PHONE);
      await openKnownHome(context);
      await showCameras(page);
      await press(page, 'Entrance camera', 'Play');
      await moves(page, 'Entrance camera');
      refused = film!.url();
      await film!.close();
      await player(page, 'Entrance camera').locator('app-loader svg').waitFor();
      await demo.logbook.next('GET /site/v2/user/refresh');
      await player(page, 'Entrance camera').locator('app-loader svg').waitFor({ state: 'detached' });
      await moves(page, 'Entrance camera');
      assert.equal(demo.logbook.of('GET /site/v2/user/refresh').length, 1);
    },
  },
  {
    name: 'two watch the baby: when one leaves, the other still sees it, until he switches the camera off',
    film: true,
    async run(context) {
      const { page, demo, base } = context;
      const name = 'Gate camera';
      await page.setViewportSize(PHONE);
      await openKnownHome(context);
      const other = await page.context().newPage();
      await other.goto(base);
      for (const window of [page, other]) {
        await window.bringToFront();
        await showCameras(window);
        await press(window, name, 'Play');
        await moves(window, name);
      }
      const off = nextCommand(demo, 'power');
      await other.locator('app-footer').getByText('Dashboard').first().click();
      assert.equal((await off).data.value, false);
      await page.bringToFront();
      await page.waitForTimeout(3000);
      await moves(page, name);

      await press(page, name, 'Settings');
      await page.getByRole('button', { name: 'Power' }).click();
      await page.getByRole('button', { name: 'off', exact: true }).click();
      await player(page, name).locator('video').waitFor({ state: 'detached' });
      await page.waitForTimeout(6000);
      await camera(page, name).getByRole('button', { name: 'Play' }).waitFor();
      assert.equal(commands(demo, 'power').at(-1)!.data.value, false);
    },
  },
  {
    name: 'previews: three at a time, in the way that the hub knows, and tried again where they fail',
    async run(context) {
      const { page, demo } = context;
      const asked: number[] = [];
      page.on('request', (request) => {
        // What goes into the store of this device is fetched apart.
        const isPicture = request.resourceType() === 'image' && request.url().includes('/preview/');
        if (isPicture) asked.push(Date.now());
      });
      demo.controls.delay(1500, '/preview/');
      await openCameras(context, WIDE);
      const pictures = page.locator('app-camera-preview img');
      await pictures.nth(4).waitFor();
      assert.equal(asked.filter((at) => at - asked[0] < 1000).length, 3);
      const { data } = commands(demo, 'preview')[0];
      assert.match(String(data.id), /^camera-preview-\w+_camera-\d+-1$/);

      // Nothing answers any more: the last picture stays, and says so. From then on the hub sends frames.
      demo.controls.delay('lost', 'post-data');
      const again = player(page, 'Gate camera').getByRole('button', { name: 'Update' });
      await again.waitFor({ timeout: 30_000 });
      assert.equal(await pictures.count(), 5);
      const confirmed = demo.logbook.next<{ ident: string }>(
        'video-confirm',
        (frame) => frame.ident === 'gate_camera',
      );
      await confirmed;
      await again.waitFor({ state: 'detached' });
      demo.controls.prompt();

      const asks = (value: string) =>
        demo.logbook.next<Command>('post-data', ({ data }) => data.value === value);
      const subscribed = asks('subscribe');
      demo.controls.version('1.1.220');
      await subscribed;
      const left = asks('unsubscribe');
      await page.locator('app-footer').getByText('Events').last().click();
      await left;
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'a finger turns a camera, the menu changes it, and the order that people give them stays',
    async run(context) {
      const { page, demo } = context;
      await openCameras(context);
      const finger = await Finger.on(page);
      const box = (await camera(page, 'Entrance camera').boundingBox())!;
      const start = { x: box.x + 200, y: box.y + 100 };
      const turned = nextCommand(demo, 'left');
      await finger.swipe(start, { x: start.x - 60, y: start.y + 8 });
      assert.deepEqual((await turned).data, { ident: 'hall_camera', command: 'left', value: false });
      assert.equal(await page.locator('app-header .title').innerText(), 'Cameras');

      const light = nextCommand(demo, 'light');
      await press(page, 'Entrance camera', 'Light');
      assert.deepEqual((await light).data, { ident: 'hall_camera', command: 'light' });
      await press(page, 'Gate camera', 'Settings');
      const channel = nextCommand(demo, 'channel');
      await page.getByRole('button', { name: 'Quality' }).click();
      await page.getByRole('button', { name: 'Medium' }).click();
      assert.deepEqual((await channel).data, { ident: 'gate_camera', command: 'channel', value: 2 });

      const order = () =>
        page.locator('app-cameras .camera').evaluateAll((tiles) =>
          tiles
            .map((tile) => ({
              name: tile.querySelector('[role=group]')!.ariaLabel,
              top: tile.getBoundingClientRect().top,
            }))
            .sort((a, b) => a.top - b.top)
            .map(({ name }) => name),
        );
      assert.deepEqual((await order()).slice(0, 3), ['Gate camera', 'Entrance camera', 'Baby monitor']);
      await page.getByRole('button', { name: 'Edit' }).click();
      const handle = page.getByRole('button', { name: 'Gate camera' });
      await handle.focus();
      await page.waitForTimeout(100);
      await page.keyboard.press('ArrowDown');
      await page.waitForTimeout(400);
      const grip = (await page.getByRole('button', { name: 'Baby monitor' }).boundingBox())!;
      const from = { x: grip.x + 22, y: grip.y + 22 };
      await finger.swipe(from, { x: from.x, y: box.y - 150 });
      await page.waitForTimeout(400);
      await page.getByRole('button', { name: 'Cancel' }).click();
      const wanted = ['Baby monitor', 'Entrance camera', 'Gate camera', 'Garage camera', 'Terrace camera'];
      assert.deepEqual(await order(), wanted);
      await page.locator('app-footer').getByText('Dashboard').first().click();
      await page.locator('app-cameras').waitFor({ state: 'detached' });
      await page.locator('app-footer').getByText('Cameras').last().click();
      await camera(page, 'Gate camera').waitFor();
      await page.waitForTimeout(300);
      assert.deepEqual(await order(), wanted);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
];
