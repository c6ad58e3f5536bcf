/*
 * Checks on one `ChunkLine` which chunks go out, how samples become bytes and what is counted and
 * logged. The socket is a plain object whose buffer level and connection the test changes between
 * calls.
 */
import type { Socket } from 'socket.io-client';
import { ChunkLine, type AssistantAudioChunk } from './chunk-line';

it('sends live sound in full or not at all, and never counts anew', () => {
  const ws = { bufferedAmount: 0 };
  const sent: AssistantAudioChunk[] = [];
  const socket = {
    connected: true,
    io: { engine: { transport: { name: 'websocket', ws } } },
    volatile: { emit: (_: string, chunk: AssistantAudioChunk) => sent.push(chunk) },
  };
  const lines: unknown[][] = [];
  const line = new ChunkLine(
    () => socket as unknown as Socket,
    (...values) => lines.push(values),
  );
  const clock = {
    context: { currentTime: 1.5004, state: 'running', sampleRate: 16_000 } as const,
    audioCtxBaseWallMs: 0,
  };
  const samples = new Float32Array(2048);
  samples.set([0, 1, -1, 0.5, -0.5, 7, -7]);

  line.send(samples, 1, clock);
  ws.bufferedAmount = 65_537;
  line.send(samples, 1, clock);
  // Exactly 65,536 bytes still pass, as only more than the limit is dropped. `reset` clears the
  // counters but not the numbering, so this chunk is number 2.
  ws.bufferedAmount = 65_536;
  line.reset();
  line.send(samples, 3, clock);
  socket.connected = false;
  line.send(samples, 3, clock);
  line.logStats(clock);

  expect(sent.map(({ seq, recording_token, audio_ctx_ms }) => [seq, recording_token, audio_ctx_ms])).toEqual([
    [1, 1, 1500],
    [2, 3, 1500],
  ]);
  expect(sent[0].data.byteLength).toBe(4096);
  const view = new DataView(sent[0].data);
  // Halves are cut towards zero: 0.5 × 32767 = 16383.5 gives 16383. The 7 and -7 are first clamped
  // to 1 and -1.
  expect([0, 2, 4, 6, 8, 10, 12].map((at) => view.getInt16(at, true))).toEqual([
    0, 32767, -32768, 16383, -16384, 32767, -32768,
  ]);
  expect(lines.map(([event]) => event)).toEqual(['drop chunk (bufferedAmount)', 'buffered', 'stats']);
  expect(lines[2][1]).toMatchObject({ onaudioprocess_calls: 2, chunks_sent: 1, chunks_dropped: 1 });
});
