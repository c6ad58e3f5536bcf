/*
 * Drives the custom lists of the app in a browser against the demo hub and checks both what the
 * page shows and what the hub was asked. Each journey opens a list through the menu, works on its
 * rows and cards, and looks at `demo.logbook`, the shared record that `changes` cuts down to
 * method, path ending and value. Waits on the page come before checks of the log, because reading
 * the log does not wait for a request. In the journey without a connection the later steps build
 * on entries that the earlier ones left waiting.
 */
import assert from 'node:assert/strict';
import type { Locator, Page } from 'playwright-core';
import type { Journey, JourneyContext } from './run';

const DATA = '/api/v2/devices/custom_data';

async function open({ page, demo, base }: JourneyContext, name: string): Promise<void> {
  await page.goto(`${base}?${demo.link()}`);
  await page.locator('app-room').first().waitFor();
  await choose(page, name);
}

async function choose(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name: 'Menu', exact: true }).click();
  await page.locator('app-navigation-drawer').getByText(name, { exact: true }).click();
  await page.locator('app-custom app-list').waitFor();
}

/**
 * `hasText` matches a part of the text in either case, so one name can fit several rows; callers
 * take `first()` where that happens, as with "Shelf 2".
 */
const row = (page: Page, name: string): Locator => page.locator('app-custom .row').filter({ hasText: name });

/** What the hub was asked to change, in its order. */
const changes = ({ demo }: JourneyContext): unknown[] =>
  demo.logbook
    .of<{ method: string; path: string; body?: Record<string, unknown> }>('request')
    .filter(({ method, path }) => method !== 'get' && path.startsWith(DATA))
    .map(({ method, path, body }) => [method, path.slice(DATA.length), body?.['value']]);

/**
 * Returns once the new row is in the list, whether or not the hub can be reached. A `clickCount`
 * of 2 presses Save twice in quick succession, which must still make a single entry.
 */
async function add(page: Page, name: string, clickCount = 1): Promise<void> {
  await page.getByText('Add', { exact: true }).click();
  await page.getByLabel('What to buy').fill(name);
  await page.locator('app-custom').getByText('Save').click({ clickCount });
  await row(page, name).waitFor();
}

export const journeys: Journey[] = [
  {
    name: 'a list with a connection: pages, a filter, a new card, a refusal, many cards at once',
    run: async (context) => {
      const { page, demo } = context;
      await open(context, 'Pantry');
      // Leaves the first page on purpose: the `page=1` checked below then shows that applying a
      // filter goes back to the start.
      await page.getByRole('button', { name: '3', exact: true }).first().click();
      await row(page, 'Kvass').first().waitFor();

      await page.getByRole('button', { name: 'Filter' }).click();
      await page.locator('app-filter app-select').last().click();
      await page.getByText('2', { exact: true }).last().click();
      await page.getByText('Apply').click();
      await row(page, 'Shelf 2').first().waitFor();
      // `count()` answers at once, so a zero means something only after a row of "Shelf 2" has
      // shown that the filtered list is there.
      assert.equal(await row(page, 'Shelf 1').count(), 0);
      const asked = demo.logbook.of<{ path: string }>('request').filter(({ path }) => path.startsWith(DATA));
      // `%7B%22` is an encoded `{"`: the filter travels as JSON in the query. Only the latest read
      // is looked at, since the reads before "Apply" are in the log too.
      assert.match(asked.at(-1)!.path, /&filter=%7B%22.+%7D&page=1$/);

      // Nothing is chosen and nothing typed: the hub need not say that something is missing.
      await page.getByText('Add', { exact: true }).click();
      await page.locator('app-custom').getByText('Save').click();
      await page.getByText('This field is required').first().waitFor();
      assert.deepEqual(changes(context), []);
      await page.getByRole('button', { name: 'Back' }).click();

      await page.getByRole('button', { name: 'Edit' }).click();
      await row(page, 'Gherkins').click();
      await row(page, 'Tomatoes').click();
      await page.locator('app-footer').getByText('Delete').click();
      await row(page, 'Gherkins').waitFor({ state: 'detached' });
      // Takes the first change only. None had been made before this step, so it is the deletion:
      // two chosen rows must go out as one request with two items.
      const [[method, path, value]] = changes(context) as [
        string,
        string,
        { command: string; items: unknown[] },
      ][];
      assert.deepEqual([method, path, value.command, value.items.length], ['post', '/update', 'delete', 2]);

      // From within a card to another list: that list opens.
      await row(page, 'Shelf 2').first().click();
      await page.locator('app-custom').getByText('Save').waitFor();
      await page.locator('app-footer').getByText('Meters').click();
      // Handed in already: its card asks for the receipt.
      await row(page, 'September').first().click();
      await page.getByLabel('Receipt number').waitFor();
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
  {
    name: 'by keyboard: whoever has added a card is at "Add" again',
    run: async (context) => {
      const { page } = context;
      await open(context, 'Shopping');
      const opener = page.getByRole('button', { name: 'Add', exact: true });
      await opener.press('Enter');
      await page.getByLabel('What to buy').fill('Tea');
      await page.locator('app-custom').getByRole('button', { name: 'Save' }).press('Enter');
      await row(page, 'Tea').waitFor();
      // Joined with `:focus`, the locator turns a check into a wait, as the focus may return a
      // moment after the row appears.
      await opener.and(page.locator(':focus')).waitFor();
    },
  },
  {
    name: 'a list without a connection: changes wait, outlive a reload, and reach the hub once and in order',
    run: async (context) => {
      const { page, demo } = context;
      await open(context, 'Shopping');
      await row(page, 'Milk').waitFor();
      await demo.controls.hub('off');
      await page.getByText('No connection to the home').first().waitFor();

      await add(page, 'Honey');
      await add(page, 'Tea', 2);
      // Honey is changed while its own creation is still waiting. The amount must end up inside
      // that waiting post, not in a change of its own.
      await row(page, 'Honey').click();
      await page.getByLabel('How much').fill('2');
      await page.locator('app-custom').getByText('Save').click();
      await row(page, 'Honey').getByText('2', { exact: true }).waitFor();
      await page.getByRole('button', { name: 'Edit' }).click();
      await row(page, 'Apples').click();
      await row(page, 'Honey').click();
      await page.locator('app-footer').getByText('Bought').click();
      assert.deepEqual(changes(context), []);

      // In the shop: the list is there although the home is not.
      await page.reload();
      await page.getByText('Not now').click();
      await page.getByText('Set up later').click();
      await choose(page, 'Shopping');
      await row(page, 'Honey').waitFor();
      // Asked for before the hub is back, or the request could pass unseen. It is the last of
      // three waiting changes, so when it arrives both posts are in the log as well.
      const last = demo.logbook.next<{ path: string }>('request', ({ path }) => path === `${DATA}/update`);
      await demo.controls.hub('on');
      await last;
      await row(page, 'Tea').waitFor();
      const made = changes(context).map((change) => {
        const [method, path, { data, items }] = change as [
          string,
          string,
          { data?: Record<string, unknown>; items?: number[] },
        ];
        // A post carries `data` and an update carries `items`, so the third column holds whichever
        // is there. The purchase becomes `['post', '/update', [1000, 2], undefined]`, while Tea
        // has an explicit null as its amount; the strict comparison tells null from undefined.
        return [method, path, data?.['product_name'] ?? items, data?.['amount']];
      });
      assert.deepEqual(made, [
        ['post', '', 'Honey', '2'],
        ['post', '', 'Tea', null],
        // Honey has its number from the hub by now.
        ['post', '/update', [1000, 2], undefined],
      ]);
      // A waiting copy left beside the entry from the hub would make this 2.
      assert.equal(await row(page, 'Honey').count(), 1);
      assert.deepEqual(demo.logbook.complaints, []);
    },
  },
];
