// Takes the set-up wizard's pictures of the themes: node tools/theme-pictures.mjs ADDRESS, with the address that
// `npm start` prints.
import { chromium as browsers } from 'playwright-core';
import { chromium } from './chromium.mjs';
import { ROOT } from './run.mjs';

const browser = await browsers.launch({ executablePath: chromium() });
const page = await browser.newPage({
  viewport: { width: 1000, height: 560 },
  deviceScaleFactor: 0.64,
  locale: 'ru-RU',
});
await page.goto(process.argv[2]);
await page.locator('app-room').first().waitFor();
for (const theme of ['dark', 'light', 'green']) {
  await page.evaluate((name) => {
    document.body.classList.remove('dark', 'dark-classic', 'light', 'green');
    document.body.classList.add(name, 'still');
  }, theme);
  await page.waitForTimeout(1000);
  await page.screenshot({ path: `${ROOT}src/assets/public/theme/${theme}.png` });
}
await browser.close();
