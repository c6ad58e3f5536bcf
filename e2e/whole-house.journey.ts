import assert from 'node:assert/strict';
import { createRequire } from 'node:module';
import type axe from 'axe-core';
import type { Locator, Page } from 'playwright-core';
import type { DemoUser } from '../demo/contract';
import { button, DESKTOP, MOVING, openHome, PHONE, TABLET } from './home';
import type { Journey, JourneyContext } from './run';

const AXE = createRequire(import.meta.url).resolve('axe-core/axe.min.js');

interface Visitor {
  size: typeof PHONE;
  theme: string;
  user?: DemoUser;
}

/** Controls that answer to less than 36 px across or down: a finger misses them. */
function tooSmall(): string[] {
  const controls = document.querySelectorAll('button, a[href], [role=button], [type=range]');
  return [...controls]
    .filter((control) => {
      const box = control.getBoundingClientRect();
      const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
      let [left, top, right, bottom] = [0, 0, innerWidth, innerHeight];
      for (let area = control.parentElement; area; area = area.parentElement) {
        if (getComputedStyle(area).overflow === 'visible') continue;
        const edges = area.getBoundingClientRect();
        [left, top] = [Math.max(left, edges.left), Math.max(top, edges.top)];
        // The circle in the footer stands out into the page.
        [right, bottom] = [Math.min(right, edges.right), Math.min(bottom, edges.bottom - 26)];
      }
      const [middle, ...sides] = [
        [x, y],
        [x - 17, y],
        [x + 17, y],
        [x, y - 17],
        [x, y + 17],
      ].map(([across, down]) => {
        const hit = document.elementFromPoint(across, down);
        // The lines of a list answer for their titles, also where their descriptions are hit.
        let line = hit;
        while (line && !line.contains(control)) line = line.parentElement;
        const isLine = line !== null && getComputedStyle(line).cursor === 'pointer';
        const isCut = across < left || across > right || down < top || down > bottom;
        return { answers: control.contains(hit) || isLine, isCut };
      });
      return middle.answers && sides.some(({ answers, isCut }) => !answers && !isCut);
    })
    .map((control) => control.outerHTML.slice(0, 200));
}

/** Goes through every door that is on the page, and writes down what is wrong behind it. */
class Walk {
  readonly faults = new Map<string, string>();

  constructor(private readonly page: Page) {}

  /** Opens each entry of a menu; `open` brings the menu back onto the screen. */
  async through(menu: Locator, path: string, open: () => Promise<void>, inside?: Enter): Promise<void> {
    await open();
    await menu.first().waitFor();
    const entries = (await menu.allInnerTexts()).map((text) => text.trim());
    for (const [index, text] of entries.entries()) {
      const place = `${path} › ${text.replace(/\s+/g, ' ')}`;
      // Entries may come and go meanwhile: each is found by its name, or among those of the same name by its place.
      const same = entries.slice(0, index).filter((other) => other === text).length;
      const entry = menu.filter({ has: this.page.getByText(text.split('\n')[0], { exact: true }) }).nth(same);
      if (index) await open();
      await entry.click();
      await this.look(place);
      const again = async () => {
        await this.leave(place);
        await open();
        await entry.click();
      };
      await inside?.(place, again);
      await this.leave(place);
    }
  }

  async look(place: string): Promise<void> {
    await this.page.waitForTimeout(MOVING);
    if (this.page.viewportSize()!.width === PHONE.width)
      for (const control of await this.page.evaluate(tooSmall)) this.faults.set(`small: ${control}`, place);
    const speaks = this.page.waitForFunction(() => {
      const texts = document.createTreeWalker(document.querySelector('[role=main]')!, NodeFilter.SHOW_TEXT);
      while (texts.nextNode()) {
        const { parentElement, textContent } = texts.currentNode;
        const isMenu = innerWidth >= 900 && parentElement!.closest('nav');
        if (textContent!.trim() && !isMenu && parentElement!.checkVisibility()) return true;
      }
      return document.querySelector('[role=main] iframe') !== null;
    });
    await speaks.catch(() => this.faults.set(`${place}: empty`, place));
    const violations = await this.page.evaluate(async () => {
      const { axe: judge } = window as unknown as { axe: typeof axe };
      return (
        await judge.run(document, {
          resultTypes: ['violations'],
          // A tile's icon and the choice of a profile are called by what they are for, not by what they show.
          rules: { 'label-content-name-mismatch': { enabled: false } },
        })
      ).violations;
    });
    for (const { id, nodes } of violations) {
      for (const { target, html, failureSummary } of nodes) {
        const fault = `${id}: ${html.slice(0, 200)}`;
        if (!this.faults.has(fault))
          this.faults.set(fault, `${place}, ${target.join(' ')}: ${failureSummary}`);
      }
    }
  }

  /** As often as there is a way back, until the menu of all views is in reach again. */
  async leave(place: string): Promise<void> {
    const back = button(this.page, 'Back');
    for (let step = 0; step < 5 && (await back.isVisible()); step++) {
      await back.click();
      await this.page.waitForTimeout(MOVING);
    }
    if (await back.isVisible()) this.faults.set(`${place}: no way out`, place);
  }
}

type Enter = (place: string, open: () => Promise<void>) => Promise<void>;

async function enter(context: JourneyContext, { size, theme, user }: Visitor): Promise<void> {
  const { page } = context;
  await page.addInitScript({ path: AXE });
  await page.addInitScript(
    (settings) => {
      // The frames of plugins have no storage.
      if (self === top) localStorage.setItem('smart-home-settings', settings);
    },
    JSON.stringify({ theme, themeChange: false, localization: 'en', animation: false }),
  );
  await openHome(context, size, user && { login: user.login, key: user.key });
}

async function walk(context: JourneyContext, visitor: Visitor): Promise<void> {
  await enter(context, visitor);
  const { page, demo } = context;
  const house = new Walk(page);
  await house.through(page.locator('app-footer .bar .button'), 'Footer', async () => undefined);
  const openDrawer = () => button(page.locator('app-header'), 'Menu').click();
  const entries = page.locator('app-navigation-drawer button:not(.toggle)');
  await house.through(entries, 'Menu', openDrawer, async (place, open) => {
    const settings = page.locator('app-settings > nav button');
    if (place.endsWith('Settings')) await house.through(settings, place, open);
  });
  assert.deepEqual(Object.fromEntries(house.faults), {});
  assert.deepEqual(demo.logbook.complaints, []);
}

/** Editors, sheets and menus: an entry of the drawer, and what is pressed from there on. */
const DEEPER: [string, ...(string | RegExp)[]][] = [
  ['Dashboard', 'Edit'],
  ['Dashboard', 'Living room', /^Open device: Chandelier/],
  ['Events', 'Filter', /^Period/],
  ['Automation', 'Notifications', 'Leak in the bathroom'],
  ['Settings', 'Users', 'Maxim', 'Show pairing code'],
  ['Settings', 'Gateways', 'Home'],
  ['Settings', 'Devices', 'Living room', 'Chandelier'],
];

async function lookDeeper(context: JourneyContext): Promise<void> {
  await enter(context, { size: PHONE, theme: 'dark' });
  const { page } = context;
  const house = new Walk(page);
  await page.locator('app-device-icon').first().click({ button: 'right' });
  await house.look('menu of a shortcut');
  await page.keyboard.press('Escape');
  for (const [view, ...steps] of DEEPER) {
    await button(page.locator('app-header'), 'Menu').click();
    await button(page.locator('app-navigation-drawer'), view).click();
    for (const step of steps) {
      await page.waitForTimeout(MOVING);
      await button(page, step).last().click();
    }
    const place = [view, ...steps].join(' › ');
    await house.look(place);
    await page.keyboard.press('Escape');
    const cancel = button(page.locator('app-header'), 'Cancel');
    if (await cancel.isVisible()) await cancel.click();
    await house.leave(place);
  }
  assert.deepEqual(Object.fromEntries(house.faults), {});
}

/** Each door is judged with everything behind it: on a busy machine that takes a while. */
const limit = 300_000;

export const journeys: Journey[] = [
  {
    name: 'the owner finds something behind every door',
    limit,
    run: (context) => walk(context, { size: DESKTOP, theme: 'dark' }),
  },
  {
    name: 'a child finds something behind every door that is left',
    limit,
    run: (context) => walk(context, { size: PHONE, theme: 'light', user: context.demo.home.users[2] }),
  },
  {
    name: 'sheets, menus and editors are within reach of fingers and screen readers, too',
    limit,
    run: lookDeeper,
  },
  {
    name: 'a hub of version 1.1.200 has something behind every door',
    limit,
    run: async (context) => {
      context.demo.controls.version('1.1.200');
      await walk(context, { size: TABLET, theme: 'dark' });
    },
  },
];
