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

/** Such parts come a little after the home, or as soon as somebody wants them. */
const AFTER_HOME = 2000;

/**
 * Says whether the file of a deferred part has come, and asks for it until it has. The part itself asks only once: what
 * nobody sees, like the door's call, would be missing until the page is loaded anew.
 */
export function partLoader(load: () => Promise<unknown>): (isWanted?: boolean) => boolean {
  let loading: Promise<void> | undefined;
  let waiting: ReturnType<typeof setTimeout> | undefined;
  let hasCome = false;
  const start = () => (loading ??= loadFile(load).then(() => void (hasCome = true)));
  return (isWanted = false) => {
    if (isWanted) void start();
    else waiting ??= setTimeout(start, AFTER_HOME);
    return hasCome;
  };
}
