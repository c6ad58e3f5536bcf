import { spawn } from 'node:child_process';
import { Readable } from 'node:stream';
import type { Scene } from '../home/scenes';
import { Refused, type HttpCall, type HttpReply } from '../http';
import { SEGMENT, type Clips } from './clips';

/** The part of a film that the recorder has kept: something happens in its middle. */
const FIRST = 7;
const COUNT = 10;

/** The clips that belong to events: "/archive/<scene>/<clip>/<file>". Whoever is on the hub's line may have them. */
export function archiveFile(clips: Clips, { path }: HttpCall): HttpReply {
  const [, , scene, , file] = path.split('/').map(decodeURIComponent);
  const segments = clips.get(scene as Scene)?.segments.slice(FIRST, FIRST + COUNT);
  if (!segments) throw new Refused(404, { message: 'There is no such clip' });
  if (file === 'main.m3u8') return { type: 'application/vnd.apple.mpegurl', body: PLAYLIST };
  if (file.endsWith('.mp4')) return { type: 'video/mp4', body: packed(segments) };
  const segment = segments[parseInt(file, 10)];
  if (!segment) throw new Refused(404, { message: 'The clip is shorter' });
  return { type: 'video/mp2t', body: segment };
}

const PLAYLIST = [
  '#EXTM3U',
  '#EXT-X-VERSION:3',
  `#EXT-X-TARGETDURATION:${SEGMENT}`,
  '#EXT-X-PLAYLIST-TYPE:VOD',
  ...Array.from({ length: COUNT }, (_, index) => `#EXTINF:${SEGMENT}.0,\n${index}.ts`),
  '#EXT-X-ENDLIST',
  '',
].join('\n');

/** The same pictures as one file to take away. */
function packed(segments: Buffer[]): Readable {
  const options = [
    '-v',
    'error',
    '-f',
    'mpegts',
    '-i',
    'pipe:0',
    '-c',
    'copy',
    '-movflags',
    'frag_keyframe+empty_moov',
  ];
  const program = spawn('ffmpeg', [...options, '-f', 'mp4', 'pipe:1'], { stdio: ['pipe', 'pipe', 'ignore'] });
  program.stdin.on('error', () => {});
  program.stdin.end(Buffer.concat(segments));
  return program.stdout;
}
