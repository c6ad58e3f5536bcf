/*
 * Runs the patched MPEG-1 decoder on one tiny picture held as hex text. The first test cuts the
 * film short, the second lets pictures pile up unread, and a mocked renderer counts what is drawn.
 */
import JSMpeg from '@cycjimmy/jsmpeg-player';
import { keepDecoding, skipToNow } from './mpeg-decoder';

/** A film of one small picture. */
const HEX =
  '000001b301001013ffffe018000001b80008004000000100000ffff80000010183c85977a92cba165dea4b2ef33fbee03032';
const FILM = Uint8Array.from(HEX.match(/../g)!, (byte) => parseInt(byte, 16));

it('drops a picture that was cut off, and shows the next one', () => {
  const video = new JSMpeg.Decoder.MPEG1Video({ streaming: true });
  keepDecoding(video);
  const render = vi.fn();
  video.connect({ resize: () => {}, render });
  // Twelve bytes are missing, so `readHuffman` runs out of bits and throws; `decode` turns that
  // into false.
  video.write(0, [FILM.subarray(0, FILM.length - 12)]);
  expect(video.decode()).toBe(false);
  expect(render).not.toHaveBeenCalled();
  video.write(0, [FILM]);
  expect(video.decode()).toBe(true);
  expect(render).toHaveBeenCalledOnce();
});

it('shows nothing of what came while nobody looked', () => {
  const video = new JSMpeg.Decoder.MPEG1Video({ streaming: true });
  keepDecoding(video);
  const render = vi.fn();
  video.connect({ resize: () => {}, render });
  for (let picture = 0; picture < 4; picture++) video.write(0, [FILM]);
  skipToNow(video);
  render.mockClear();
  // The reading place stands behind all four waiting films, so nothing is left to decode.
  expect(video.decode()).toBe(false);
  video.write(0, [FILM]);
  video.decode();
  expect(render).toHaveBeenCalledOnce();
});
