// Parts of the program lie in files of their own, which it asks for one after the other as it runs. The page asks for those
// that everybody needs at once, so that they come side by side.
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** `folder` is where the build has written to, with its `stats.json`. */
export function loadEarly(folder) {
  const { outputs } = JSON.parse(readFileSync(join(folder, 'stats.json'), 'utf8'));
  const fileOf = (source) => {
    const file = Object.keys(outputs).find((name) => `src/${source}` in outputs[name].inputs);
    if (!file) throw new Error(`No file holds ${source}`);
    return file;
  };
  const withImports = (file, found = new Set()) => {
    if (found.has(file)) return found;
    found.add(file);
    for (const { path, kind } of outputs[file].imports)
      if (kind === 'import-statement') withImports(path, found);
    return found;
  };
  const browser = existsSync(join(folder, 'browser')) ? join(folder, 'browser') : folder;
  const page = join(browser, 'index.html');
  const html = readFileSync(page, 'utf8');
  // The first room is tapped as soon as its card is there. The program itself must not wait for it.
  const room = [...withImports(fileOf('rooms/device/device.component.ts'))].filter(
    (file) => !html.includes(file),
  );
  const program = [...html.matchAll(/<script src="([^"]+)" type="module">/g)].map(([, file]) => file);
  const script = `
    const load = (file) => {
      const link = document.createElement('link');
      link.rel = 'modulepreload';
      link.href = file;
      document.head.append(link);
    };
    ${JSON.stringify(program)}.forEach(load);
    load(document.documentElement.lang === 'en' ? '${fileOf('assets/texts/en.ts')}' : '${fileOf('assets/texts/ru.ts')}');
    load('${fileOf('assets/sprite/sprite.ts')}');
    addEventListener('load', () => ${JSON.stringify(room)}.forEach(load));`;
  // Before the styles: scripts after them wait until they have come, and so does the rest of the page.
  writeFileSync(
    page,
    html.replace('<link rel="stylesheet"', (styles) => `<script>{${script}\n    }</script>\n  ${styles}`),
  );
}
