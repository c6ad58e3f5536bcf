import type { Server } from 'node:http';
import { jsonServer, listen } from '../http';
import type { Logbook } from '../record';

/** A new hub on its own Wi-Fi: tells who it is, and takes the name and password of the home's network. */
export class AccessPoint {
  private readonly http: Server;
  port = 0;
  wifi?: { ssid: string; password: string };

  constructor(hubId: string, logbook: Logbook) {
    this.http = jsonServer(({ method, path, body, headers }) => {
      if (headers.authorization) logbook.complain('the cloud’s token was sent to the set-up access point');
      if (method === 'GET' && path === '/version') return { body: { identifier: hubId } };
      if (method === 'POST' && path === '/api/wi-fi') {
        logbook.note({ transport: 'http', event: 'wi-fi', payload: { ssid: body['ssid'] } });
        this.wifi = body as { ssid: string; password: string };
        return { body: {} };
      }
      return { status: 404, body: { message: 'No such address' } };
    });
  }

  async start(port: number): Promise<void> {
    this.port = await listen(this.http, port);
  }

  stop(): void {
    this.http.close();
    this.http.closeAllConnections();
  }
}
