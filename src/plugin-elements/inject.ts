const HEAD = /<head\b[^>]*>/i;

/**
 * Puts a routine that defines custom elements at the very start of a plugin's document, ahead of the scripts that use
 * them; a document that names none of the tags, or brings the routine along, stays as it is.
 */
export function injectRuntime(
  document: string,
  tags: readonly string[],
  mark: string,
  routine: () => void,
): string {
  const names = tags.join('|');
  const isUsed = new RegExp(`<(${names})\\b|(['"])(${names})\\2`, 'i').test(document);
  const head = HEAD.exec(document);
  if (!isUsed || !head || new RegExp(mark, 'i').test(document)) return document;
  const start = head.index + head[0].length;
  const script = `<script ${mark}>(${routine.toString()})()</script>`;
  return document.slice(0, start) + script + document.slice(start);
}
