import type { RoomDevice } from '../records/home';

/** The tab of a device's page that somebody has chosen here; until then the one that the hub reports. */
export function activeTab({ active_header, header_items, header_value }: RoomDevice): string | null {
  const tabs = header_items ?? [];
  const tab =
    tabs.find(({ ident }) => ident === active_header) ?? tabs.find(({ value }) => value === header_value);
  return tab?.ident ?? null;
}
