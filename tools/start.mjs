// Opens the interface on the demo home, signed in: what a newcomer sees first.
import { spawn } from 'node:child_process';
import { createServer } from 'node:net';
import { ensurePackages, ROOT } from './run.mjs';

ensurePackages();

/** Always the same ones, so that a browser finds what it has stored; others only where they are taken. */
const PORTS = {
  PORT: 4300,
  DEMO_HUB_PORT: 4310,
  DEMO_CLOUD_PORT: 4311,
  DEMO_SETUP_PORT: 4312,
  DEMO_CONTROL_PORT: 4313,
};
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

for (const [name, port] of Object.entries(PORTS)) process.env[name] ??= String(await freePort(port));
const page = `http://localhost:${process.env.PORT}/`;

start('The demo home', ['--import', 'tsx', 'demo/main.ts'], ['ignore', 'inherit', 'inherit', 'ipc']).once(
  'message',
  async ({ query, settings }) => {
    const define = Object.entries(settings).flatMap(([name, value]) => [
      '--define',
      `${name}=${JSON.stringify(value)}`,
    ]);
    const serve = ['node_modules/@angular/cli/bin/ng.js', 'serve', '--port', process.env.PORT, ...define];
    start('The page', serve, ['ignore', 'inherit', 'inherit']);
    if (!(await answers(page))) return;
    console.log(`\nThe demo home is open at\n\n  ${page}${query}\n\nCtrl+C ends everything.\n`);
    openBrowser(page + query);
  },
);
