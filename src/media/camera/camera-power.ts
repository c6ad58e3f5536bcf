import { inject, Injectable } from '@angular/core';
import type { RoomDevice } from '../../core/records/home';
import { UiService } from '../../core/ui/ui.service';

interface Camera {
  hub: string;
  device: RoomDevice;
  /** Its players here. */
  viewers: Set<object>;
  /**
   * Whether it was off until somebody watched it here. One that was not is left on: another phone may watch. "guessed":
   * the hub had not said how it was.
   */
  isOurs: boolean | 'guessed';
  /** What its viewers want: the hub has yet to be told, has been told, or has shown them a camera that is on. */
  wish: 'due' | 'told' | 'seen';
  /** The player that shows who is at the door. */
  caller?: object;
}

/** A hub that has said nothing of a camera by then has nothing to say. */
const SILENT = 3000;

/**
 * Cameras are on for those who watch them, and go off again with the last one. Whether one was on before says only what
 * the hub has told on the present line: until then everybody waits. What the hub has not confirmed is told again on the
 * next line, since the one before may have been dying.
 */
@Injectable({ providedIn: 'root' })
export class CameraPower {
  private readonly ui = inject(UiService);
  private readonly cameras = new Map<string, Camera>();
  private silence?: ReturnType<typeof setTimeout>;

  constructor() {
    const { socket } = this.ui;
    // One by one: of a camera that goes off and on, a batch shows only the end.
    socket.refreshSub().subscribe((change) => change && this.hear());
    socket.authSub().subscribe(() => {
      for (const camera of this.cameras.values()) {
        if (camera.wish === 'told') camera.wish = 'due';
        // What is on now may be so for others.
        if (camera.isOurs === 'guessed') camera.isOurs = false;
      }
      this.waitForWord();
    });
    socket.leaveSub().subscribe(() => this.leaveHub());
  }

  watch(viewer: object, device: RoomDevice, isForCall = false): void {
    const hub = this.ui.socket.serverId;
    const key = `${hub} ${device.ident}`;
    const known = this.cameras.get(key);
    const viewers = (known?.viewers ?? new Set()).add(viewer);
    const caller = isForCall ? viewer : known?.caller;
    this.cameras.set(key, { hub, device, viewers, isOurs: known?.isOurs ?? false, wish: 'due', caller });
    this.settle();
    this.waitForWord();
  }

  leave(viewer: object): void {
    for (const camera of this.cameras.values()) {
      if (camera.viewers.delete(viewer) && !camera.viewers.size) camera.wish = 'due';
    }
    this.settle();
    this.waitForWord();
  }

  /** Its players end too late to tell it. */
  private leaveHub(): void {
    for (const camera of this.cameras.values()) {
      if (!camera.isOurs || !this.isKnown(camera)) continue;
      this.send(camera, false);
      Object.assign(camera, { isOurs: false, wish: 'due' });
    }
  }

  private waitForWord(): void {
    clearTimeout(this.silence);
    this.silence = setTimeout(() => this.settle(this.ui.socket.connected), SILENT);
  }

  /** Any news says that the line lives, and that the last word has arrived. */
  private hear(): void {
    for (const [key, camera] of this.cameras) {
      if (!camera.viewers.size && this.isKnown(camera) && !this.isOn(camera)) this.cameras.delete(key);
    }
    this.settle();
  }

  private settle(isSilent = false): void {
    for (const [key, camera] of this.cameras) {
      if (!this.isKnown(camera, isSilent)) continue;
      const isWatched = camera.viewers.size > 0;
      const isOn = this.isOn(camera);
      const hasWord = this.isKnown(camera);
      // The hub's first word is older than what it was told on a guess.
      if (hasWord && camera.isOurs === 'guessed') camera.isOurs = !isOn;
      // All phones ring, and those that fall silent switch it off for who has answered. At other times it may be meant.
      const isForCall = camera.caller && camera.viewers.has(camera.caller);
      if (isForCall && !isOn && (camera.wish === 'seen' || !camera.isOurs)) camera.wish = 'due';
      if (!isWatched && !camera.isOurs) this.cameras.delete(key);
      else if (camera.wish === 'due' && this.send(camera, isWatched)) camera.wish = 'told';
      if (!isWatched || camera.wish !== 'told') continue;
      // Also when another phone has left it in the moment of Play: until the hub has followed, its words are older.
      if (!isOn) camera.isOurs ||= hasWord || 'guessed';
      else if (camera.isOurs || isSilent) camera.wish = 'seen';
    }
  }

  private isKnown({ hub, device }: Camera, isSilent = false): boolean {
    const { socket } = this.ui;
    return hub === socket.serverId && (isSilent || socket.isCurrent(device.ident));
  }

  /** As the hub says: few pages keep the record's own value current. */
  private isOn({ device: { ident, model, valueOn, value } }: Camera): boolean {
    return model ? this.ui.getModel(model, ident) === valueOn : Boolean(value);
  }

  private send({ device: { path, ident } }: Camera, value: boolean): boolean {
    return this.ui.socket.postNow({ path, data: { ident, command: 'power', value } });
  }
}
