import { ROOM_NAMES } from '../../assets/texts/room-names';
import type { RoomParams } from '../records/home';

type Names = Record<string, string>;

/** Where a built-in name stands in the dictionaries, whichever language it is in. */
const BUILT_IN = new Map<string, ['rooms' | 'room_names', string]>();
for (const section of ['rooms', 'room_names'] as const) {
  for (const names of [ROOM_NAMES.ru, ROOM_NAMES.en]) {
    for (const [key, name] of Object.entries(names[section] as Names)) {
      if (!BUILT_IN.has(name)) BUILT_IN.set(name, [section, key]);
    }
  }
}

/**
 * The room's name in the language `code`: the user's own name for that language, else the counterpart of a
 * built-in name in whichever language the hub stores it, else the title as it is.
 */
export function localizedRoomName(title: string, code: string, params?: RoomParams | null): string {
  const own = params?.[`name_${code}`];
  if (typeof own === 'string' && own.trim() !== '') return own;

  const wanted = Object.hasOwn(ROOM_NAMES, code) ? ROOM_NAMES[code as keyof typeof ROOM_NAMES] : undefined;
  if (typeof title !== 'string' || !wanted) return title;

  const [section, key] = BUILT_IN.get(title.trim()) ?? [];
  return section && key ? ((wanted[section] as Names)[key] ?? title) : title;
}
