/** One built in, whose title follows the language, or one of the user's own. */
export type QuickCommand = { key: 'wave' | 'favorites'; text: string } | StoredCommand;

export interface StoredCommand {
  title: string;
  text: string;
}

export interface StationQuickCommandStore {
  version: 1;
  commands: StoredCommand[];
}

export const MOST_COMMANDS = 12;
export const LONGEST_TITLE = 40;
export const LONGEST_TEXT = 1000;

/** The assistant understands them in its own language only. */
export const BUILT_IN: readonly QuickCommand[] = [
  { key: 'wave', text: 'Включи мою волну' },
  { key: 'favorites', text: 'Включи моё любимое' },
];

const trimmed = (text: unknown, longest: number): string | null => {
  const short = typeof text === 'string' ? text.trim() : '';
  return short && short.length <= longest ? short : null;
};

/** The list as it is stored; null when something in it is missing or too long. */
export function normalizeQuickCommands(list: unknown): StoredCommand[] | null {
  if (!Array.isArray(list) || list.length > MOST_COMMANDS) return null;
  const commands = list.map((entry: Partial<StoredCommand> | null) => ({
    title: trimmed(entry?.title, LONGEST_TITLE),
    text: trimmed(entry?.text, LONGEST_TEXT),
  }));
  return commands.every(({ title, text }) => title && text) ? (commands as StoredCommand[]) : null;
}

/** Each user has a list for each speaker. Nothing while it is not clear whose list it would be. */
export function quickStorageKey(hub?: string, user?: number | null, ident?: string): string | null {
  const isKnown = hub && Number.isInteger(user) && user! > 0 && ident;
  return isKnown ? `${hub}_station-commands_${user}_${encodeURIComponent(ident)}` : null;
}
