import { NgZone } from '@angular/core';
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

export const newConnection = (type: HubConnection['type'], zone: NgZone): HubConnection => ({
  type,
  url: '',
  socket: null,
  proto: false,
  connected: false,
  subscribe: false,
  timeout: new Timer(zone),
});

/** The library's own reconnection stays off: the reconnect check is the only one that dials again. */
export function dialHub(url: string): Socket {
  const socket = io(url, {
    transports: ['websocket', 'polling'],
    tryAllTransports: true,
    reconnection: false,
    forceNew: true,
  });
  // It also leaves a dial open that nobody has answered, and browsers make one at a time to an address.
  const hangUp = () => {
    const { engine } = socket.io;
    if (!engine.id) engine.transport.close();
  };
  socket.io.on('error', hangUp);
  socket.io.on('close', hangUp);
  return socket;
}

/** The library looks at the clock only when it sends: after a sleep it would wait for a dead line's next word. */
export const endIfDead = ({ socket }: HubConnection): void => void socket?.io.engine?._hasPingExpired();

/** Without its context: that is the browser's whole request. */
export const describeError = (error?: Error): string =>
  error
    ? `connect_error, ${jsonStringify({ ...error, message: error.message, context: undefined })}`
    : 'connect_error ???';
