/**
 * Makes the pictures of the application icon from src/assets/public/icon.svg: `node tools/app-icon.mjs`. Only who changes
 * the drawing needs to run it.
 */
import { readFileSync } from 'node:fs';
import { chromium as browsers } from 'playwright-core';
import { chromium } from './chromium.mjs';
import { ROOT } from './run.mjs';

const PICTURES = { 'src/assets/public/icon-512.png': 512, 'desktop/icon.png': 1024 };

const drawing = readFileSync(`${ROOT}src/assets/public/icon.svg`, 'utf8');
const browser = await browsers.launch({ executablePath: chromium() });
for (const [file, size] of Object.entries(PICTURES)) {
  const page = await browser.newPage({ viewport: { width: size, height: size } });
  await page.setContent(`<style>body { margin: 0 } svg { display: block }</style>${drawing}`);
  await page.screenshot({ path: ROOT + file, omitBackground: true });
}
await browser.close();
