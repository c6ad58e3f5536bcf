/*
 * Plays a visitor at the door and checks how the app answers, first with commands to the hub and
 * then by telephone. demo.controls rings, stops or cuts the line, the page reacts in a dialog, and
 * demo.logbook tells what came through. The telephone journey is one chain: its parts share a
 * page, and each call has to be over before the next ring. Changes made to the microphone stay in
 * that page, so the parts that need it untouched come first.
 */
import assert from 'node:assert/strict';
import type { Page } from 'playwright-core';
import { openHome, PHONE } from './home';
import type { Journey, JourneyContext } from './run';

/**
 * The search is limited to the dialog, so waiting for one of these buttons also proves that the
 * dialog is open.
 */
const button = (page: Page, name: string) => page.getByRole('dialog').getByRole('button', { name });

const header = (page: Page) => page.locator('app-header').getByRole('button', { name: 'Intercom' });

async function open(context: JourneyContext): Promise<void> {
  await openHome(context, PHONE);
  await header(context.page).waitFor();
}

/**
 * Commands for other devices pass by without settling the promise. It has to be taken before the
 * click that sends the command.
 */
const nextCommand = (demo: JourneyContext['demo']) =>
  demo.logbook.next<{ data: object }>(
    'post-data',
    ({ data }) => 'ident' in data && data.ident === 'hall_intercom',
  );

export const journeys: Journey[] = [
  {
    name: 'the door rings on any page, is opened, silenced, and looked at when nobody rings',
    async run(context) {
      const { page, demo } = context;
      await open(context);
      const screen = page.getByRole('dialog', { name: 'Intercom' });
      await page.locator('app-footer').getByText('Cameras').last().click();
      await page.getByRole('group', { name: 'Gate camera' }).waitFor();
      await demo.controls.ring();
      await screen.waitFor();
      await screen.locator('app-camera').waitFor();
      // A finger that was typing elsewhere must not open the door.
      await page.keyboard.press('Space');
      // Escape must leave a ringing call open, since the button is pressed in the same dialog
      // afterwards; with nobody ringing, further down, the same key closes it. The ids 1 and 2 of
      // the two commands leave no room for one sent by these keys.
      await page.keyboard.press('Escape');
      const opened = nextCommand(demo);
      await button(page, 'Open door').click();
      assert.deepEqual((await opened).data, { command: 'power', ident: 'hall_intercom', value: true, id: 1 });
      await screen.waitFor({ state: 'detached' });

      await demo.controls.ring();
      const silenced = nextCommand(demo);
      await button(page, 'Cancel call').click();
      assert.deepEqual((await silenced).data, {
        command: 'set_silent',
        ident: 'hall_intercom',
        value: true,
        id: 2,
      });
      await screen.waitFor({ state: 'detached' });

      await demo.controls.ring();
      await screen.waitFor();
      // The visitor gives up, and the dialog has to go without a tap.
      await demo.controls.ring('stop');
      await screen.waitFor({ state: 'detached' });

      await page.locator('app-footer').getByText('Dashboard').first().click();
      await header(page).click();
      await button(page, 'Open door').waitFor();
      await page.keyboard.press('Escape');
      await screen.waitFor({ state: 'detached' });
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'the door calls by telephone: answered, opened by its keys, hung up',
    async run(context) {
      const { page, demo } = context;
      const items = [{ ...demo.connection(), active: true, doorCode: demo.doorCode }];
      // An init script runs before the scripts of the page, so it must be added before open loads
      // it. The function is carried over as source and cannot see items, which is why the text is
      // passed as an argument.
      await page.addInitScript(
        (text) => localStorage.setItem('smart-home-servers', text),
        JSON.stringify({ items }),
      );
      const registered = demo.logbook.next('sip registered');
      await demo.controls.telephone('on');
      await open(context);
      await registered;

      await demo.controls.ring();
      const voice = demo.logbook.next('sip voice');
      await button(page, 'Answer call').click();
      await voice;
      const keys: string[] = [];
      // push returns the new length, so the condition collects the keys and ends the wait in one
      // step: for a code of four keys it gives 1, 2, 3 and is true at 4. The order is compared
      // afterwards.
      const opened = demo.logbook.next<string>('sip key', (key) => keys.push(key) === demo.doorCode.length);
      await button(page, 'Open door').click();
      await opened;
      assert.equal(keys.join(''), demo.doorCode);
      const ended = demo.logbook.next('sip ended');
      await button(page, 'Cancel call').click();
      assert.equal(await ended, 'client');
      await page.getByRole('dialog').waitFor({ state: 'detached' });

      await demo.controls.ring();
      await button(page, 'Answer call').waitFor();
      await demo.controls.ring('stop');
      await page.getByRole('dialog').waitFor({ state: 'detached' });

      await demo.controls.ring();
      const refused = demo.logbook.next('sip ended');
      await button(page, 'Cancel call').click();
      // A call refused before it was answered ends with a status from 400 to 499, while hanging up
      // an answered one gave plain 'client'.
      assert.match(String(await refused), /^client 4\d\d$/);

      // Whoever rings again is heard, though nobody has heard how the call before ended.
      for (const isAnswered of [false, true]) {
        await demo.controls.ring();
        await button(page, 'Answer call').waitFor();
        if (isAnswered) {
          const talking = demo.logbook.next('sip voice');
          await button(page, 'Answer call').click();
          await talking;
        }
        const back = demo.logbook.next('sip registered');
        await demo.controls.telephone('cut');
        if (!isAnswered) await page.getByRole('dialog').waitFor({ state: 'detached' });
        await back;
      }
      await demo.controls.ring();
      await button(page, 'Answer call').waitFor();
      await demo.controls.ring('stop');
      await page.getByRole('dialog').waitFor({ state: 'detached' });

      // Somebody thinks about the microphone for longer than the visitor waits: nobody else would close it.
      await page.evaluate(() => {
        const devices = navigator.mediaDevices;
        // getUserMedia works only when called on its mediaDevices, so it is bound before being
        // replaced. The replacement holds the answer back until an 'allow' event and leaves the
        // stream on window.
        const ask = devices.getUserMedia.bind(devices);
        devices.getUserMedia = async (wanted) => {
          await new Promise((allow) => addEventListener('allow', allow, { once: true }));
          const sound = await ask(wanted);
          Object.assign(window, { sound });
          return sound;
        };
      });
      await demo.controls.ring();
      await button(page, 'Answer call').click();
      await demo.controls.ring('stop');
      await page.getByRole('dialog').waitFor({ state: 'detached' });
      await page.evaluate(() => dispatchEvent(new Event('allow')));
      // The stream arrives when the call is already over, so the page must stop its track. Until
      // sound exists the expression is simply false, and it is tried again.
      await page.waitForFunction(
        () => (window as { sound?: MediaStream }).sound?.getTracks()[0].readyState === 'ended',
      );

      // On a page that came unencrypted nobody can talk, but whoever rings can be seen and let in.
      await page.evaluate(() => Object.defineProperty(navigator, 'mediaDevices', { value: undefined }));
      // The call outlives the missing microphone: the message stands in the dialog, and the call
      // still has to be ended by hand.
      await demo.controls.ring();
      await button(page, 'Answer call').click();
      await page.getByRole('dialog').getByText('No access to the microphone').waitFor();
      const silenced = demo.logbook.next('sip ended');
      await button(page, 'Cancel call').click();
      await silenced;

      // Who is at home already hears of another account, too.
      const again = demo.logbook.next('sip registered');
      // The settings change before the connection drops, so the page finds the new ones when it
      // returns and has to register again.
      demo.home.telephone = { ...demo.sip.settings, wss_path: 'new' };
      demo.controls.drop();
      await again;
      await demo.controls.ring();
      await button(page, 'Answer call').waitFor();
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
];
