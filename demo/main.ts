/*
 * Starts the demo with ports from the environment or the defaults, prints its addresses and hands
 * out the query that opens the interface: to the parent process if there is a channel to it, else
 * to the console.
 */
import { DEMO_ACCOUNT, startDemo } from './demo';

const port = (name: string, otherwise: number): number => Number(process.env[name] ?? otherwise);

const demo = await startDemo({
  hubPort: port('DEMO_HUB_PORT', 4310),
  cloudPort: port('DEMO_CLOUD_PORT', 4311),
  setupPort: port('DEMO_SETUP_PORT', 4312),
  controlPort: port('DEMO_CONTROL_PORT', 4313),
  lamps: port('DEMO_LAMPS', 0),
  language: Intl.DateTimeFormat().resolvedOptions().locale.startsWith('ru') ? 'ru' : 'en',
  print: true,
});

// Not awaited, so the addresses appear while the clips are still being made.
void demo.clips.make();
console.log(`The demo home runs:
  hub       ${demo.hubUrl}
  cloud     ${demo.cloudUrl} (${DEMO_ACCOUNT.email}, password ${DEMO_ACCOUNT.password})
  set-up    ${demo.setupUrl}
  controls  ${demo.controlUrl}`);

const query = `?${demo.link()}`;
if (process.send) {
  // Started by `npm start`, and nothing without it.
  process.send({ query, settings: demo.buildSettings() });
  process.on('disconnect', () => process.exit());
} else {
  console.log(`Open the interface with\n  ${query}`);
}
