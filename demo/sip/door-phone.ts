import { RTCPeerConnection, RTCRtpCodecParameters } from 'werift';

const VOICE = 0;
const EVENTS = 101;
const KEYS = '0123456789*#';

/** The receiver at the door: says nothing, and hears which keys are pressed on the other side. */
export class DoorPhone {
  private readonly connection = new RTCPeerConnection({
    codecs: {
      audio: [
        new RTCRtpCodecParameters({
          mimeType: 'audio/PCMU',
          clockRate: 8000,
          channels: 1,
          payloadType: VOICE,
        }),
        new RTCRtpCodecParameters({
          mimeType: 'audio/telephone-event',
          clockRate: 8000,
          payloadType: EVENTS,
          parameters: '0-16',
        }),
      ],
    },
  });
  /** Each key comes in several packets with the same time. */
  private lastTone = -1;

  /** @param onVoice called once, when the first sound comes */
  constructor(onKey: (key: string) => void, onVoice: () => void) {
    let isSilent = true;
    const transceiver = this.connection.addTransceiver('audio', { direction: 'sendrecv' });
    // Who names no server that tells us our address gets one on the internet, and waits for it.
    for (const { connection } of this.connection.iceTransports) connection.stunServer = undefined;
    transceiver.onTrack.subscribe((track) => {
      track.onReceiveRtp.subscribe(({ header, payload }) => {
        if (header.payloadType === VOICE && isSilent) {
          isSilent = false;
          onVoice();
        }
        if (header.payloadType !== EVENTS || header.timestamp === this.lastTone) return;
        this.lastTone = header.timestamp;
        onKey(KEYS[payload[0]] ?? '?');
      });
    });
  }

  /** What it offers, with all the ways to reach it. */
  async offer(): Promise<string> {
    await this.connection.setLocalDescription(await this.connection.createOffer());
    if (this.connection.iceGatheringState !== 'complete') {
      await this.connection.iceGatheringStateChange.watch((state) => state === 'complete', 5000);
    }
    return this.connection.localDescription!.sdp;
  }

  async connect(answer: string): Promise<void> {
    await this.connection.setRemoteDescription({ type: 'answer', sdp: answer });
  }

  hangUp(): void {
    void this.connection.close();
  }
}
