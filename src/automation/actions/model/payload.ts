/*
 * What the hub sends about rules, which it calls actions. Items of the model carry all of a record's fields, also those
 * that are not named here.
 */

/** One value to choose from. */
export interface ConditionExOption {
  /** Wins over `id`. */
  value?: unknown;
  id?: unknown;
  title: string;
}

/** How a setting is called and what values it has; or, for an action, what it wants to know. */
export interface ParameterDescriptor {
  title: string;
  /** "onoff", "list", or anything else for free text. */
  type?: string;
  items?: ConditionExOption[];
  icon?: string;
  /** The text may name settings, whose values the hub puts in. */
  template?: boolean;
}

export interface ConditionRecord {
  /** The setting's id. */
  parameter: number;
  condition: number;
  /** Text; hubs take the values that they offer themselves as they are. */
  value: unknown;
  /** The connective that joins it to the condition before. */
  condition_type: number;
  condition_index: number;
  group_index: number;
  hold_sec: number;
}

/** What is sent when a rule is saved. */
export interface RuleBody {
  id?: number;
  name?: string;
  action_id?: number;
  is_active?: boolean;
  action_name?: string;
  device_id?: number | null;
  device_name?: string;
  device_parameter: string | null;
  params: Record<string, unknown>;
  conditions: ConditionRecord[];
}

interface Named {
  id: number;
  name: string;
}

interface Titled {
  id: number;
  title: string;
}

export interface ActionsPayload {
  actions: (Omit<RuleBody, 'id' | 'params'> & {
    id: number;
    params: unknown;
    conditionsStr?: string | null;
  })[];
  devices: (Named & {
    ident: string;
    zone_id?: number | null;
    driver_id?: number;
    params?: { icon?: string; disabled?: boolean } | null;
  })[];
  actionTypes: (Titled & {
    action: string;
    /** The device's ident, "push" or "scripts". */
    device: string;
    device_id?: number;
    param_name?: string | ParameterDescriptor | null;
  })[];
  settings: (Named & {
    device_id: number | null;
    title: string | ParameterDescriptor;
    value?: unknown;
  })[];
  conditions: (Titled & { type: 'time' | 'value' })[];
  conditionTypes: Titled[];
  zones: Named[];
  scripts?: Named[];
  drivers?: { id: number; class_name: string }[];
  conditionsEx?: Record<string, ConditionExOption[]>;
}

export const isDescriptor = (title: unknown): title is ParameterDescriptor =>
  typeof title === 'object' && title !== null;

/** A setting's name between two of these stands for the setting's value. */
const MARK = '$';

export const tokenOf = (settingName: string): string => MARK + settingName + MARK;

/** The name in a text that is one reference and nothing else. */
export function referredName(value: unknown): string | null {
  const text = typeof value === 'string' ? value : '';
  return text.length > 2 && text.startsWith(MARK) && text.endsWith(MARK) ? text.slice(1, -1) : null;
}
