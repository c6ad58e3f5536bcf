// Builds the icon sprite from the table beside this file: npm run sprite
import { readFileSync, writeFileSync } from 'node:fs';
import { ROOT } from '../run.mjs';
import { boxOf, GROUPS, own, OWN } from './table.mjs';

const SET = `${ROOT}node_modules/@tabler/icons/icons/outline/`;
const OUT = `${ROOT}src/assets/sprite/sprite.ts`;

function drawing(name, source) {
  if (source === own) return OWN[name];
  if (typeof source !== 'string') return source.svg;
  const file = readFileSync(`${SET}${source}.svg`, 'utf8');
  return file.slice(file.indexOf('>', file.indexOf('<svg')) + 1, file.lastIndexOf('</svg>'));
}

const short = (number) => String(Math.round(number * 1000) / 1000);

function symbol(name, source) {
  const [width, height, sized] = boxOf(name);
  const size = sized ? ` width="${width}" height="${height}"` : '';
  const open = `<symbol id="${name}" viewBox="0 0 ${width} ${height}"${size}>`;
  if (source.flag) return `${open}${source.flag}</symbol>`;

  const inner = drawing(name, source)
    .replace(/\s+/g, ' ')
    .replace(/ ?\/> ?/g, '/>')
    .trim();
  // The drawing's 24 × 24 stand in the middle of the box, as large as they fit.
  const scale = Math.min(width, height) / 24;
  const [x, y] = [(width - 24 * scale) / 2, (height - 24 * scale) / 2];
  const moves = [
    ...(x || y ? [`translate(${short(x)} ${short(y)})`] : []),
    ...(scale === 1 ? [] : [`scale(${short(scale)})`]),
  ];
  return `${open}${moves.length ? `<g transform="${moves.join(' ')}">${inner}</g>` : inner}</symbol>`;
}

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
console.log(
  `${lines.filter((line) => line.startsWith('<symbol')).length} icons, ${Math.round(text.length / 1024)} kB`,
);
