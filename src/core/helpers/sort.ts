interface Zoned {
  title?: string;
  zone_id?: number | null;
  zone_name?: string;
}

/** Sorts in place by the name of the zone, then by title; what is in no zone comes first. */
export function sortByZoneThenTitle<T extends Zoned>(
  items: T[],
  zones?: { id: number; name?: string }[],
): T[] {
  const names = zones && new Map<unknown, string | undefined>(zones.map((zone) => [zone.id, zone.name]));
  const zoneName = (item: T) => (names ? names.get(item.zone_id) : item.zone_name) ?? '';
  const { compare } = new Intl.Collator();
  return items.sort((a, b) => compare(zoneName(a), zoneName(b)) || compare(a.title ?? '', b.title ?? ''));
}
