import { spawnSync } from 'node:child_process';
import { fileURLToPath } from 'node:url';

/** Builds the interface for production; `settings` are variables of the environment, as a demo names them. */
export function buildInterface(folder: string, settings: Record<string, string>): void {
  const { status, stdout, stderr } = spawnSync(
    process.execPath,
    ['tools/build.mjs', '--output-path', folder],
    {
      cwd: fileURLToPath(new URL('..', import.meta.url)),
      env: { ...process.env, ...settings },
      encoding: 'utf8',
    },
  );
  if (status !== 0) throw new Error(`The interface was not built:\n${stdout}${stderr}`);
}
