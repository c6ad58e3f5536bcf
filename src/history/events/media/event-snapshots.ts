import type { SocketService } from '../../../core/link/socket.service';
import { hasPictures } from '../event-kinds';
import type { EventRecord } from '../event-records';
import { parseObject } from '../event-texts';

interface SnapshotReply {
  /** base64 */
  snapshot?: string;
}

type Hub = Pick<SocketService, 'deviceCommand'>;

/** A file that the device keeps, in base64. */
export async function getDeviceFile(hub: Hub, ident: string, path: string): Promise<string | undefined> {
  const reply = await hub.deviceCommand<SnapshotReply | undefined>({
    ident,
    command: 'snapshot',
    value: path,
  });
  return reply?.snapshot;
}

export const jpeg = (data: string): string => `data:image/jpeg;base64,${data}`;

/** The thumbnails of the journal: each picture is fetched once, however many events show it. */
export class EventSnapshots {
  private readonly known = new Map<string, Promise<string | null>>();

  constructor(private readonly hub: Hub) {}

  /** The picture as a data address; null when it did not come: then the next call asks again. */
  getEventSnapshot(ident: string, path: string): Promise<string | null> {
    const key = JSON.stringify([ident, path]);
    let picture = this.known.get(key);
    if (!picture) {
      picture = getDeviceFile(this.hub, ident, path).then(
        (data) => (data ? jpeg(data) : this.forget(key)),
        (error) => {
          console.error(error);
          return this.forget(key);
        },
      );
      this.known.set(key, picture);
    }
    return picture;
  }

  /** Gives the rows their thumbnails, as they arrive; also another one, when an event has got a better picture. */
  fill(events: readonly EventRecord[]): void {
    for (const event of events) if (hasPictures(event.kind)) void this.fillOne(event);
  }

  private async fillOne(event: EventRecord): Promise<void> {
    const { description } = event;
    const ident = event.device?.ident;
    const path = parseObject(description)?.['snapshot'];
    if (!ident || typeof path !== 'string' || !path) return;
    const picture = await this.getEventSnapshot(ident, path);
    // News of the event may have brought another picture.
    if (picture && event.description === description && event.device?.ident === ident)
      event.snapshot = picture;
  }

  private forget(key: string): null {
    this.known.delete(key);
    return null;
  }
}
