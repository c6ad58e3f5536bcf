/* Rules and scenes as the hub keeps them. */

export interface Condition {
  /** The setting's id. */
  parameter: number;
  condition: number;
  value: unknown;
  condition_type: number;
  condition_index: number;
  group_index: number;
  hold_sec: number;
}

export interface Rule {
  id: number;
  name?: string;
  is_active: boolean;
  action_id: number;
  action_name: string;
  device_id: number | null;
  device_name: string;
  device_parameter: unknown;
  params: unknown;
  conditions: Condition[];
}

export interface Step {
  id?: number;
  device_function_id: number;
  parameter?: unknown;
  /** Minutes that it waits. */
  delay?: unknown;
}

export interface Scene {
  id: number;
  name: string;
  is_notification: boolean;
  actions: Step[];
}

export const AND = 1;
export const OR = 2;

/** How a condition compares. */
export const COMPARISONS = [
  { id: 0, title: '=', type: 'value' },
  { id: 1, title: '<', type: 'value' },
  { id: 2, title: '>', type: 'value' },
  { id: 3, title: '<', type: 'time' },
  { id: 4, title: '>', type: 'time' },
  { id: 5, title: '<=', type: 'value' },
  { id: 6, title: '>=', type: 'value' },
  { id: 7, title: '<>', type: 'value' },
  { id: 8, title: '=', type: 'time' },
];

/** Scenes and messages stand among the devices. */
export const SCENES = -1;
export const MESSAGES = -2;
/** The action of a rule that runs a scene is numbered from here. */
export const SCENE_ACTION = 900_000;
