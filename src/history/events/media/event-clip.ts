import { credentialsFor } from '../../../core/cloud/interceptors';
import type { UiService } from '../../../core/ui/ui.service';
import { HlsVideo } from '../../../media/camera/hls-video';
import { Latest } from '../../../core/helpers/latest';
import type { EventRecord } from '../event-records';
import { archiveVhsType, clipAddresses, type ClipAddresses } from './event-media';

/** So many pieces of a clip may fail before it counts as gone. */
const ARCHIVE_SEGMENT_ERROR_LIMIT = 2;

/** The clip in the viewer: whether it is there is asked first, then it plays. */
export class EventClip {
  /** The clip's id, also while it is being asked for. */
  currentId?: string | number;
  currentVideo = '';
  unavailable = false;

  private event?: EventRecord;
  private player?: HlsVideo;
  private isLoading = false;
  /** Of the clips that people choose one after the other. */
  private readonly latest = new Latest();

  /**
   * @param video the element, which is there once a clip is
   * @param run enters the zone: players report from outside
   */
  constructor(
    private readonly ui: UiService,
    private readonly video: () => HTMLVideoElement | undefined,
    private readonly run: (work: () => void) => void,
  ) {}

  /** Nothing without a connection; every new one has other addresses. */
  get addresses(): ClipAddresses | null {
    const { socket, servers } = this.ui;
    const session = socket.socket?.id;
    if (!session || !this.event) return null;
    const { connectedLocal, externalUrl } = socket;
    return clipAddresses(this.event, { connectedLocal, externalUrl, savedUrl: servers.defaultUrl, session });
  }

  async show(event: EventRecord): Promise<void> {
    const isLatest = this.latest.next();
    this.event = event;
    this.currentId = event.ident;
    this.unavailable = false;
    const { addresses } = this;
    if (!addresses) {
      this.fail('no-connection');
      return;
    }
    this.startLoading();
    try {
      await this.ui.backend.request.get(addresses.playlist, { ignoreError: true, responseType: 'blob' });
    } catch (error) {
      if (!isLatest()) return;
      console.error(error);
      this.fail('request-error');
      return;
    }
    if (!isLatest()) return;
    this.currentVideo = addresses.playlist;
    // The element is drawn with this turn.
    setTimeout(() => isLatest() && this.play(addresses.playlist, isLatest));
  }

  /** For "canplay" and "playing" of the element. */
  ready(event: Event): void {
    this.stopLoading(event.type);
  }

  end(): void {
    this.latest.drop();
    this.stopLoading('close');
    this.player?.destroy();
  }

  private play(address: string, isLatest: () => boolean): void {
    const video = this.video();
    if (!video) return;
    let failed = 0;
    const fail = (reason: string) => this.run(() => isLatest() && this.fail(reason));
    this.player?.destroy();
    this.player = new HlsVideo(video, {
      address,
      headers: (asked) => credentialsFor(asked, this.ui.backend),
      onResponse: (asked, status) => {
        if (archiveVhsType(asked) !== 'segment' || status < 400) return;
        if (++failed === ARCHIVE_SEGMENT_ERROR_LIMIT) fail('segment-error');
      },
      onFailure: () => fail('player-error'),
    });
  }

  private fail(reason: string): void {
    this.unavailable = true;
    // Its element goes: nothing more is to be fetched for it.
    this.player?.destroy();
    this.player = undefined;
    this.stopLoading(reason);
  }

  private startLoading(): void {
    if (this.isLoading) return;
    this.isLoading = true;
    this.ui.startLoading(true, false, 500, 'events-video');
  }

  private stopLoading(reason: string): void {
    if (!this.isLoading) return;
    this.isLoading = false;
    this.ui.stopLoading(null, `events-video-${reason}`);
  }
}
