import { isEmpty } from '../../core/helpers/is-empty';
import { roomColorClass } from '../../core/helpers/room-color';
import { ChildRecord } from '../../core/records/data-object';
import { soundRecords } from '../../core/records/intake';
import { plainNumber } from '../plain-number';
import type { ScriptBody, ScriptsPayload, ScriptStepRecord } from './payload';

/** Everything in the model knows it, and carries all that the hub has said. */
export class ScriptsModelItem extends ChildRecord<ScriptsModel> {}

export class ScriptZone extends ScriptsModelItem {
  id!: number;
  name!: string;

  get devices(): ScriptDevice[] {
    return this.parent.devices.filter((device) => device.zone_id === this.id);
  }
}

/** Something that a device can do in a scene. */
export class ScriptDeviceFunction extends ScriptsModelItem {
  id!: number;
  code!: string;
  name!: string;
  valueMin?: number;
  valueMax?: number;

  /** Of the number that it takes, where the hub says so. */
  get range(): readonly [number, number] | null {
    const { valueMin, valueMax } = this;
    return typeof valueMin === 'number' && typeof valueMax === 'number' ? [valueMin, valueMax] : null;
  }
}

export class ScriptDevice extends ScriptsModelItem {
  id!: number;
  ident!: string;
  name!: string;
  zone_id?: number | null;
  params?: { icon?: string } | null;
  device_functions: ScriptDeviceFunction[];
  /** Written by the lists. */
  visible?: boolean;

  constructor(parent: ScriptsModel, record: ScriptsPayload['devices'][number]) {
    super(parent, record);
    this.device_functions = soundRecords(record.device_functions).map(
      (item) => new ScriptDeviceFunction(parent, item),
    );
  }

  get icon(): string | null {
    return this.params?.icon ?? null;
  }

  get iconColor(): Record<string, boolean> {
    return roomColorClass(this.zone_id);
  }
}

const UNKNOWN = 'unknown';

/** One thing that a scene does. */
export class ScriptStep extends ScriptsModelItem {
  id?: number;
  device_function_id!: number;
  parameter?: unknown;
  /** In minutes. */
  delay?: unknown;
  /** Chosen, in change mode. */
  selected?: boolean;

  get device_function(): Pick<ScriptDeviceFunction, 'name' | 'range'> {
    return this.parent.deviceFunctionsById.get(this.device_function_id) ?? { name: UNKNOWN, range: null };
  }

  get device(): Partial<ScriptDevice> {
    return this.parent.devicesByFunctionId.get(this.device_function_id) ?? { zone_id: null };
  }

  get zone(): Pick<ScriptZone, 'name'> {
    return this.parent.zonesById.get(this.device.zone_id) ?? { name: UNKNOWN };
  }

  get deviceIcon(): string {
    return this.device.icon ?? 'close';
  }

  get deviceIconColor(): Record<string, boolean> {
    return roomColorClass(this.device.zone_id);
  }

  /** The value as people read it: of an object, its plain members. */
  get displayParameter(): string {
    const { parameter } = this;
    if (parameter === null || parameter === undefined) return '';
    if (typeof parameter !== 'object') return String(parameter);
    return Object.values(parameter)
      .filter((value) => value !== null && typeof value !== 'object')
      .join(', ');
  }

  /** Numbers are sent as the hub reads them; any other text as it was typed. */
  get value(): unknown {
    return this.device_function.range ? plainNumber(this.parameter) : this.parameter;
  }

  /** It wants a number, and has none or one that is out of its range. */
  get isWrong(): boolean {
    const { range } = this.device_function;
    const number = isEmpty(this.parameter) ? NaN : Number(this.value);
    return range !== null && !(number >= range[0] && number <= range[1]);
  }

  get hasDelay(): boolean {
    return Number(this.delay ?? 0) !== 0;
  }
}

/** A scene: steps that the hub takes one after the other. */
export class Script extends ScriptsModelItem {
  /** Absent until the hub has stored it. */
  id?: number;
  name!: string;
  is_notification?: boolean;
  actions: ScriptStep[];
  /** The step whose values are being edited. */
  open?: ScriptStep | null;

  constructor(parent: ScriptsModel, record: Partial<ScriptBody>) {
    super(parent, record);
    this.actions = soundRecords(record.actions ?? []).map((step) => new ScriptStep(parent, step));
  }

  /** For the editor: what it changes reaches the model only through the hub. */
  copy(): Script {
    return new Script(this.parent, this);
  }

  /** What the hub stores. */
  get value(): ScriptBody {
    const { id, name, is_notification, actions } = this;
    return {
      id,
      name,
      is_notification,
      actions: actions.map(({ device_function_id, value, delay }) => {
        return { device_function_id, parameter: value, delay: plainNumber(delay) };
      }),
    };
  }
}

/** A row of the scenes list. It stays the same one while the hub's replies come and go. */
export interface ScriptListEntry {
  id: number;
  name: string;
  script: Script;
  marked: boolean;
  /** Written by the scenes page and the list. */
  hidden?: boolean;
  delete_loading?: boolean;
  run_loading?: boolean;
  visible?: boolean;
}

/** The hub's scenes and what they can do. Each reply replaces everything but the rows of the list. */
export class ScriptsModel {
  scripts: Script[] = [];
  zones: ScriptZone[] = [];
  devices: ScriptDevice[] = [];
  readonly visibleScripts: ScriptListEntry[] = [];
  readonly deviceFunctionsById = new Map<number, ScriptDeviceFunction>();
  readonly devicesByFunctionId = new Map<number, ScriptDevice>();
  readonly zonesById = new Map<unknown, ScriptZone>();

  constructor(payload: ScriptsPayload) {
    this.update(payload);
  }

  update(payload: ScriptsPayload): void {
    this.deviceFunctionsById.clear();
    this.devicesByFunctionId.clear();
    this.zonesById.clear();
    this.zones = soundRecords(payload.zones).map((record) => new ScriptZone(this, record));
    for (const zone of this.zones) this.zonesById.set(zone.id, zone);
    this.devices = soundRecords(payload.devices).map((record) => new ScriptDevice(this, record));
    for (const device of this.devices) {
      for (const item of device.device_functions) {
        this.deviceFunctionsById.set(item.id, item);
        this.devicesByFunctionId.set(item.id, device);
      }
    }
    this.scripts = soundRecords(payload.scripts).map((record) => new Script(this, record));
    this.updateVisibleScripts();
  }

  updateVisibleScripts(): void {
    const rows = this.visibleScripts;
    for (const row of rows) row.marked = false;
    for (const script of this.scripts) {
      const fresh = { id: script.id!, name: script.name, script, marked: true, hidden: false };
      const row = rows.find(({ id }) => id === script.id);
      if (row) Object.assign(row, fresh);
      else rows.push(fresh);
    }
    for (let index = rows.length - 1; index >= 0; index--) if (!rows[index].marked) rows.splice(index, 1);
  }

  findScript(id: unknown): Script | null {
    return this.scripts.find((script) => script.id === id) ?? null;
  }

  /** The rooms that have something to do. */
  get visibleZones(): ScriptZone[] {
    const ids = new Set(this.devices.map(({ zone_id }): unknown => zone_id));
    return this.zones.filter((zone) => ids.has(zone.id));
  }

  /** Stands in no list until somebody puts it there. */
  newScript(): Script {
    return new Script(this, {});
  }

  newAction(fields: ScriptStepRecord): ScriptStep {
    return new ScriptStep(this, fields);
  }
}
