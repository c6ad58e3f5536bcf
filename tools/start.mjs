// Opens the interface on the demo home, signed in: what a newcomer sees first.
import { spawn } from 'node:child_process';
import { createInterface } from 'node:readline';
import { ensurePackages, ROOT } from './run.mjs';

ensurePackages();

const PORT = Number(process.env.PORT ?? 4300);
const defines = {
  VESK_MAIN_URL: 'http://127.0.0.1:4311',
  VESK_HUB_URL: 'http://127.0.0.1:4312',
  VESK_SETUP_WIFI: 'Vesk-Setup',
  VESK_SETUP_PASSWORD: 'demo-home',
};
const children = [];

function start(program, args) {
  const child = spawn(`${ROOT}node_modules/.bin/${program}`, args, {
    cwd: ROOT,
    shell: process.platform === 'win32',
    stdio: ['ignore', 'pipe', 'inherit'],
    env: { ...process.env, NG_CLI_ANALYTICS: 'false' },
  });
  children.push(child);
  child.on('close', (code) => stop(code ?? 0));
  return createInterface({ input: child.stdout });
}

function stop(code) {
  for (const child of children) child.kill();
  process.exit(code);
}

/** Where there is a desktop, its browser opens; elsewhere the address on the screen is enough. */
function openBrowser(address) {
  const commands = { darwin: 'open', win32: 'explorer' };
  const command = commands[process.platform] ?? (process.env.DISPLAY || process.env.WAYLAND_DISPLAY ? 'xdg-open' : null);
  if (command) spawn(command, [address], { stdio: 'ignore', detached: true }).on('error', () => {}).unref();
}

process.on('SIGINT', () => stop(0));
process.on('SIGTERM', () => stop(0));

const link = new Promise((resolve) => {
  start('tsx', ['demo/main.ts']).on('line', (line) => {
    if (line.startsWith('LINK ')) resolve(line.slice(5));
    else console.log(line);
  });
});

const args = Object.entries(defines).flatMap(([name, value]) => ['--define', `${name}=${JSON.stringify(value)}`]);
let opened = false;
start('ng', ['serve', '--port', String(PORT), ...args]).on('line', async (line) => {
  console.log(line);
  if (opened || !line.includes(`localhost:${PORT}`)) return;
  opened = true;
  const address = `http://localhost:${PORT}/${await link}`;
  console.log(`\nThe demo home is open at\n\n  ${address}\n\nCtrl+C ends everything.\n`);
  openBrowser(address);
});
