/**
 * Makes the voice of the demo home's assistant: `node tools/voice.mjs`. Only who changes what it says needs to run it
 * (and the programs `espeak-ng` and `ffmpeg`): the results are stored in demo/assistant/voice.
 */
import { execFileSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';

const FOLDER = new URL('../demo/assistant/voice/', import.meta.url);

const PHRASES = {
  on: ['Включаю', 'Turning it on'],
  off: ['Выключаю', 'Turning it off'],
  done: ['Готово', 'Done'],
  ask: ['Поставить будильник?', 'Shall I set an alarm?'],
  fine: ['Хорошо, не буду', 'All right, I will not'],
  unknown: ['Я не поняла', 'I did not understand'],
  failed: ['Не получилось', 'That did not work'],
};
const VOICES = { ru: 'ru+f2', en: 'en-gb+f2' };

for (const [name, texts] of Object.entries(PHRASES)) {
  Object.entries(VOICES).forEach(([language, voice], index) => {
    const spoken = execFileSync('espeak-ng', ['-v', voice, '-s', '150', '--stdout', texts[index]]);
    const sound = ['-ar', '8000', '-ac', '1', '-c:a', 'pcm_s16le', '-map_metadata', '-1', '-bitexact'];
    const input = ['-loglevel', 'error', '-f', 'wav', '-i', 'pipe:0'];
    const wav = execFileSync('ffmpeg', [...input, ...sound, '-f', 'wav', 'pipe:1'], { input: spoken });
    // A stream has no length yet when its head is written.
    wav.writeUInt32LE(wav.length - 8, 4);
    wav.writeUInt32LE(wav.length - 44, 40);
    writeFileSync(new URL(`${name}-${language}.wav`, FOLDER), wav);
  });
}
