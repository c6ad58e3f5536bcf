// Opens the interface on the demo home, signed in: what a newcomer sees first.
import { spawn } from 'node:child_process';
import { createServer } from 'node:net';
import { ensurePackages, ROOT } from './run.mjs';

ensurePackages();

/** Always the same one, so that a browser finds what it has stored; another only where it is taken. */
const PORT = 4300;
const children = [];
let stopping = false;

function freePort(wanted, host) {
  return new Promise((resolve) => {
    const probe = createServer();
    probe.on('error', () => resolve(freePort(0, host)));
    probe.listen(wanted, host, () => {
      const { port } = probe.address();
      probe.close(() => resolve(port));
    });
  });
}

/** Without a shell between, so that ending a program ends it on every system. */
function start(name, args, stdio) {
  const child = spawn(process.execPath, args, {
    cwd: ROOT,
    stdio,
    env: { ...process.env, NG_CLI_ANALYTICS: 'false' },
  });
  children.push(child);
  child.on('exit', (code) => {
    if (!stopping) console.error(`\n${name} has ended.`);
    stop(code ?? 1);
  });
  return child;
}

function stop(code) {
  if (stopping) return;
  stopping = true;
  for (const child of children) child.kill();
  process.exitCode = code;
}

/** Where there is a desktop, its browser opens; elsewhere the address on the screen is enough. */
function openBrowser(address) {
  const desktop = process.env.DISPLAY || process.env.WAYLAND_DISPLAY;
  const command = { darwin: 'open', win32: 'explorer' }[process.platform] ?? (desktop && 'xdg-open');
  if (!command) return;
  spawn(command, [address], { stdio: 'ignore', detached: true })
    .on('error', () => {})
    .unref();
}

async function answers(address) {
  while (!stopping) {
    const response = await fetch(address).catch(() => null);
    if (response?.ok) return true;
    await new Promise((resolve) => setTimeout(resolve, 250));
  }
  return false;
}

for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => stop(0));

start('The demo home', ['--import', 'tsx', 'demo/main.ts'], ['ignore', 'inherit', 'inherit', 'ipc']).once(
  'message',
  async ({ query, settings }) => {
    const define = Object.entries(settings).flatMap(([name, value]) => [
      '--define',
      `${name}=${JSON.stringify(value)}`,
    ]);
    const port = process.env.PORT ?? (await freePort(PORT));
    const page = `http://localhost:${port}/`;
    const serve = ['node_modules/@angular/cli/bin/ng.js', 'serve', '--port', String(port), ...define];
    start('The page', serve, ['ignore', 'inherit', 'inherit']);
    if (!(await answers(page))) return;
    console.log(`\nThe demo home is open at\n\n  ${page}${query}\n\nCtrl+C ends everything.\n`);
    openBrowser(page + query);
  },
);
