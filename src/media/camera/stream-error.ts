import type { LiveDevice } from '../../core/records/live';
import { streamIdent } from './camera.model';

/** Dashboards show a camera whose live entry says so as not connected. */
export function markStreamError(devices: LiveDevice[], ident: string, failed: boolean): void {
  const live = devices.find((device) => streamIdent(device.ident) === ident);
  if (live) live['stream_error'] = failed;
}
