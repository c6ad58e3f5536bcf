import type { Server } from 'node:http';
import { Accounts, type Account } from './cloud/accounts';
import { CloudServer } from './cloud/cloud-server';
import { newControls, type Controls } from './controls';
import { FamilyHome, type HomeOptions } from './home/home';
import { HubServer } from './hub/hub-server';
import { jsonServer, listen } from './http';
import { Logbook } from './record';
import { AccessPoint } from './setup/access-point';

export interface DemoOptions extends HomeOptions {
  /** 0 takes a free port. */
  hubPort?: number;
  cloudPort?: number;
  setupPort?: number;
  controlPort?: number;
  /** Prints what clients do wrong. */
  print?: boolean;
  /** Lets temperatures, meters and people at home change by themselves. */
  live?: boolean;
}

/** Signs in at the demo cloud. */
export const DEMO_ACCOUNT = { email: 'anna@vesk.example', password: 'demo-home' };

/** The demo home with everything that it runs on. Tests reach into all of it. */
export class Demo {
  readonly home: FamilyHome;
  readonly controls: Controls = newControls();
  readonly logbook: Logbook;
  readonly accounts = new Accounts();
  readonly account: Account;
  readonly hub: HubServer;
  readonly cloud: CloudServer;
  readonly setup: AccessPoint;
  private control?: Server;

  constructor(private readonly options: DemoOptions) {
    this.home = new FamilyHome(options);
    this.logbook = new Logbook(options.print ?? false);
    this.account = this.accounts.add(DEMO_ACCOUNT.email, DEMO_ACCOUNT.password);
    const world = {
      home: this.home,
      controls: this.controls,
      logbook: this.logbook,
      tokens: this.accounts,
      externalUrl: () => this.hubUrl,
    };
    this.hub = new HubServer(world);
    this.cloud = new CloudServer(world, this.accounts);
    this.setup = new AccessPoint(this.home.id, this.logbook);
  }

  get hubUrl(): string {
    return `http://127.0.0.1:${this.hub.port}`;
  }

  get cloudUrl(): string {
    return `http://127.0.0.1:${this.cloud.port}`;
  }

  get setupUrl(): string {
    return `http://127.0.0.1:${this.setup.port}`;
  }

  async start(): Promise<this> {
    const { hubPort = 0, cloudPort = 0, setupPort = 0, controlPort, live = true } = this.options;
    await Promise.all([this.hub.start(hubPort), this.cloud.start(cloudPort), this.setup.start(setupPort)]);
    if (controlPort !== undefined) {
      this.control = jsonServer(({ path }) => this.obey(path.slice(1)));
      await listen(this.control, controlPort);
    }
    if (live) this.home.start();
    return this;
  }

  async stop(): Promise<void> {
    this.home.stop();
    this.setup.stop();
    this.control?.close();
    await Promise.all([this.hub.stop(), this.cloud.stop()]);
  }

  /** The query that opens the home on a new device, signed in. */
  link(more: Record<string, string> = {}): string {
    const [user] = this.home.users;
    return new URLSearchParams({
      login: user.login,
      key: user.key,
      id: this.home.id,
      host: `127.0.0.1:${this.hub.port}`,
      name: this.home.language === 'en' ? 'Home' : 'Дом',
      token: this.accounts.signIn(this.account).token,
      ...more,
    }).toString();
  }

  /** The home misbehaves on a word: what `npm start` offers to whoever wants to see the client cope. */
  private async obey(order: string): Promise<{ body: unknown; status?: number }> {
    const orders: Record<string, () => unknown> = {
      'hub-away': () => this.hub.setAway(true),
      'hub-back': () => this.hub.setAway(false),
      drop: () => this.hub.dropClients(),
      'expire-tokens': () => this.accounts.expireTokens(),
      'cloud-silent': () => (this.controls.cloudSilent = true),
      'cloud-back': () => (this.controls.cloudSilent = false),
      'new-device': () => this.home.welcomeDevice(),
      received: () => this.logbook.received.slice(-50),
      complaints: () => this.logbook.complaints,
    };
    if (!Object.hasOwn(orders, order)) return { status: 404, body: Object.keys(orders) };
    return { body: (await orders[order]()) ?? 'ok' };
  }
}

export const startDemo = (options: DemoOptions = {}): Promise<Demo> => new Demo(options).start();
