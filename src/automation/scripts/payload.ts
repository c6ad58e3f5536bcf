/* What the hub sends about scenes, which it calls scripts. */

export interface ScriptStepRecord {
  id?: number;
  device_function_id: number;
  /** Text as it was typed, or whatever the hub has. */
  parameter?: unknown;
  delay?: unknown;
}

export interface ScriptBody {
  id?: number;
  name?: string;
  is_notification?: boolean;
  actions: ScriptStepRecord[];
}

export interface ScriptsPayload {
  zones: { id: number; name: string }[];
  devices: {
    id: number;
    ident: string;
    name: string;
    zone_id?: number | null;
    params?: { icon?: string } | null;
    device_functions: {
      id: number;
      code: string;
      name: string;
      /** Of a number. */
      valueMin?: number;
      valueMax?: number;
    }[];
  }[];
  scripts: (Partial<ScriptBody> & { id: number; name: string })[];
}
