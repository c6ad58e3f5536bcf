import type { HubSettings } from '../../core/records/hub';
import type { InputDescriptor } from '../../ui-kit/base/forms';

/** Settings that the hub describes itself, on a page of their own. */
export interface HubSettingsGroup {
  title: string;
  items: InputDescriptor[];
}

export interface HubMenuEntry {
  id: string;
  name: string;
}

const isGroup = (value: unknown): value is HubSettingsGroup => typeof value === 'object' && value !== null;

export const groupOf = (settings: HubSettings | undefined, id: string): HubSettingsGroup | null => {
  const group = settings && Object.hasOwn(settings, id) ? settings[id] : null;
  return isGroup(group) ? group : null;
};

/** The pages of the hub's settings: the bridges that it can be, and its groups in its own order. */
export function hubMenu(
  settings: HubSettings | undefined,
  titles: { homekit: string; yandex: string },
): HubMenuEntry[] {
  const hasHomekit = !settings || settings['HOMEKIT_URI'] || settings['HOMEKIT_RESTART_AVAILABLE'];
  const groups = Object.entries(settings ?? {}).filter(([, value]) => isGroup(value));
  return [
    ...(hasHomekit ? [{ id: 'homekit', name: titles.homekit }] : []),
    { id: 'yandex', name: titles.yandex },
    ...groups.map(([id, value]) => ({ id, name: (value as HubSettingsGroup).title })),
  ];
}
