/** The seam between the home (rooms, devices, settings) and the servers that speak for it. */

export interface DemoUser {
  id: number;
  name: string;
  login: string;
  /** 64 hex digits: seals everything that this user and the hub say to each other. */
  key: string;
  /** What a client with the strong sign-in adds to its own. */
  auth_key?: string;
  is_admin: boolean;
  functions: Record<string, boolean>;
}

/** A refusal, as the client gets it. */
export class HubError extends Error {
  constructor(
    message: string,
    readonly code = 'ERROR',
    readonly statusCode = 400,
  ) {
    super(message);
  }
}

export interface DeviceCommandMessage {
  path: string;
  data: Record<string, unknown> & { command: string };
}

/** What the assistant made of a sentence, and what it answers. */
export interface Heard {
  /** The recording that it speaks with. */
  say: 'on' | 'off' | 'done' | 'ask' | 'fine' | 'unknown' | 'failed';
  /** Of the sentence. */
  language: 'ru' | 'en';
  message: string;
  /** Those that have changed. */
  devices: { ident: string; name: string }[];
  question?: { options: string[]; until: number };
  /** A camera to show, or null to close it. */
  camera?: string | null;
}

export interface DemoHome {
  /** The hub's identifier, "vesk-…". */
  readonly id: string;
  /** Settable: old hubs know fewer calls. */
  version: string;
  /** Settable: of the texts that the home sends. A client tells its own when it signs in ("localization"). */
  language: 'ru' | 'en';
  /** Settable: where clients reach the hub from outside. */
  externalUrl: string;
  users: DemoUser[];
  /** The device that takes the phones' battery reports. */
  readonly virtualBattery: { ident: string; path: string };

  /** What a client gets that asks for it, by the name of the event that brings it. */
  snapshot(event: 'device' | 'summary' | 'channels' | 'room-sensors' | 'device-health'): unknown;

  /** Live events for every client: changed devices, sensors, notices. Returns the end of it. */
  subscribe(listener: (event: string, payload: unknown) => void): () => void;

  /** A device command. Throws a HubError when the home refuses it; the result travels in the acknowledgement. */
  command(message: DeviceCommandMessage, user: DemoUser): unknown;

  /**
   * A REST call that came through the tunnel. Throws a HubError when it fails. Every reply has a body. An install of
   * plugins for a client that asked for its progress answers with a promise, and reports until then.
   */
  request(
    method: string,
    path: string,
    body: unknown,
    user: DemoUser,
    progress?: (entries: unknown[]) => void,
  ): unknown;

  /** A picture on the hub's own address ("/preview/<camera>/<file>"), in base64; null when there is none. */
  picture(path: string): { type: string; data: string } | null;

  /** A camera, by its name in streams or on the recorder: what it sees, and whether its stream is on. */
  camera(name: string): { scene: string; on: boolean } | null;

  /** Somebody has said this to the voice assistant. */
  hear(sentence: string): Heard;

  /** The answer to "get-stats". */
  stats(subscription: unknown): unknown;

  /** Starts and stops what changes by itself: temperatures, meters, the sun. */
  start(): void;
  stop(): void;
}
