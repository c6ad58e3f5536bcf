import type { Socket } from 'socket.io-client';
import { pcm16 } from './pcm';

/** What the server gets of the microphone, about eight times a second. */
export interface AssistantAudioChunk {
  /** 16 bits for each sample, little-endian, one channel. */
  data: ArrayBuffer;
  seq: number;
  client_ts_ms: number;
  client_perf_ms: number | null;
  audio_ctx_ms: number | null;
  recording_token: number;
}

/** The audio context's clock, and the moment of the wall clock at which it stood at zero. */
export interface AudioClock {
  context: Pick<AudioContext, 'currentTime' | 'state' | 'sampleRate'>;
  audioCtxBaseWallMs: number;
}

type Log = (...values: unknown[]) => void;

const maxBufferedAmountBytes = 65_536;
/** At most one line of a kind within this time. */
const QUIET = 1000;

const counters = () => ({ calls: 0, sent: 0, dropped: 0, maxBuffered: 0, lag: null as number | null });

/** Sends live sound or none: what the line can't take at once is dropped, or the server would hear the past. */
export class ChunkLine {
  /** Never begins anew: the server tells by it what is old. */
  private chunkSeq = 0;
  private counted = counters();
  private bufferedSince: number | null = null;
  private lastSentAt: number | null = null;
  private dropLoggedAt = -Infinity;
  private bufferLoggedAt = -Infinity;

  constructor(
    private readonly socket: () => Socket | null,
    private readonly log: Log,
  ) {}

  reset(): void {
    this.counted = counters();
    this.bufferedSince = this.lastSentAt = null;
  }

  drop(): void {
    this.counted.calls++;
    this.counted.dropped++;
  }

  send(samples: Float32Array, recordingToken: number, clock: AudioClock): void {
    this.counted.calls++;
    const now = Date.now();
    const socket = this.socket();
    const buffered = this.watchBuffer(socket, now);
    if (!socket?.connected || buffered > maxBufferedAmountBytes) {
      this.counted.dropped++;
      if (socket?.connected) this.logDrop(buffered, now);
      return;
    }
    const contextTime = Math.round(clock.context.currentTime * 1000);
    this.counted.lag = now - (clock.audioCtxBaseWallMs + contextTime);
    const chunk: AssistantAudioChunk = {
      data: pcm16(samples).buffer,
      seq: ++this.chunkSeq,
      client_ts_ms: now,
      client_perf_ms: performance.now(),
      audio_ctx_ms: contextTime,
      recording_token: recordingToken,
    };
    socket.volatile.emit('audio-chunk', chunk);
    this.logBuffered(socket, buffered, chunk, now);
    this.counted.sent++;
    this.lastSentAt = now;
  }

  /** Tells how the last second went, and begins the next one. */
  logStats({ context }: AudioClock): void {
    const now = Date.now();
    const { calls, sent, dropped, maxBuffered, lag } = this.counted;
    const socket = this.socket();
    this.log('stats', {
      socket_connected: socket?.connected ?? false,
      audio_state: context.state,
      audio_sample_rate: context.sampleRate,
      onaudioprocess_calls: calls,
      chunks_sent: sent,
      chunks_dropped: dropped,
      ws_buffered_amount: bufferedBytes(socket),
      ws_buffered_amount_max: maxBuffered,
      ws_buffered_nonzero_ms: since(this.bufferedSince, now) ?? 0,
      last_chunk_gap_ms: since(this.lastSentAt, now),
      last_chunk_lag_ms: lag,
    });
    this.counted = counters();
  }

  private watchBuffer(socket: Socket | null, now: number): number {
    const buffered = bufferedBytes(socket);
    this.counted.maxBuffered = Math.max(this.counted.maxBuffered, buffered);
    this.bufferedSince = buffered ? (this.bufferedSince ?? now) : null;
    return buffered;
  }

  private logDrop(buffered: number, now: number): void {
    if (now - this.dropLoggedAt < QUIET) return;
    this.dropLoggedAt = now;
    this.log('drop chunk (bufferedAmount)', buffered);
  }

  private logBuffered(
    socket: Socket,
    buffered: number,
    { seq, audio_ctx_ms }: AssistantAudioChunk,
    now: number,
  ): void {
    if (!buffered || now - this.bufferLoggedAt <= QUIET) return;
    this.bufferLoggedAt = now;
    this.log('buffered', {
      buffered_amount: buffered,
      buffered_limit: maxBufferedAmountBytes,
      seq,
      since_last_send_ms: since(this.lastSentAt, now),
      audio_ctx_ms,
      audio_ctx_lag_ms: this.counted.lag,
      socket_transport: socket.io.engine?.transport?.name,
    });
  }
}

const since = (start: number | null, now: number): number | null => (start === null ? null : now - start);

/** What the browser has still to send. Long polling has no such buffer. */
function bufferedBytes(socket: Socket | null): number {
  const transport = socket?.io.engine?.transport as { name: string; ws?: WebSocket } | undefined;
  return (transport?.name === 'websocket' && transport.ws?.bufferedAmount) || 0;
}
