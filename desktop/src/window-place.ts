import { readFileSync, writeFileSync } from 'node:fs';

export interface Rectangle {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Without x and y the window stands in the middle of the screen. */
export interface Place extends Partial<Rectangle> {
  width: number;
  height: number;
  maximized?: boolean;
}

const AT_FIRST: Place = { width: 1000, height: 800 };

/** Enough of the title bar is on one of the screens to take hold of the window there. */
const withinReach = ({ x, y, width }: Rectangle, screens: Rectangle[]): boolean =>
  screens.some(
    (screen) =>
      x + width > screen.x + 100 &&
      x < screen.x + screen.width - 100 &&
      y >= screen.y &&
      y < screen.y + screen.height - 50,
  );

/** Where the window stood when it was last closed, as far as the screens still allow it. */
export function readPlace(file: string, screens: Rectangle[]): Place {
  try {
    const { x, y, width, height, maximized } = JSON.parse(readFileSync(file, 'utf8'));
    if (!(width >= 200 && height >= 200)) return AT_FIRST;
    const place = { width, height, maximized: maximized === true };
    return withinReach({ x, y, width, height }, screens) ? { x, y, ...place } : place;
  } catch {
    return AT_FIRST;
  }
}

export function writePlace(file: string, place: Place): void {
  try {
    writeFileSync(file, JSON.stringify(place));
  } catch (error) {
    console.error('The place of the window was not kept', error);
  }
}
