// Builds the icon sprite from the table beside this file: npm run sprite
import { readFileSync, writeFileSync } from 'node:fs';
import { ROOT } from '../run.mjs';
import { boxOf, GROUPS, own, OWN } from './table.mjs';

const SET = `${ROOT}node_modules/@tabler/icons/icons/outline/`;
const OUT = `${ROOT}src/assets/sprite/sprite.ts`;

function drawing(name, source) {
  if (source === own) return OWN[name];
  if (Array.isArray(source)) return source.map((part) => drawing(name, part)).join('');
  if (source.startsWith('<')) return source;
  const file = readFileSync(`${SET}${source}.svg`, 'utf8');
  return file
    .slice(file.indexOf('>', file.indexOf('<svg')) + 1, file.lastIndexOf('</svg>'))
    .replace('<path stroke="none" d="M0 0h24v24H0z" fill="none" />', '');
}

const short = (number) => String(Math.round(number * 1000) / 1000);

/** Rooms, fields and players bring their lines along; all others take them from around. */
function looks(name) {
  if (name.startsWith('flag-')) return ' stroke="none"';
  // Marks beside a figure are 12 px high: a thicker line keeps them visible.
  if (name.startsWith('diff')) return ' stroke-width="2.4"';
  const width = /^(room|input)-/.test(name) ? 1.5 : name.startsWith('player-') ? 1.75 : 0;
  if (!width) return '';
  return ` fill="none" stroke="currentColor" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"`;
}

/** Icons stand on the page by the hundred: each has as few elements as it can. */
function symbol(name, source) {
  const [width, height, sized] = boxOf(name);
  const size = sized ? ` width="${width}" height="${height}"` : '';
  const open = (box) => `<symbol id="${name}" viewBox="${box.map(short).join(' ')}"${size}${looks(name)}>`;
  if (name.startsWith('flag-')) return `${open([0, 0, width, height])}${source}</symbol>`;

  const inner = drawing(name, source)
    .replace(/\s+/g, ' ')
    .replace(/ ?\/> ?/g, '/>')
    .replace(/(<path d="[^"]+)("\/><path d="M[^"]+)+(?="\/>)/g, (paths) =>
      paths.replaceAll('"/><path d="', ''),
    )
    .trim();
  // In the middle of the box, and so large that in the 32 × 24 of an icon all drawings have one size and one line.
  const unit = Math.max(width / 32, height / 24);
  const [w, h] = [width / unit, height / unit];
  return `${open([(24 - w) / 2, (24 - h) / 2, w, h])}${inner}</symbol>`;
}

const names = GROUPS.flatMap(([, icons]) => Object.keys(icons));
const twice = names.filter((name, index) => names.indexOf(name) !== index);
if (twice.length) throw new Error(`Named twice: ${twice.join(', ')}`);

const lines = GROUPS.flatMap(([title, icons]) => [
  ...(title ? [`<!-- ${title} -->`] : []),
  ...Object.entries(icons).map(([name, source]) => symbol(name, source)),
]);
const text = `<svg xmlns="http://www.w3.org/2000/svg"><defs>\n${lines.join('\n')}\n</defs></svg>`;

writeFileSync(
  OUT,
  `// Made by \`npm run sprite\` from tools/sprite/: change the table there.
// Most drawings: Tabler Icons, MIT License, Copyright (c) 2020-2026 Paweł Kuna.
export const SPRITE = \`${text}\`;\n`,
);
console.log(`${names.length} icons, ${Math.round(text.length / 1024)} kB`);
