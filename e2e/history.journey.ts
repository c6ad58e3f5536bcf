/*
 * Walks through the event journal, the statistics page and the chart of a device as a user would,
 * in a browser tied to a demo home. A journey opens its page through a helper, clicks, and then
 * waits for the screen or compares what the demo's logbook recorded. Where a request matters, its
 * promise is mostly taken before the click that causes it and awaited after it. The demo's
 * controls hold answers back or take the hub away, so the order of those calls and of the waits is
 * part of what is tested.
 */
import assert from 'node:assert/strict';
import type { Locator, Page } from 'playwright-core';
import type { StatsSubscription } from '../src/core/records/live';
import type { Demo } from '../demo/demo';
import { button, DESKTOP, MOVING, openDevice, openHome, openRoom, PHONE } from './home';
import type { Journey, JourneyContext } from './run';

interface Call {
  method: string;
  path: string;
  body?: unknown;
}

/**
 * Returns only when the heading of today is there, so a journey may rely on a loaded list.
 */
async function openJournal(context: JourneyContext, size: typeof PHONE): Promise<void> {
  await openHome(context, size);
  await context.page.locator('app-footer').getByText('Events').click();
  await context.page.getByRole('heading', { name: 'Today' }).waitFor();
}

async function openStatistics(context: JourneyContext, size: typeof PHONE): Promise<void> {
  await openHome(context, size);
  await button(context.page, 'Menu').click();
  await context.page.locator('app-navigation-drawer').getByText('Statistics', { exact: true }).click();
  await context.page.locator('app-stats-legend .row').first().waitFor();
}

/** Chooses an option of one field of the filter. */
async function choose(page: Page, field: string, option: string): Promise<void> {
  // Anchored at the start, so that a select is found by its label and not by a word further on:
  // "Type" does not find "Camera event type". The name goes into the pattern unescaped, so it has
  // to be free of pattern signs.
  const select = page.locator('app-select').filter({ hasText: new RegExp(`^\\s*${field}`) });
  await select.locator('.field').click();
  await select.locator('.option').getByText(option, { exact: true }).click();
}

/**
 * Matches by the beginning of the path: "/api/v2/events?page=1" is also met by
 * "/api/v2/events?page=1&kind=13". Callers that need the narrower request have to spell it out.
 */
const asked = (demo: Demo, path: string): Promise<Call> =>
  demo.logbook.next<Call>('request', (call) => call.path.startsWith(path));

/**
 * Works as an assertion: it waits until a matching element is visible and rejects when the time
 * runs out. Taking the first match keeps several matches from being an error.
 */
const says = (element: Locator, text: string | RegExp): Promise<void> =>
  element.filter({ hasText: text }).first().waitFor();

export const journeys: Journey[] = [
  {
    name: 'at midnight the events of today become those of yesterday',
    async run(context) {
      const { page } = context;
      // The clock has to be in place before the page loads, so that the page's own timers run on
      // it. Half a minute is left for opening the journal before midnight.
      await page.clock.install({ time: new Date().setHours(23, 59, 30, 0) });
      await openJournal(context, PHONE);
      // 31 seconds on from 23:59:30 or a little later is past midnight, so the heading has to go
      // without a reload.
      await page.clock.fastForward('00:31');
      await page.getByRole('heading', { name: 'Today' }).waitFor({ state: 'detached' });
    },
  },
  {
    name: 'the courier of last week is found, in pictures and in a clip, though the first list comes last',
    film: true,
    async run(context) {
      const { page, demo } = context;
      // Set before the journal is opened, because the very first list is the one that has to come
      // late.
      demo.controls.delay(4000, 'get /api/v2/events?page=1');
      await openHome(context, DESKTOP);
      const first = asked(demo, '/api/v2/events?page=1');
      await page.locator('app-footer').getByText('Events').click();
      // The delay is lifted only once the first request is on record. Lifted earlier, the
      // unfiltered list could come in time and there would be no late answer to drop.
      await first;
      demo.controls.prompt();
      const filter = button(page, 'Filter');
      await filter.click();
      await choose(page, 'Type', 'Face recognition');
      const narrowed = asked(demo, '/api/v2/events?page=1&kind=13');
      await button(page, 'Apply').click();
      await narrowed;
      const rows = page.locator('app-events .row');
      await says(rows, 'courier');
      // As long as the delay itself, which began before the filter was opened, so the late list
      // has had its chance to arrive by the end.
      await page.waitForTimeout(4000);
      // The count is taken once, without retrying, hence the wait before it. An empty list would
      // pass too, but the courier was seen above.
      assert.equal(
        await rows.filter({ hasNotText: 'Face recognition' }).count(),
        0,
        'the late list is dropped',
      );

      const visit = rows.filter({ hasText: 'courier' }).first();
      await visit.locator('img').waitFor();
      await button(visit, /^Pictures/).click();
      const viewer = page.getByRole('dialog', { name: 'Entrance camera' });
      await viewer.locator('app-preview img').first().waitFor();
      await page.keyboard.press('ArrowRight');
      // The viewer starts at the first picture, so one press of the arrow has to mark the second
      // dot.
      await viewer.locator('.dots .current:nth-child(2)').waitFor();
      await button(viewer, 'Close').click();

      // The camera's own event has the clip.
      await filter.click();
      await choose(page, 'Type', 'Camera event');
      await choose(page, 'Camera event type', 'Person detected');
      await button(page, 'Apply').click();
      await button(rows.filter({ hasText: 'Entrance camera' }).first(), /^Pictures/).click();
      // The clip has to play, not just be there: a missing video counts as 0 and keeps the wait
      // going.
      await page.waitForFunction(() => (document.querySelector('video')?.currentTime ?? 0) > 0.5);
      demo.home.notify({ system: true, type: 'download-progress', received: 3, total: 10 });
      await viewer.locator('app-slider').waitFor();
      const link = viewer.getByRole('link', { name: 'Download' });
      // A year and five groups of two digits, as in "clip-Entrance
      // camera-2031-05-04-09-07-30.mp4".
      assert.match((await link.getAttribute('download'))!, /^clip-Entrance camera-\d{4}(-\d\d){5}\.mp4$/);
      // Going back has to close the viewer alone; the rows waited for below show that the journal
      // is still open.
      await page.goBack();
      await viewer.waitFor({ state: 'detached' });
      await rows.first().waitFor();
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'a recommendation is read and answered; all the rest is read at one go, and news come by themselves',
    async run(context) {
      const { page, demo } = context;
      await openJournal(context, PHONE);
      const advice = page.getByRole('button', { name: /The study window is open/ });
      const read = asked(demo, '/api/v2/events/read');
      await advice.click();
      await read;
      const sheet = page.getByRole('dialog', { name: /The study window is open/ });
      const minutes = sheet.getByRole('spinbutton');
      // An empty number has to be refused with an alert, and the sheet stays open for a second
      // try.
      await minutes.fill('');
      const act = button(sheet, 'Lower the temperature');
      await act.click();
      await sheet.getByRole('alert').waitFor();
      await minutes.fill('45');
      // Taken after the refused try, so that the request it catches belongs to the 45 minutes.
      // Only the end of the path is compared, as the part before it depends on the event.
      const request = demo.logbook.next<Call>('request', ({ path }) =>
        path.endsWith('/actions/lower-heating/request'),
      );
      await act.click();
      // The text "45" typed into the field has to leave as a number; the strict comparison would
      // fail on a string.
      assert.deepEqual((await request).body, { payload: { minutes: 45 } });
      await says(sheet.getByRole('status'), 'Applied');
      await page.keyboard.press('Escape');
      await sheet.waitFor({ state: 'detached' });

      await button(page, 'Mark all read').click();
      await button(page, 'Yes').click();
      // The first match is looked up anew each time, so this ends only when no unread row is left.
      // Without it, an old mark would satisfy the wait for the news below.
      await page.locator('app-events .unread').first().waitFor({ state: 'detached' });
      demo.home.set('kitchen_smoke', { smoke: true });
      await page.locator('app-events .unread').first().waitFor({ timeout: 15_000 });
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'a month is compared with those before, opened and left; late figures of now disturb nobody',
    async run(context) {
      const { page, demo } = context;
      await openStatistics(context, PHONE);
      const legend = page.locator('app-stats-legend');
      const mode = legend.locator('.head button');
      await legend.locator('.share').first().waitFor();
      // The button switches the unit of the legend: roubles after the first press, per cent again
      // after the second.
      await mode.click();
      await says(legend.locator('.value'), /^\s*[\d.]+ ₽/);
      await mode.click();
      await says(legend.locator('.value'), /^\s*\d+%/);

      await button(legend, 'Climate').click();
      await button(legend, 'Floor heating').waitFor();
      // One element has to be both the canvas and the image named for its total, so the chart is
      // also described to those who can't see it.
      await page
        .locator('canvas')
        .and(page.getByRole('img', { name: /Total for the period/ }))
        .waitFor();
      await button(page, 'Back').click();
      await button(legend, 'Water heating').waitFor();

      await button(page, 'Filter').click();
      await choose(page, 'View', 'Power load (By category)');
      await button(page, 'Apply').click();
      const climate = button(legend, 'Climate');
      await climate.waitFor();
      // A look at the parts of now, while the next answer is on its way.
      demo.controls.delay(1500, 'electricity/load');
      // No click comes before this: the page asks for the load again by itself, and that answer is
      // now held for 1500 ms.
      await asked(demo, '/api/electricity/load');
      await climate.click();
      await button(legend, 'Floor heating').waitFor();
      // Longer than the delay of 1500 ms, so the answer for the categories has arrived while the
      // parts of one are open.
      await page.waitForTimeout(2500);
      assert.equal(await climate.count(), 0, 'the late answer changes nothing');
      demo.controls.prompt();
      // The delay is gone by now, and the promise is taken before going back, since the return
      // itself has to ask for fresh figures.
      const again = asked(demo, '/api/electricity/load');
      await page.goBack();
      await climate.waitFor();
      await again;
      // With nothing left to close, the browser's button leads home.
      await page.goBack();
      await page.locator('app-room').first().waitFor();
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'the chart of a lamp is paged day by day, and no further than today',
    async run(context) {
      const { page, demo } = context;
      await openRoom(context, DESKTOP, 'Living room');
      await openDevice(page, 'Chandelier');
      // A function, because each step needs a promise of its own for the subscription that comes
      // next.
      const stats = () => demo.logbook.next<StatsSubscription>('get-stats');
      let sent = stats();
      await button(page, 'Statistics').click();
      assert.deepEqual((await sent)[0].periods[0].period, 0);
      const chart = page.locator('app-device-stat');
      await says(chart.locator('.bar b'), /\d/);
      const next = button(chart, 'Next period');
      // The chart opens on the current day, and there is nothing after it.
      assert(await next.isDisabled());

      sent = stats();
      await button(chart, 'Previous period').click();
      const [{ start, finish }] = (await sent)[0].periods;
      // That is 23 h 59 min 59 s and 59 ms: a past day is asked for with both of its ends.
      assert.equal(new Date(finish!).getTime() - new Date(start!).getTime(), 86_399_059);
      // Today is one step away, also after a look elsewhere.
      await button(page, 'Back').click();
      // Until the page has stopped moving, the next tap would count as a repeat of the last one.
      await page.waitForTimeout(MOVING);
      await openDevice(page, 'Chandelier');
      sent = stats();
      await next.click();
      // The current day is asked for without a start, unlike the past one above.
      assert.equal((await sent)[0].periods[0].start, null);
      assert(await next.isDisabled());

      // What is chosen is drawn, and still chosen after a look elsewhere.
      await page.waitForTimeout(1000);
      // The whole canvas as text, so two drawings can be compared as strings.
      const picture = () =>
        chart.locator('canvas').evaluate((canvas: HTMLCanvasElement) => canvas.toDataURL());
      const day = await picture();
      await chart.getByText('Week', { exact: true }).click();
      await page.waitForTimeout(1000);
      assert.notEqual(await picture(), day);
      await button(page, 'Back').click();
      await page.waitForTimeout(MOVING);
      await openDevice(page, 'Chandelier');
      await button(chart, 'Week').and(page.locator('[aria-pressed=true]')).waitFor();
      // What was chosen without a line is asked for when it is back.
      await demo.controls.hub('off');
      // The page has to know that the line is down before Month is chosen, or the request could
      // still go out at once.
      await page.getByText('No connection to the home').waitFor();
      await chart.getByText('Month', { exact: true }).click();
      // Taken while the hub is off: what arrives after its return has to carry the choice made
      // meanwhile, 2 for the month.
      sent = stats();
      await demo.controls.hub('on');
      assert.equal((await sent)[0].periods[0].period, 2);
      await chart.locator('[aria-busy]').waitFor({ state: 'detached' });

      sent = stats();
      await button(page, 'Hide statistic').click();
      // Hiding the chart sends an empty list, which leaves no subscription behind.
      assert.deepEqual(await sent, []);
      await page.waitForTimeout(MOVING);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
];
