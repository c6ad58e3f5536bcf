import type { LocalizationDictionary } from '../../assets/texts';

/** "Last update: 15 min. ago" */
export function ageText(updatedAt: number | undefined, now: number, lcl: LocalizationDictionary): string {
  const seconds = Math.round((now - (updatedAt ?? now)) / 1000);
  if (seconds <= 0) return '';
  const { last_update, hour, min, ago } = lcl.main;
  const inHours = seconds > 3600;
  return `${last_update} ${Math.round(seconds / (inHours ? 3600 : 60))} ${inHours ? hour : min} ${ago}`;
}

const NOTE_WIDTH = 182;

/** Where a note stands below its mark: never past the card's right edge. */
export const noteLeft = (mark: DOMRect, card: DOMRect): number =>
  mark.left + NOTE_WIDTH < card.right ? mark.left - card.left : card.width - NOTE_WIDTH;

const WIDTHS: [signs: RegExp, em: number][] = [
  [/[\s.,:°²³l]/, 0.39],
  [/[/+-]/, 0.5],
  [/[WmM%]/, 0.9],
];

/** About how wide a value is, in em: never too little, and known without drawing it. */
export const textWidth = (text: string): number =>
  [...text].reduce((sum, sign) => sum + (WIDTHS.find(([signs]) => signs.test(sign))?.[1] ?? 0.64), 0);
