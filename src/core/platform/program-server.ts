/**
 * Whether the program can be loaded anew. To be asked before a reload: without an answer the browser puts its own error
 * page in the place of the home, and a panel on the wall stays there.
 */
export async function programAnswers(): Promise<boolean> {
  const answer = await fetch(document.baseURI, { method: 'HEAD', cache: 'no-store' }).catch(() => null);
  return answer?.ok ?? false;
}
