/*
 * Drives the settings pages of a demo home in a browser and checks both what the page shows and
 * what reached the hub. A journey takes its page and demo from the context, opens a section with
 * openSettings, finds controls by their visible names, and reads the calls back from demo.logbook.
 * Where one call matters, the promise of logbook.next is taken before the tap that causes it and
 * awaited afterwards. Pauses of MOVING separate taps from changes of page, and checks that do not
 * wait, such as count, come after something that does.
 */
import assert from 'node:assert/strict';
import type { Locator, Page } from 'playwright-core';
import type { Demo } from '../demo/demo';
import { button, DESKTOP, MOVING, openHome, PHONE } from './home';
import type { Journey, JourneyContext } from './run';

/**
 * The values stay unknown, so a check has to compare or narrow them; only params is declared as
 * nested fields, which lets body.params['address'] compile.
 */
type Fields = Record<string, unknown>;
type Body = Fields & { params: Fields };

/**
 * This shape is a type argument for logbook entries and is not checked at run time: a call without
 * params fails only where a check reads from it.
 */
interface Request {
  method: string;
  path: string;
  body: Body;
}

/**
 * Playwright refuses to click a locator that matches several elements. Taking the last match in
 * document order avoids that, so when a name occurs twice, the later one is pressed.
 */
const press = (page: Page, name: string | RegExp) => button(page, name).last().click();
/** Two taps that follow each other at once are taken for one. */
async function goOn(page: Page): Promise<void> {
  // The pause stands before the click, so it separates this tap from the one before it, not from
  // the one after.
  await page.waitForTimeout(MOVING);
  await press(page, 'Continue');
}
/**
 * Without exact, Playwright also matches parts of a name: 'Zone name' would find 'Zone name
 * (English)' too, and last() might pick the wrong one.
 */
const field = (page: Page, name: string): Locator => page.getByRole('textbox', { name, exact: true }).last();
const tab = (page: Page, name: string): Locator => page.getByRole('tab', { name, exact: true });

/** What the hub was asked to change since the journey began: the last of these calls. */
function asked(demo: Demo, method: string, path: string): Request[] {
  // Calls keep the order of the log, so callers can split the result into a first one and the
  // rest. The path is only a prefix: '/api/v3/devices' also takes longer paths below it, and
  // callers who want the plain one must filter again.
  const calls = demo.logbook.of<Request>('request');
  return calls.filter((call) => call.method === method && call.path.startsWith(path));
}

async function choose(page: Page, select: string, option: string): Promise<void> {
  // The option is looked for only inside the expanded list, because a name like 'Kitchen' may
  // stand elsewhere on the page. Nothing here waits for the list to close again.
  await press(page, select);
  await page.locator('.expanded').getByText(option, { exact: true }).click();
}

async function openSettings(context: JourneyContext, section: string, size = DESKTOP): Promise<void> {
  const { page } = context;
  await openHome(context, size);
  await press(page, 'Menu');
  await press(page, 'Settings');
  // Both pauses matter: the first lets the settings arrive before the section is pressed, the
  // second lets callers tap as soon as this returns.
  await page.waitForTimeout(MOVING);
  await press(page, section);
  await page.waitForTimeout(MOVING);
}

/** From the list to the first page of the driver. */
async function add(page: Page, type: string, driver: string): Promise<void> {
  await press(page, 'Add');
  await press(page, 'Other device');
  await page.waitForTimeout(MOVING);
  await press(page, type);
  await press(page, driver);
  await page.waitForTimeout(MOVING);
}

async function openRow(page: Page, group: string, device: string): Promise<void> {
  const row = button(page, device).last();
  // isVisible answers at once without waiting, so the list must have settled before this is
  // called. The group is pressed only when the row is hidden, since pressing an open group folds
  // it. The locator is resolved anew for the click, so it finds a row that appeared in between.
  if (!(await row.isVisible())) {
    await press(page, group);
    await page.waitForTimeout(MOVING);
  }
  await row.click();
  // The name field shows that the page of the device has come; the pause after it lets callers
  // press Back or Delete at once.
  await field(page, 'Type device name:').waitFor();
  await page.waitForTimeout(MOVING);
}

export const journeys: Journey[] = [
  {
    name: 'a lamp is found in the network, gets a room, and works there',
    async run(context) {
      const { page, demo } = context;
      await openSettings(context, 'Devices');
      await add(page, 'Lighting', 'Zigbee lamp');
      await page.getByText('Switch it on five times in a row.').waitFor();
      await press(page, 'Continue');
      // Once a found lamp is listed, the following Continue is pressed with results on the page
      // but none chosen. That the row of lamp 57 can still be pressed afterwards shows that the
      // page stayed.
      await button(page, /^Zigbee lamp 41/).waitFor();
      // Without an address there is nothing to go on with.
      await press(page, 'Continue');
      await press(page, /^Zigbee lamp 57/);
      assert.equal(await field(page, 'Device address').inputValue(), '192.168.1.57');
      await press(page, 'Continue');
      await field(page, 'Type device name:').fill('Pantry lamp');
      await choose(page, 'Choose device zone:', 'Kitchen');
      // Two taps are one device.
      await button(page, 'Save').last().dblclick();
      await tab(page, 'By room').waitFor();
      await press(page, 'Kitchen');
      await button(page, 'Pantry lamp').waitFor();
      // Previews are posted below the same path and would count as devices, so they are taken out.
      // The double click on Save must leave one call: made holds it and more stays empty.
      const [made, ...more] = asked(demo, 'post', '/api/v3/devices').filter(
        ({ path }) => !path.includes('preview'),
      );
      assert.deepEqual(more, []);
      // The zone travels as its number: 'Kitchen' was chosen by name, and 13 is sent.
      assert.deepEqual([made.body['name'], made.body['zone_id']], ['Pantry lamp', 13]);
      assert.equal(made.body.params['address'], '192.168.1.57');

      await page.locator('app-footer').getByText('Dashboard').first().click();
      await page.locator('.room-container').getByText('Kitchen').click();
      await page.waitForTimeout(MOVING);
      // The wait begins before the tap, otherwise the command could be logged before anybody
      // listens for it.
      const command = demo.logbook.next<{ data: Fields }>('post-data');
      await press(page, 'Toggle power: Pantry lamp');
      assert.deepEqual((await command).data['command'], 'power');
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'a kettle comes into the Wi-Fi, while the hub goes away and returns',
    async run(context) {
      const { page, demo } = context;
      await openSettings(context, 'Devices', PHONE);
      await add(page, 'Appliances', 'Wi-Fi kettle');
      await press(page, 'Device not in my Wi-Fi network');
      const network = demo.logbook.next('wifi-connect');
      await press(page, 'kettle-90ac');
      assert.deepEqual(await network, { ssid: 'kettle-90ac', driver_id: 15 });
      await press(page, 'Continue');
      await page.getByText('This field is required').waitFor();
      await field(page, 'IP address').fill('192.168.1.9');
      await button(page, 'Continue').last().dblclick();

      await field(page, 'The code under the kettle').fill('12');
      await page.waitForTimeout(MOVING);
      // count reads the page as it is and does not retry, so the pause comes first. It shows that
      // the message of the address page is gone and that a code not yet sent is not blamed for
      // being empty.
      assert.equal(await page.getByText('This field is required').count(), 0);
      await press(page, 'Continue');
      await page.getByText('The code has four digits.').waitFor();
      // The hub goes away before the right code is sent, so both presses of Continue fall into the
      // time without it. The name field can appear only after the hub is back, hence the long
      // timeout.
      await demo.controls.hub('off');
      await field(page, 'The code under the kettle').fill('1234');
      await press(page, 'Continue');
      await page.waitForTimeout(1000);
      // It waits, and does not ask twice.
      await press(page, 'Continue');
      await demo.controls.hub('on');
      await field(page, 'Type device name:').waitFor({ timeout: 30_000 });
      // '12' was refused by the page and '1234' went out once. Had the second press or the return
      // of the hub sent it again, the list would be '12', '1234', '1234'.
      const commands = asked(demo, 'post', '/api/v2/devices/command').map(({ body }) => body);
      assert.deepEqual(
        commands.map(({ value }) => value),
        ['12', '1234'],
      );
      // The code may travel in value but not be repeated in the data beside it. Each command must
      // carry data: JSON.stringify gives undefined for a missing one, and includes would then
      // throw.
      assert.equal(
        commands.some(({ data }) => JSON.stringify(data).includes('1234')),
        false,
      );
      // Save has not been pressed in this journey, so this counts what the earlier pages posted. A
      // second call would mean that the double click on Continue was taken for two.
      assert.equal(asked(demo, 'post', '/api/v3/devices').length, 1);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'a vacuum cleaner wants an account and letters from a picture, and refuses what it cannot do',
    async run(context) {
      const { page, demo } = context;
      await openSettings(context, 'Devices');
      await add(page, 'Appliances', 'Robot vacuum cleaner');
      await field(page, 'Nord account').fill('anna');
      await field(page, 'Password').fill('guess');
      await goOn(page);
      await page.getByText('Wrong password').waitFor();
      // Only the password is emptied after a refusal; the account is not typed again below, so it
      // has to survive.
      assert.equal(await field(page, 'Password').inputValue(), '');
      await field(page, 'Password').fill('demo');
      await goOn(page);
      const picture = page.getByRole('img', { name: 'CAPTCHA' });
      // The address of the first picture is kept as text, because the locator finds whatever
      // picture is there later. Wrong letters must bring a new picture and an empty field.
      const first = await picture.getAttribute('src');
      await field(page, 'Characters in the picture').fill('xxxxx');
      await goOn(page);
      await page.getByText('Other letters').waitFor();
      assert.notEqual(await picture.getAttribute('src'), first);
      assert.equal(await field(page, 'Characters in the picture').inputValue(), '');
      await field(page, 'Characters in the picture').fill('Qe3Wp');
      await goOn(page);
      await field(page, 'Type device name:').waitFor();

      await tab(page, 'Device').click();
      await page.getByText('Nord V7').waitFor();
      await press(page, 'Forget the map');
      await page.getByText('The vacuum cleaner is busy').first().waitFor();
      await tab(page, 'Main').click();
      await press(page, 'Start wizard');
      await field(page, 'Nord account').waitFor();
      await press(page, 'Back');
      // It has no room yet: whoever leaves it so is asked once more.
      await page.getByText('New device detected').waitFor();
      await press(page, 'Skip');
      // The vacuum cleaner was left without a room, so it is looked up by type, where Appliances
      // is the group that openRow may have to unfold.
      await tab(page, 'By type').click();
      await openRow(page, 'Appliances', 'Robot vacuum cleaner');
      await press(page, 'Delete');
      await tab(page, 'By type').waitFor({ timeout: 15_000 });
      await button(page, 'Robot vacuum cleaner').waitFor({ state: 'detached' });
      // The refused map command is the one complaint expected here. The exact comparison also
      // shows that the wrong password and the wrong letters leave none.
      assert.deepEqual(demo.logbook.complaints, [
        'local: post /api/v2/devices/command: The vacuum cleaner is busy',
      ]);
    },
  },
  {
    name: 'a bridge brings its lamps into their rooms, and a thermostat asks for what it needs',
    async run(context) {
      const { page, demo } = context;
      await openSettings(context, 'Devices');
      await add(page, 'Lighting', 'DALI bridge');
      await field(page, 'IP address').fill('192.168.1.8');
      await press(page, 'Continue');
      await choose(page, 'Lamp 2 (island)', 'Kitchen');
      await choose(page, 'Lamp 3 (hall)', 'Hallway');
      // The page still moves back from the open list.
      await goOn(page);
      await choose(page, 'Choose device zone:', 'Boiler room');
      await press(page, 'Save');
      await tab(page, 'By controller').click();
      await press(page, 'DALI bridge');
      await button(page, 'Lamp 2 (island)').waitFor();
      await button(page, 'Lamp 3 (hall)').waitFor();
      // Lamp 1 was given no room and so is not brought in. count does not wait, so it is read only
      // after the other two lamps have appeared under the bridge.
      assert.equal(await button(page, 'Lamp 1 (kitchen)').count(), 0);

      await add(page, 'Climate', 'Thermostat');
      await press(page, 'Continue');
      await tab(page, 'Control').click();
      // This is filled in before the mode changes to 'Cools', so that the check at the end can
      // show that a value typed for the former mode is not sent.
      await field(page, 'Hysteresis, °C').fill('0.5');
      await tab(page, 'Main').click();
      await choose(page, 'What it does', 'Cools');
      await tab(page, 'Control').click();
      await field(page, 'Compressor pause, min').fill('x');
      await tab(page, 'Main').click();
      await press(page, 'Save');
      // The fault is on another tab, which opens.
      await field(page, 'Compressor pause, min').fill('7');
      await press(page, 'Save');
      await tab(page, 'By room').waitFor();
      // The bridge posted below the same path earlier in this journey, so the last call to the
      // exact path is the thermostat. If there were none, the destructuring would throw.
      const { body } = asked(demo, 'post', '/api/v3/devices').findLast(
        ({ path }) => path === '/api/v3/devices',
      )!;
      assert.deepEqual(
        [body.params['mode'], body.params['pause'], body.params['hysteresis']],
        ['cooling', '7', undefined],
      );
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'from the screen of a device to its settings; the list finds it and says how it is',
    async run(context) {
      const { page, demo } = context;
      // Whoever is faster than the list of drivers waits for it.
      demo.controls.delay(5000, 'devices/drivers');
      await openSettings(context, 'Devices');
      await openRow(page, 'Living room', 'Chandelier');
      await press(page, 'Back');
      await tab(page, 'By room').waitFor();
      await page.waitForTimeout(MOVING);
      await press(page, 'Living room');

      const again = demo.logbook.next('subscribe-device-health');
      demo.controls.drop();
      await again;
      await press(page, 'Find');
      await page.locator('app-header input').fill('speaker');
      // The search finds 'Speaker' for 'speaker' and shows its group unfolded: this press hides
      // the row, and the next one brings it back.
      await press(page, 'Living room');
      await button(page, 'Speaker').waitFor({ state: 'detached' });
      await press(page, 'Living room');
      await button(page, 'Speaker').waitFor();
      await page.getByText('Offline', { exact: true }).first().waitFor();

      await page.locator('app-footer').getByText('Dashboard').first().click();
      await page.locator('.room-container').getByText('Living room').click();
      await page.waitForTimeout(MOVING);
      await press(page, /^Open device: Chandelier\./);
      await page.waitForTimeout(MOVING);
      await press(page, 'Settings');
      await field(page, 'Type device name:').waitFor();
      assert.equal(await field(page, 'Type device name:').inputValue(), 'Chandelier');
      const watching = demo.logbook
        .of<{ value: boolean }>('subscribe-device-health')
        .map(({ value }) => value);
      // One true for arriving at the list, one after the dropped connection, false for leaving to
      // the dashboard, and true for coming back into the settings. Opening Chandelier and
      // returning to the list adds nothing.
      assert.deepEqual(watching, [true, true, false, true]);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'a floor is renamed, another one built with its rooms, devices move, and a room with devices goes',
    async run(context) {
      const { page, demo } = context;
      await openSettings(context, 'Zones');
      await press(page, 'First floor');
      await field(page, 'Zone name (English)').fill('Downstairs');
      await press(page, 'Save');
      await button(page, 'Downstairs').waitFor();
      await page.waitForTimeout(MOVING);

      await press(page, 'Add zone');
      await page.waitForTimeout(MOVING);
      await press(page, 'Save');
      await page.getByText('This field is required').waitFor();
      await field(page, 'Zone name').fill('Attic');
      // field takes the last match, so each name goes into the row just added: 'Library' into the
      // first, then 'Sauna' into the second, without overwriting it.
      for (const name of ['Library', 'Sauna']) {
        await press(page, 'Add room');
        await field(page, 'Room name').fill(name);
      }
      await button(page, 'Save').last().dblclick();
      await button(page, 'Attic').waitFor();
      // The floor has to be posted first, because the rooms carry its number as parent_id.
      // Comparing the whole list of rooms also shows that the double click built them once.
      const [attic, ...rooms] = asked(demo, 'post', '/api/v2/zones').map(({ body }) => body);
      assert.equal(attic['name'], 'Attic');
      assert.deepEqual(
        rooms.map(({ name, parent_id }) => [name, typeof parent_id]),
        [
          ['Library', 'number'],
          ['Sauna', 'number'],
        ],
      );
      await page.waitForTimeout(MOVING);

      // A study in the attic, with the reading lamp of the living room.
      await press(page, 'Attic');
      // Only a put settles this promise. No Save follows the switch: turning it on is enough to
      // move the study, and its new parent must be the one Library was given.
      const moved = demo.logbook.next<Request>('request', ({ method }) => method === 'put');
      await page.getByRole('switch', { name: 'Study' }).click();
      assert.deepEqual((await moved).body['parent_id'], rooms[0]['parent_id']);
      await press(page, 'Edit room: Library');
      await press(page, 'Office');
      await page.getByRole('switch', { name: 'Floor lamp' }).click();
      await page.getByRole('switch', { name: 'Chandelier' }).first().click();
      await press(page, 'Save');
      await button(page, 'Attic').waitFor();
      // One call for each of the two lamps, holding nothing but the device and its new zone, so a
      // move cannot overwrite other settings. The keys are sorted because their order does not
      // matter.
      const places = asked(demo, 'put', '/api/v3/devices').map(({ body }) => Object.keys(body).sort());
      assert.deepEqual(places, [
        ['ident', 'zone_id'],
        ['ident', 'zone_id'],
      ]);
      await page.waitForTimeout(MOVING);

      await press(page, 'Attic');
      await page.waitForTimeout(MOVING);
      await press(page, 'Edit room: Library');
      await page.waitForTimeout(MOVING);
      assert.equal(await button(page, 'Office').getAttribute('aria-pressed'), 'true');
      assert.equal(await page.getByRole('switch', { name: 'Floor lamp' }).isChecked(), true);
      await press(page, 'Delete');
      // The question names both lamps that would lose their room, so it depends on the two moves
      // saved above.
      await page.getByRole('alertdialog').getByText('Devices: Chandelier, Floor lamp').waitFor();
      await press(page, 'Yes');
      await button(page, 'Attic').waitFor({ timeout: 15_000 });
      await page.waitForTimeout(MOVING);

      // The menu leads out of a room too; what is opened next is what is saved.
      await press(page, 'Attic');
      await page.waitForTimeout(MOVING);
      await press(page, 'Edit room: Sauna');
      await page.waitForTimeout(MOVING);
      await press(page, 'Zones');
      await page.waitForTimeout(MOVING);
      await press(page, 'Attic');
      await field(page, 'Zone name').fill('Loft');
      await press(page, 'Save');
      await button(page, 'Loft').waitFor();
      await page.waitForTimeout(MOVING);
      await press(page, 'Loft');
      // Sauna was open for editing when the menu led away. Finding it here under its own name
      // shows that 'Loft' went to the floor and not to the room.
      await page.getByRole('switch', { name: 'Sauna' }).waitFor();
      assert.equal(await page.getByRole('switch', { name: 'Library' }).count(), 0);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'by keyboard: a device opens at its heading, and the way back leads to its line in the list',
    async run(context) {
      const { page } = context;
      await openSettings(context, 'Devices');
      await press(page, 'Living room');
      // The locator is resolved at each use, so it finds the row again after the way back. Joined
      // with :focus at the end, it matches only when that row itself holds the focus.
      const line = button(page, 'Chandelier');
      await line.focus();
      await page.keyboard.press('Enter');
      await page.locator('app-header [role=heading]:focus').waitFor();
      await button(page, 'Back').focus();
      await page.keyboard.press('Enter');
      await line.and(page.locator(':focus')).waitFor();
    },
  },
];
