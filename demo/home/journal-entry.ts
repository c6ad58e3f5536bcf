import type { DemoDevice } from './device';

/** Kinds as the hub numbers them. */
export const KIND = {
  automatic: 0,
  manual: 1,
  critical: 2,
  event: 3,
  info: 4,
  added: 5,
  removed: 6,
  vehicle: 7,
  ruleRemoved: 8,
  ruleAdded: 9,
  sceneRemoved: 10,
  hand: 11,
  camera: 12,
  face: 13,
  voice: 14,
  advice: 15,
};

export interface Entry {
  id: number;
  kind: number;
  at: number;
  until?: number;
  state?: string;
  /** Sent as JSON text. */
  payload?: Record<string, unknown>;
  /** Sent as it is, where there is no payload. */
  words?: string;
  user_id?: number;
  readable?: boolean;
  read?: boolean;
  /** Ident of a device; the adviser is none of the house, but the journal names it. */
  device?: string;
  /** What the device did: a code that the client has a text for, or a name. */
  code?: string;
  name?: string;
}

/** What has happened to a device that was switched: a lock is not on, but open. */
export function switched({ driver, status }: DemoDevice): string {
  if (driver === 'zigbee.lock') return status['power'] ? 'command_unlock' : 'command_lock';
  return status['power'] ? 'power_on' : 'power_off';
}
