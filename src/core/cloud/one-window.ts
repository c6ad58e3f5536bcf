/** Longer than the cloud takes to answer: a window that has its turn still is asleep, as phones put it to. */
const LONGEST_TURN = 35_000;

/** One window after the other does this. Pages without a safe origin have no locks: there nobody waits. */
export async function oneWindowAtATime(name: string, work: () => Promise<void>): Promise<void> {
  const release = await new Promise<() => void>((granted) => {
    const withoutLock = () => granted(() => undefined);
    if (!navigator.locks) return withoutLock();
    const signal = AbortSignal.timeout(LONGEST_TURN);
    navigator.locks.request(name, { signal }, () => new Promise<void>(granted)).catch(withoutLock);
  });
  try {
    await work();
  } finally {
    release();
  }
}
