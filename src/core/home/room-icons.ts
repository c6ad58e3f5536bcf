export interface RoomIcon {
  id: string;
  /** Names the icon among the texts of the zones page. */
  key: string;
  /** A room whose name holds one of these words, or a piece of it, gets the icon. */
  pattern: RegExp;
}

/** The icons of rooms. The order decides when a name fits several. */
export const ROOM_ICONS: readonly RoomIcon[] = [
  { id: 'room-living', key: 'living', pattern: /гостин|living|lounge/i },
  { id: 'room-kitchen', key: 'kitchen', pattern: /кухн|kitchen/i },
  { id: 'room-dining', key: 'dining', pattern: /столов|dining/i },
  { id: 'room-bedroom', key: 'bedroom', pattern: /спальн|bedroom/i },
  { id: 'room-nursery', key: 'nursery', pattern: /детск|nursery|kids|children/i },
  { id: 'room-office', key: 'office', pattern: /кабинет|office|study/i },
  { id: 'room-hall', key: 'hall', pattern: /прихож|коридор|hallway|entrance/i },
  { id: 'room-bath', key: 'bath', pattern: /ванн|bath/i },
  { id: 'room-shower', key: 'shower', pattern: /душ|shower/i },
  { id: 'room-toilet', key: 'toilet', pattern: /туалет|санузел|toilet|restroom|wc/i },
  { id: 'room-laundry', key: 'laundry', pattern: /постир|прачеч|laundry/i },
  { id: 'room-wardrobe', key: 'wardrobe', pattern: /гардероб|wardrobe|closet/i },
  { id: 'room-garage', key: 'garage', pattern: /гараж|garage/i },
  { id: 'room-utility', key: 'utility', pattern: /котельн|техническ|utility|boiler/i },
  { id: 'room-storage', key: 'storage', pattern: /кладов|подвал|storage|basement/i },
  { id: 'room-balcony', key: 'balcony', pattern: /балкон|лоджи|террас|balcony|terrace/i },
  { id: 'room-garden', key: 'garden', pattern: /улиц|двор|сад|garden|outdoor|yard/i },
  { id: 'room-stairs', key: 'stairs', pattern: /лестниц|stairs/i },
  { id: 'room-home', key: 'other', pattern: /дом|house|home/i },
];

interface NamedZone {
  title?: string;
  name?: string;
  params?: { icon?: unknown; name_ru?: unknown; name_en?: unknown } | null;
}

/** The icon that the user chose for the room, else the one that its name suggests. */
export function resolveRoomIcon(zone: NamedZone | null | undefined): string {
  const { title, name, params } = zone ?? {};
  const chosen = ROOM_ICONS.find((icon) => icon.id === params?.icon);
  if (chosen) return chosen.id;
  for (const text of [title, name, params?.name_ru, params?.name_en]) {
    const suggested = typeof text === 'string' && ROOM_ICONS.find((icon) => icon.pattern.test(text));
    if (suggested) return suggested.id;
  }
  return 'room-home';
}
