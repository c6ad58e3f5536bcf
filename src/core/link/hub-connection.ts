import { io, Socket } from 'socket.io-client';
import { jsonStringify } from '../helpers/json';
import { Timer } from './timer';

/** One of the two ways to the hub. */
export interface HubConnection {
  readonly type: 'local' | 'cloud';
  url: string;
  socket: Socket | null;
  /** The transport is up. */
  proto: boolean;
  /** The hub has answered "authenticate" on this transport. */
  connected: boolean;
  /** The access token that the hub has last been told. */
  token?: string | null;
  /** The event listeners are attached. */
  subscribe: boolean;
  /** The next look at a connection that is not fully up. */
  readonly timeout: Timer;
}

/** The library's own reconnection stays off: the reconnect check is the only one that dials again. */
export const dialHub = (url: string): Socket =>
  io(url, {
    transports: ['websocket', 'polling'],
    tryAllTransports: true,
    reconnection: false,
    forceNew: true,
  });

/** Without its context: that is the browser's whole request. */
export const describeError = (error?: Error): string =>
  error
    ? `connect_error, ${jsonStringify({ ...error, message: error.message, context: undefined })}`
    : 'connect_error ???';
