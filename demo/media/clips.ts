import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { mkdtemp, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { CHANGE, drawings, film, SCENE_NAMES, type Scene } from '../home/scenes';
import { clockFrames, CLOCK } from './clock';

/** Seconds of a clip. It begins with every minute, so that its clock is right. */
export const LENGTH = 60;
/** Seconds of a segment, and pictures in a second of the stills. */
export const SEGMENT = 2;
export const STILLS = 2;

/** Every change of what is drawn or encoded needs a new number. */
const FOLDER = join(tmpdir(), 'vesk-demo-clips-2');

interface Clip {
  stills: Buffer[];
  segments: Buffer[];
  /** MPEG-1 in a transport stream. */
  mpeg: Buffer;
}

/** Shared by all demos of one process. */
const clips = new Map<Scene, Clip>();
const making = new Map<Scene, Promise<Clip>>();

/** A minute of what each camera sees. */
export class Clips {
  private done?: Promise<boolean>;

  constructor(private readonly say: (line: string) => void) {}

  /** Nothing while there is none. */
  get(scene: Scene): Clip | undefined {
    return clips.get(scene);
  }

  /** Makes what this machine does not have yet; false where it cannot. Until then there are stills. */
  make(): Promise<boolean> {
    return (this.done ??= this.makeAll());
  }

  private async makeAll(): Promise<boolean> {
    film.frame = (scene, now) => {
      const clip = clips.get(scene);
      return clip && stillAt(clip, now).toString('base64');
    };
    try {
      for (const scene of SCENE_NAMES) {
        // One after the other: this is somebody's desk.
        if (!making.has(scene)) making.set(scene, take(scene));
        clips.set(scene, await making.get(scene)!);
      }
    } catch (error) {
      this.say(`The cameras send stills, no video: ${(error as Error).message}`);
      return false;
    }
    return true;
  }
}

async function take(scene: Scene): Promise<Clip> {
  if (!existsSync(folderOf(scene))) await make(scene);
  return read(scene);
}

const folderOf = (scene: Scene): string => `${FOLDER}-${scene}`;

async function make(scene: Scene): Promise<void> {
  const folder = await mkdtemp(`${folderOf(scene)}-`);
  try {
    await encode(scene, folder);
    // Another demo may have been faster.
    await rename(folder, folderOf(scene)).catch(() => {});
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

export const stillAt = ({ stills }: Clip, now: number): Buffer =>
  stills[Math.floor((now / 1000) * STILLS) % stills.length];

async function read(scene: Scene): Promise<Clip> {
  const file = (name: string) => readFile(join(folderOf(scene), name));
  const [mpeg, pictures, ...segments] = await Promise.all([
    file('film.mpg'),
    file('stills.mjpeg'),
    ...Array.from({ length: LENGTH / SEGMENT }, (_, index) => file(`${index}.ts`)),
  ]);
  return { mpeg, segments, stills: splitPictures(pictures) };
}

/** Every JPEG begins with the same two bytes, and has them nowhere else. */
function splitPictures(pictures: Buffer): Buffer[] {
  const starts: number[] = [];
  const mark = Buffer.from([0xff, 0xd8]);
  for (let at = pictures.indexOf(mark); at >= 0; at = pictures.indexOf(mark, at + 2)) starts.push(at);
  return starts.map((start, index) => pictures.subarray(start, starts[index + 1]));
}

/** The two drawings of a scene by turns, a moth that never rests, and the clock that every camera has. */
async function encode(scene: Scene, folder: string): Promise<void> {
  const inputs = drawings(scene).map((_, index) => join(folder, `${index}.jpg`));
  await Promise.all(
    drawings(scene).map((drawing, index) => writeFile(inputs[index], Buffer.from(drawing, 'base64'))),
  );
  const length = ['-t', String(LENGTH)];
  const filter = [
    ...[0, 1].map((index) => `[${index}]loop=-1:1:0,setpts=N/25/TB[drawing${index}]`),
    `[drawing0][drawing1]overlay=enable='between(t,${CHANGE.from},${CHANGE.to})'[scene]`,
    "[scene][2]overlay=x='375+45*sin(t*2.1)+15*sin(t*7)':y='68+26*sin(t*3.3)+7*sin(t*11)'[moth]",
    '[moth][3]overlay=(W-w)/2:10,format=yuv420p,split=3[hls][mpeg][stills]',
  ].join(';');
  await ffmpeg(
    [
      ...inputs.flatMap((input) => ['-framerate', '25', '-i', input]),
      ...['-f', 'lavfi', ...length, '-i', 'color=c=0xffe9c4:s=3x3:r=25'],
      ...['-f', 'rawvideo', '-pix_fmt', 'rgba', '-s', `${CLOCK.width}x${CLOCK.height}`, '-framerate', '1'],
      ...['-i', 'pipe:0', '-filter_complex', filter],
      ...[
        '-map',
        '[hls]',
        ...length,
        '-c:v',
        'libx264',
        '-preset',
        'ultrafast',
        '-g',
        '50',
        '-sc_threshold',
        '0',
      ],
      ...['-f', 'segment', '-segment_time', String(SEGMENT), join(folder, '%d.ts')],
      ...['-map', '[mpeg]', ...length, '-c:v', 'mpeg1video', '-b:v', '900k', '-bf', '0', '-g', '25'],
      ...['-f', 'mpegts', join(folder, 'film.mpg')],
      ...['-map', '[stills]', ...length, '-r', String(STILLS), '-q:v', '5', '-f', 'mjpeg'],
      join(folder, 'stills.mjpeg'),
    ],
    clockFrames(LENGTH),
  );
}

function ffmpeg(options: string[], input: Buffer): Promise<void> {
  return new Promise((resolve, reject) => {
    const program = spawn('ffmpeg', ['-v', 'error', '-y', ...options], { stdio: ['pipe', 'ignore', 'pipe'] });
    let faults = '';
    program.stderr.on('data', (text) => (faults += String(text)));
    program.on('error', () => reject(new Error('ffmpeg is not installed')));
    program.on('close', (code) => {
      if (code === 0) resolve();
      else reject(new Error(`ffmpeg cannot make them (${faults.trim().split('\n')[0]})`));
    });
    // It may end before it has read everything.
    program.stdin.on('error', () => {});
    program.stdin.end(input);
  });
}
