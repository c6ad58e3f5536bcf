import assert from 'node:assert/strict';
import { fileURLToPath } from 'node:url';
import type { Locator, Page } from 'playwright-core';
import type { HomeKitRoomsPlugin } from '../src/core/platform/homekit-rooms';
import { button, MOVING, TABLET } from './home';
import type { Journey, JourneyContext } from './run';

const menu = (page: Page): Locator => page.locator('app-settings nav');

async function openSettings(
  { page, demo, base }: JourneyContext,
  section: string,
  place = '',
): Promise<void> {
  await page.goto(`${base}?${demo.link()}${place}`);
  await page.locator('app-room').first().waitFor();
  await page.getByRole('button', { name: 'Menu', exact: true }).click();
  await page.locator('app-navigation-drawer').getByText('Settings', { exact: true }).click();
  await menu(page).first().getByText(section, { exact: true }).click();
}

/** Everything that the hub was asked to keep. */
const saved = ({ demo }: JourneyContext): unknown[] =>
  demo.logbook
    .of<{ path: string; body: unknown }>('request')
    .filter(({ path }) => path === '/api/v2/settings/saveSettings')
    .map(({ body }) => body);

export const journeys: Journey[] = [
  {
    name: 'common settings: typed values are taken once, and a slow hub does not undo them',
    run: async (context) => {
      const { page, demo } = context;
      await openSettings(context, 'Common settings');
      const address = page.getByLabel('External address').last();
      await address.waitFor();
      demo.controls.delay(1500, 'saveSettings');
      await address.press('End');
      await address.pressSequentially('/x');
      await page.waitForTimeout(900);
      await address.pressSequentially('yz');
      await page.waitForTimeout(3500);
      const urls = saved(context).map((body) => (body as { external_url: string }).external_url);
      assert.equal(urls.length, 2);
      assert.ok(urls[1].endsWith('/xyz'));
      assert.equal(await address.inputValue(), urls[1]);

      demo.controls.prompt();
      // All of a group is saved each time: opened again with its old values, it would undo the last change.
      const group = page.locator('app-common app-form.group');
      await page.getByText('Holiday', { exact: true }).click();
      await group.getByLabel('Leaving on').last().fill('2027-01-02');
      await page.getByRole('button', { name: 'Back' }).click();
      await group.waitFor({ state: 'detached' });
      await page.getByText('Holiday', { exact: true }).click();
      assert.equal(await group.getByLabel('Leaving on').last().inputValue(), '2027-01-02');
      await page.getByRole('button', { name: 'Back' }).click();
      await group.waitFor({ state: 'detached' });

      const language = demo.logbook.next<{ body?: { localization?: string } }>(
        'request',
        ({ body }) => body?.localization !== undefined,
      );
      const states = demo.logbook.next('get-data');
      await page.getByRole('button', { name: 'Language', exact: true }).click();
      await page.getByText('Русский', { exact: true }).last().click();
      assert.equal((await language).body?.localization, 'ru');
      // Devices may say of themselves in words how they stand.
      await states;
      await page.getByText('Внешний адрес').first().waitFor();
      await page.locator('app-header').getByText('Основные настройки').waitFor();
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'whoever leaves a form with changes is asked, whichever way; once saved, or left, nobody is',
    run: async (context) => {
      const { page, demo } = context;
      const press = async (name: string) => {
        await page.getByRole('button', { name, exact: true }).last().click();
        await page.waitForTimeout(MOVING);
      };
      const question = page.getByRole('alertdialog');
      await openSettings(context, 'User roles');
      await press('Family');
      const right = page.getByRole('switch', { name: 'Statistics' });
      await right.click();
      await press('Updates');
      await press('No');
      assert.equal(await right.isChecked(), false);
      const posted = demo.logbook.next<{ method: string }>('request', ({ method }) => method === 'post');
      await press('Save');
      await posted;

      await press('Zones');
      await press('First floor');
      await page.getByLabel('Zone name', { exact: true }).last().fill('Never');
      await press('Edit room: Kitchen');
      await press('Yes');
      await page.getByRole('button', { name: 'Office', exact: true }).click();
      await press('Devices');
      await press('Yes');
      await press('Living room');
      await press('Chandelier');
      await page.getByLabel('Type device name:').last().fill('Never');
      await press('Back');
      await press('Yes');
      await press('Gateways');
      assert.equal(await question.count(), 0);
      assert.ok(!JSON.stringify(demo.home['house'].zones).includes('Never'));
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'what somebody else changes is shown while it is open: floors, settings of the hub, devices',
    run: async (context) => {
      const { page, demo } = context;
      const press = async (name: string) => {
        await page.getByRole('button', { name, exact: true }).last().click();
        await page.waitForTimeout(MOVING);
      };
      const zone = (id: number) => demo.home['house'].zone(id);
      await openSettings(context, 'Zones');
      await press('Second floor');
      const garage = page.getByRole('switch', { name: 'Garage' });
      await garage.click();
      await page.waitForTimeout(MOVING);
      assert.equal(zone(19).parent_id, 2);
      zone(19).parent_id = 3;
      Object.assign(zone(2).params, { name_en: 'Upstairs' });
      demo.controls.notice('settings-update');
      await page.locator('app-header').getByText('Upstairs').waitFor();
      assert.equal(await garage.isChecked(), false);

      await page.getByLabel('Zone name (English)').last().fill('Loft');
      await press('Save');
      await page.getByRole('button', { name: 'Loft', exact: true }).waitFor();
      assert.equal(zone(19).parent_id, 3);

      const asAnother = (method: string, path: string, body?: object) =>
        demo.home.request(method, path, body, demo.home.users[0]);

      await press('Common settings');
      await press('Holiday');
      const group = page.locator('app-common app-form.group');
      await group.waitFor();
      asAnother('post', '/api/v2/settings/saveSettings', { VACATION_LIGHTS: false });
      await group.getByRole('switch', { checked: false }).waitFor();
      await group.getByLabel('Leaving on').last().fill('2027-01-02');
      await page.waitForTimeout(MOVING);
      assert.deepEqual(saved(context).at(-1), { VACATION_START: '2027-01-02', VACATION_LIGHTS: false });

      // A list that opens later knows what has happened meanwhile.
      const heard = demo.logbook.next<{ path: string }>('request', ({ path }) =>
        path.includes('/zones/devices'),
      );
      asAnother('put', '/api/v3/devices/1301', { name: 'Bar' });
      await heard;
      await press('Devices');
      await press('Kitchen');
      await press('Bar');
      asAnother('put', '/api/v3/devices/1301', { name: 'Counter' });
      await page.locator('app-header').getByText('Counter').waitFor();
      asAnother('delete', '/api/v3/devices/1301');
      await page.getByText('Somebody else has deleted this meanwhile').waitFor();
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'a tablet that is turned while a section is open shows the menu beside it',
    run: async (context) => {
      const { page } = context;
      await page.setViewportSize({ width: 768, height: 1024 });
      await openSettings(context, 'Updates');
      await page.waitForTimeout(MOVING);
      await page.setViewportSize(TABLET);
      await menu(page).first().getByText('Zones', { exact: true }).click();
      await page.locator('app-zones').waitFor();
      await page.waitForTimeout(MOVING);
      assert.equal(
        await menu(page)
          .first()
          .evaluate((nav) => getComputedStyle(nav).opacity),
        '1',
      );
    },
  },
  {
    name: 'updates: what will happen, how far it is, and what did not work',
    run: async (context) => {
      const { page, demo } = context;
      await openSettings(context, 'Updates');
      const plugin = (name: string) => page.locator('app-updates .plugin').filter({ hasText: name });
      await plugin('Pool').getByRole('switch').click();
      await plugin('Pool').getByText('Will be installed').waitFor();
      const plan = demo.logbook.next<{ path: string; body: { plugins: object; enabled: boolean } }>(
        'request',
        ({ path, body }) => path === '/api/plugins' && body !== undefined,
      );
      await page.locator('app-updates').getByText('Save', { exact: true }).click();
      await page.getByText('Installing').waitFor();
      const { plugins, enabled } = (await plan).body;
      assert.equal(enabled, true);
      assert.deepEqual(plugins, {
        zigbee: { action: 2 },
        dali: { action: 4 },
        knx: { action: 4 },
        pool: { action: 1 },
        modbus: { action: 2 },
      });
      await page.getByText('Completed 3 / 3').waitFor();
      await page.getByText('Modbus · The update server does not answer').waitFor();
      await plugin('Pool').getByText('Installed latest version').waitFor();

      // What only the other channel has can be chosen there.
      await page.locator('app-updates app-select').click();
      await page.getByText('Test version', { exact: true }).last().click();
      await plugin('Matter').getByRole('switch').click();
      await page.locator('app-updates').getByText('Save', { exact: true }).click();
      await plugin('Matter').getByText('Installed latest version').waitFor();
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'a family member comes in by the pairing code and sees what the role allows; a lost phone is signed out',
    run: async (context) => {
      const { page, demo, base } = context;
      await openSettings(context, 'Users');
      const signedIn = Date.now();
      await page.getByText('Add user').click();
      await page.getByLabel('Login').fill('grandma@example.com');
      await page.locator('app-user-edit app-select').click();
      await page.getByText('Family', { exact: true }).last().click();
      await page.getByRole('heading').first().click();
      const posted = demo.logbook.next<{ method: string; path: string; body: Record<string, unknown> }>(
        'request',
        ({ method, path }) => method === 'post' && path === '/api/v2/users',
      );
      await page.locator('app-user-edit').getByText('Save', { exact: true }).click();
      const { login, key } = (await posted).body as { login: string; key: string };
      assert.match(key, /^[\da-f]{64}$/);
      await page.getByText('Show pairing code').click();
      await page.locator('app-pairing-code canvas').waitFor();
      assert.equal(demo.home.users.filter((user) => user.login === login).length, 1);

      // What the code holds is what a connection is made of on the other device.
      const other = await page.context().browser()!.newPage({ locale: 'en-US' });
      const link = new URLSearchParams(demo.link());
      for (const [name, value] of Object.entries({ login, key })) link.set(name, value);
      await other.goto(`${base}?${link}`);
      await other.locator('app-room').first().waitFor();
      await other.getByRole('button', { name: 'Menu', exact: true }).click();
      await other.locator('app-navigation-drawer').getByText('Settings', { exact: true }).click();
      await menu(other).first().getByText('Common settings', { exact: true }).waitFor();
      assert.equal(await menu(other).first().getByText('User roles', { exact: true }).count(), 0);
      await other.close();

      await page.getByRole('button', { name: 'Back' }).click();
      await menu(page).first().getByText('User sessions', { exact: true }).click();
      await page.getByRole('button', { name: 'Actions: Pixel 8' }).click();
      const ended = demo.logbook.next<{ method: string; path: string }>(
        'request',
        ({ method }) => method === 'delete',
      );
      await page.locator('app-sessions .panel').getByText('Delete').click();
      assert.equal((await ended).path, '/api/v2/user_sessions/3');
      await page.getByRole('button', { name: 'Actions: Pixel 8' }).waitFor({ state: 'detached' });

      // Whom two people shut out stays out.
      demo.home.request('put', '/api/v2/user_sessions/4', {}, demo.user);
      await page.locator('app-sessions').getByLabel('Deactivate: Wall panel').click();
      await page.locator('app-sessions').getByLabel('Activate: Wall panel', { exact: true }).waitFor();

      // A right is taken away: its page goes. Clients look at their rights every ten seconds at most.
      type Roles = { items: { id: number; params: object }[] };
      const { items } = demo.home.request('get', '/api/v2/roles', {}, demo.user) as Roles;
      const params = { ...items[0].params, view_sessions: false };
      demo.home.request('post', '/api/v2/roles', { ...items[0], params }, demo.user);
      await page.waitForTimeout(Math.max(0, signedIn + 11_000 - Date.now()));
      demo.controls.drop();
      await page.locator('app-sessions').waitFor({ state: 'detached' });
      await menu(page).first().getByText('Users', { exact: true }).waitFor();
      assert.equal(await menu(page).first().getByText('User sessions', { exact: true }).count(), 0);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'whoever gives himself another login and key comes in with them from then on',
    run: async (context) => {
      const { page, demo, base } = context;
      await openSettings(context, 'Users');
      await button(page, 'Anna').click();
      await page.getByLabel('Login', { exact: true }).last().fill('ann@example.com');
      await page.getByRole('textbox', { name: 'Encryption key' }).fill('ab'.repeat(32));
      await button(page, 'Save').last().click();
      // As another user he begins anew; the page of the former one must not stay behind.
      await button(page, 'Maxim').waitFor();
      await page.goto(base);
      await button(page, 'Not now').click();
      await button(page, 'Set up later').click();
      await button(page, 'Notifications. Connected directly to the home').waitFor();
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'HomeKit on an iPhone: the set-up shows the devices and puts them into the rooms of the chosen home',
    run: async (context) => {
      const { page, demo } = context;
      await page.addInitScript({ path: fileURLToPath(new URL('../demo/iphone.js', import.meta.url)) });
      await openSettings(context, 'Common settings', '#iphone');
      await page.locator('app-common nav').getByText('HomeKit').click();

      type Call = { method: string; path: string; body: { action?: string } };
      const saved = demo.logbook.next<Call>('request', ({ method }) => method === 'put');
      await page.getByRole('switch', { name: 'Kettle (Kitchen)' }).click();
      assert.deepEqual((await saved).body, { ident: 'kitchen_kettle', params: { homekit: true } });

      const setup = page.locator('app-homekit .setup');
      await setup.getByText('Start setup').click();
      await setup.getByText('Scan the QR code').waitFor();
      // Somebody at home scans the code.
      await setup.getByText('Add devices and assign rooms').click({ timeout: 20_000 });
      await setup.getByText('Choose an Apple home to see').waitFor();
      await setup.getByRole('button', { name: 'Apple home', exact: true }).click();
      await setup.getByRole('button', { name: 'Home', exact: true }).click();
      const finished = demo.logbook.next<Call>('request', ({ body }) => body?.action === 'setup-finish');
      await setup.getByText('Add devices and assign rooms').click();
      await finished;
      await setup.waitFor({ state: 'detached' });
      await page.getByText(/^Rooms created — \d+ · Moved — \d+$/).waitFor();

      const bridge = demo.home.request('post', '/api/v2/settings/homekit', { action: 'rooms' }, demo.user);
      const identities = (bridge as { accessories: { id: string }[] }).accessories.map(({ id }) => id);
      type Preview = Awaited<ReturnType<HomeKitRoomsPlugin['preview']>>;
      const { rooms, accessories } = demo.home.apple('preview', { homeId: 'town', identities }) as Preview;
      const roomOf = (name: string) => {
        const { roomId } = accessories.find((accessory) => accessory.name === name)!;
        return rooms.find(({ id }) => id === roomId)?.name;
      };
      // One that was there, whatever language it speaks, and one that is made by the hub's own name.
      assert.deepEqual(['Chandelier', 'Kettle'].map(roomOf), ['living room', 'Кухня']);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
];
