import assert from 'node:assert/strict';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { type Browser, chromium } from 'playwright-core';
import config from '../../capacitor.config.js';
import { serveInterface } from '../../e2e/interface-server.js';
import { chromium as findChromium } from '../../tools/chromium.mjs';
import { type Settings, start } from '../src/start.js';
import { electronStandIn } from './electron-stand-in.js';

let browser: Browser;

before(async () => {
  browser = await chromium.launch({ executablePath: findChromium() });
});

after(() => browser?.close());

test('the built interface starts under the policy', async (t) => {
  const server = await serveInterface();
  t.after(server.close);
  const page = await browser.newPage();
  const response = await page.goto(server.url);
  assert.equal(response?.status(), 200, 'www/ holds no interface: npm run build');
  // Angular sets `ng-version` on the root element when it starts, so this shows that the scripts
  // ran, not just that the HTML arrived.
  await page.waitForSelector('app-root[ng-version]', { state: 'attached' });
  assert.deepEqual(server.violations, []);
});

// The build renames a component's keyframes, and overlooks who uses them inside @supports and @media.
test('every animation of the built interface finds its keyframes', () => {
  const folder = new URL('../../www/', import.meta.url);
  const names = readdirSync(folder).filter((name) => name.endsWith('.js'));
  const code = names.map((name) => readFileSync(new URL(name, folder), 'utf8')).join('\n');
  const renamed = [...code.matchAll(/@keyframes _ngcontent-%COMP%_([\w-]+)/g)];
  // With no match the loop would check nothing and the test would pass.
  assert.ok(renamed.length > 0);
  for (const [, name] of renamed) {
    // For `spin` this finds `animation: spin 1s`, but neither `spin-slow` nor the renamed
    // `_ngcontent-%COMP%_spin`, where an underscore stands before the name.
    const lost = new RegExp(`animation(-name)?:[^;}]*(?<![\\w-])${name}(?![\\w-])`);
    assert.equal(code.match(lost)?.[0], undefined);
  }
});

test('the window serves the built interface whole', async () => {
  const root = fileURLToPath(new URL('..', import.meta.url));
  const userData = mkdtempSync(join(tmpdir(), 'vesk-desktop-'));
  // Unpackaged, `start` serves the web folder beside desktop/, not a copy inside the application.
  const { electron, load, windows } = electronStandIn({ root, userData, packaged: false });
  await start(electron, { config: config as Settings['config'], system: 'linux' });
  const { text } = await load('vesk://app/');
  // Addresses that begin with a slash are passed over, such as a base of "/"; the others are taken
  // as relative to the page.
  const files = [...text.matchAll(/(?:src|href)="([^"/][^"]*)"/g)].map(([, file]) => file);
  assert.ok(files.length > 2, text);
  for (const file of files) assert.equal((await load(`vesk://app/${file}`)).status, 200, file);
  assert.equal(windows()[0]?.options.title, 'Vesk');
  rmSync(userData, { recursive: true });
});

/**
 * The page tries each thing and keeps `true` where it failed. A module script runs after parsing,
 * so the body below it exists by then. The title is set last and tells the test that the tries are
 * over. The inner closing tag is split because the parser would otherwise end the outer script
 * there.
 */
const TRIES = `<!doctype html><script type="module">
  const refused = async (work) => { try { await work(); return false } catch { return true } };
  const script = (src) => new Promise((done, failed) => {
    document.head.append(Object.assign(document.createElement('script'), { src, onload: done, onerror: failed }));
  });
  const frame = (fields) => new Promise((done) => {
    document.body.append(Object.assign(document.createElement('iframe'), { ...fields, onload: done }));
  });
  const result = {
    ownScript: await refused(() => script('own.js')),
    blobWorker: await refused(() => new Worker(URL.createObjectURL(new Blob(['1'])))),
    eval: await refused(() => new Function('return 1')()),
    webAssembly: await refused(() => new WebAssembly.Module(new Uint8Array([0, 97, 115, 109, 1, 0, 0, 0]))),
    hubScript: await refused(() => script('http://hub.example/plugin.js')),
  };
  await frame({ srcdoc: '<script src="http://plugin.example/inside.js"><' + '/script>' });
  await frame({ src: URL.createObjectURL(new Blob(['1'])) });
  document.title = JSON.stringify(result);
</script><body>`;

test('what the policy forbids is refused and reported, in frames too', async (t) => {
  const folder = mkdtempSync(join(tmpdir(), 'vesk-policy-'));
  t.after(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, 'index.html'), TRIES);
  writeFileSync(join(folder, 'own.js'), '');
  const server = await serveInterface({ folder });
  t.after(server.close);

  const page = await browser.newPage();
  await page.goto(server.url);
  await page.waitForFunction('document.title');
  assert.deepEqual(JSON.parse(await page.title()), {
    ownScript: false,
    blobWorker: false,
    eval: true,
    webAssembly: true,
    hubScript: true,
  });
  // In sort order: a hyphen comes before a colon, so `script-src-elem` precedes `script-src:`. The
  // blob frame appears only here, since the page's result has no field for frames.
  const expected = [
    'frame-src: blob',
    'script-src-elem: http://hub.example/plugin.js',
    'script-src-elem: http://plugin.example/inside.js',
    'script-src: eval',
    'script-src: wasm-eval',
  ];
  // The browser reports a moment later.
  for (let wait = 0; wait < 50 && server.violations.length < expected.length; wait++) await sleep(100);
  assert.deepEqual(server.violations.sort(), expected);
});
