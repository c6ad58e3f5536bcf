/**
 * What the interface may load. `own` is where its own files come from ("vesk://*"). Hubs, cameras and streams have
 * any address; scripts only come with the application, and nothing may be compiled at run time.
 */
export const contentSecurityPolicy = (own: string, development = false): string =>
  [
    development
      ? `default-src ${own} 'unsafe-inline' devtools://* 'unsafe-eval' data:`
      : `default-src ${own} 'unsafe-inline' data:`,
    "connect-src 'self' http: https: ws: wss: blob:",
    "img-src 'self' http: https: data: blob:",
    "media-src 'self' http: https: data: blob:",
    "worker-src 'self' blob:",
  ].join('; ');
