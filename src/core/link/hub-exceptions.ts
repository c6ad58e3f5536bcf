import { NgZone } from '@angular/core';
import { Subject } from 'rxjs';
import { ErrorService } from '../log/error.service';
import { HubException } from '../records/hub';
import { HubConnection } from './hub-connection';
import { Timer } from './timer';

/** How long the relay has to do better than a hub that refuses at the home's own address. */
const RELAY_HEAD_START = 2500;

/** The access token is not taken: another one is tried, and people hear of it when there is none. */
export const TOKEN_ERRORS = ['TokenExpiredError', 'JsonWebTokenError'];

/** What the hub and the relay complain of: the program hears of it, and people unless it passes by itself. */
export class HubExceptions {
  readonly subject = new Subject<HubException>();
  private readonly timer: Timer;

  constructor(
    private readonly zone: NgZone,
    private readonly errors: Pick<ErrorService, 'onException'>,
    private readonly link: { readonly connected: boolean; readonly connections: { cloud: HubConnection } },
  ) {
    this.timer = new Timer(zone);
  }

  take(connection: HubConnection | null | undefined, exception: HubException): void {
    if (exception.code === 'GATEWAY_NOT_CONNECTED_CLOUD' && connection?.type === 'cloud') return;
    this.subject.next(exception);
    if (TOKEN_ERRORS.includes(exception.name ?? '')) return;
    // In a friend's house somebody else's hub may have the home's address.
    const isStranger =
      connection?.type === 'local' && !connection.connected && this.link.connections.cloud.socket;
    if (!isStranger) this.tell(exception);
    else
      this.timer.start(RELAY_HEAD_START, () => {
        if (!this.link.connected) this.zone.run(() => this.tell(exception));
      });
  }

  /** What the last hub has said concerns nobody any more. */
  forget(): void {
    this.timer.stop();
  }

  private tell({ message, code, server_id, timeout }: HubException): void {
    this.errors.onException('error', message, code, server_id, timeout);
  }
}
