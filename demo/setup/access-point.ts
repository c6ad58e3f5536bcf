import { close, jsonServer, listen, noteCall, Refused } from '../http';
import type { World } from '../hub/hub';
import { filled, record } from '../shape';

const WIFI = record({ ssid: filled, password: filled });

/** A new hub on its own Wi-Fi: tells who it is, and takes the name and password of the home's network. */
export class AccessPoint {
  port = 0;
  private readonly http;

  constructor(hubId: string, { logbook, delays }: World) {
    this.http = jsonServer((call) => {
      const name = `${call.method} ${call.path}`;
      noteCall(logbook, call);
      // Anybody can open a Wi-Fi of that name.
      if (call.headers.authorization) logbook.complain(`${name}: the cloud's token went to the set-up Wi-Fi`);
      if (name === 'GET /version') return { body: { identifier: hubId } };
      if (name !== 'POST /api/wi-fi') throw new Refused(404, { message: `No such address: ${call.path}` });
      const fault = WIFI(call.body, name);
      if (fault) {
        logbook.complain(fault);
        throw new Refused(400, { message: fault });
      }
      return new Promise((resolve) => delays.answer(name, () => resolve({ body: {} })));
    });
  }

  async start(port: number): Promise<void> {
    this.port = await listen(this.http, port);
  }

  stop(): Promise<void> {
    return close(this.http);
  }
}
