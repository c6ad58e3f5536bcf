/*
 * Takes a connection link through its three steps: isSound tests the key and host, applyLink makes
 * a saved or a new server record the active one, and describeLink writes the lines shown before a
 * yes is asked for. The cases share one valid key and change a single part of a link at a time.
 */
import { LOCALIZATION_EN } from '../../assets/texts/en';
import { ENVIRONMENT } from '../../core/environment';
import { ServerList } from '../../core/servers/server-list';
import { applyLink, describeLink, isSound, type ConnectionLink } from './connection-link';

const KEY = 'a1'.repeat(32);

it.each([
  [true, '10.0.0.5:8080'],
  [true, 'hub.local'],
  [true, '[fe80::1]:8080'],
  [true, undefined],
  [false, 'hub.local/elsewhere'],
  [false, 'hub.local@elsewhere.example'],
  [false, 'hub.local?x='],
  [false, 'hub.local:80#'],
  [false, 'hub.local '],
  [false, `${'say-yes.'.repeat(12)}hub.local`],
])('follows a link: %s, to the host %s', (followed, host) => {
  expect(isSound({ key: KEY, host })).toBe(followed);
});

it('follows no link without a whole key', () => {
  // 63 digits, 65 digits, and 64 characters with a "g" that is not hexadecimal.
  for (const key of [KEY.slice(1), `${KEY}0`, `${KEY.slice(1)}g`]) expect(isSound({ key })).toBe(false);
});

describe('applying a link', () => {
  const link: ConnectionLink = { login: 'ann', key: KEY, id: 'vesk-1', host: '10.0.0.5' };
  const home = { id: 'vesk-1', email: 'ann', key: KEY, url: 'http://10.0.0.5', name: 'Home' };
  const other = { ...home, id: 'vesk-2', name: 'Other', active: true };

  // A saved record is matched by id, login, key and address, not by name: "Flat" changes nothing,
  // while another key or address adds a third record. A blank name falls back to the id.
  it.each<[string, Partial<ConnectionLink>, object[]]>([
    ['takes the saved one as it is', { name: 'Flat' }, [{ name: 'Home', active: true }, { active: false }]],
    [
      'adds one with another key, called like the hub',
      { key: 'b2'.repeat(32), name: ' ' },
      [
        { key: KEY, active: false },
        { active: false },
        { name: 'vesk-1', key: 'b2'.repeat(32), active: true },
      ],
    ],
    [
      'leads to the cloud without a host',
      { host: undefined, name: 'Via cloud' },
      [{ active: false }, { active: false }, { url: ENVIRONMENT.main_url, active: true }],
    ],
  ])('%s', (_, changes, expected) => {
    const servers = new ServerList({ items: [home, other] });
    applyLink({ ...link, ...changes }, servers);
    expect(servers.items).toMatchObject(expected);
  });
});

it('is described in a line for each part, whatever its name would like to add', () => {
  // Each run of blanks, breaks and direction marks shrinks to one space before the cut at 40
  // characters, so the 30 blanks cannot push out the "x".
  const name = `Home\nLogin: you\u2028\u202eon\u0085${'\u2800'.repeat(30)}x`;
  const lines = describeLink(
    { login: 'ann', key: KEY, id: 'vesk-1', host: 'h', name },
    LOCALIZATION_EN.servers,
  );
  expect(lines.split('\n')).toEqual([
    'Server name: Home Login: you on x',
    'Server id: vesk-1',
    'Server address: http://h',
    'Email/Login: ann',
  ]);
});
