import type { Zeroconf } from '../core/platform/zeroconf';

const SERVICE = ['_http._tcp.', 'local.'] as const;

/** A hub that announces itself in the home network. */
export interface DiscoveredHub {
  /** The name of its service, which is the hub's identifier. */
  id: string;
  name: string;
  address: string;
  icon: string;
}

/** Reports every address of every hub nearby, again and again. Where the platform cannot search, there are none. */
export function watchHubs(zeroconf: Zeroconf, found: (id: string, address: string) => void): boolean {
  return zeroconf.watch(...SERVICE, ({ action, service }) => {
    if (!service.name.startsWith('vesk-')) return;
    console.log(`service ${action}`, JSON.stringify(service));
    if (action !== 'resolved') return;
    for (const address of service.ipv4Addresses ?? []) found(service.name, `http://${address}`);
  });
}

export const unwatchHubs = (zeroconf: Zeroconf): void => zeroconf.unwatch(...SERVICE);
