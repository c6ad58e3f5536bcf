import type { VideoDecoder } from '@cycjimmy/jsmpeg-player';

const PICTURE = 0;
const CUT = new Error('The picture ends too early');

/**
 * Streams begin anywhere, and break where a recorder starts anew. The player's decoder would need ten seconds to find
 * its way into a stream that runs already, and would read on for ever behind the end of a picture that was cut off.
 */
export function keepDecoding(video: VideoDecoder): void {
  const { bits } = video;
  const decode = video.decode.bind(video);
  const readHuffman = video.readHuffman.bind(video);

  // Its own gives up at the first code that is another one.
  bits.findStartCode = (code) => {
    for (;;) {
      const found = bits.findNextStartCode();
      if (found === code || found === -1) return found;
    }
  };
  video.readHuffman = (codes) => {
    if (!bits.has(0)) throw CUT;
    return readHuffman(codes);
  };
  video.decode = () => {
    const { index } = bits;
    try {
      return decode();
    } catch (error) {
      if (error !== CUT) throw error;
      // Goes on at the next picture, which may have been read as a part of this one.
      bits.index = index;
      bits.findStartCode(PICTURE);
      return false;
    }
  };
}

/** While nothing is decoded the stream goes on: minutes of it would be shown first, as if they were live. */
export function skipToNow(video: VideoDecoder): void {
  video.bits.index = video.bits.byteLength * 8;
  video.hasSequenceHeader = false;
}
