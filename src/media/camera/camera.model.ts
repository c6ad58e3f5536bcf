import { parseUrl } from '../../core/helpers/url';
import type { DeviceFunction, RoomDevice } from '../../core/records/home';
import type { LiveDevice } from '../../core/records/live';

/** What a camera's live status says about its streams and switches. */
export interface CameraStatus {
  /** "hls", "mjpeg" or "stream"; anything else has no live picture. */
  format?: string;
  /** The whole address of a stream that the hub relays. */
  frigate_proxy_url?: string;
  /** Its path on the hub, or a whole WebSocket address. */
  frigate_proxy_path?: string;
  /** The camera's name on the recorder. */
  frigate_identifier?: string;
  /** The recorder's own address at home, and from outside. */
  frigate_api_address?: string;
  frigate_api_external_address?: string;
  light_switch?: boolean;
  lock_switch?: boolean;
}

/** How the client reaches the hub at the moment. */
export interface HubRoad {
  /** Straight to its own address, not through the cloud. */
  isDirect: boolean;
  savedUrl?: string;
  externalUrl?: string;
  token?: string | null;
  hubId?: string | null;
}

/** A camera's name in addresses and in "video" events. Commands keep the device's own ident. */
export const streamIdent = (ident: string): string => ident.replace(':', '_');

export const isCamera = ({ view }: DeviceFunction): boolean => view === 'camera' || view === 'camera-hls';

export const cameraFunction = (device: RoomDevice): DeviceFunction | undefined =>
  device.functions?.find(isCamera);

export const statusOf = (live: LiveDevice | undefined): CameraStatus => live?.status ?? {};

export const isWebSocket = (address: string): boolean => /^wss?:\/\//.test(address);

/** The same place, asked over a WebSocket. */
export const toWsUrl = (address: string | undefined): string =>
  (address ?? '').replace(/^http(s?):\/\//, 'ws$1://').replace(/\/$/, '');

/** The hub's own address for WebSockets, without any path. */
export function resolveWsBaseUrl({ isDirect, externalUrl, savedUrl }: HubRoad): string {
  const base = (!isDirect && externalUrl) || savedUrl;
  if (!base) return '';
  // A scheme that browsers do not know by heart has no origin: what cannot be parsed stays as it is.
  const origin = parseUrl(base)?.origin ?? 'null';
  return toWsUrl(origin === 'null' ? base : origin);
}

const text = (value: unknown): string => (typeof value === 'string' ? value : '');

/** The address of a stream that the hub relays from its recorder; empty without one. */
export function resolveFrigateProxyStream(live: LiveDevice, road: HubRoad): string {
  const status = statusOf(live);
  const params = (live['params'] ?? {}) as CameraStatus;
  const whole = text(status.frigate_proxy_url || params.frigate_proxy_url);
  if (whole) return whole;

  const path = text(status.frigate_proxy_path || params.frigate_proxy_path);
  if (!path || isWebSocket(path)) return path;
  const base = resolveWsBaseUrl(road);
  if (!base) return '';
  let address = base + (path.startsWith('/') ? path : `/${path}`);
  const { frigate_identifier: camera } = status;
  if (camera && !address.includes('/live/jsmpeg/')) {
    address = `${address.replace(/\/$/, '')}/live/jsmpeg/${camera}`;
  }
  if (!road.token || address.includes('token=')) return address;
  address += `${address.includes('?') ? '&' : '?'}token=${encodeURIComponent(road.token)}`;
  return road.hubId ? `${address}&server_id=${encodeURIComponent(road.hubId)}` : address;
}

/** The recorder's own stream, for cameras that the hub does not relay. */
export function recorderStream(status: CameraStatus, isDirect: boolean): string {
  const base = isDirect ? status.frigate_api_address : status.frigate_api_external_address;
  return base && status.frigate_identifier ? `${toWsUrl(base)}/live/jsmpeg/${status.frigate_identifier}` : '';
}

/** The address of a camera's live picture; `known` is the one in use, or the host's. */
export const resolveStream = (live: LiveDevice, known: string, road: HubRoad): string =>
  resolveFrigateProxyStream(live, road) || known || recorderStream(statusOf(live), road.isDirect);

export type Display = 'preview' | 'hls' | 'mpeg' | 'stream';

/** What draws a format; nothing for one that this client does not know. */
export function displayFor(format: string, stream: string): Display | null {
  if (format === 'hls') return 'hls';
  if (format === 'stream') return 'stream';
  if (format === 'mjpeg') return isWebSocket(stream) ? 'mpeg' : 'stream';
  return null;
}

/** A stream's address says how it plays; without one the camera's status does. */
export const detectFormat = (stream: string, status: CameraStatus): string =>
  isWebSocket(stream) ? 'mjpeg' : stream ? 'stream' : text(status.format);
