/*
 * Plays touches through the browser's debugging session instead of making up events in the page,
 * so scrolling, cancelling and clicking follow as they do on a touch screen. A gesture is a touch
 * down, any moves and a lift, in that order, and the tap and the swipe are put together from
 * these.
 */
import type { CDPSession, Page } from 'playwright-core';

export interface Point {
  x: number;
  y: number;
}

/** A real finger: the browser decides between scrolling, a tap and what the page makes of it. */
export class Finger {
  /**
   * Private, because touch emulation has to be switched on first, and a constructor can't wait for
   * that.
   */
  private constructor(
    private readonly page: Page,
    private readonly session: CDPSession,
  ) {}

  static async on(page: Page): Promise<Finger> {
    const session = await page.context().newCDPSession(page);
    await session.send('Emulation.setTouchEmulationEnabled', { enabled: true });
    return new Finger(page, session);
  }

  async down(...touchPoints: Point[]): Promise<void> {
    await this.session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints });
  }

  async move(from: Point, to: Point, steps = 8, pause = 16): Promise<void> {
    for (let step = 1; step <= steps; step++) {
      // The start is left out and the end is reached exactly: 80 pixels in 8 steps give 10, 20 and
      // so on up to 80.
      const part = step / steps;
      const point = { x: from.x + (to.x - from.x) * part, y: from.y + (to.y - from.y) * part };
      await this.session.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [point] });
      await this.page.waitForTimeout(pause);
    }
  }

  async up(): Promise<void> {
    await this.session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  }

  async tap(point: Point): Promise<void> {
    await this.down(point);
    await this.up();
  }

  /** Rests for a moment at the end, unless it is to be thrown. */
  async swipe(from: Point, to: Point, thrown = false): Promise<void> {
    await this.down(from);
    // About 128 ms of movement, or 32 ms when thrown.
    await this.move(from, to, thrown ? 4 : 8, thrown ? 8 : 16);
    if (!thrown) await this.page.waitForTimeout(120);
    await this.up();
  }
}
