import assert from 'node:assert/strict';
import type { Locator, Page } from 'playwright-core';
import type { Demo } from '../demo/demo';
import { button, DESKTOP, MOVING, openHome, PHONE } from './home';
import type { Journey, JourneyContext } from './run';

interface Call {
  method: string;
  path: string;
  body?: Record<string, unknown> & { actions?: object[]; conditions?: Record<string, unknown>[] };
}

/** The home, signed in, with one of the two pages open. */
async function open(context: JourneyContext, size: typeof PHONE, name: string): Promise<void> {
  await openHome(context, size);
  await goTo(context.page, name);
}

async function goTo(page: Page, name: string): Promise<void> {
  await button(page, 'Menu').click();
  await button(page.locator('app-navigation-drawer'), name).click();
  await page.locator('app-list .header').first().waitFor();
  await page.waitForTimeout(MOVING);
}

const editor = (page: Page): Locator => page.locator('app-action-edit');

/** Taps one after the other; each opens the next page, or something on it. */
async function tap(page: Page, ...names: (string | RegExp)[]): Promise<void> {
  for (const name of names) {
    const pages = page.locator('.frame.current');
    await pages.getByRole('button', { name, exact: true }).first().tap();
    await page.waitForTimeout(MOVING);
  }
}

/** The same without a finger. */
async function press(page: Page, ...names: (string | RegExp)[]): Promise<void> {
  for (const name of names) {
    const pages = page.locator('.frame.current');
    await pages.getByRole('button', { name, exact: true }).first().press('Enter');
    await page.waitForTimeout(MOVING);
  }
}

const saved = (demo: Demo, path: string): Call[] =>
  demo.logbook.of<Call>('request').filter((call) => call.method === 'post' && call.path.startsWith(path));

const isOn = (demo: Demo, wanted: string): unknown =>
  (demo.home.snapshot('device') as { ident: string; status: Record<string, unknown> }[]).find(
    ({ ident }) => ident === wanted,
  )?.status['power'];

export const journeys: Journey[] = [
  {
    name: 'a rule is made from nothing by finger, and acts',
    async run(context) {
      const { page, demo } = context;
      await open(context, PHONE, 'Automation');
      await tap(page, 'Add automation');
      await page.getByLabel('Name').fill('Light at the window');
      await tap(page, 'Condition', 'By condition', 'Study', 'Window', 'Open');
      await button(editor(page), 'Open').tap();
      await button(editor(page), 'on').tap();
      await tap(page, 'Action', 'Run device action', 'Study', 'Lamp', 'Power');
      await button(editor(page), 'Power').tap();
      await button(editor(page), 'on').tap();
      const asked = demo.logbook.next<Call>('request', ({ method }) => method === 'post');
      await tap(page, 'Save');
      const { body } = await asked;
      assert.deepEqual(
        [body!['name'], body!['is_active'], body!['device_name'], body!['device_parameter']],
        ['Light at the window', true, 'study_lamp', 'on'],
      );
      assert.equal(body!.conditions![0]['value'], 'on');

      // It stands in its room now, and does what it was told.
      await tap(page, 'Study', 'Lamp');
      await page.getByText('Window = on').waitFor();
      demo.home.set('study_window', { magnet: false });
      demo.home.set('study_lamp', { power: false });
      await page.waitForTimeout(100);
      demo.home.set('study_window', { magnet: true });
      await page.waitForTimeout(100);
      assert.equal(isOn(demo, 'study_lamp'), true);

      await tap(page, 'Actions: Light at the window');
      await page.getByText('Holds', { exact: true }).waitFor();
      demo.home.set('study_window', { magnet: false });
      await page.getByText('Does not hold').waitFor();
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'a rule by time is made with the keyboard alone; only a time can be saved',
    async run(context) {
      const { page, demo } = context;
      await open(context, DESKTOP, 'Automation');
      await press(page, 'Add automation', 'Condition', 'By time');
      await page.getByLabel('Hours').fill('24');
      await page.getByText('Enter a time from 00:00 to 23:59').waitFor();
      await press(page, 'Save');
      await page.getByLabel('Hours').fill('7');
      await page.getByLabel('Minutes').fill('5');
      await press(page, 'Save', 'Condition', 'By time');
      await button(page, 'Condition type').press('Enter');
      await button(page, 'Weekday').press('Enter');
      for (const day of [1, 2, 3, 4, 5, 6, 7]) {
        const key = page.locator('app-select-weekday button').nth(day - 1);
        if (((await key.getAttribute('aria-pressed')) === 'true') !== day > 5) await key.press('Space');
      }
      await press(page, 'Save', 'Action', 'Send push notification');
      await page.getByLabel('Text of the notification').fill('Pancakes!');
      const asked = demo.logbook.next<Call>('request', ({ method }) => method === 'post');
      await press(page, 'Save');
      const { body } = await asked;
      assert.deepEqual(
        body!.conditions!.map(({ value, condition_type }) => [value, condition_type]),
        [
          ['{"hour":7,"minute":5}', 0],
          ['{"weekday":[6,7]}', 1],
        ],
      );
      assert.deepEqual([body!['device_id'], body!['device_parameter']], [-2, 'Pancakes!']);
      await press(page, /^Notifications/);
      await page.getByText('Time = 7:05 and Sat, Sun').waitFor();
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'conditions are grouped, a second action makes a scene, and two quick taps save once',
    async run(context) {
      const { page, demo } = context;
      await open(context, PHONE, 'Automation');
      await tap(page, 'Hallway', 'Mirror', 'Light when somebody comes');
      await button(page, 'Edit').tap();
      for (const name of [/^Front door/, /^Light Hallway/]) await button(editor(page), name).tap();
      await page.locator('app-footer').getByText('Group').tap();
      await button(page, 'Edit').waitFor();

      await tap(page, 'Add action', 'Living room', 'Floor lamp', 'Power');
      await page.getByLabel('Value').fill('on');
      const save = button(page.locator('app-header'), 'Save');
      demo.controls.delay(700, 'scripts');
      await save.click();
      await save.click({ timeout: 300 }).catch(() => undefined);
      await page.getByText('Off when nobody is there').waitFor();

      const [scenes, rules] = [saved(demo, '/api/v2/scripts'), saved(demo, '/api/v2/actions')];
      assert.deepEqual([scenes.length, rules.length], [1, 1]);
      assert.deepEqual(
        scenes[0].body!.actions!.map((step) => (step as { parameter: unknown }).parameter),
        ['on', 'on'],
      );
      const { device_id, device_name, conditions } = rules[0].body!;
      assert.deepEqual([device_id, device_name], [-1, 'scripts']);
      assert.deepEqual(
        conditions!.map(({ group_index }) => group_index),
        [0, 1, 1],
      );

      // The scene is there for everybody, and runs by itself too.
      await page.waitForTimeout(MOVING);
      await button(page, 'Back').tap();
      await goTo(page, 'Scripts');
      demo.home.set('living_floor_lamp', { power: false });
      await tap(page, 'Run script: Light when somebody comes');
      assert.equal(isOn(demo, 'living_floor_lamp'), true);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'what is not saved is asked for, then gone; saves that wait for the hub arrive in order, and nobody is asked',
    async run(context) {
      const { page, demo } = context;
      await open(context, PHONE, 'Scripts');
      await tap(page, 'Evening', /^4 Worktop/, 'Delete');
      await button(page, 'Back').tap();
      await button(page.getByRole('alertdialog').or(page.getByRole('dialog')), 'Yes').tap();
      await page.waitForTimeout(MOVING);
      await tap(page, 'Evening');
      await button(page, /^4 Worktop/).waitFor();
      await button(page, 'Back').tap();
      await page.waitForTimeout(MOVING);

      await goTo(page, 'Automation');
      await goTo(page, 'Scripts');
      await demo.controls.hub('off');
      await button(page, /not connected|No connection/i).waitFor();
      await goTo(page, 'Automation');
      await tap(page, 'Hallway', 'Mirror', 'Light when somebody comes');
      await page.getByLabel('Name').fill('Light for nobody');
      await tap(page, 'Save');
      await button(page, 'Back').tap();
      await page.waitForTimeout(MOVING);
      await tap(page, 'Light when somebody comes');
      await page.getByLabel('Name').fill('Light for guests');
      await tap(page, 'Save');
      assert.equal(saved(demo, '/api/v2/actions').length, 0);
      await demo.controls.hub('on');
      await page.getByText('Light for guests').waitFor({ timeout: 30_000 });
      assert.deepEqual(
        saved(demo, '/api/v2/actions').map(({ body }) => body!['name']),
        ['Light for nobody', 'Light for guests'],
      );
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
];
