/** The first character that is not Latin, or no character to be seen: HTTP headers cannot carry it. */
export const strangeLetter = (text: string): string | undefined => /[^\t -~\u0080-\u00ff]/u.exec(text)?.[0];
