/** What a smart speaker reports of its music. */
export interface StationPlayback {
  playing: boolean;
  /** Seconds, at the time of `updatedAt`. */
  position: number;
  duration: number;
  /** ms */
  updatedAt: number;
  disconnected: boolean;
  shuffle?: boolean;
  repeat?: RepeatMode;
}

export type RepeatMode = 'None' | 'All' | 'One';

const NEXT_REPEAT: Record<RepeatMode, RepeatMode> = { None: 'All', All: 'One', One: 'None' };

export const nextRepeat = (mode: unknown): RepeatMode | undefined =>
  typeof mode === 'string' && Object.hasOwn(NEXT_REPEAT, mode) ? NEXT_REPEAT[mode as RepeatMode] : undefined;

/** Where the music stands by now: reports come seldom, music goes on. */
export function estimateMediaPosition(playback: StationPlayback | null | undefined, now: number): number {
  const { position, duration, updatedAt, playing, disconnected } = playback ?? ({} as StationPlayback);
  if (!Number.isFinite(duration) || !Number.isFinite(position)) return 0;
  const runs = playing && !disconnected && Number.isFinite(updatedAt);
  const elapsed = runs ? Math.max(0, (now - updatedAt) / 1000) : 0;
  return Math.min(duration, Math.max(0, position + elapsed));
}
