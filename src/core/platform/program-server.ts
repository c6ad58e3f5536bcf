/**
 * Whether the program can be loaded anew. To be asked before a reload: without an answer the browser puts its own error
 * page in the place of the home, and a panel on the wall stays there.
 */
export async function programAnswers(): Promise<boolean> {
  const answer = await fetch(document.baseURI, { cache: 'no-store' }).catch(() => null);
  return answer?.ok ?? false;
}

const RELOADED = 'vesk-reloaded';

/** Nobody may stand before a page that starts anew by itself: it goes on to the home without asking anything. */
export function reloadProgram(): void {
  sessionStorage.setItem(RELOADED, '');
  location.reload();
}

/** Whether this start is such a one. Whoever asks is told once. */
export function wasReloaded(): boolean {
  const isReloaded = sessionStorage.getItem(RELOADED) !== null;
  sessionStorage.removeItem(RELOADED);
  return isReloaded;
}
