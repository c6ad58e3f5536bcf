/**
 * Makes the program's sounds: `node tools/sounds.mjs`. Only who changes a tune needs to run it (and the program
 * `lame`, which writes the MP3 files): the results are stored in src/assets/public/ringtones.
 */
import { spawnSync } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';

const FOLDER = new URL('../src/assets/public/ringtones/', import.meta.url);
const RATE = 44100;

/** A soft mallet on wood: a warm tone that fades at once, with a short bright knock. [times the pitch, loudness, decay] */
const MALLET = [
  [1, 1, 1],
  [2, 0.18, 0.6],
  [4, 0.12, 0.25],
  [10, 0.02, 0.06],
];
/** A plain tone that carries further. */
const BELL = [
  [1, 1, 1],
  [2, 0.35, 0.8],
  [3, 0.12, 0.5],
];

/**
 * Notes are [start in seconds, pitch, how long it rings, loudness]; pitches count half tones from the A of 440 Hz.
 * `length` is where the sound ends, or begins again when it is played in a loop.
 */
const SOUNDS = {
  // The assistant listens: a question upwards; it has heard: the same downwards.
  'start-beep.mp3': {
    length: 0.42,
    notes: [
      [0, 3, 0.14, 0.7],
      [0.09, 10, 0.2, 0.8],
    ],
  },
  'finish-beep.mp3': {
    length: 0.42,
    notes: [
      [0, 10, 0.14, 0.7],
      [0.09, 3, 0.2, 0.8],
    ],
  },
  'success-beep.mp3': {
    length: 0.55,
    notes: [
      [0, 3, 0.16, 0.6],
      [0.08, 7, 0.16, 0.65],
      [0.16, 10, 0.26, 0.8],
    ],
  },
  'error-beep.mp3': {
    length: 0.55,
    notes: [
      [0, -5, 0.18, 0.9],
      [0.15, -9, 0.28, 0.9],
    ],
  },
  // Access denied: looped for a second.
  'beep.wav': {
    length: 0.5,
    rate: 11025,
    voice: BELL,
    notes: [
      [0, 9, 0.12, 0.6],
      [0.16, 9, 0.12, 0.6],
    ],
  },
  // Somebody at the door: a small tune, and a rest before it comes again.
  'ringtone.mp3': {
    length: 4,
    notes: [
      [0, 3, 0.5, 0.6],
      [0.18, 7, 0.5, 0.55],
      [0.36, 10, 0.5, 0.6],
      [0.54, 15, 0.8, 0.7],
      [0.9, 10, 0.5, 0.5],
      [1.08, 12, 0.5, 0.55],
      [1.26, 7, 1, 0.6],
      [1.26, -9, 1.2, 0.4],
      [1.8, 3, 0.5, 0.5],
      [1.98, 7, 0.5, 0.5],
      [2.16, 10, 1.2, 0.6],
      [2.16, -2, 1.2, 0.4],
    ],
  },
};

function render({ length, notes, voice = MALLET, rate = RATE }) {
  const samples = new Float64Array(Math.round(length * rate));
  for (const [start, pitch, ring, loudness] of notes) {
    const frequency = 440 * 2 ** (pitch / 12);
    const first = Math.round(start * rate);
    for (let index = first; index < samples.length; index++) {
      const time = (index - first) / rate;
      const attack = Math.min(1, time / 0.004);
      for (const [times, part, decay] of voice) {
        const level = loudness * part * attack * Math.exp((-4 * time) / (ring * decay));
        samples[index] += level * Math.sin(2 * Math.PI * frequency * times * time);
      }
    }
  }
  return smoothEnd(samples, rate);
}

/** What still rings at the end fades out, so that neither the end nor a loop clicks; the peak stays below full level. */
function smoothEnd(samples, rate) {
  const fade = Math.round(0.03 * rate);
  const peak = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
  return samples.map(
    (sample, index) => (sample / peak) * 0.6 * Math.min(1, (samples.length - 1 - index) / fade),
  );
}

function wav(samples, rate = RATE) {
  const file = Buffer.alloc(44 + samples.length * 2);
  file.write('RIFF', 0);
  file.writeUInt32LE(file.length - 8, 4);
  file.write('WAVEfmt ', 8);
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20); // plain samples
  file.writeUInt16LE(1, 22); // one channel
  file.writeUInt32LE(rate, 24);
  file.writeUInt32LE(rate * 2, 28);
  file.writeUInt16LE(2, 32);
  file.writeUInt16LE(16, 34);
  file.write('data', 36);
  file.writeUInt32LE(samples.length * 2, 40);
  samples.forEach((sample, index) => file.writeInt16LE(Math.round(sample * 32767), 44 + index * 2));
  return file;
}

function mp3(file) {
  const { status, error, stdout } = spawnSync('lame', ['--quiet', '-V', '5', '-m', 'm', '-', '-'], {
    input: file,
  });
  if (error || status !== 0) throw new Error('The program "lame" is needed to write MP3 files.');
  return stdout;
}

mkdirSync(FOLDER, { recursive: true });
for (const [name, sound] of Object.entries(SOUNDS)) {
  const file = wav(render(sound), sound.rate);
  const stored = name.endsWith('.mp3') ? mp3(file) : file;
  writeFileSync(new URL(name, FOLDER), stored);
  console.log(name, `${(stored.length / 1024).toFixed(1)} kB`);
}
