/*
 * Pins down how a camera's status, the way to the hub and an address already known become one
 * stream address, and which display that address or the format leads to.
 */
import { detectFormat, displayFor, resolveStream, streamIdent, toWsUrl, type HubRoad } from './camera.model';

/**
 * The "+" in the token shows that it is encoded, and the path "/x/" that only the origin of the
 * hub's address is used.
 */
const home: HubRoad = {
  isDirect: true,
  savedUrl: 'http://192.168.1.10:8080',
  externalUrl: 'https://hub.example/x/',
  token: 'a+b',
  hubId: 'vesk-1',
};
const away: HubRoad = { ...home, isDirect: false };
const relayed = { frigate_proxy_path: 'live/cam', frigate_identifier: 'door' };
const recorder = {
  frigate_identifier: 'door',
  frigate_api_address: 'http://10.0.0.2:5000/',
  frigate_api_external_address: 'https://cams.example',
};

// Columns are status, road, known address and result. A relayed stream beats the known address,
// which beats the recorder's own. A path with a token of its own gets neither a second one nor the
// hub's id.
test.each([
  [relayed, home, '', 'ws://192.168.1.10:8080/live/cam/live/jsmpeg/door?token=a%2Bb&server_id=vesk-1'],
  [relayed, away, '', 'wss://hub.example/live/cam/live/jsmpeg/door?token=a%2Bb&server_id=vesk-1'],
  [{ frigate_proxy_path: '/p?token=own' }, home, '', 'ws://192.168.1.10:8080/p?token=own'],
  [{ frigate_proxy_path: 'wss://else.where/' }, home, 'http://host', 'wss://else.where/'],
  [{ frigate_proxy_url: 'http://x/mjpeg' }, home, 'http://host', 'http://x/mjpeg'],
  [recorder, home, '', 'ws://10.0.0.2:5000/live/jsmpeg/door'],
  [recorder, away, '', 'wss://cams.example/live/jsmpeg/door'],
  [recorder, home, 'http://host', 'http://host'],
  [{ format: 'hls' }, home, '', ''],
])('the stream of %j', (status, road, known, address) => {
  expect(resolveStream({ ident: 'cam', status }, known, road)).toBe(address);
});

test('what a live entry says beside its status counts less', () => {
  const params = { frigate_proxy_url: 'ws://params' };
  expect(resolveStream({ ident: 'c', params }, '', home)).toBe('ws://params');
  expect(resolveStream({ ident: 'c', params, status: { frigate_proxy_url: 'ws://s' } }, '', home)).toBe(
    'ws://s',
  );
});

test.each([
  ['ws://x', {}, 'mpeg'],
  ['http://x', { format: 'hls' }, 'stream'],
  ['', { format: 'hls' }, 'hls'],
  ['', { format: 'rtsp' }, null],
  ['', {}, null],
])('"%s" with %j plays as %s', (stream, status, display) => {
  expect(displayFor(detectFormat(stream, status), stream)).toBe(display);
});

test('idents and addresses', () => {
  // Only the first colon is replaced.
  expect(streamIdent('plugin:cam1:a')).toBe('plugin_cam1:a');
  expect([undefined, 'https://a/', 'ws://b', 'c/'].map(toWsUrl)).toEqual(['', 'wss://a', 'ws://b', 'c']);
});
