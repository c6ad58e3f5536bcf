import { DEMO_ACCOUNT, startDemo } from './demo';

const port = (name: string, otherwise: number): number => Number(process.env[name] ?? otherwise);

const demo = await startDemo({
  hubPort: port('DEMO_HUB_PORT', 4310),
  cloudPort: port('DEMO_CLOUD_PORT', 4311),
  setupPort: port('DEMO_SETUP_PORT', 4312),
  controlPort: port('DEMO_CONTROL_PORT', 4313),
  print: true,
});

// The link first and alone on its line: `npm start` reads it.
console.log(`LINK ?${demo.link()}`);
console.log(`The demo home is there: hub ${demo.hubUrl}, cloud ${demo.cloudUrl}, set-up ${demo.setupUrl}`);
console.log(`Sign in as ${DEMO_ACCOUNT.email} with the password ${DEMO_ACCOUNT.password}`);
