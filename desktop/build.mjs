// Compiles the main process into dist/, with the settings that it loads at run time.
import { readFileSync, writeFileSync } from 'node:fs';
import { execFileSync } from 'node:child_process';
import { createRequire } from 'node:module';
import ts from 'typescript';

const here = (path) => new URL(path, import.meta.url);

execFileSync(process.execPath, [createRequire(import.meta.url).resolve('typescript/lib/tsc.js')], {
  cwd: here('.'),
  stdio: 'inherit',
});

/** The record that the phones' shells are built with, less what signs their packages. */
async function sharedConfig() {
  const source = readFileSync(here('../capacitor.config.ts'), 'utf8');
  const { outputText } = ts.transpileModule(source, { compilerOptions: { module: ts.ModuleKind.ESNext } });
  const { default: config } = await import(`data:text/javascript,${encodeURIComponent(outputText)}`);
  delete config.android.buildOptions;
  return config;
}

writeFileSync(
  here('dist/settings.json'),
  JSON.stringify({ config: await sharedConfig(), updates: process.env.VESK_UPDATE_URL ?? null }, null, 2),
);
