/** The answer of a native feature where it does not exist. */
export class NotAvailable extends Error {
  constructor(feature: string) {
    super(`${feature} is not available on this device`);
  }
}

/**
 * A plugin of the phone shell, reached by its name. The library that talks to it comes with the first call, so
 * that browsers never load it. `web` makes the stand-in for places without the plugin.
 */
export function nativePlugin<T extends object>(name: string, web?: () => Promise<T>): T {
  let loading: Promise<{ plugin: Record<string, (...args: unknown[]) => unknown> }> | undefined;
  // Wrapped, because a promise would take the plugin itself for another promise: it answers to every name.
  const load = () =>
    (loading ??= import('@capacitor/core').then(({ registerPlugin }) => ({
      plugin: registerPlugin(name, web && { web }),
    })));
  return new Proxy({} as T, {
    get: (_, method) =>
      typeof method === 'string' && method !== 'then'
        ? (...args: unknown[]) => load().then(({ plugin }) => plugin[method](...args))
        : undefined,
  });
}
