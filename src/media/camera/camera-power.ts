import { Injectable } from '@angular/core';
import type { RoomDevice } from '../../core/records/home';
import type { CameraCommand } from './camera-command';

export interface CameraPlayer {
  readonly device: RoomDevice;
  send(command: CameraCommand): void;
}

/**
 * The hub's own stream needs a camera that is on: Play switches it on, and the last player here that has played switches it
 * off, whoever else may watch.
 */
@Injectable({ providedIn: 'root' })
export class CameraPower {
  /** Those that have played. */
  private readonly players = new Set<CameraPlayer>();

  play(player: CameraPlayer): void {
    this.players.add(player);
    // Somebody may have switched it off on purpose: only who watches needs it.
    if (!document.hidden) player.send({ command: 'power', value: true });
  }

  leave(player: CameraPlayer): void {
    if (!this.players.delete(player)) return;
    const isWatched = [...this.players].some(({ device }) => device.ident === player.device.ident);
    if (!isWatched) player.send({ command: 'power', value: false });
  }
}
