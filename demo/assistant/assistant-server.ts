import { readFileSync } from 'node:fs';
import type { Server as HttpServer } from 'node:http';
import { setTimeout as pause } from 'node:timers/promises';
import { Server, type Socket } from 'socket.io';
import type { DemoHome, Heard } from '../contract';
import type { Logbook } from '../record';
import { check, filled, number, orNull, record } from '../shape';

const CHUNK_BYTES = 4096;
/** A microphone that is silent for so long is closed. */
const LIVE = 1000;
/** Between what happens in a turn: people see one after the other. */
const BEAT = 250;
const NOTICE = 6000;

const whole = check(Number.isSafeInteger, 'a whole number');

const CHUNK = record({
  data: check((data) => Buffer.isBuffer(data) && data.length === CHUNK_BYTES, `${CHUNK_BYTES} bytes`),
  seq: whole,
  client_ts_ms: whole,
  client_perf_ms: orNull(number),
  audio_ctx_ms: orNull(whole),
  recording_token: whole,
});
const COMMAND = record({ command: filled });

interface Chunk {
  data: Buffer;
  seq: number;
  recording_token: number;
}

/** What it knows of one client's microphone. */
interface Ear {
  heardAt: number;
  seq: number;
  token: number;
  /** The loudest sample, from 0 to 1. */
  peak: number;
}

const voice = (say: Heard['say'], language: string): Buffer =>
  readFileSync(new URL(`voice/${say}-${language}.wav`, import.meta.url));

/**
 * The voice assistant, which clients reach through the hub's own address. It takes their sound to pieces and complains
 * about what it could not use; the words come from `hear`.
 */
export class AssistantServer {
  static readonly path = '/assistant/socket.io';
  private readonly io: Server;
  private readonly ears = new Map<Socket, Ear>();

  constructor(
    http: HttpServer,
    private readonly home: DemoHome,
    private readonly logbook: Logbook,
  ) {
    this.io = new Server(http, { path: AssistantServer.path, serveClient: false, cors: { origin: '*' } });
    this.io.on('connection', (socket) => {
      this.note('connected');
      socket.on('audio-chunk', (chunk: Chunk) => this.listen(socket, chunk));
      socket.on('command', (message: { command: string }) => {
        this.note('command', message);
        const fault = COMMAND(message, 'command');
        if (fault) this.complain(fault);
        else this.answer(socket, this.home.hear(message.command));
      });
      socket.on('disconnect', () => {
        this.ears.delete(socket);
        this.note('disconnected');
      });
    });
  }

  /** Clients whose microphone is open at the moment. */
  get listening(): Socket[] {
    return [...this.ears].filter(([, { heardAt }]) => Date.now() - heardAt < LIVE).map(([socket]) => socket);
  }

  /** The loudest that came from any of them. */
  get peak(): number {
    return Math.max(0, ...[...this.ears.values()].map(({ peak }) => peak));
  }

  /** Somebody speaks near the clients; returns how many of them have heard it. */
  hear(sentence: string): number {
    const { listening } = this;
    for (const socket of listening) void this.converse(socket, sentence);
    return listening.length;
  }

  hangUp(): void {
    this.io.disconnectSockets(true);
  }

  async stop(): Promise<void> {
    await this.io.close();
  }

  private listen(socket: Socket, chunk: Chunk): void {
    const fault = CHUNK(chunk, 'audio-chunk');
    if (fault) {
      this.complain(fault);
      return;
    }
    const { data, seq, recording_token: token } = chunk;
    const ear = this.ears.get(socket) ?? { seq: 0, token: 0, peak: 0, heardAt: 0 };
    if (seq <= ear.seq) this.complain(`chunk ${seq} came after ${ear.seq}`);
    if (token < ear.token) this.complain('sound of an earlier recording');
    if (token !== ear.token) this.note('recording', { token });
    let { peak } = ear;
    for (let at = 0; at < data.length; at += 2) peak = Math.max(peak, Math.abs(data.readInt16LE(at)) / 32768);
    this.ears.set(socket, { heardAt: Date.now(), seq, token, peak });
  }

  private async converse(socket: Socket, sentence: string): Promise<void> {
    const words = sentence.split(' ');
    socket.emit('beep-start');
    await pause(BEAT);
    socket.emit('recognized', { isFinal: false, text: words.slice(0, words.length / 2).join(' ') });
    await pause(BEAT);
    socket.emit('recognized', { isFinal: true, text: sentence });
    socket.emit('beep-end');
    await pause(BEAT);
    const heard = this.home.hear(sentence);
    const isUnderstood = heard.say !== 'unknown' && heard.say !== 'failed';
    socket.emit(isUnderstood ? 'beep-success' : 'beep-error');
    this.answer(socket, heard);
  }

  private answer(socket: Socket, { say, message, language, devices, question, camera }: Heard): void {
    // Without a list of devices it is no order: clients must not take it for one that failed.
    const result = devices.length || say === 'unknown' || say === 'failed' ? { devices } : undefined;
    socket.emit('log', {
      code: question ? 'confirmation' : 'assistant',
      message,
      timeout: NOTICE,
      details: question ? { options: question.options, expiresAt: question.until } : result,
    });
    socket.emit('tts-audio', voice(say, language));
    if (camera === undefined) return;
    const ui_action = camera ? { type: 'camera.open', ident: camera } : { type: 'camera.close' };
    socket.emit('ui-action', { plugin_ident: 'assistant', ui_action });
  }

  private note(event: string, payload?: unknown): void {
    this.logbook.note({ transport: 'assistant', event: `assistant ${event}`, payload });
  }

  private complain(fault: string): void {
    this.logbook.complain(`assistant: ${fault}`);
  }
}
