/*
 * Writes a film of a single uncompressed frame with a QR code in the middle of a light sheet.
 */
import { writeFileSync } from 'node:fs';
import encode from 'qr';

const [WIDTH, HEIGHT] = [640, 480];

/** A film for Chromium's fake camera: it looks at a QR code on a sheet of paper. */
export function writeQrVideo(file: string, text: string): void {
  const code = encode(text, 'raw', { border: 4 });
  // Whole pixels for each module: a code 33 modules wide gets 14 and fills 462 of the 480 lines.
  const scale = Math.floor(HEIGHT / code.length);
  const margin = [(WIDTH - code.length * scale) / 2, (HEIGHT - code.length * scale) / 2].map(Math.floor);
  const light = Buffer.alloc(WIDTH * HEIGHT, 235);
  for (let y = 0; y < code.length * scale; y++) {
    for (let x = 0; x < code.length * scale; x++) {
      const isDark = code[Math.floor(y / scale)][Math.floor(x / scale)];
      if (isDark) light[(y + margin[1]) * WIDTH + x + margin[0]] = 16;
    }
  }
  // Two colour planes with a quarter of the pixels each; 128 is neutral, so the picture is grey.
  const colour = Buffer.alloc((WIDTH * HEIGHT) / 2, 128);
  const header = `YUV4MPEG2 W${WIDTH} H${HEIGHT} F10:1 Ip A1:1 C420jpeg\n`;
  writeFileSync(file, Buffer.concat([Buffer.from(`${header}FRAME\n`), light, colour]));
}
