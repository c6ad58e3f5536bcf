/**
 * The assistant's name as people say it, and as the recogniser writes what it has heard: the surest first. Each stands
 * alone, or every talk about curtains ("занавески") would call it.
 */
const NAME: readonly RegExp[] = [
  'ве+с+к+',
  'вэ+с+к+',
  'вё+с+к+',
  've+s+[kc]+',
  'we+s+k+',
  'ве+зк+',
  'в[еэ] с+к+',
  'в[еэ]с+ ск+',
  've sk',
  'виск',
  'васк',
  'феск',
  'беск',
  'вест',
  'вес[гх]',
  'ве[кц]с',
  'vex',
].map((sound) => new RegExp(`(?:^|[^a-zа-яё])${sound}(?![a-zа-яё])`));

export const normalized = (text: string): string => text.replace(/\s+/g, ' ').trim();

/** Letters, figures and spaces alone: answers are compared by them. */
export const comparable = (text: string): string =>
  normalized(text)
    .toLowerCase()
    .replace(/[^a-zа-я\d\s]/g, '')
    .trim();

/** What follows the assistant's name, which may be nothing; null when it was not called. Takes a normalised text. */
export function commandOf(text: string): string | null {
  for (const name of NAME) {
    const match = name.exec(text.toLowerCase());
    if (match)
      return text
        .slice(match.index + match[0].length)
        .replace(/^[\s,]+/, '')
        .trim();
  }
  return null;
}

/** The assistant has asked something, and takes one of these answers for a while. */
export class Question {
  private readonly options: string[];

  constructor(
    options: readonly string[],
    readonly expiresAt: number,
  ) {
    this.options = [...new Set(options.map(comparable))].filter((option) => option);
  }

  get isOpen(): boolean {
    return this.options.length > 0 && Date.now() <= this.expiresAt;
  }

  /** Whatever follows the answer does not matter. */
  isAnsweredBy(text: string): boolean {
    const words = comparable(text);
    return this.options.some((option) => words === option || words.startsWith(`${option} `));
  }
}
