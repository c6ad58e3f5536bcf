import type { LocalizationDictionary } from '../../../assets/texts';
import { groupBy } from '../../../core/helpers/group-by';
import { soundRecords } from '../../../core/records/intake';
import { AutomationRule } from './automation-rule';
import {
  ActionDevice,
  ActionDriver,
  ActionScript,
  ActionSetting,
  ActionType,
  ActionZone,
  ConditionDef,
  ConditionType,
  NO_ROOM,
  VirtualActionGroup,
  type RuleZoneEntry,
} from './items';
import type { ActionsPayload, ConditionExOption } from './payload';
import { RuleCondition } from './rule-condition';

const NONE: never[] = [];

/**
 * Everything that the hub says about rules. Each reply replaces the whole content; only the rooms of the rules list live
 * on, with what the list has written into them.
 */
export class ActionsModel {
  actions: AutomationRule[] = [];
  devices: ActionDevice[] = [];
  drivers: ActionDriver[] = [];
  actionTypes: ActionType[] = [];
  settings: ActionSetting[] = [];
  conditions: ConditionDef[] = [];
  conditionTypes: ConditionType[] = [];
  zones: ActionZone[] = [];
  scripts: ActionScript[] = [];
  conditionsEx?: Record<string, ConditionExOption[]>;

  /** Only rules that have to do with this device are shown. */
  filterDeviceId: number | null = null;
  locale?: LocalizationDictionary;
  virtualActionGroups: VirtualActionGroup[] = [];
  readonly visibleActionZones: RuleZoneEntry[] = [];

  /** Each drawing asks for hundreds of records by their ids. */
  private devicesById = new Map<unknown, ActionDevice>();
  private zonesById = new Map<unknown, ActionZone>();
  private settingsById = new Map<unknown, ActionSetting>();
  private settingsByDevice = new Map<number | null, ActionSetting[]>();
  private actionTypesByDevice = new Map<string, ActionType[]>();

  constructor(payload: ActionsPayload) {
    this.update(payload);
  }

  update(payload: ActionsPayload): void {
    const { drivers = NONE, scripts = NONE } = payload;
    this.conditionsEx = payload.conditionsEx;
    this.actions = soundRecords(payload.actions).map((record) => new AutomationRule(this, record));
    // A page may still hold one that is no more: its rules stand elsewhere now.
    for (const device of this.devices) device.visibleActions = NONE;
    this.devices = soundRecords(payload.devices).map((record) => new ActionDevice(this, record));
    this.actionTypes = soundRecords(payload.actionTypes).map((record) => new ActionType(this, record));
    this.settings = soundRecords(payload.settings).map((record) => new ActionSetting(this, record));
    this.conditions = soundRecords(payload.conditions).map((record) => new ConditionDef(this, record));
    this.conditionTypes = soundRecords(payload.conditionTypes).map(
      (record) => new ConditionType(this, record),
    );
    this.zones = soundRecords(payload.zones).map((record) => new ActionZone(this, record));
    this.scripts = soundRecords(scripts).map((record) => new ActionScript(this, record));
    this.drivers = soundRecords(drivers).map((record) => new ActionDriver(this, record));

    this.devicesById = byId(this.devices);
    this.zonesById = byId(this.zones);
    this.settingsById = byId(this.settings);
    this.settingsByDevice = groupBy(this.settings, (setting) => setting.device_id ?? null);
    this.actionTypesByDevice = groupBy(this.actionTypes, (type) => type.device);
    this.updateVisibleDeviceActions();
    this.updateVisibleActionZones();
  }

  // ——— what stands in the rules list

  isActionVisibleByFilter(rule: AutomationRule): boolean {
    const { filterDeviceId } = this;
    if (filterDeviceId === null || rule.device_id === filterDeviceId) return true;
    return rule.conditions.some(({ device }) => device?.id === filterDeviceId);
  }

  updateVirtualActionGroups(): void {
    const group = (id: number, ident: string, otherwise: string) => {
      const name = this.devices.find((device) => device.ident === ident)?.name;
      return new VirtualActionGroup(this, id, ident, name ?? otherwise);
    };
    const groups = [
      group(-2, 'push', 'Push'),
      group(-1, 'scripts', 'Scripts'),
      group(-3, NO_ROOM, this.locale?.actions.no_room ?? ''),
    ];
    this.virtualActionGroups = groups.filter(({ actionCount }) => actionCount > 0);
  }

  updateVisibleDeviceActions(): void {
    for (const device of this.devices) device.updateVisibleActions();
    this.updateVirtualActionGroups();
  }

  updateVisibleActionZones(): void {
    this.updateVirtualActionGroups();
    const entries = this.visibleActionZones;
    for (const entry of entries) entry.marked = false;
    for (const { id, name, devices3 } of this.zones) {
      const actionCount = this.actions.filter(
        (rule) => !rule.isVirtualTarget && rule.zone?.id === id && this.isActionVisibleByFilter(rule),
      ).length;
      if (!actionCount) continue;
      const fresh = { id, name, devices3, marked: true, actionCount };
      const entry = entries.find((known) => known.id === id);
      if (entry) Object.assign(entry, fresh);
      else entries.push(fresh);
    }
    for (let index = entries.length - 1; index >= 0; index--) {
      if (!entries[index].marked) entries.splice(index, 1);
    }
  }

  get visibleActionCategories(): (VirtualActionGroup | RuleZoneEntry)[] {
    return [...this.virtualActionGroups, ...this.visibleActionZones];
  }

  // ——— rooms to choose from

  /** For a rule's target. */
  get visibleZones(): ActionZone[] {
    const ids = new Set(this.devices.filter((device) => !device.isVirtualTarget).map(zoneId));
    return this.zones.filter((zone) => ids.has(zone.id));
  }

  /** For a condition. */
  get settingZones(): ActionZone[] {
    const ids = new Set(this.devices.map(zoneId));
    return this.zones.filter((zone) => ids.has(zone.id));
  }

  // ——— look-ups

  findDevice(id: number | null | undefined): ActionDevice | null {
    return this.devicesById.get(id) ?? null;
  }

  findZone(id: number | null | undefined): ActionZone | null {
    return this.zonesById.get(id) ?? null;
  }

  findSetting(id: number | null | undefined): ActionSetting | null {
    return this.settingsById.get(id) ?? null;
  }

  /** The setting that stands for the clock: it belongs to no device. */
  get timeSetting(): ActionSetting | null {
    return this.settings.find(({ name }) => name === 'TIME') ?? null;
  }

  /** The values to choose from for a setting that does not name any itself; the last list that fits counts. */
  offeredValues(settingName: string): ConditionExOption[] {
    const lists = Object.entries(this.conditionsEx ?? {});
    return lists.findLast(([key]) => settingName.includes(`___status___${key}`))?.[1] ?? NONE;
  }

  actionTypesOf(ident: string): ActionType[] {
    return this.actionTypesByDevice.get(ident) ?? NONE;
  }

  /** What belongs to no device is offered under the unknown one. */
  settingsOf({ id, ident }: ActionDevice): ActionSetting[] {
    const own = this.settingsByDevice.get(id) ?? NONE;
    return ident === 'unknown' ? [...own, ...(this.settingsByDevice.get(null) ?? NONE)] : own;
  }

  /** The hub's action that runs this scene; one of our own until the hub lists it. */
  ensureScriptActionType({ id, name }: { id: number; name: string }): ActionType {
    const action = String(id);
    const known = this.actionTypesOf('scripts').find((type) => type.action === action);
    if (known) {
      known.title = name;
      return known;
    }
    const largest = this.actionTypes.reduce((most, type) => Math.max(most, type.id), -1);
    const made = new ActionType(this, { id: largest + 1, title: name, action, device: 'scripts' });
    this.actionTypes.push(made);
    this.actionTypesByDevice = groupBy(this.actionTypes, (type) => type.device);
    return made;
  }

  // ——— new records

  newAction(): AutomationRule {
    return new AutomationRule(this, {});
  }

  newActionCondition(): RuleCondition {
    return new RuleCondition(this, {
      group_index: 0,
      condition: 0,
      condition_index: 0,
      hold_sec: 0,
      saved: false,
    });
  }
}

const zoneId = ({ zone_id }: ActionDevice): unknown => zone_id;

/** The first of a kind counts. */
function byId<Item extends { id: number }>(items: readonly Item[]): Map<unknown, Item> {
  return new Map([...items].reverse().map((item) => [item.id, item]));
}
