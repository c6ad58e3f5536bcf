/** Locks of this test alone: the browser's are shared with the tests that run beside it, and know no fake clock. */
export function useOwnLocks(): void {
  let turn: Promise<unknown> = Promise.resolve();
  const request = (_name: string, _options: object, work: () => Promise<void>) => (turn = turn.then(work));
  vi.spyOn(navigator, 'locks', 'get').mockReturnValue({ request } as never);
}
