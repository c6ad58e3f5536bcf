/*
 * Converts colours between the RGB record, HSV and six-digit hex text, and checks unknown input
 * before it is used as RGB. The functions share no state, and RGB is the form in the middle: hex
 * reaches HSV only through it.
 */
import type { RgbValue } from '../../core/records/home';

/** A colour as the box shows it: the hue from 0 to 360, saturation and brightness from 0 to 100. */
export interface Hsv {
  hue: number;
  saturation: number;
  brightness: number;
}

const CHANNELS = ['red', 'green', 'blue'] as const;

export function isColor(color: unknown): color is RgbValue {
  // Object() turns null and undefined into an empty object, so reading a channel gives undefined
  // instead of throwing.
  const parts = Object(color) as Record<string, unknown>;
  return CHANNELS.every((name) => {
    const part = parts[name];
    return typeof part === 'number' && part >= 0 && part <= 255;
  });
}

export function toHsv({ red, green, blue }: RgbValue): Hsv {
  const max = Math.max(red, green, blue);
  const range = max - Math.min(red, green, blue);
  let sector = 0;
  // Adding 6 before the remainder keeps reds that lean to blue from going negative: red 255, green
  // 0, blue 128 gives about 5.5, a hue near 330. Greys have no range and keep hue 0.
  if (range && max === red) sector = ((green - blue) / range + 6) % 6;
  else if (range && max === green) sector = (blue - red) / range + 2;
  else if (range) sector = (red - green) / range + 4;
  return { hue: sector * 60, saturation: max ? (range / max) * 100 : 0, brightness: (max / 255) * 100 };
}

export function toRgb({ hue, saturation, brightness }: Hsv): RgbValue {
  const part = (offset: number) => {
    const sector = (offset + hue / 60) % 6;
    // The share of brightness this channel loses. At hue 120 and full saturation green gets sector
    // 5 and loses nothing, while red (1) and blue (3) lose everything.
    const lack = Math.max(0, Math.min(sector, 4 - sector, 1)) * (saturation / 100);
    return Math.round((brightness / 100) * (1 - lack) * 255);
  };
  return { red: part(5), green: part(3), blue: part(1) };
}

export const toHex = (color: RgbValue): string =>
  '#' +
  CHANNELS.map((name) => Math.round(color[name]).toString(16).padStart(2, '0'))
    .join('')
    .toUpperCase();

/** Six digits, with or without "#". */
export function fromHex(text: string): RgbValue | null {
  const digits = /^#?([0-9a-f]{6})$/i.exec(text.trim())?.[1];
  if (!digits) return null;
  const [red, green, blue] = [0, 2, 4].map((start) => parseInt(digits.slice(start, start + 2), 16));
  return { red, green, blue };
}
