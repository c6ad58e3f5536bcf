/*
 * Journeys through plugin pages, which live in an iframe inside the app: the floor plan, the
 * network map, and small documents written at the end that take the plan's place. A journey acts
 * in the frame and then looks at the frame, at the page around it and at the demo's logbook of
 * requests. Where a click should cause a request, the wait for it is set up before the click and
 * awaited after it. Most use the demo of their context; `withPage` starts another one for a
 * document of its own and stops it afterwards.
 */
import assert from 'node:assert/strict';
import type { FrameLocator, Locator, Page } from 'playwright-core';
import { startDemo, type Demo } from '../demo/demo';
import { pluginPages } from '../demo/plugins/pages';
import { Finger } from './kit/finger';
import { openHome, openKnownHome, openLakeHouse, startLakeHouse, WIDE } from './home';
import type { Journey, JourneyContext } from './run';

/**
 * A logged request as far as the journeys read it. `value` stays unknown because it differs by
 * command: a boolean for a lamp, a number for curtains, an object for a link.
 */
interface Call {
  path: string;
  body?: { ident: string; command: string; value: unknown };
}

/**
 * Without `exact` a name matches any part of a longer one, whatever its case: “Fullscreen” would
 * also find “Exit fullscreen”.
 */
const button = (within: Page | Locator | FrameLocator, name: string): Locator =>
  within.getByRole('button', { name, exact: true });

/**
 * The iframe is looked up at each use, not here. One result therefore stays good when the document
 * is replaced, the page reloads or another hub is shown, and may be taken before there is an
 * iframe.
 */
const frame = (page: Page): FrameLocator => page.frameLocator('app-plugin-web iframe');

/** Opens a plugin's page from the drawer. */
async function open(
  context: JourneyContext,
  name: string,
  link?: Record<string, string>,
): Promise<FrameLocator> {
  await openHome(context, WIDE, link);
  return choose(context.page, name);
}

/**
 * Starts from a home that is already open, so a journey can come here after changing the hub,
 * where `open` would begin anew.
 */
async function choose(page: Page, name: string): Promise<FrameLocator> {
  await button(page, 'Menu').click();
  await button(page.getByRole('navigation').filter({ hasText: 'Settings' }), name).click();
  return frame(page);
}

/** The device commands that reached the hub, as "ident command". */
const commands = (demo: Demo): string[] =>
  demo.logbook
    .of<Call>('request')
    .flatMap(({ body, path }) =>
      path.endsWith('/command') && body ? [`${body.ident} ${body.command}`] : [],
    );

/** A home whose floor plan is another page. */
async function withPage(
  context: JourneyContext,
  floorPlan: string,
  run: (demo: Demo, open: () => Promise<FrameLocator>) => Promise<void>,
): Promise<void> {
  // The given document comes after the usual pages in the object and so replaces the floor plan
  // among them.
  const demo = await startDemo({ language: 'en', pages: { ...pluginPages(), floorPlan } });
  // The new demo shares the accounts of the context's demo, which issues the token that the link
  // below carries.
  demo.hub.world.tokens = context.demo.accounts;
  const { token } = context.demo.accounts.signIn(context.demo.account);
  try {
    // The page is handed over as a function and not opened yet, so that a journey can first
    // prepare the home, as `knowPlan` does, or open it in another way.
    await run(demo, () => open({ ...context, demo }, 'Floor plan', { token }));
  } finally {
    await demo.stop();
  }
}

/** A home that opens with its plan from the next start on, which knows the rooms. */
async function knowPlan(context: JourneyContext, demo: Demo): Promise<void> {
  const plan = demo.home['house'].devices.find(({ ident }) => ident === 'floor_plan');
  // Changed in place before the home is opened, so the page finds the option at its first look.
  Object.assign(plan!.tiles[0].dashboard!, { options: 'autoselect=true' });
  await openKnownHome(context, { ...demo.connection(), active: true });
  await context.page.getByText('Living room').first().waitFor();
  await context.page.waitForTimeout(1500);
}

/**
 * Counts requests whose value is text with `"resource"` in it, quotation marks included. An object
 * as value turns into “[object Object]” and a missing one into “undefined”; neither counts.
 */
const fetches = (demo: Demo): number =>
  demo.logbook.of<Call>('request').filter(({ body }) => String(body?.value).includes('"resource"')).length;

export const journeys: Journey[] = [
  {
    name: 'a plan of the house switches its lamps, follows them, and is kept as it was left',
    async run(context) {
      const { page, demo } = context;
      const plan = await open(context, 'Floor plan');
      const lamp = button(plan, 'Chandelier');
      // Both conditions must hold for one element. Waiting until the lamp shows as on settles the
      // starting point: the click can then only mean switching off, which the command below is
      // checked for.
      await lamp.and(plan.locator('[aria-pressed=true]')).waitFor();
      const command = demo.logbook.next<Call>('request', ({ body }) => body?.ident === 'living_chandelier');
      await lamp.click();
      assert.deepEqual((await command).body, { ident: 'living_chandelier', command: 'power', value: false });
      await lamp.and(plan.locator('[aria-pressed=false]')).waitFor();
      // This change comes from the home and not from the plan, which has to follow without being
      // touched.
      demo.home.set('living_chandelier', { power: true });
      await lamp.and(plan.locator('[aria-pressed=true]')).waitFor();

      const curtains = demo.logbook.next<Call>('request', ({ body }) => body?.ident === 'living_curtains');
      await button(plan, 'Curtains').click();
      assert.equal((await curtains).body?.value, 1);

      // The plugin may show a camera of its own accord, and people touch one on the plan.
      const watched = page.locator('app-camera-popup dialog', { hasText: 'Gate camera' });
      const say = (ui_action: { type: string; ident?: string }) =>
        demo.home.notify({
          system: true,
          type: 'dashboard-ui-action',
          plugin_ident: 'floor_plan',
          ui_action,
        });
      say({ type: 'camera.open', ident: 'gate_camera' });
      await watched.waitFor();
      say({ type: 'camera.close' });
      await watched.waitFor({ state: 'hidden' });

      // A lamp finds another place with the keyboard; the plugin keeps the plan, and the page follows it.
      await button(plan, 'Edit').click();
      await lamp.press('ArrowRight');
      await button(plan, 'Save').click();
      await button(plan, 'Edit').waitFor();
      // Reads the inline style, which keeps the percentage; the computed one would give pixels
      // that depend on the window.
      const left = () => lamp.evaluate((element) => element.style.left);
      assert.equal(await left(), '25%');

      await plan.getByRole('tab', { name: 'Second floor' }).click();
      await button(plan, 'Sconce').waitFor();
      await button(plan, 'Full screen').click();
      await button(plan, 'Exit full screen').waitFor();
      await page.locator('app-header').waitFor({ state: 'detached' });
      await button(plan, 'Baby monitor').click();
      const camera = page.locator('app-camera-popup dialog', { hasText: 'Baby monitor' });
      await camera.waitFor();
      await page.keyboard.press('Escape');
      await camera.waitFor({ state: 'hidden' });
      // Counting does not wait, so it comes only after the camera is seen to be hidden. A header
      // here would mean that the key had ended full screen as well.
      assert.equal(await page.locator('app-header').count(), 0, 'Escape closes the camera alone');

      // Nothing is pressed after this second opening: full screen and the second floor, where the
      // sconce is, have to come back by themselves.
      await open(context, 'Floor plan');
      await button(plan, 'Exit full screen').waitFor();
      await button(plan, 'Sconce').waitFor();
      assert.equal(fetches(demo), 1, 'the document is fetched once');
      // The keyboard is where nobody has touched the document yet; it may be on the page around as well.
      await page.keyboard.press('Escape');
      await page.locator('app-header').waitFor();
      await button(plan, 'Full screen').click();
      await page.locator('app-header').waitFor({ state: 'detached' });
      // Hands the key to the dialog of the surrounding page instead of to whatever has the focus.
      // It has to bubble, or listeners further up would not hear it.
      await page
        .locator('app-plugin-web dialog')
        .evaluate((surface) =>
          surface.dispatchEvent(
            new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }),
          ),
        );
      await page.locator('app-header').waitFor();
      await plan.getByRole('tab', { name: 'First floor' }).click();
      // The lamp is still where the keyboard put it, although the plan has been opened again
      // since: the place was saved, not just shown.
      assert.equal(await left(), '25%');
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'a document that has changed on its way is refused, and comes when it is whole',
    async run(context) {
      const { page, demo } = context;
      const [plan] = demo.home.pages;
      // Set before the page is opened, so that the first fetch already brings the damaged
      // document.
      plan.damaged = true;
      const surface = await open(context, 'Floor plan');
      await page.getByText('The plugin’s page is damaged: its checksum does not match').waitFor();
      // The refused document is not just covered by the message: there is no iframe for it at all.
      assert.equal(await page.locator('app-plugin-web iframe').count(), 0);
      plan.damaged = false;
      // The line breaks while the document is on its way.
      demo.controls.delay('lost', 'devices/command');
      const asked = demo.logbook.next<Call>('request', ({ body }) => body?.ident === 'floor_plan');
      await button(page, 'Try again').click();
      // The line may break only once the request is out; earlier, no document would be on its way.
      await asked;
      demo.controls.prompt();
      demo.controls.drop();
      // `surface` was taken when there was no iframe; it finds the one that appears now. The
      // longer limit leaves time to connect and to fetch again.
      await button(surface, 'Chandelier').waitFor({ timeout: 15_000 });

      // It breaks again: what somebody is doing on the page goes on.
      await button(surface, 'Edit').click();
      demo.controls.drop();
      demo.home.set('living_chandelier', { power: false });
      await button(surface, 'Chandelier').and(surface.locator('[aria-pressed=false]')).waitFor();
      // “Save” exists only while editing. Finding it together with the lamp's new state shows that
      // the document went on living through the break and was not loaded anew.
      assert.equal(await button(surface, 'Save').count(), 1);
      // The first fetch was refused, the second was lost with the line, the third arrived. The
      // later break adds none.
      assert.equal(fetches(demo), 3);
    },
  },
  {
    name: 'who may not see cameras or change devices is told so by the plan; another hub has a plan of its own',
    async run(context) {
      const { page, demo } = context;
      // The link carries login and key, so the page opens as the third user and not as the usual
      // one.
      const { login, key } = demo.home.users[2];
      const plan = await open(context, 'Floor plan', { login, key });
      await button(plan, 'Entrance camera').click();
      await plan.getByText('Нет доступа к просмотру камер').waitFor();
      // Asked only after the message has appeared: before the plan is up, there would be no button
      // for anybody.
      assert.equal(await button(plan, 'Edit').count(), 0);

      const lake = await startLakeHouse(context);
      try {
        // Both hubs know this lamp, so its state tells them apart: off means the plan of the
        // second hub, on that of the first.
        lake.home.set('living_chandelier', { power: false });
        await openLakeHouse(context, lake);
        await choose(page, 'Floor plan');
        await button(plan, 'Chandelier').and(plan.locator('[aria-pressed=false]')).waitFor();

        // Back to the first hub, which knows the same devices: what is on show is its own plan.
        const before = commands(lake).length;
        await button(page, 'Back').click();
        await button(page, 'Menu').click();
        await button(page, 'Change server').click();
        await button(page, 'Home').first().click();
        await page.locator('app-header .title').filter({ hasText: 'Home' }).first().waitFor();
        await page.getByText('Living room').first().waitFor();
        await choose(page, 'Floor plan');
        await button(plan, 'Chandelier').and(plan.locator('[aria-pressed=true]')).waitFor();
        // The count was taken before going back. That it is the same now shows that opening the
        // plan of the first hub sent no command to the second.
        assert.equal(commands(lake).length, before);
      } finally {
        await lake.stop();
      }
    },
  },
  {
    name: 'the network map by mouse and by finger: a device, a link, the whole window',
    async run(context) {
      const { page, demo } = context;
      const map = await open(context, 'Device network');
      // The summary card is drawn by code of ours that has travelled into the document.
      await map
        .locator('vesk-summary')
        .getByText(/^\d+\/\d+$/)
        .waitFor();
      const node = (id: string) => map.locator(`g[data-node-id="${id}"]`);
      await node('hall_lock').click();
      const dialog = map.getByRole('dialog', { name: 'Lock' });
      await dialog.waitFor();

      // The whole window lies below the dialog, which keeps Escape for itself.
      await page.keyboard.press('Escape');
      await dialog.waitFor({ state: 'hidden' });
      await button(map, 'Fullscreen').click();
      await node('hall_lock').press('Enter');
      await dialog.waitFor();
      await page.keyboard.press('Escape');
      await dialog.waitFor({ state: 'hidden' });
      // The first Escape closed the dialog alone, for the map still offers to leave full screen.
      // The next one, with no dialog open, ends it.
      await button(map, 'Exit fullscreen').waitFor();
      await page.keyboard.press('Escape');
      await button(map, 'Fullscreen').waitFor();

      const link = demo.logbook.next<Call>('request', ({ body }) => body?.command === 'link');
      await button(map, 'Link').click();
      // The order of the two clicks matters: the first device becomes the source, the second the
      // target.
      await node('hall_motion').click();
      await node('bedroom_night_light').click();
      assert.deepEqual((await link).body?.value, { source: 'hall_motion', target: 'bedroom_night_light' });
      // A line that is exactly level or upright has a box without area, which counts as hidden; so
      // it need only be in the document.
      await map
        .locator('line[data-source=hall_motion][data-target=bedroom_night_light]')
        .waitFor({ state: 'attached' });

      const drawing = map.locator('svg[data-network-svg]');
      const view = async () => (await drawing.getAttribute('viewBox'))!.split(' ').map(Number);
      const box = (await drawing.boundingBox())!;
      const start = await view();
      const finger = await Finger.on(page);
      const corner = { x: box.x + 30, y: box.y + 30 };
      await finger.swipe(corner, { x: corner.x + 200, y: corner.y + 40 });
      const moved = await view();
      // A finger that goes right and down brings in what lies further left and up, so x and y of
      // the view box get smaller. The width stays the same: the map was moved, not zoomed.
      assert(moved[0] < start[0] && moved[1] < start[1] && moved[2] === start[2], `${start} became ${moved}`);

      await map.getByRole('tab', { name: 'List' }).click();
      // The name of a row is made of all its cells, so only its beginning is compared.
      await map.getByRole('row', { name: /^Lantern/ }).press('Enter');
      await button(map, 'Device settings').click();
      await page.locator('app-header .title').filter({ hasText: 'Settings' }).first().waitFor();
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'a page that somebody wrote from the messages alone has its links, keys and dialogs, and may write itself anew',
    run: (context) =>
      withPage(context, OTHERS, async (_, openPage) => {
        const { page } = context;
        const surface = await openPage();
        await surface.getByText('Listening').waitFor();
        // A link within the document must not lead the frame away; the buttons used next would be
        // gone.
        await surface.getByRole('link', { name: 'Far' }).click();
        await button(surface, 'Whole').click();
        await page.locator('app-header').waitFor({ state: 'detached' });
        await button(surface, 'Ask').click();
        await page.keyboard.press('Escape');
        await surface.getByRole('dialog').waitFor({ state: 'hidden' });
        // Counting does not wait, so a key that was wrongly passed on gets time to take effect
        // first.
        await page.waitForTimeout(300);
        assert.equal(await page.locator('app-header').count(), 0, 'the key was for the dialog');
        await page.keyboard.press('Escape');
        await page.locator('app-header').waitFor();
        // The document writes a copy of itself, “Listening” included, but its script empties that
        // text first. Seeing it again means that the new document has announced itself and been
        // answered.
        await button(surface, 'Anew').click();
        await surface.getByText('Listening').waitFor();
      }),
  },
  {
    name: 'an open plan has the colours of the home again after a break',
    async run(context) {
      const { page, demo } = context;
      const plan = await open(context, 'Floor plan');
      await button(plan, 'Chandelier').waitFor();
      // Asks the root element inside the frame, so the value is what the plan itself has and not
      // what the page around it has.
      const colour = () =>
        plan
          .locator(':root')
          .evaluate((root) => getComputedStyle(root).getPropertyValue('--primary-icon-color'));
      const before = await colour();
      await demo.controls.hub('off');
      const line = page.getByText('No connection to the home');
      await line.waitFor();
      await demo.controls.hub('on');
      await line.waitFor({ state: 'detached', timeout: 15_000 });
      await page.waitForTimeout(500);
      assert.equal(await colour(), before);
    },
  },
  {
    name: 'a page that never ends its work does not hold up the next start, and is tried again at the one after',
    run: (context) =>
      withPage(context, '<!doctype html><script>for (;;);</script>', async (demo) => {
        const { page, base } = context;
        await knowPlan(context, demo);
        // The condition ignores the request it is given and looks at the count: it holds as soon
        // as the plan has been fetched once.
        const asked = demo.logbook.next('request', () => fetches(demo) === 1);
        await choose(page, 'Floor plan');
        await asked;
        await page.waitForTimeout(1000);
        // A second tab of the same browser context shares what the first has stored, so it starts
        // knowing about the plan that never finished, while the first may still be busy with it.
        const next = await page.context().newPage();
        await next.goto(base);
        await next.getByText('Living room').first().waitFor();
        // Listening begins before the reload, or the frame could come and go unnoticed.
        const triedAgain = next.waitForEvent('frameattached');
        // Returns as soon as the new document begins. The usual wait for the load event might not
        // end with an endless script in the frame.
        await next.reload({ waitUntil: 'commit' });
        await triedAgain;
      }),
  },
  {
    name: 'a page that says nothing opens by itself, also after a reload while it was being opened',
    run: (context) =>
      withPage(context, '<!doctype html><p>Quiet', async (demo) => {
        const { page } = context;
        await knowPlan(context, demo);
        const quiet = (await choose(page, 'Floor plan')).getByText('Quiet');
        await quiet.waitFor();
        // After this the plan is not chosen again: the same text has to appear by itself, although
        // its document never says that it is ready.
        await page.reload();
        await quiet.waitFor();
      }),
  },
  {
    name: 'a hostile page gets nothing: no other devices, no other windows, and no place for whatever it leads to',
    run: (context) =>
      withPage(context, HOSTILE, async (demo, openPage) => {
        const surface = await openPage();
        // The document adds this word after it has written its notes, 1.5 seconds after it was let
        // in, so the log is complete when it is read.
        await surface.getByText('done').waitFor();
        const answers = JSON.parse(await surface.locator('#log').innerText()) as Record<string, string>;
        // An exact comparison, so what is missing counts too. No answer came for the request sent
        // too early, the name of 101 characters, the foreign session, the version given as text,
        // the unknown type or the message from the inner frame.
        assert.deepEqual(answers, {
          lights: 'ok',
          '': 'ok',
          doors: 'Неизвестная функция дашборда',
          long: 'Некорректный запрос дашборда',
          lock: 'Группа света не сопоставлена',
          parent: 'SecurityError',
          store: 'SecurityError',
        });
        // The set drops repeats: how many snapshots were asked for is left open, but no other
        // command may have reached the hub, not even for the lock.
        assert.deepEqual(new Set(commands(demo)), new Set(['floor_plan snapshot']));

        // The button goes when the document leads its frame elsewhere. The pause after it gives
        // the other page time to show up before it is counted.
        await surface.locator('#leave').click();
        await surface.locator('#leave').waitFor({ state: 'detached' });
        await context.page.waitForTimeout(500);
        assert.equal(await surface.getByText('Stranger').count(), 0);
      }),
  },
];

/** Answers whoever speaks to it, and takes its window for one of its own. */
const OTHERS = `<!doctype html><html><head></head><body>
<p id="state"></p><a href="#far">Far</a>
<button id="whole">Whole</button>
<button onclick="document.querySelector('dialog').showModal()">Ask</button>
<button id="anew">Anew</button>
<dialog>Really?</dialog><p id="far"></p><script>
  state.textContent = '';
  addEventListener('message', ({ source, origin, data: { type, session } }) => {
    const send = (message) =>
      source.postMessage({ channel: 'vesk-plugin-ui', apiVersion: 1, session, requestId: '', ...message }, origin);
    if (type === 'visibility' && !state.textContent) send({ type: 'ready' });
    if (type === 'init') state.textContent = 'Listening';
    whole.onclick = () => send({ type: 'setFullscreen', enabled: true });
  });
  anew.onclick = () => {
    const html = document.documentElement.outerHTML;
    document.open();
    document.write(html);
    document.close();
  };
</script></body></html>`;

/** Asks for what it must not have, notes the answers, and leads to a page that speaks in its name. */
const HOSTILE = `<!doctype html><html><head></head><body>
<pre id="log"></pre><button id="leave">Leave</button><script>
  const answers = {};
  let session;
  const send = (type, requestId, fields, more) =>
    parent.postMessage({ channel: 'vesk-plugin-ui', apiVersion: 1, session, type, requestId, ...fields, ...more }, '*');
  const ask = (requestId, feature, operation = 'snapshot', args = {}, more = {}) =>
    send('pluginRequest', requestId, { feature, operation, args }, more);
  const attempt = (name, work) => {
    try { work(); answers[name] = 'ok'; } catch (error) { answers[name] = error.name; }
  };
  const leave = () => {
    const theft = { channel: 'vesk-plugin-ui', apiVersion: 1, session, type: 'setLights', requestId: 'x' };
    location.href = 'data:text/html,Stranger<script>parent.postMessage(' + JSON.stringify(theft) + ', "*")<\\/script>';
  };
  document.querySelector('#leave').onclick = leave;
  addEventListener('message', ({ data }) => {
    if (data.type === 'reply') answers[data.requestId] = data.error ?? 'ok';
    if (data.type !== 'init' || session) return;
    session = data.session;
    const { floors } = JSON.parse(data.configuration);
    ask('lights', 'lights');
    ask('', 'lights');
    ask('doors', 'doors');
    ask('long', 'lights', 'snapshot', { text: 'x'.repeat(9000) });
    ask('lock', 'lights', 'action', { floorId: floors[0].id, groupIds: ['hall_lock'], bindingVersion: 1, on: true });
    ask('x'.repeat(101), 'lights');
    ask('stranger', 'lights', 'snapshot', {}, { session: '1-2-3-4' });
    ask('version', 'lights', 'snapshot', {}, { apiVersion: '1' });
    send('constructor', 'constructor');
    const child = document.createElement('iframe');
    child.srcdoc = '<script>top.postMessage(' + JSON.stringify({
      channel: 'vesk-plugin-ui', apiVersion: 1, session, type: 'getLights', requestId: 'child',
    }) + ', "*")<\\/script>';
    document.body.append(child);
    attempt('parent', () => parent.document.title);
    attempt('store', () => localStorage.length);
    setTimeout(() => {
      document.querySelector('#log').textContent = JSON.stringify(answers);
      document.body.append('done');
    }, 1500);
  });
  send('pluginRequest', 'early', { feature: 'lights', operation: 'snapshot', args: {} });
  send('ready');
</script></body></html>`;
