import assert from 'node:assert/strict';
import type { Page } from 'playwright-core';
import { PUBLIC_HUB, type Demo } from '../demo/demo';
import { button, DESKTOP, openHome, openKnownHome, PHONE } from './home';
import type { Journey, JourneyContext } from './run';

/** What a page does with sound, seen from outside. */
interface Sounds {
  microphones: MediaStreamTrack[];
  /** Sound was worked on where the page itself runs. */
  isPageBusy: boolean;
}

const sounds = <T>(page: Page, read: (sounds: Sounds) => T): Promise<T> =>
  page.evaluate(`(${read})(window.sounds)`);

const watchSounds = (page: Page, isMicrophoneRefused = false): Promise<unknown> =>
  page.addInitScript((isRefused) => {
    const sounds: Sounds = { microphones: [], isPageBusy: false };
    Object.assign(window, { sounds });
    const open = navigator.mediaDevices?.getUserMedia.bind(navigator.mediaDevices);
    if (open) {
      navigator.mediaDevices.getUserMedia = async (wanted) => {
        if (isRefused) throw new DOMException('Permission denied', 'NotAllowedError');
        const stream = await open(wanted);
        sounds.microphones.push(...stream.getTracks());
        return stream;
      };
    }
    const { play } = HTMLMediaElement.prototype;
    HTMLMediaElement.prototype.play = function () {
      if (this.src.startsWith('blob:'))
        this.addEventListener('ended', () => dispatchEvent(new CustomEvent('spoken')), { once: true });
      return play.call(this);
    };
    const { createScriptProcessor } = AudioContext.prototype;
    AudioContext.prototype.createScriptProcessor = function (...sizes) {
      sounds.isPageBusy = true;
      return createScriptProcessor.apply(this, sizes);
    };
  }, isMicrophoneRefused);

const openMicrophones = (page: Page): Promise<number> =>
  sounds(page, ({ microphones }) => microphones.filter(({ readyState }) => readyState === 'live').length);

const switchOn = async (page: Page, demo: Demo): Promise<void> => {
  const recording = demo.logbook.next('assistant recording');
  await button(page, 'Voice assistant').click();
  await recording;
};

/** The client hears the words, and shows the answer. */
async function talk({ page, demo }: JourneyContext, words: string, answer: string): Promise<void> {
  assert.equal(demo.controls.speak(words), 'heard');
  await page.getByRole('status').getByText(answer).waitFor();
}

export const journeys: Journey[] = [
  {
    name: 'the home hears, answers, asks back, and is deaf when the microphone is off',
    async run(context) {
      const { page, demo } = context;
      await watchSounds(page);
      await openHome(context, DESKTOP);
      assert.equal(demo.controls.speak('turn off the light'), 'no microphone is open');
      await switchOn(page, demo);
      await page.locator('.room-container').getByText('Living room').click();
      const lamp = (on: boolean) =>
        page.getByRole('button', { name: 'Toggle power: Chandelier', pressed: on });
      await lamp(true).waitFor();
      const spoken = page.evaluate(
        () => new Promise((resolve) => addEventListener('spoken', () => resolve(true))),
      );
      await talk(context, 'turn off the light in the living room', 'Off: Chandelier');
      await lamp(false).waitFor();
      await spoken;
      await talk(context, 'wake me at 6:30', 'Shall I set an alarm for 06:30?');
      await talk(context, 'yes please', 'The alarm is set for 06:30');
      assert(demo.hubServer.assistant.peak > 0.1, 'it is no silence that is streamed');
      assert.equal(await sounds(page, ({ isPageBusy }) => isPageBusy), false);

      // A headset goes away with its microphone: there is another one.
      await sounds(page, ({ microphones: [headset] }) => {
        headset.stop();
        headset.dispatchEvent(new Event('ended'));
      });
      await page.waitForFunction(
        () => (window as never as { sounds: Sounds }).sounds.microphones[1]?.readyState === 'live',
      );

      await button(page, 'Back').click();
      const gone = demo.logbook.next('assistant disconnected');
      await button(page, 'Voice assistant').click();
      await gone;
      assert.equal(await openMicrophones(page), 0);
      assert.equal(demo.controls.speak('turn on the light'), 'no microphone is open');

      // Nobody sees the button on the page to which a client goes that was signed out.
      await switchOn(page, demo);
      const goneAgain = demo.logbook.next('assistant disconnected');
      demo.controls.forget();
      demo.controls.expire();
      demo.controls.drop();
      await goneAgain;
      assert.equal(await openMicrophones(page), 0);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'no microphone opens that was switched off while it connects; another hub closes it',
    async run(context) {
      const { page, demo } = context;
      await watchSounds(page);
      const other = { ...PUBLIC_HUB, email: PUBLIC_HUB.login, name: 'Show flat', url: 'http://127.0.0.1:9' };
      await page.setViewportSize(PHONE);
      await openKnownHome(context, { ...other, cloudAutoConnect: true });
      const microphone = button(page, 'Voice assistant');
      await microphone.waitFor();

      demo.controls.delay(1500, 'settings/assistant');
      await microphone.click();
      await microphone.click();
      await page.waitForTimeout(2000);
      assert.deepEqual(demo.logbook.of('assistant connected'), []);
      demo.controls.prompt();

      await switchOn(page, demo);
      assert.equal(await openMicrophones(page), 1);
      const gone = demo.logbook.next('assistant disconnected');
      await button(page, 'Home').click();
      await page.getByText('Show flat').click();
      await gone;
      assert.equal(await openMicrophones(page), 0);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'a refused microphone says so',
    async run(context) {
      const { page } = context;
      await watchSounds(page, true);
      await openHome(context, PHONE);
      await button(page, 'Voice assistant').click();
      await page.getByRole('status').getByText('No access to the microphone').waitFor();
    },
  },
];
