import type { DemoDevice } from './device';
import type { House } from './house';
import { randomHex, seeded } from './random';

/** Milliseconds until somebody at home has scanned the code, and until the next published device shows up. */
const SCANNING = 5000;
const APPEARING = 100;

const LIGHT = 1;
const CURTAINS = 6;

/** The hub as a bridge to Apple Home. */
export class HomeKitBridge {
  /** What Apple Home calls it, from the beginning of a set-up until there is a new code. */
  identity?: string;
  code;
  private readonly random = seeded(5);
  private state = 'can-start';
  private begun = 0;
  private published = 0;

  constructor(private readonly house: House) {
    this.code = this.newCode();
    for (const item of house.devices) {
      const kind = house.driver(item)?.driver_type;
      if (kind === LIGHT || kind === CURTAINS) Object.assign(item.params, { homekit: true, yandex: true });
    }
  }

  /** What the bridge shows. */
  get devices(): DemoDevice[] {
    return this.house.devices.filter(({ params }) => params['homekit'] && !params['disabled']);
  }

  /** What Apple Home has found of it until now. */
  get found(): DemoDevice[] {
    return this.published ? this.devices.slice(0, (Date.now() - this.published) / APPEARING) : [];
  }

  get paired(): boolean {
    return this.status().state !== 'waiting-for-pairing' && this.identity !== undefined;
  }

  /** A finished set-up needs nobody any more. */
  status(): { state: string; bridgeIdentity?: string; failed?: boolean } {
    if (this.state === 'waiting-for-pairing' && Date.now() - this.begun > SCANNING) {
      this.state = 'ready-to-publish';
    }
    const { state } = this;
    return state === 'can-start' || state === 'paired' ? { state } : { state, bridgeIdentity: this.identity };
  }

  begin() {
    if (this.state !== 'can-start') return { ...this.status(), failed: true };
    this.identity = randomHex(this.random, 6).toUpperCase();
    this.begun = Date.now();
    this.state = 'waiting-for-pairing';
    return this.status();
  }

  publish() {
    if (this.status().state !== 'ready-to-publish') return { ...this.status(), failed: true };
    this.published = Date.now();
    this.state = 'published';
    return this.status();
  }

  finish() {
    if (this.state !== 'published') return { ...this.status(), failed: true };
    this.state = 'paired';
    return this.status();
  }

  /** Whoever had paired the bridge has to do it again. */
  renew() {
    this.state = 'can-start';
    this.identity = undefined;
    this.published = 0;
    this.code = this.newCode();
    return this.code;
  }

  private newCode() {
    const digits = () => 100 + Math.floor(this.random() * 899);
    return {
      HOMEKIT_URI: `X-HM://00${randomHex(this.random, 5).toUpperCase().slice(0, 7)}VESK`,
      HOMEKIT_PIN: `${digits()}-45-${digits()}`,
    };
  }
}

export const accessoryId = ({ id }: DemoDevice): string => `VESK-${id}`;
