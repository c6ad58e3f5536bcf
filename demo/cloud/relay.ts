/*
 * Joins a client's socket to one hub: the first "authenticate" that names a known hub opens a
 * channel, which then receives that event and those after it. Without a hub, or while it is off,
 * each event is answered with an exception.
 */
import type { Socket } from 'socket.io';
import type { Channel } from '../hub/channel';
import type { Hub } from '../hub/hub';
import { fieldsOf } from '../shape';

/** Passes a client's line on to the hub that its "authenticate" names. */
export class Relay {
  private hub?: Hub;
  private channel?: Channel;

  constructor(
    private readonly socket: Socket,
    private readonly hubs: Hub[],
  ) {
    socket.onAny((event: string, payload: unknown) => this.receive(event, payload));
  }

  private receive(event: string, payload: unknown): void {
    // An unknown server_id leaves the channel unset, so the client may try again on the same
    // socket.
    if (!this.channel && event === 'authenticate') {
      this.hub = this.hubs.find(({ home }) => home.id === fieldsOf(payload)['server_id']);
      this.channel = this.hub?.connect(this.socket, 'cloud');
    }
    if (this.hub && !this.hub.off) {
      this.channel?.receive(event, payload);
      return;
    }
    this.socket.emit('exception', {
      type: 'error',
      name: 'GatewayError',
      message: 'The hub is not connected to the cloud',
      code: 'GATEWAY_NOT_CONNECTED_CLOUD',
      server_id: fieldsOf(payload)['server_id'],
    });
  }
}
