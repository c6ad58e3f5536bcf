/*
 * Checks which lines of an installer's output become credentials, in English and Russian, and
 * which are passed over.
 */
import { readCredentials } from './install-output';

// In the last case "Server key" counts as the address, as that pattern is tried before the key's.
// "IPv4" has a digit and the bare "Key:" no value, so neither matches; the later key wins.
it.each([
  [
    'Installing…\r\nIdentifier: vesk-1A\r\nServer address: http://10.0.0.5:8080 \r\nLogin: ann\r\nEncryption key: 0a1b',
    { identifier: 'vesk-1A', url: 'http://10.0.0.5:8080', email: 'ann', key: '0a1b' },
  ],
  [
    'Идентификатор: vesk-1A\nАдрес сервера: http://hub\nПочта: ann@home\nКлюч шифрования: 0a1b',
    { identifier: 'vesk-1A', url: 'http://hub', email: 'ann@home', key: '0a1b' },
  ],
  [
    'Server key: http://hub\nIPv4 address: 10.0.0.5\nKey:\nKey: old\nKey: new',
    { url: 'http://hub', email: 'admin', key: 'new' },
  ],
])('reads what the installer says of the new hub: %#', (output, expected) => {
  expect(readCredentials(output)).toEqual(expected);
});
