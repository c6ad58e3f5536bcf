/** After a failure the file is asked for again, less and less often (ms). */
const [FIRST_PAUSE, LONGEST_PAUSE] = [1000, 30_000];

/**
 * Loads a part of the program that nothing works without, however often it fails. Firefox never asks again for a module
 * that has failed: only under another address, and its error names the one to start from.
 */
export async function loadFile<T>(load: () => Promise<T>): Promise<T> {
  for (let pause = FIRST_PAUSE; ; pause = Math.min(2 * pause, LONGEST_PAUSE)) {
    try {
      return await load();
    } catch (error) {
      const [address] = /https?:\S+?\.js/.exec(String(error)) ?? [];
      await new Promise((resolve) => setTimeout(resolve, pause));
      if (address) load = () => import(/* @vite-ignore */ `${address}?again=${Date.now()}`);
    }
  }
}
