import type { UA } from 'jssip';
import type { RTCSession } from 'jssip/lib/RTCSession';
import { hasSip, type IntercomSettings } from '../../core/settings/intercom';

type Library = typeof import('jssip');

export interface SipAccount {
  url: string;
  uri: string;
  password: string;
}

/** Nothing where the door does not call by telephone. */
export function sipAccount(settings: IntercomSettings): SipAccount | null {
  if (!hasSip(settings)) return null;
  const { wss_host, wss_port, wss_path, sip_host, sip_port } = settings;
  const login = settings.sip_client_login || settings.sip_login;
  return {
    url: `wss://${wss_host}:${wss_port}${wss_path ? `/${wss_path}` : ''}`,
    uri: `sip:${login}@${sip_host}:${sip_port}`,
    password: (settings.sip_client_password || settings.sip_password)!,
  };
}

export interface SipEvents {
  /** One step, for the log. Never holds the login or the password. */
  log(step: string, ...details: unknown[]): void;
  onRegistration(isRegistered: boolean): void;
  onRing(): void;
  onAnswered(): void;
  /** For whatever reason. */
  onEnd(): void;
  /** The browser does not give the microphone. */
  onSilence(): void;
}

interface Reasoned {
  cause?: unknown;
  reason?: unknown;
  code?: unknown;
}

const LOST = 60_000;
const LOOK = 10_000;
/** Milliseconds of each tone. */
const TONE = 160;
const BUSY = 486;

const close = (microphone: MediaStream | null): void =>
  microphone?.getTracks().forEach((track) => track.stop());

const reasonOf = ({ cause, reason, code }: Reasoned): unknown => cause ?? reason ?? code ?? '';

/**
 * The hub's telephone on this device: registered for as long as it lives, with one call at a time. Its code loads with
 * the first one.
 */
export class SipAgent {
  private library?: Library;
  private agent?: UA;
  private call?: RTCSession;
  private microphone: MediaStream | null = null;
  private isAnswered = false;
  private isTalking = false;
  /** The line broke since the call came: whoever has hung up meanwhile was not heard. */
  private isUnheard = false;
  private isConnected = false;
  private isRegistered = false;
  private unregisteredTime: number | null = null;
  private over = false;
  private readonly voice = new Audio();
  private readonly watchdog = setInterval(() => this.registerAgain(), LOOK);

  constructor(
    private readonly account: SipAccount,
    private readonly events: SipEvents,
  ) {
    this.start().catch((error: unknown) => events.log('sip->failed', (error as Error).name));
  }

  get isLive(): boolean {
    return this.isConnected && this.isRegistered;
  }

  isFor(account: SipAccount | null): boolean {
    return JSON.stringify(account) === JSON.stringify(this.account);
  }

  /** With the voice alone. No servers help to find the way: the door is at home. */
  async answer(): Promise<void> {
    const { call } = this;
    if (!call || this.isAnswered) return;
    // Pages that came unencrypted have none to give. The door can still be opened, so the call goes on.
    if (!navigator.mediaDevices) {
      this.events.onSilence();
      return;
    }
    this.isAnswered = true;
    const microphone = await navigator.mediaDevices.getUserMedia({ audio: true }).catch(() => null);
    // The browser may have asked for longer than the visitor has waited: nobody else would close it then.
    if (this.over || call !== this.call) {
      close(microphone);
    } else if (microphone) {
      this.microphone = microphone;
      call.answer({ mediaStream: microphone, pcConfig: { iceServers: [] } });
    } else {
      this.hangUp();
      this.events.onSilence();
    }
  }

  /** False without an answered call that could carry them. */
  sendTones(keys: string): boolean {
    if (!keys || !this.call || !this.isTalking) return false;
    const { RFC2833 } = this.library!.C.DTMF_TRANSPORT;
    this.call.sendDTMF(keys, { duration: TONE, transportType: RFC2833 });
    return true;
  }

  hangUp(): void {
    if (this.call && !this.call.isEnded()) this.call.terminate();
  }

  /** Nothing is heard of it any more. */
  stop(): void {
    this.over = true;
    clearInterval(this.watchdog);
    this.silence();
    this.agent?.stop();
  }

  private async start(): Promise<void> {
    // What its types do not say: all of it is the default export, since the package is an old one.
    const { default: library } = (await import('jssip')) as unknown as { default: Library };
    const { UA, WebSocketInterface, debug } = (this.library = library);
    if (this.over) return;
    debug.disable();
    const { url, uri, password } = this.account;
    const agent = (this.agent = new UA({
      sockets: [new WebSocketInterface(url)],
      uri,
      password,
      register: true,
      register_expires: 3600,
      session_timers: false,
      connection_recovery_min_interval: 2,
      connection_recovery_max_interval: 30,
      no_answer_timeout: 60,
      use_preloaded_route: false,
    }));
    const on = (event: string, act: (details: Reasoned) => void) =>
      agent.on(event as 'connecting', (details: unknown) => {
        if (this.over) return;
        const { status } = agent as unknown as { status: unknown };
        this.events.log(`sip->${event}`, reasonOf((details ?? {}) as Reasoned), status);
        act((details ?? {}) as Reasoned);
      });
    on('connecting', () => {});
    on('connected', () => (this.isConnected = true));
    on('disconnected', () => {
      this.isConnected = this.isRegistered = false;
      this.isUnheard = true;
      // No answer would reach the door any more; a talk has a way of its own.
      if (!this.isTalking) this.hangUp();
    });
    on('registered', () => this.register(true));
    on('unregistered', () => {
      this.register(false);
      this.unregisteredTime = Date.now();
    });
    on('registrationFailed', () => this.events.onRegistration(false));
    agent.on('newRTCSession', ({ session }: { session: RTCSession }) => this.onCall(session));
    agent.start();
  }

  private register(isRegistered: boolean): void {
    this.isRegistered = isRegistered;
    if (isRegistered) this.unregisteredTime = null;
    this.events.onRegistration(isRegistered);
  }

  private registerAgain(): void {
    if (this.unregisteredTime === null || Date.now() - this.unregisteredTime <= LOST) return;
    this.events.log('sip->reconnectTimeout');
    this.unregisteredTime = Date.now();
    this.agent?.register();
  }

  private onCall(call: RTCSession): void {
    if (this.over) return;
    this.events.log('sip->newRTCSession');
    if (this.isUnheard) this.hangUp();
    if (this.call && !this.call.isEnded()) {
      // One would go on talking to the first visitor, and could not hang up any more.
      call.terminate({ status_code: BUSY });
      return;
    }
    this.call = call;
    this.isAnswered = this.isTalking = this.isUnheard = false;
    const isCurrent = () => !this.over && this.call === call;
    const end = (step: string) => (details: unknown) => {
      if (!isCurrent()) return;
      this.events.log(step, reasonOf(details as Reasoned));
      this.call = undefined;
      this.silence();
      this.events.onEnd();
    };
    call.on('peerconnection', ({ peerconnection }) => {
      this.events.log('sip->peerconnection');
      // The library waits for another state, which not every lost talk reaches; the microphone would stay open.
      peerconnection.addEventListener('connectionstatechange', () => {
        if (isCurrent() && peerconnection.connectionState === 'failed') this.hangUp();
      });
      peerconnection.addEventListener('track', ({ streams }) => {
        if (!isCurrent()) return;
        this.events.log('sip->addstream');
        this.voice.srcObject = streams[0] ?? null;
        this.voice.play().catch((error: unknown) => this.events.log('sip->voice', (error as Error).name));
      });
    });
    call.on('confirmed', () => {
      if (!isCurrent()) return;
      this.events.log('sip->confirmed');
      this.isTalking = true;
      this.events.onAnswered();
    });
    call.on('ended', end('sip->ended'));
    call.on('failed', end('sip->failed'));
    this.events.onRing();
  }

  private silence(): void {
    this.voice.pause();
    this.voice.srcObject = null;
    close(this.microphone);
    this.microphone = null;
  }
}
