import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { DEMO_ACCOUNT } from '../demo/demo';
import { serverCopyKey, writeServerCopy } from '../src/core/cloud/server-copy';
import { installCommand } from '../src/onboarding/wizard/install-output';
import { chromium as findChromium } from '../tools/chromium.mjs';
import { agreeToLink, PHONE } from './home';
import { writeQrVideo } from './qr-video';
import type { Journey } from './run';

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click();
const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true });
/** A form fills by itself when what it says has been read. */
const filled = (page: Page, text: string) =>
  page.waitForFunction((wanted) => {
    const inputs = [...document.querySelectorAll('input')];
    return inputs.some(({ value }) => value === wanted);
  }, text);
const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true }).waitFor();
const rooms = (page: Page) => page.getByText('Living room').first().waitFor();

async function signIn(page: Page, password = DEMO_ACCOUNT.password): Promise<void> {
  await field(page, 'Email').fill(DEMO_ACCOUNT.email);
  await field(page, 'Password').fill(password);
  await field(page, 'Password').press('Enter');
}

async function register(page: Page, base: string): Promise<void> {
  await page.setViewportSize(PHONE);
  await page.goto(base);
  await press(page, 'Registration');
  await field(page, 'Email').fill('new@vesk.example');
  await field(page, 'Password').fill('long enough');
  await field(page, 'Password confirmation').fill('long enough');
  await press(page, 'Register');
  await heading(page, 'Welcome to Vesk!');
}

/** Everything after the hub is optional. */
async function skipToTheEnd(page: Page): Promise<void> {
  for (const step of ['Adding zone and rooms', 'Select location', 'Cloud connection', 'Select theme']) {
    await heading(page, step);
    await press(page, 'Skip');
  }
  await press(page, 'Finish');
  await rooms(page);
}

const stored = (page: Page, key: string) =>
  page.evaluate(
    (name) =>
      new Promise<unknown>((resolve) => {
        void indexedDB.databases().then(([database]) => {
          const opening = indexedDB.open(database.name!);
          opening.onsuccess = () => {
            const [table] = opening.result.objectStoreNames;
            const reading = opening.result.transaction(table).objectStore(table).get(name);
            reading.onsuccess = () => resolve(reading.result);
          };
        });
      }),
    key,
  );

export const journeys: Journey[] = [
  {
    name: 'by account: a wrong password, a silent cloud, then the hub that the account knows',
    async run({ page, demo, base }) {
      await page.setViewportSize(PHONE);
      await page.goto(base);
      await press(page, 'Login');
      await signIn(page, 'not it');
      await page.getByText('Wrong e-mail or password').waitFor();
      await signIn(page);
      await heading(page, 'Welcome to Vesk!');
      await page.getByText('Connect to an existing hub').click();
      await page.getByText('Home', { exact: true }).click();
      await skipToTheEnd(page);

      // From now on the home opens by itself; the question about sync comes first, and also without the cloud.
      demo.controls.cloud('silent');
      await page.reload();
      await press(page, 'Not now');
      await press(page, 'Set up later');
      await rooms(page);

      // A link to a saved hub opens it, and changes nothing else: another account asks first.
      const account = async () => [await stored(page, 'token'), await stored(page, 'refresh_token')];
      const before = await account();
      const { token } = demo.accounts.signIn(demo.accounts.add('other@vesk.example', ''));
      await page.goto(`${base}?${demo.link({ token: undefined, name: 'Flat' })}`);
      await rooms(page);
      await page.goto(`${base}?${demo.link({ token })}`);
      await press(page, 'No');
      await press(page, 'Not now');
      assert.deepEqual(await account(), before);
      assert.ok(!JSON.stringify(await stored(page, 'servers')).includes('Flat'));
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'by a reset link that has expired: it says so, leads to the sign-in, and does not come back',
    async run({ page, demo, base }) {
      await page.setViewportSize(PHONE);
      await page.goto(`${base}?action=reset-password&code=old`);
      await field(page, 'Password').fill('long enough');
      await field(page, 'Password confirmation').fill('long enough');
      await press(page, 'Change password');
      await page.getByText('The link is no longer valid').waitFor();
      assert.equal(new URL(page.url()).search, '');
      await press(page, 'Login');
      await signIn(page);
      await heading(page, 'Welcome to Vesk!');
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'by link: the key leaves the address, and a poor link is not followed',
    async run({ page, demo, base }) {
      for (const poor of [{ host: '127.0.0.1/elsewhere?' }, { login: undefined }]) {
        await page.goto(`${base}?${demo.link(poor)}`);
        await press(page, 'Login');
        assert.equal(new URL(page.url()).search, '');
      }

      // Without an access token the hub lets nobody in: the way leads to the sign-in, not into an empty home.
      await page.goto(`${base}?${demo.link({ token: undefined })}`);
      await press(page, 'Login');

      await page.goto(`${base}?${demo.link()}`);
      await rooms(page);
      assert.equal(new URL(page.url()).search, '');
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'by a link to a strange hub: before a yes nothing is stored, sent or signed out',
    async run({ page, demo, base }) {
      const kept = async () => JSON.stringify([await stored(page, 'servers'), await stored(page, 'token')]);
      await page.goto(`${base}?${demo.link()}`);
      await rooms(page);
      const before = await kept();
      const sent: string[] = [];
      page.on('request', (request) => sent.push(request.url()));

      const strange = { id: 'vesk-666', host: '127.0.0.1:9', name: 'Home', token: 'of somebody else' };
      await page.goto(`${base}?${demo.link(strange)}`);
      const question = page.getByRole('alertdialog');
      await question.waitFor();
      for (const part of ['vesk-666', 'http://127.0.0.1:9', demo.user.login])
        await question.getByText(part).waitFor();
      assert.equal(await kept(), before);
      assert.deepEqual(
        sent.filter((url) => !url.startsWith(base) && !url.startsWith('data:')),
        [],
      );
      await press(page, 'No');
      await press(page, 'Not now');
      assert.equal(await kept(), before);

      await page.goto(`${base}?${demo.link(strange)}`);
      await press(page, 'Yes');
      assert.equal(await kept(), before, 'nobody has read it yet');
      await agreeToLink(page);
      await page.waitForFunction(() => !document.querySelector('app-question-back'));
      await page.waitForTimeout(500);
      assert.match(await kept(), /vesk-666.*of somebody else/);
    },
  },
  {
    name: 'by wizard: a new hub gets its Wi-Fi, the administrator lets us in, and a floor gets a room',
    async run({ page, demo, base }) {
      await register(page, base);
      await page.getByText('Set up a new hub').click();
      await press(page, 'Continue');
      await field(page, 'Wi-Fi name').fill('Our Wi-Fi');
      await field(page, 'Wi-Fi password').fill('its password');
      await press(page, 'Continue');
      await page.getByText('Add Server').click();

      demo.controls.pairing('asked');
      await filled(page, demo.home.id);
      assert.match(await field(page, 'Encryption key').inputValue(), /^[0-9a-f]{64}$/);
      await field(page, 'Server name').fill('Our home');
      await field(page, 'Server address').fill(demo.hubUrl);
      const asked = demo.logbook.next('authenticate');
      await press(page, 'Continue');
      await page.locator('app-config').getByRole('status').waitFor();
      await asked;
      demo.controls.approve();

      await page.getByText('Specify how many zones').waitFor();
      await field(page, 'Zone count').waitFor();
      await press(page, 'Continue');
      const added = demo.logbook.next<{ body?: { name?: string; is_parent?: boolean } }>(
        'request',
        ({ body }) => body?.name === 'Sauna',
      );
      await page
        .getByText('Sauna', { exact: true })
        .locator('xpath=ancestor::app-checkbox')
        .getByRole('switch')
        .click();
      await press(page, 'Continue');
      assert.equal((await added).body?.is_parent, false);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'by QR code: the camera reads it and the hub is connected',
    async run({ demo, base }) {
      const folder = mkdtempSync(join(tmpdir(), 'vesk-camera-'));
      const film = join(folder, 'code.y4m');
      const { id, email, key, url } = demo.connection();
      writeQrVideo(film, JSON.stringify({ login: email, key, server_id: id, server_address: url }));
      const browser = await chromium.launch({
        executablePath: findChromium(),
        args: [
          '--use-fake-device-for-media-stream',
          '--use-fake-ui-for-media-stream',
          `--use-file-for-fake-video-capture=${film}`,
        ],
      });
      try {
        const page = await browser.newPage({ locale: 'en-US' });
        await register(page, base);
        await page.getByText('Connect to an existing hub').click();
        await page.getByText('Add Server').click();
        await press(page, 'Scan');
        await filled(page, key);
        await press(page, 'Continue');
        await skipToTheEnd(page);
        assert.deepEqual(demo.logbook.complaints, []);
      } finally {
        await browser.close();
        rmSync(folder, { recursive: true });
      }
    },
  },
  {
    name: 'a panel that starts anew by itself leads back to the home, and asks nobody',
    async run({ page, demo, base }) {
      await page.clock.install();
      await page.goto(`${base}?${demo.link()}`);
      await rooms(page);
      const anew = page.waitForEvent('load');
      await page.clock.fastForward('12:00:01');
      await anew;
      await rooms(page);
      await page.reload();
      await press(page, 'Not now');
    },
  },
  {
    name: 'the line breaks while parts of the program are on their way: all of them come later',
    async run({ page, demo, base }) {
      const kept = {
        ...demo.accounts.signIn(demo.account),
        servers: JSON.stringify({ items: [{ ...demo.connection(), active: true }] }),
        settings: JSON.stringify({ localization: 'en' }),
      };
      await page.addInitScript((values) => {
        for (const [key, text] of Object.entries(values)) localStorage.setItem(`smart-home-${key}`, text);
      }, kept);
      await page.goto(base);
      await field(page, 'Sync password').fill('long enough');
      const breakLine = async (work: () => Promise<unknown>) => {
        await page.context().setOffline(true);
        await work();
        await page.context().setOffline(false);
      };
      await breakLine(() => Promise.all([page.waitForEvent('requestfailed'), press(page, 'Enable sync')]));
      await press(page, 'Enable sync');
      await press(page, 'Continue');
      await page.locator('app-header').waitFor();
      await breakLine(() => page.waitForTimeout(4000));
      await page.getByText('Chandelier').first().click({ button: 'right' });
      await press(page, 'Close');
      await demo.controls.ring();
      await page.locator('app-sip-call dialog').waitFor();
    },
  },
  {
    name: 'signed out and in again, every saved hub is still there',
    async run({ page, demo, base }) {
      await page.setViewportSize(PHONE);
      await page.goto(`${base}?${demo.link()}`);
      await rooms(page);
      const before = JSON.stringify(await stored(page, 'servers'));
      demo.controls.forget();
      demo.controls.expire();
      demo.controls.drop();
      const waiting = await page.context().newPage();
      await waiting.goto(base);
      await waiting.getByRole('button', { name: 'Login' }).waitFor();
      await press(page, 'Login');
      await signIn(page);
      // The other window has been let in, too.
      await press(waiting, 'Not now');
      await waiting.close();
      await press(page, 'Not now');
      await press(page, 'Set up later');
      await rooms(page);
      assert.ok(
        before.includes(demo.user.key) &&
          JSON.stringify(await stored(page, 'servers')).includes(demo.user.key),
      );
      // The door, too, which had its button in a header that is gone.
      await page.locator('app-header').getByRole('button', { name: 'Intercom' }).waitFor();
    },
  },
  {
    name: 'a link opens the home, though the store is full',
    async run({ page, demo, base }) {
      await page.addInitScript(() => {
        IDBObjectStore.prototype.put = () => {
          throw new DOMException('full', 'QuotaExceededError');
        };
      });
      await page.goto(`${base}?${demo.link()}`);
      await rooms(page);
    },
  },
  {
    name: 'who exits the profile is out, also after a restart, though the store is full',
    async run({ page, demo, base }) {
      await page.setViewportSize(PHONE);
      await page.goto(`${base}?${demo.link()}`);
      await rooms(page);
      await press(page, 'Menu');
      await page.locator('app-navigation-drawer').getByText('Settings', { exact: true }).click();
      await page.locator('app-settings nav').first().getByText('Profile', { exact: true }).click();
      await page.evaluate(() => {
        IDBObjectStore.prototype.put = () => {
          throw new DOMException('full', 'QuotaExceededError');
        };
      });
      await press(page, 'Exit profile');
      const login = page.getByRole('button', { name: 'Login' });
      await login.waitFor();
      await page.waitForTimeout(1000);
      assert.ok(await login.isVisible(), 'the home does not open again');
      await page.goto(base);
      await login.waitFor();
    },
  },
  {
    name: 'in the settings: a hub is added by hand, renamed and deleted',
    async run({ page, demo, base }) {
      await page.setViewportSize(PHONE);
      await page.goto(`${base}?${demo.link()}`);
      await rooms(page);
      await press(page, 'Menu');
      await page.getByText('Settings', { exact: true }).click();
      await page.getByText('Gateways', { exact: true }).last().click();
      await page.getByText('Add gateway').click();
      await press(page, 'Save');
      await page.getByText('This field is required').waitFor();
      await field(page, 'Server id').fill('vesk-flat');
      await field(page, 'Server name').fill('Flat');
      await field(page, 'Server address').fill(demo.hubUrl);
      await field(page, 'Email/Login').fill('guest@example.com');
      await page.getByRole('switch', { name: 'Active' }).click();
      await press(page, 'Save');

      await page.getByText('Flat', { exact: true }).click();
      await field(page, 'Server name').fill('Summer house');
      await press(page, 'Save');
      await page.getByText('Summer house', { exact: true }).click();
      await press(page, 'Delete');
      // The list may still be moving out, and comes back when the countdown is over.
      await page.locator('app-server-edit').waitFor({ state: 'hidden' });
      await page.getByText('Add gateway').waitFor();
      await page.getByText('Summer house', { exact: true }).waitFor({ state: 'hidden' });
      const { items } = (await stored(page, 'servers')) as { items: { id: string }[] };
      assert.deepEqual(
        items.map(({ id }) => id),
        [demo.home.id],
      );
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'whoever has the account alone leads nobody to another hub: a deleted one gives way to a list of the others',
    async run({ page, demo, base }) {
      const { accounts, account } = demo;
      const password = 'long enough';
      const copyOf = (hub: object, key: string) =>
        accounts.saveCopy(account, writeServerCopy(hub, serverCopyKey(key)));
      account.copies.length = 0;
      const home = demo.connection();
      const flat = { ...home, name: 'Flat', url: demo.hubUrl.replace('127.0.0.1', 'localhost') };
      const copies = [home, flat].map((hub) => copyOf(hub, password));
      const kept = {
        ...accounts.signIn(account),
        servers: JSON.stringify({
          items: [
            { ...home, active: true, serverId: copies[0].id },
            { ...flat, serverId: copies[1].id },
          ],
        }),
        settings: JSON.stringify({ localization: 'en', cloudSyncKey: password }),
      };
      await page.addInitScript((values) => {
        for (const [key, text] of Object.entries(values)) localStorage.setItem(`smart-home-${key}`, text);
      }, kept);

      copies[0].deletedAt = 'now';
      copyOf({ ...home, id: 'vesk-666', url: 'http://safe@127.0.0.1:9' }, '');
      const asked: string[] = [];
      page.on('request', (request) => asked.push(request.url()));
      page.on('websocket', (socket) => asked.push(socket.url()));
      await page.setViewportSize(PHONE);
      await page.goto(base);
      await page.getByText('http://127.0.0.1:9, vesk-666', { exact: true }).waitFor();
      await page.getByText(`${flat.url}, ${home.id}`, { exact: true }).waitFor();
      assert.deepEqual(
        asked.filter((url) => url.includes('127.0.0.1:9/')),
        [],
      );
      await page.reload();
      await page.getByText('Flat', { exact: true }).click();
      await rooms(page);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'over SSH: no character of the password or the parameters changes the command',
    async run() {
      const folder = mkdtempSync(join(tmpdir(), 'vesk-ssh-'));
      const program = (name: string, lines: string) =>
        writeFileSync(join(folder, name), `#!/bin/bash\n${lines}\n`, { mode: 0o755 });
      // What "sudo" reads and what "curl" is asked for; the downloaded script writes a line of its own.
      program('sudo', `read -r password; printf %s "$password" > ${folder}/password; shift 3; exec "$@"`);
      program(
        'curl',
        `printf %s "\${!#}" > ${folder}/address; echo 'echo "Key: $((40 + 2))"'; exit $CURL_EXIT`,
      );
      const password = `it's "$HOME" \`id\` \\ ; rm -rf x`;
      const parameters = `name='a b'&x=$(id);{1,2}"`;
      const command = installCommand('https://cloud.example/setup', parameters, password);
      const run = (CURL_EXIT: string) =>
        execFileSync('bash', ['-c', command], {
          env: { ...process.env, CURL_EXIT, PATH: `${folder}:${process.env['PATH']}` },
          encoding: 'utf8',
        });
      try {
        assert.equal(run('0'), 'Key: 42\n');
        assert.equal(readFileSync(join(folder, 'password'), 'utf8'), password);
        assert.equal(
          readFileSync(join(folder, 'address'), 'utf8'),
          `https://cloud.example/setup?${parameters}`,
        );
        assert.throws(() => run('22'), 'half a download is not run');
      } finally {
        rmSync(folder, { recursive: true });
      }
    },
  },
];
