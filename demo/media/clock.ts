/** Digits of three by five points; the colon is one of them. */
const GLYPHS = [
  ...['111101101101111', '010110010010111', '111001111100111', '111001111001111', '101101111001001'],
  ...['111100111001111', '111100111101111', '111001001001001', '111101111101111', '111101111001111'],
  '000010000010000',
];
const POINT = 2;
const STEP = 4 * POINT;
const EDGE = POINT;

export const CLOCK = { width: 8 * STEP + EDGE, height: 5 * POINT + 2 * EDGE };

/** A clock for the corner of a picture, one for each second, as raw red, green, blue and opacity. */
export function clockFrames(seconds: number): Buffer {
  const [hours, minutes] = [21, 48];
  return Buffer.concat(
    Array.from({ length: seconds }, (_, second) =>
      draw([hours, minutes, second].map((part) => String(part).padStart(2, '0')).join(':')),
    ),
  );
}

function draw(time: string): Buffer {
  const frame = Buffer.alloc(CLOCK.width * CLOCK.height * 4);
  for (let at = 3; at < frame.length; at += 4) frame[at] = 0x70;
  [...time].forEach((sign, place) => {
    const glyph = GLYPHS[sign === ':' ? 10 : Number(sign)];
    [...glyph].forEach((lit, index) => {
      if (lit === '0') return;
      const left = EDGE + place * STEP + (index % 3) * POINT;
      const top = EDGE + Math.floor(index / 3) * POINT;
      for (let row = top; row < top + POINT; row++) {
        const start = (row * CLOCK.width + left) * 4;
        frame.fill(0xff, start, start + POINT * 4);
      }
    });
  });
  return frame;
}
