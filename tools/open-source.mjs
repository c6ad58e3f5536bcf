// The list of open-source packages that the page "About" shows, from what a build has really taken in.
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { ROOT } from './run.mjs';

/** Addresses come in many forms: "git+https://…", "github:owner/name", "owner/name". */
function homepageOf({ homepage, repository }) {
  const address = homepage || repository?.url || repository || '';
  const web = address
    .replace(/^git\+/, '')
    .replace(/^git:/, 'https:')
    .replace(/\.git$/, '');
  return /^https?:/.test(web) ? web : `https://github.com/${web.replace(/^github:/, '')}`;
}

/** `folder` is where the build has put its licences; its list lies beside the interface's other assets. */
export function writePackageList(folder) {
  const licences = readFileSync(join(folder, '3rdpartylicenses.txt'), 'utf8');
  const names = new Set([...licences.matchAll(/^Package: (.+)$/gm)].map(([, name]) => name));
  const packages = [...names].sort().map((name) => {
    const text = readFileSync(`${ROOT}node_modules/${name}/package.json`, 'utf8');
    const { version, description = '', license = '', ...rest } = JSON.parse(text);
    return { name, version, description, license: license.type ?? license, homepage: homepageOf(rest) };
  });
  const browser = join(folder, 'browser');
  const assets = join(existsSync(browser) ? browser : folder, 'assets');
  writeFileSync(join(assets, 'open-source.json'), `${JSON.stringify(packages, null, 2)}\n`);
  return packages;
}

// `node tools/open-source.mjs` after a build: takes its list for `npm start`, which builds nothing to look into.
if (import.meta.url === pathToFileURL(process.argv[1]).href) {
  const packages = writePackageList(`${ROOT}www`);
  writeFileSync(`${ROOT}src/assets/public/open-source.json`, `${JSON.stringify(packages, null, 2)}\n`);
}
