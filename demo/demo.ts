import type { Server } from 'node:http';
import { Accounts, type Account } from './cloud/accounts';
import { CloudServer } from './cloud/cloud-server';
import { Controls, controlServer } from './controls';
import type { DemoUser } from './contract';
import { Delays } from './delays';
import { FamilyHome, type HomeOptions } from './home/home';
import { randomHex, seeded } from './home/random';
import { close, listen } from './http';
import { Hub, type World } from './hub/hub';
import { HubServer } from './hub/hub-server';
import { AssistantServer } from './assistant/assistant-server';
import { Clips } from './media/clips';
import { Streams } from './media/streams';
import { pluginPages } from './plugins/pages';
import { Logbook } from './record';
import { AccessPoint } from './setup/access-point';
import { SipServer } from './sip/sip-server';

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

/** Signs in at the demo cloud, which knows the home. */
export const DEMO_ACCOUNT = { email: 'anna@example.com', password: 'demo-home' };

/** The hub that everybody may look at: it lives in the cloud and has no address of its own. */
export const PUBLIC_HUB = { id: 'vesk-CCFC97', login: 'demo', key: randomHex(seeded(3), 32) };

/** The demo home with everything that it runs on. Tests reach into all of it. */
export class Demo {
  readonly home: FamilyHome;
  readonly logbook: Logbook;
  readonly delays = new Delays();
  readonly accounts = new Accounts();
  readonly account: Account;
  readonly hub: Hub;
  readonly hubServer: HubServer;
  readonly cloud: CloudServer;
  readonly setup: AccessPoint;
  readonly controls = new Controls(this);
  /** The moving pictures of the cameras, once somebody has called `demo.clips.make()`. */
  readonly clips: Clips;
  /** The door's telephone; see `controls.telephone`. */
  readonly sip: SipServer;
  private readonly publicHome: FamilyHome;
  private controlPort = 0;
  private linkToken = '';
  private readonly controlServer: Server = controlServer(this.controls);

  constructor(private readonly options: DemoOptions) {
    this.logbook = new Logbook(options.print ?? false);
    const { logbook, delays, accounts: tokens } = this;
    this.clips = new Clips((line) => logbook.say(line));
    const world: World = { logbook, delays, tokens, streams: new Streams(this.clips) };
    this.home = new FamilyHome({ pages: pluginPages(), ...options });
    this.sip = new SipServer(logbook, (key) => this.pressKey(key));
    this.publicHome = new FamilyHome({ language: options.language, id: PUBLIC_HUB.id });
    Object.assign(this.publicHome.users[0], { login: PUBLIC_HUB.login, key: PUBLIC_HUB.key });

    this.hub = new Hub(this.home, world);
    const publicHub = new Hub(this.publicHome, world);
    this.account = this.accounts.add(DEMO_ACCOUNT.email, DEMO_ACCOUNT.password);
    this.hubServer = new HubServer(this.hub);
    this.cloud = new CloudServer(world, this.accounts, [this.hub, publicHub], publicHub);
    this.setup = new AccessPoint(this.home.id, world);
  }

  get hubUrl(): string {
    return `http://127.0.0.1:${this.hubServer.port}`;
  }

  get cloudUrl(): string {
    return `http://127.0.0.1:${this.cloud.port}`;
  }

  get setupUrl(): string {
    return `http://127.0.0.1:${this.setup.port}`;
  }

  get controlUrl(): string {
    return `http://127.0.0.1:${this.controlPort}`;
  }

  /** The owner of the home. */
  get user(): DemoUser {
    return this.home.users[0];
  }

  async start(): Promise<this> {
    const { hubPort = 0, cloudPort = 0, setupPort = 0, controlPort = 0, live = true } = this.options;
    await Promise.all([
      this.hubServer.start(hubPort),
      this.cloud.start(cloudPort),
      this.setup.start(setupPort),
      listen(this.controlServer, controlPort).then((port) => (this.controlPort = port)),
    ]);
    this.home.externalUrl = this.publicHome.externalUrl = this.cloudUrl;
    this.accounts.saveCopy(this.account, this.connection());
    this.home.assistant = { proxy_socket_path: AssistantServer.path };
    this.home.set('garage_camera', { frigate_proxy_url: this.streamUrl('garage_camera') });
    if (live) for (const home of [this.home, this.publicHome]) home.start();
    return this;
  }

  async stop(): Promise<void> {
    for (const home of [this.home, this.publicHome]) home.stop();
    await Promise.all([
      this.hubServer.stop(),
      this.cloud.stop(),
      this.setup.stop(),
      this.sip.stop(),
      close(this.controlServer),
    ]);
  }

  /** The owner's connection, as clients store it. */
  connection() {
    const { login: email, key } = this.user;
    const name = this.home.language === 'en' ? 'Home' : 'Дом';
    return { id: this.home.id, email, key, name, url: this.hubUrl, cloudAutoConnect: true };
  }

  /** Pictures that never end, as an address that needs nothing else. */
  streamUrl(camera: string): string {
    const { token } = this.accounts.signIn(this.account);
    return `${this.cloudUrl}/mjpeg/${camera}?${new URLSearchParams({ token, server_id: this.home.id })}`;
  }

  /** The query that opens the home on a new device, signed in. What is undefined is left out. */
  link(changes: Record<string, string | undefined> = {}): string {
    const { id, email, key, name, url } = this.connection();
    // The same link has the same token: another one would be another sign-in, which people are asked about.
    if (this.accounts.judge(this.linkToken) !== 'ok')
      this.linkToken = this.accounts.signIn(this.account).token;
    const { linkToken: token } = this;
    const query = { login: email, key, id, host: new URL(url).host, name, token, ...changes };
    return new URLSearchParams(
      Object.entries(query).filter((entry): entry is [string, string] => entry[1] !== undefined),
    ).toString();
  }

  /** These keys, one after the other, open the street door during a call. */
  readonly doorCode = '246';
  private keys = '';

  private pressKey(key: string): void {
    this.logbook.note({ transport: 'sip', event: 'sip key', payload: key });
    this.keys = (this.keys + key).slice(-this.doorCode.length);
    if (this.keys === this.doorCode) this.home.set('hall_intercom', { power: true });
  }

  /** What a build must know to find the demo. */
  buildSettings(): Record<string, string> {
    return {
      VESK_MAIN_URL: this.cloudUrl,
      VESK_HUB_URL: this.setupUrl,
      VESK_SETUP_WIFI: 'Vesk-Setup',
      VESK_SETUP_PASSWORD: '0123456789',
      VESK_DEMO_KEY: PUBLIC_HUB.key,
      // For `iphone.js` beside this file.
      DEMO_CONTROL_URL: this.controlUrl,
    };
  }
}

export const startDemo = (options: DemoOptions = {}): Promise<Demo> => new Demo(options).start();
