import assert from 'node:assert/strict';
import type { Locator, Page } from 'playwright-core';
import { startDemo, type Demo } from '../demo/demo';
import type { Point } from './kit/finger';
import type { JourneyContext } from './run';

/** What journeys have in common. */

interface Command {
  data: { command: string; ident: string; value: unknown };
}

export const PHONE = { width: 390, height: 844 };
export const TABLET = { width: 1024, height: 768 };
export const WIDE = { width: 1280, height: 800 };
export const DESKTOP = { width: 1440, height: 900 };
/** While one page gives way to the next, a second tap counts as the same. */
export const MOVING = 600;

export const button = (page: Page | Locator, name: string | RegExp): Locator =>
  page.getByRole('button', { name, exact: true });

/** The home, signed in, with the list of its rooms. */
export async function openHome(
  { page, demo, base }: JourneyContext,
  size: typeof PHONE,
  link: Record<string, string> = {},
  isAnother = false,
): Promise<void> {
  await page.setViewportSize(size);
  await page.goto(new URL(`?${demo.link({ localization: 'en', ...link })}`, base).href);
  // Any page could lead to a strange hub.
  if (isAnother) await agreeToLink(page);
  await button(page, 'Notifications. Connected directly to the home').waitFor();
  await page.getByText('Living room').first().waitFor();
  // Until it stands still, a tap on a room counts as the second one of whatever led here.
  await page.waitForTimeout(MOVING);
}

/** Like somebody who has read the question. */
export async function agreeToLink(page: Page): Promise<void> {
  await page.getByRole('alertdialog').waitFor();
  await page.waitForTimeout(MOVING);
  await button(page, 'Yes').click();
}

/** A client that knows its hubs from before, as it looks after an update from an old version. */
export async function openKnownHome(
  { page, demo, base }: JourneyContext,
  ...others: object[]
): Promise<void> {
  const kept = {
    ...demo.accounts.signIn(demo.account),
    servers: JSON.stringify({ items: [{ ...demo.connection(), active: true }, ...others] }),
    settings: JSON.stringify({ localization: 'en', cloudSyncDisconnected: true }),
  };
  await page.addInitScript((values) => {
    if (origin === 'null' || localStorage.length) return;
    for (const [key, text] of Object.entries(values)) localStorage.setItem(`smart-home-${key}`, text);
  }, kept);
  await page.goto(base);
}

/** Another hub of the same account. End it with `stop()`. */
export async function startLakeHouse({ demo }: JourneyContext): Promise<Demo> {
  const lake = await startDemo({ language: 'en', id: 'vesk-0000AA' });
  lake.hub.world.tokens = demo.accounts;
  return lake;
}

export async function openLakeHouse(context: JourneyContext, lake: Demo): Promise<void> {
  const token = new URLSearchParams(context.demo.link()).get('token')!;
  await openHome({ ...context, demo: lake }, WIDE, { name: 'Lake house', token }, true);
}

export async function openRoom(context: JourneyContext, size: typeof PHONE, room: string): Promise<void> {
  const { page } = context;
  await openHome(context, size);
  await page.locator('.room-container').getByText(room).click();
  await page.waitForTimeout(MOVING);
}

export async function openDevice(page: Page, device: string): Promise<void> {
  await button(page, new RegExp(`^Open device: ${device}\\.`)).click();
  await page.waitForTimeout(MOVING);
}

/** What a device was told since the last look. */
export function orders(demo: Demo): (ident: string) => [string, unknown][] {
  let seen = demo.logbook.of('post-data').length;
  return (ident) => {
    const commands = demo.logbook.of<Command>('post-data').slice(seen);
    seen += commands.length;
    return commands.filter(({ data }) => data.ident === ident).map(({ data }) => [data.command, data.value]);
  };
}

export async function middle(element: Locator): Promise<Point> {
  const box = await element.boundingBox();
  assert(box, 'it is on the screen');
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
}
