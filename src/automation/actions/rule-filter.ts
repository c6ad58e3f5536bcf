import { sortByZoneThenTitle } from '../../core/helpers/sort';
import type { SelectOption } from '../../ui-kit/base/forms';
import type { ActionsModel } from './model/actions-model';
import type { ActionDevice } from './model/items';
import type { ActionsPayload } from './model/payload';

type Choice = SelectOption & { title: string; zone_id?: number | null };

/** The devices that rules have to do with: as a target or in a condition. */
export function ruleDevices({ actions, devices, zones }: ActionsModel): SelectOption[] {
  const taking = new Set<ActionDevice | null | undefined>();
  for (const { device_name, conditions } of actions) {
    if (device_name !== 'push' && device_name !== 'scripts') {
      taking.add(devices.find(({ ident }) => ident === device_name));
    }
    for (const { device } of conditions) taking.add(device);
  }
  const choices = [...taking].flatMap((device): Choice[] => {
    if (!device) return [];
    const { id, icon, name, zone, zone_id } = device;
    return [{ id, icon: icon ?? undefined, title: zone ? `${name} (${zone.name})` : name, zone_id }];
  });
  return sortByZoneThenTitle(choices, zones);
}

/** What is kept for the next visit: the rules, without how things stood at home. */
export const copyToKeep = (payload: ActionsPayload): ActionsPayload => ({
  ...payload,
  actions: payload.actions.map((rule) => ({ ...rule, conditionsStr: null })),
  settings: payload.settings.map((setting) => ({ ...setting, value: null })),
});
