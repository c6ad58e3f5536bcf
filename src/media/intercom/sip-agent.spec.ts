/*
 * Checks that the client's own login and password go before the door's, and that no account comes
 * without a door login.
 */
import type { IntercomSettings } from '../../core/settings/intercom';
import { sipAccount } from './sip-agent';

const settings: IntercomSettings = {
  sip_host: 'home',
  sip_port: 5060,
  sip_login: 'door',
  sip_password: 'p',
  wss_host: 'hub',
  wss_port: 8089,
};

// A row names only what differs from the settings above.
test.each([
  [{}, { url: 'wss://hub:8089', uri: 'sip:door@home:5060', password: 'p' }],
  [
    { wss_path: 'ws', sip_client_login: 'me', sip_client_password: 'q' },
    { url: 'wss://hub:8089/ws', uri: 'sip:me@home:5060', password: 'q' },
  ],
  [{ sip_login: '', sip_client_login: 'me' }, null],
])('with %j', (more, account) => expect(sipAccount({ ...settings, ...more })).toEqual(account));
