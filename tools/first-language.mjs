// The dictionary of the first language lies in a file of its own, which the program asks for as soon as it runs. The page
// asks for it at once, so that both come side by side.
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** `folder` is where the build has written to, with its `stats.json`. */
export function loadFirstLanguageEarly(folder) {
  const { outputs } = JSON.parse(readFileSync(join(folder, 'stats.json'), 'utf8'));
  const fileOf = (language) =>
    Object.keys(outputs).find((file) => `src/assets/texts/${language}.ts` in outputs[file].inputs);
  const [en, ru] = ['en', 'ru'].map((language) => JSON.stringify(fileOf(language)));
  const script = `
    const link = document.createElement('link');
    link.rel = 'modulepreload';
    link.href = document.documentElement.lang === 'en' ? ${en} : ${ru};
    document.head.append(link);`;
  const browser = join(folder, 'browser');
  const page = join(existsSync(browser) ? browser : folder, 'index.html');
  const html = readFileSync(page, 'utf8');
  writeFileSync(
    page,
    html.replace('<app-root>', () => `<script>{${script}\n    }</script>\n    <app-root>`),
  );
}
