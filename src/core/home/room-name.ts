import { LOCALIZATIONS } from '../../assets/texts';
import type { RoomParams } from '../records/home';

type Names = Record<string, string>;

const SECTIONS = ['rooms', 'room_names'] as const;

/**
 * The room's name in the language `code`: the user's own name for that language, else the counterpart of a
 * built-in name in whichever language the hub stores it, else the title as it is.
 */
export function localizedRoomName(title: string, code: string, params?: RoomParams | null): string {
  const own = params?.[`name_${code}`];
  if (typeof own === 'string' && own.trim() !== '') return own;

  const wanted = Object.hasOwn(LOCALIZATIONS, code)
    ? LOCALIZATIONS[code as keyof typeof LOCALIZATIONS]
    : undefined;
  if (typeof title !== 'string' || !wanted) return title;

  const name = title.trim();
  for (const section of SECTIONS) {
    for (const dictionary of [LOCALIZATIONS.ru, LOCALIZATIONS.en]) {
      const found = Object.entries(dictionary[section] as Names).find(([, text]) => text === name);
      if (found) return (wanted[section] as Names)[found[0]] ?? title;
    }
  }
  return title;
}
