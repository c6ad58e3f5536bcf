/*
 * Works the cards of single devices by finger, mouse and keyboard, and follows each action to the
 * command that the demo home receives. Commands travel on two roads: "post-data", read through
 * `orders`, and requests that give results, read through `requests`. Journeys slow down, lose or
 * refuse answers to see what a card shows in the meantime and what it takes back. A promise for a
 * command is made before the action that triggers it, and the number of complaints at the end must
 * equal the number of refusals staged.
 */
import assert from 'node:assert/strict';
import type { Locator, Page } from 'playwright-core';
import { HubError } from '../demo/contract';
import type { Demo } from '../demo/demo';
import type { RgbValue } from '../src/core/records/home';
import { button, DESKTOP, middle, openDevice, openRoom, orders, PHONE } from './home';
import { Finger } from './kit/finger';
import type { Journey } from './run';

interface Sent {
  data: Record<string, unknown>;
}

interface Asked {
  path: string;
  body: { ident: string; command: string; value: unknown };
}

/** The home says no to everything, until the answer is called. */
function refuse(demo: Demo, reason: string): () => void {
  // Both functions are kept as they are at the moment of the call, and the returned function puts
  // exactly these back. A second refusal begun before the first is lifted would keep the refusing
  // ones, so lift one before starting the next.
  const { command, request } = demo.home;
  demo.home.command = demo.home.request = () => {
    throw new HubError(reason);
  };
  return () => Object.assign(demo.home, { command, request });
}

/** Commands of the road that gives results, since the last look; looking is none. */
function requests(demo: Demo): () => [string, unknown][] {
  let seen = demo.logbook.of('request').length;
  return () => {
    const asked = demo.logbook.of<Asked>('request').slice(seen);
    // Advances by all the entries read, before filtering. With 10 entries at the start and 4 new
    // ones the next look begins at 14, even if only one of the 4 was a command.
    seen += asked.length;
    return asked
      .filter(({ path, body }) => path === '/api/v2/devices/command' && body.command !== 'snapshot')
      .map(({ body }) => [body.command, body.value]);
  };
}

/**
 * Waits for the text anywhere inside the element, also as a part of a longer one. `first()` keeps
 * the wait valid when several elements match.
 */
const says = (element: Locator, text: string | RegExp): Promise<void> =>
  element.filter({ hasText: text }).first().waitFor();

const pressed = (element: Locator, on = true): Promise<void> =>
  element.and(element.page().locator(`[aria-pressed=${on}]`)).waitFor();

async function openPlayers(page: Page): Promise<void> {
  await page.locator('app-footer').getByText('Multimedia').click();
  await page.locator('app-apple-tv-player').waitFor();
}

export const journeys: Journey[] = [
  {
    name: 'a thermostat takes each tap as a step, a scroll as none, and tells what was refused or never answered',
    async run(context) {
      const { page, demo } = context;
      await openRoom(context, PHONE, 'Living room');
      await openDevice(page, 'Climate');
      const finger = await Finger.on(page);
      const told = orders(demo);
      const card = page.locator('app-thermostat-card');
      const heating = card.getByRole('group', { name: 'Heating: Target', exact: true });
      const plus = button(card, 'Increase: Heating');
      await says(heating, '22.5 °C');

      const point = await middle(plus);
      // The stroke starts on the plus button and keeps its height, moving only sideways. It must
      // not count as a step, which the numbering of the commands confirms below.
      await finger.swipe(point, { ...point, x: 100 });
      // The answer is held back for a second, so that the three taps fall into the time in which
      // the first command is still waiting.
      demo.controls.delay(1000, 'post-data');
      await plus.press('Enter');
      await demo.logbook.next('post-data');
      // Also while a command waits.
      for (let tap = 0; tap < 3; tap++) await finger.tap(point);
      // One key press makes 23 out of 22.5, and three taps add 1.5. The display is ahead of the
      // hub here.
      await says(heating, '24.5 °C');
      const { data } = await demo.logbook.next<Sent>('post-data');
      assert.deepEqual(Object.keys(data), ['ident', 'command', 'value', 'id']);
      // The final 2 is the running number: the three taps were gathered into the second command,
      // and the scroll before them used up no number.
      assert.match(String(data['id']), /^thermostat-\d+-2$/);
      const command = 'set_target_temperature_10';
      assert.deepEqual(told('living_climate'), [
        [command, 23],
        [command, 24.5],
      ]);
      demo.controls.prompt();

      await finger.down(point);
      // It goes on while one looks.
      await says(heating, /2[6-9]\./);
      assert.deepEqual(told('living_climate'), [], 'nothing while it is held');
      const sent = demo.logbook.next<Sent>('post-data');
      await finger.up();
      // The value is taken from the command and not from the display, which may have gone on
      // between the look and the release.
      const held = Number((await sent).data['value']);
      assert(held >= 26, 'held, it goes on');
      assert.equal(told('living_climate').length, 1);

      const minus = button(card, 'Decrease: Heating');
      const less = demo.logbook.next('post-data');
      await minus.press('Enter');
      await minus.and(page.locator(':focus')).waitFor();
      // `toFixed(1)` keeps the zero that a plain number would drop: 26.5 less a half must read
      // "26.0 °C".
      await says(heating, `${(held - 0.5).toFixed(1)} °C`);
      await less;
      const automation = card.getByRole('switch', { name: 'Automation: Heating' });
      // A key press does not wait for a control to become available, so the end of the running
      // command is awaited here first.
      await automation.and(page.locator(':not([aria-disabled])')).waitFor();
      await automation.press(' ');
      await says(card, 'Control paused');
      await button(card, 'Unblock: Cooling').click();
      await button(card, 'Block cooling: Cooling').and(page.locator(':not([aria-disabled])')).waitFor();
      assert.deepEqual(told('living_climate'), [
        ['set_target_temperature_10', held - 0.5],
        ['set_power_9', false],
        ['set_block_power_1', false],
      ]);

      const allow = refuse(demo, 'The valve is stuck');
      await plus.press('Enter');
      await says(card.getByRole('alert'), 'The valve is stuck');
      // The step was shown or sent and then refused, so the display has to return to the value
      // from before it.
      await says(heating, `${(held - 0.5).toFixed(1)} °C`);
      allow();

      // Neither done nor answered.
      refuse(demo, 'The line is dead');
      // Here the home refuses and the answer is lost as well. The card hears nothing and has to
      // come to "Command failed" by itself.
      demo.controls.delay('lost', 'post-data');
      const profile = button(card, 'Profile: Climate');
      await profile.press('Enter');
      await page.keyboard.press('Tab');
      await page.keyboard.press('Enter');
      await says(profile, 'Eco');
      // While the outcome is open, the other controls are barred for use but must not look dimmed.
      await plus.and(page.locator('[aria-disabled]:not(.dimmed)')).waitFor();
      await says(card.getByRole('alert'), 'Command failed');
      // Only the last command is compared, because the refused step may stand before it in the
      // log.
      assert.deepEqual(told('living_climate').at(-1), ['set_mode', 'eco']);
      // One for the valve and one for the line: the lost answer was still a refusal on the side of
      // the home.
      assert.equal(demo.logbook.complaints.length, 2, 'only what it has refused');
    },
  },
  {
    name: 'a television obeys finger, mouse and keys; play is shown at once and taken back with a word',
    async run(context) {
      const { page, demo } = context;
      await openRoom(context, PHONE, 'Living room');
      await openPlayers(page);
      const finger = await Finger.on(page);
      const told = orders(demo);
      const keys = () => told('apple_tv_living').map(([command]) => command);
      const card = page.locator('app-apple-tv-player');
      const pad = card.locator('app-touch-panel');
      const select = await middle(button(pad, 'Select'));
      // Resolves with the next command of this name. It has to be called before the gesture, and
      // only the last command of a series needs it.
      const comes = (command: string) =>
        demo.logbook.next<Sent>('post-data', ({ data }) => data['command'] === command);

      let last = comes('down');
      await finger.tap(await middle(button(pad, 'Up')));
      // 90 pixels to the right against 10 down: the larger distance decides, so this is "right".
      await finger.swipe(select, { x: select.x + 90, y: select.y + 10 }, true);
      await button(pad, 'Left').press('Enter');
      await button(pad, 'Down').click();
      await last;
      assert.deepEqual(keys(), ['up', 'right', 'left', 'down']);

      // Held, a swipe repeats with the remote's own pace; letting go selects.
      await finger.down(select);
      // The second wait starts when the first has been met, so this stands for two commands in a
      // row from one finger that stays down.
      const twice = demo.logbook.next<Sent>('post-data').then(() => demo.logbook.next<Sent>('post-data'));
      await finger.move(select, { x: select.x, y: select.y - 80 }, 4, 8);
      await twice;
      last = comes('select');
      await finger.up();
      await last;
      const swiped = keys();
      // How many repeats fit in depends on timing. Only the first two and the last command are
      // therefore compared.
      assert.deepEqual([swiped.at(0), swiped.at(1), swiped.at(-1)], ['up', 'up', 'select']);

      const cover = await card.locator('img').getAttribute('src');
      await button(card, 'Next').click();
      await says(card, 'Clair de lune');
      assert.notEqual(await card.locator('img').getAttribute('src'), cover);

      const application = button(card, 'Application: Music');
      await application.focus();
      await page.keyboard.press('ArrowDown');
      await page.keyboard.press('ArrowDown');
      last = comes('set_app');
      await page.getByRole('option', { name: 'Films' }).press('Enter');
      // Choosing an option must bring the focus back to the button, whose name now carries the new
      // choice.
      await button(card, 'Application: Films').and(page.locator(':focus')).waitFor();
      assert.equal((await last).data['value'], 'films');

      // Without the delay the busy state could be over before the locator sees it.
      demo.controls.delay(700, 'post-data');
      const sent = demo.logbook.next<Sent>('post-data');
      await button(card, 'Pause').click();
      // The button turns to "Play" at once, while `aria-busy` says that the television has not
      // confirmed it yet.
      await button(card, 'Play').and(page.locator('[aria-busy=true]')).waitFor();
      assert.match(String((await sent).data['id']), /^player-\d+-[0-9a-z]+$/);
      await button(card, 'Play').and(page.locator(':not([aria-busy])')).waitFor();
      await says(card, 'Paused');

      const allow = refuse(demo, 'No signal');
      await button(card, 'Play').click();
      await says(page.locator('body'), 'Could not change Apple TV playback');
      // Pressing "Play" had turned the button to its opposite. After the refusal it must offer
      // "Play" again.
      await button(card, 'Play').waitFor();
      allow();
      demo.home.set('apple_tv_living', { connected: false });
      await button(card, 'Play').and(page.locator(':disabled')).waitFor();
      assert.equal(demo.logbook.complaints.length, 1, 'only what it has refused');
    },
  },
  {
    name: 'a speaker keeps its quick commands on this device, and its alarms ring when they should',
    async run(context) {
      const { page, demo } = context;
      await openRoom(context, DESKTOP, 'Kitchen');
      await openDevice(page, 'Station');
      const asked = requests(demo);
      const card = page.locator('app-station-controls');
      const done = () => says(card.locator('.status'), 'Command completed');

      await button(card, 'My wave').click();
      await done();
      assert.deepEqual(asked(), [['voice', 'Включи мою волну']]);

      await button(card, 'Configure').click();
      // One command is removed and one added in the same edit. Both are stored by a single "Save",
      // and both are checked again after the page is reopened.
      await button(card, 'Remove command Favorites').click();
      await button(card, 'Add command').click();
      assert(await button(card, 'Save').isDisabled(), 'an empty row is no command');
      // The spaces round the name must not keep the button from being found as "Good morning"
      // below.
      await card.getByLabel('Button name').last().fill('  Good morning ');
      await card.getByLabel('Run a command').last().fill('Доброе утро');
      await button(card, 'Save').click();
      await button(card, 'Good morning').click();
      await done();
      // Only the spoken command is new in the log: editing the list sends nothing to the speaker.
      assert.deepEqual(asked(), [['voice', 'Доброе утро']]);

      await card.getByText('Sound', { exact: true }).click();
      await button(card, 'Equalizer').click();
      await button(card, 'Movie').click();
      await done();
      await says(card.locator('app-select .text'), 'Movie');

      await card.getByText('Alarms', { exact: true }).click();
      await button(card, 'Toggle alarm 07:00').click();
      await pressed(button(card, 'Toggle alarm 07:00'), false);
      await card.getByLabel('Time', { exact: true }).fill('06:30');
      for (const day of ['Sun', 'Mon']) await button(card, day).click();
      await button(card, 'Add alarm').click();
      await says(card.locator('summary'), 'Next alarm: 06:30');
      await button(card, 'Delete 09:30').click();
      await button(card, 'Delete 09:30').waitFor({ state: 'detached' });
      const commands = asked();
      assert.deepEqual(
        commands.map(([command]) => command),
        ['equalizer', 'alarm_toggle', 'alarm_create', 'alarm_delete'],
      );
      // The value is a JSON text and not an object, so the comparison covers the order of its keys
      // as well.
      assert.equal(commands[1][1], '{"id":"a1","enabled":false}');
      // The date depends on the day of the run, so only its form is checked. The short labels
      // "Sun" and "Mon" go out as full English names.
      assert.match(
        String(commands[2][1]),
        /^{"time":"06:30","date":"\d{4}-\d\d-\d\d","days":\["Sunday","Monday"\]}$/,
      );

      // The music itself: what is dragged stays until the speaker has heard of it.
      const line = page.getByRole('slider', { name: 'Track position' });
      await line.fill('200');
      // It plays on.
      await page.getByText(/^3:2\d$/).waitFor();
      await button(page, 'Repeat: off').click();
      await button(page, 'Repeat: all').waitFor();
      assert.deepEqual(asked(), [
        ['seek', 200],
        ['repeat', 'All'],
      ]);
      // Held down, a key goes on while the first step is on its way.
      const volume = page.getByRole('slider', { name: 'Station: Volume' });
      for (let step = 0; step < 6; step++) await volume.press('ArrowRight');
      // Volume travels as "post-data" and not as a request. Steps made while a command is on its
      // way may be gathered, so only the final 41 is awaited.
      await demo.logbook.next<Sent>('post-data', ({ data }) => data['value'] === 41);
      const allow = refuse(demo, 'Gone');
      await button(page, 'Shuffle').click();
      await says(page.getByRole('alert'), 'Command failed. Check the connection to your Station.');
      allow();

      // Opens the page again, so what is found now comes from storage and not from the state of
      // the card.
      await openRoom(context, DESKTOP, 'Kitchen');
      await openDevice(page, 'Station');
      await button(card, 'Good morning').waitFor();
      assert.equal(await button(card, 'Favorites').count(), 0);
      assert.equal(demo.logbook.complaints.length, 1, 'only what it has refused');
    },
  },
  {
    name: 'a lamp takes its colour from box, field and keys, and its whiteness from the scale',
    async run(context) {
      const { page, demo } = context;
      await openRoom(context, DESKTOP, 'Living room');
      await openDevice(page, 'Backlight');
      const told = orders(demo);
      // Red and green are enough to tell the colours of this journey apart; blue is not compared
      // here but in `colors`.
      const comes = (red: number, green: number) =>
        demo.logbook.next<{ data: { value: RgbValue } }>(
          'post-data',
          ({ data: { value } }) => value.red === red && value.green === green,
        );
      // Joins the parts in the order in which the command carries them, red, green, blue: #ED9970
      // becomes "237,153,112".
      const colors = () => told('living_strip').map(([, value]) => Object.values(value as object).join());
      const card = page.locator('app-rgb');
      const field = card.getByLabel('HEX');

      await button(card, 'Color #ED9970').click();
      await field.fill('00ff00');
      await field.press('Enter');
      assert.equal(await field.inputValue(), '#00FF00');
      await field.fill('green');
      await field.press('Enter');
      // A text that is no colour is dropped and the field returns to the last valid one. The list
      // below confirms that nothing was sent for it.
      assert.equal(await field.inputValue(), '#00FF00', 'no colour');
      const paler = comes(25, 255);
      // With Shift the step is a tenth: at 90 percent saturation a pure green gets 255 × 0.1 =
      // 25.5 of red and blue, sent as 25.
      await card.getByRole('slider', { name: /^Color saturation/ }).press('Shift+ArrowLeft');
      await paler;
      assert.deepEqual(colors(), ['237,153,112', '0,255,0', '25,255,25']);

      const box = await card.locator('.box').boundingBox();
      assert(box);
      await page.mouse.move(box.x + 100, box.y + 100);
      const corner = comes(0, 255);
      await page.mouse.down();
      // Ends beyond the right and upper edges. The place is held to the corner of full saturation
      // and brightness, which is the pure green 0,255,0.
      await page.mouse.move(box.x + box.width + 200, box.y - 50, { steps: 5 });
      await page.mouse.up();
      // Moves the mouse back over the box with the button up. A drag that had not ended would send
      // another colour, and the last entry would no longer be the corner.
      await page.mouse.move(box.x + 100, box.y + 100);
      await corner;
      const dragged = colors();
      assert(dragged.length > 3, 'the lamp follows the hand');
      assert.equal(dragged.at(-1), '0,255,0', 'the corner, also from outside; nothing after the release');
      // The change comes from the home this time: once the hand is off, the card has to follow it.
      demo.home.set('living_strip', { rgb: { red: 0, green: 0, blue: 255 } });
      await card.locator('[aria-valuetext="#0000FF"]').waitFor();

      await openRoom(context, DESKTOP, 'Study');
      await openDevice(page, 'Lamp');
      const column = page.getByRole('slider', { name: 'Color temperature' });
      await column.scrollIntoViewIfNeeded();
      const scale = await column.boundingBox();
      assert(scale);
      const since = orders(demo);
      await page.mouse.move(scale.x + 20, scale.y + 100);
      await page.mouse.down();
      // Ends 30 pixels above the scale. Beyond the edge the value stays at the upper end, which is
      // 10,000 K.
      await page.mouse.move(scale.x + 300, scale.y - 30, { steps: 4 });
      assert.deepEqual(since('study_lamp'), []);
      // News of the lamp does not take the scale out of the hand.
      demo.home.set('study_lamp', { power: false });
      // Makes sure that the news has reached the page while the button is still down; otherwise
      // the release could come first and prove nothing.
      await page.getByText('0 W').first().waitFor();
      const white = demo.logbook.next('post-data');
      await page.mouse.up();
      await says(page.locator('app-color-temperature .values .active'), '10000 K');
      await white;
      assert.deepEqual(since('study_lamp'), [['set_color_temperature', 10_000]]);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'rows take fingers too: a bare pad, buttons that know their state, the scale of white light, a map',
    async run(context) {
      const { page, demo } = context;
      await openRoom(context, PHONE, 'Study');
      await openDevice(page, 'Projector');
      const finger = await Finger.on(page);
      const told = orders(demo);
      const comes = (command: string) =>
        demo.logbook.next<Sent>('post-data', ({ data }) => data['command'] === command);

      const pad = page.getByRole('application', { name: 'Touchpad' });
      const point = await middle(pad);
      let last = comes('left');
      await finger.swipe(point, { x: point.x - 90, y: point.y }, true);
      await last;
      last = comes('select');
      await finger.tap(point);
      await last;
      await pad.click();
      // The label stays "Freeze" both times, while the command depends on the reported state.
      // Waiting for the icon before the next round keeps the second click from sending "freeze"
      // again.
      for (const command of ['freeze', 'unfreeze']) {
        last = comes(command);
        await button(page, 'Freeze').click();
        await last;
        // The state that the projector reports turns the button round.
        await page
          .locator(`app-buttons-panel use[href="#${command === 'freeze' ? 'play' : 'pause'}"]`)
          .waitFor();
      }
      assert.deepEqual(
        told('study_projector').map(([command]) => command),
        ['left', 'select', 'freeze', 'unfreeze'],
        'a mouse does nothing on the bare pad',
      );

      await openRoom(context, PHONE, 'Study');
      await openDevice(page, 'Lamp');
      const scale = page.getByRole('slider', { name: 'Color temperature' });
      await scale.scrollIntoViewIfNeeded();
      const warm = await middle(scale);
      const since = orders(demo);
      await finger.down(warm);
      // The finger has not moved yet, so this command comes from resting on the scale alone.
      await comes('set_color_temperature');
      last = comes('set_color_temperature');
      await finger.move(warm, { x: warm.x + 80, y: warm.y - 60 });
      await last;
      await finger.up();
      assert(since('study_lamp').length > 1, 'the lamp follows a finger that rests');
      // The upward stroke belonged to the scale: the page of the lamp must still be open.
      await says(page.locator('app-header'), 'Lamp');

      await openRoom(context, PHONE, 'Living room');
      await openDevice(page, 'Backlight');
      const chosen = orders(demo);
      // 120 pixels upwards with 3 sideways is a scroll, even when it starts on a colour field. The
      // place is measured in each round, because the page may have moved.
      for (const control of ['.box', '.hue']) {
        const start = await middle(page.locator(`app-rgb ${control}`));
        await finger.swipe(start, { x: start.x + 3, y: start.y - 120 });
      }
      last = comes('set_rgb');
      await finger.tap(await middle(page.locator('app-rgb .hue')));
      await last;
      // Counts everything since `chosen` was created: one tap on the hue, and nothing from the two
      // strokes before it.
      assert.equal(chosen('living_strip').length, 1, 'who scrolls chooses no colour');

      await openRoom(context, PHONE, 'Hall');
      await openDevice(page, 'Vacuum cleaner');
      await page.getByRole('tab', { name: 'Map' }).click();
      const map = page.locator('app-preview img');
      const before = await map.getAttribute('src');
      demo.home.set('hall_vacuum', { cleaned: 1 });
      // A new address of the image is the sign that the map was drawn anew after the vacuum
      // reported progress.
      await map.and(page.locator(`:not([src="${before}"])`)).waitFor();
      const { width } = (await map.boundingBox())!;
      await button(page, 'Zoom in').click();
      // Compares tenths of the ratio, so 300 growing to 450 gives 15, and small rounding of pixels
      // does no harm.
      assert.equal(Math.round(((await map.boundingBox())!.width / width) * 10), 15);
      await button(page, 'Zoom out').click();
      await map.click();
      // Full screen is entered and left with some delay, so the page itself is asked until the
      // state is reached.
      await page.waitForFunction(() => document.fullscreenElement?.tagName === 'IMG');
      await map.click();
      await page.waitForFunction(() => !document.fullscreenElement);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'the media page opens with the player of last time',
    async run(context) {
      const { page } = context;
      await openRoom(context, PHONE, 'Living room');
      await openPlayers(page);
      const title = page.locator('app-header .title-button');
      await says(title, 'Television');
      await title.click();
      const entries = page.locator('app-hub-menu button');
      assert.deepEqual(
        (await entries.allTextContents()).map((text) => text.trim()),
        ['Bedroom station', 'Station', 'Television'],
      );
      // The exact match is needed, because "Bedroom station" contains the same word.
      await entries.getByText('Station', { exact: true }).click();
      await page.locator('app-station-controls').waitFor();
      await says(title, 'Station');

      await page.locator('app-footer').getByText('Cameras').click();
      // `openPlayers` waits for this very element. Unless it is gone first, that wait could be met
      // by the page that is just being left.
      await page.locator('app-apple-tv-player').waitFor({ state: 'detached' });
      await openPlayers(page);
      await page.locator('app-station-controls').waitFor();
      await says(title, 'Station');
    },
  },
];
