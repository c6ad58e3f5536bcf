const PAUSE = 1000;

/** For what a page cannot do without: asks again for as long as nobody answers. A refusal is an answer. */
export async function untilAnswered<T>(ask: () => Promise<T>, isWanted: () => boolean): Promise<T> {
  for (;;) {
    try {
      return await ask();
    } catch (error) {
      if (error || !isWanted()) throw error;
      await new Promise((resolve) => setTimeout(resolve, PAUSE));
      if (!isWanted()) throw error;
    }
  }
}
