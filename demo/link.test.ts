/* The client's link to the hub against the real servers: `npx tsx --tsconfig tsconfig.spec.json --test demo/link.test.ts` */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import 'zone.js/node';
import { NgZone } from '@angular/core';
import { firstValueFrom, Subject } from 'rxjs';
import { ENVIRONMENT } from '../src/core/environment';
import { decryptPayload, encryptPayload } from '../src/core/link/envelope';
import { HubConnections } from '../src/core/link/hub-connections';
import { LiveState } from '../src/core/link/live-state';
import { RequestTunnel } from '../src/core/link/request-tunnel';
import { startDemo, type Demo } from './demo';

// Node has none before version 21.
globalThis.navigator ??= { userAgent: 'test' } as Navigator;
// Its network neither goes nor comes.
globalThis.addEventListener ??= () => undefined;

let demo: Demo;

before(async () => (demo = await startDemo({ live: false, language: 'en' })));
after(() => demo.stop());

/**
 * Builds the client's side of the link for the demo's user, with a sign-in of its own. Storage
 * seals and opens with that user's key, and whatever reaches onException is gathered in notices
 * for the test to look at.
 */
function link() {
  const { login, key } = demo.user;
  const { token } = demo.accounts.signIn(demo.account);
  const notices: unknown[] = [];
  const errors = {
    log: () => undefined,
    error: () => undefined,
    onException: (...notice: unknown[]) => void notices.push(notice),
  };
  const storage = {
    device_id: '',
    push_token: '',
    deviceIdOrRandomId: 'a1',
    settings: { localization: 'en' },
    // The login goes along only when the caller asks for it.
    encrypt: (payload: unknown, withEmail?: boolean) => encryptPayload(payload, key, withEmail ? login : ''),
    decrypt: (envelope: unknown) => decryptPayload(envelope, key),
  };
  const backend = {
    token,
    clientVersion: '1.1.264',
    getToken: async () => token,
    tokenChangeSub: () => new Subject(),
  };
  const zone = new NgZone({});
  // Both objects have only part of what their types ask for, hence the casts.
  const hub = new HubConnections(storage as never, backend as never, errors, zone, { name: 'web' });
  return {
    hub,
    live: new LiveState(hub, errors, zone),
    tunnel: new RequestTunnel(hub, backend, errors, zone),
    notices,
  };
}

// The link first settles at home, then a request has to go through the cloud while the hub cannot
// be reached, and at last the hub is back and a request must arrive over the local line.
test('stays linked when the hub is out of reach, and comes home again', async (test) => {
  ENVIRONMENT.main_url = demo.cloudUrl;
  const { hub, live, tunnel, notices } = link();
  // A link that is left open dials for ever, and the run would not end.
  test.after(() => hub.disconnect());
  const { id, url, name } = demo.connection();
  // firstValueFrom subscribes at once, so it listens before connect is called and the first batch
  // cannot slip by.
  const batch = firstValueFrom(live.refreshExSub());
  hub.connect(id, url, true, true, name);
  assert.ok((await batch).some(({ ident }) => ident === 'hall_light'));

  const atHome = async () => {
    // Being at home takes both: the local line is up and the cloud one is gone. It looks again
    // every 20 milliseconds.
    while (!hub.connectedLocal || hub.connectedCloud) await new Promise((resolve) => setTimeout(resolve, 20));
  };
  await atHome();
  await demo.controls.hub('unreachable');
  const { version } = await tunnel.sendRequest<{ version: string }>('get', '/version');
  assert.equal(version, demo.home.version);
  assert.ok(hub.connectedCloud && !hub.connectedLocal);

  await demo.controls.hub('on');
  await atHome();
  await tunnel.sendRequest('post', '/api/v2/events/read', { ids: [] });
  // The post has been answered by now, so the newest entry tells which way it came.
  assert.equal(demo.logbook.received.at(-1)?.transport, 'local');
  assert.deepEqual(demo.logbook.complaints, []);
  assert.deepEqual(notices, []);
});
