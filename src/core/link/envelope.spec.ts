import {
  buildIv,
  currentIvDate,
  decryptPayload,
  encryptPayload,
  fromHex,
  randomHex,
  toHex,
} from './envelope';

const KEY = Array.from({ length: 32 }, (_, byte) => byte.toString(16).padStart(2, '0')).join('');

/** What hubs really send at these moments. */
const SEALED = [
  {
    at: '2025-01-01T00:00:00Z',
    counter: '9642720',
    iv: '000608061c0a003f3024144d18007e5a',
    payload: { title: 'Кухня' },
    data: 'a19b0e7031ddc7d64f35684c45f2167069293934ef60f61e03bf0688d380a7d2',
  },
  {
    at: '2025-01-01T00:01:00Z',
    counter: '9642720',
    iv: '000608061c0a003f3024144d18007e5a',
    payload: { path: 'device', data: { command: 'power', ident: 'lamp-1', value: true, id: 1 } },
    data:
      'a118cef076cae3ff85a6c67483d7e39690597d56ac69a430294adada8fd39c846fa9f0983d7380432a0ba867c412ca04' +
      'ce8b438f11ccb4ebd2f1b47914ae1d46d763f07cae94e2151efeacff4a31fd39355d4898a875ea3cd894be5941988a14',
  },
  {
    // From here on bytes above 127 appear, which a vector handled as text would double.
    at: '2026-06-20T23:58:30Z',
    counter: '9900000',
    iv: '000900000000003f4800000000007e87',
    payload: { a: 1 },
    data: '4b23b364db73533a5ad8f0f5797011be',
  },
];

describe('socket envelope', () => {
  beforeEach(() => vi.useFakeTimers({ toFake: ['Date'] }));
  afterEach(() => vi.useRealTimers());

  it.each(SEALED)('seals and opens as the hub does at $at', ({ at, counter, iv, payload, data }) => {
    vi.setSystemTime(new Date(at));
    expect(toHex(buildIv())).toBe(iv);
    expect(encryptPayload(payload, KEY)).toEqual({ data, iv_date: counter });
    vi.setSystemTime(new Date('2031-01-01'));
    expect(decryptPayload({ data, iv_date: counter }, KEY)).toEqual(payload);
  });

  it.each([
    ['2025-01-01T00:01:29.999Z', '9642720'],
    ['2025-01-01T00:01:30Z', '9642721'],
    ['2027-01-15T07:58:30Z', '10000000'],
    ['2027-01-15T08:27:00Z', '10000009'],
  ])('counts three-minute spans: %s is %s', (at, counter) => {
    vi.setSystemTime(new Date(at));
    expect(currentIvDate()).toBe(counter);
  });

  it('builds the vector from eight digits too', () => {
    expect(toHex(buildIv('10000000'))).toBe('00000000000000000800000000000000');
    expect(toHex(buildIv('10000009'))).toBe('000000000000003f0800000000000087');
  });

  it('adds the e-mail only when there is one', () => {
    expect(encryptPayload({}, KEY, 'a@b.c')).toHaveProperty('email', 'a@b.c');
    expect(encryptPayload({}, KEY, '')).not.toHaveProperty('email');
  });

  it('takes a payload without data as plain', () => {
    const plain = { name: 'TokenExpiredError' };
    expect(decryptPayload(plain, KEY)).toBe(plain);
  });

  it('opens what parses, whatever its padding, and throws for the rest', () => {
    const { data, iv_date } = encryptPayload({ text: 'x'.repeat(40) }, KEY);
    expect(() => decryptPayload({ data, iv_date }, KEY.replace('1f', '2f'))).toThrow();
    expect(() => decryptPayload({ data: data.slice(0, 50), iv_date }, KEY)).toThrow(SyntaxError);
    // Sixteen characters fill the block: without its padding block the payload is still whole.
    const full = encryptPayload('x'.repeat(14), KEY);
    expect(decryptPayload({ ...full, data: full.data.slice(0, 32) }, KEY)).toBe('x'.repeat(14));
  });

  it('opens nothing that somebody without the key has made of sealed pieces', () => {
    // Without its second block the text would still be JSON, around sixteen bytes of nonsense.
    const { data, iv_date } = encryptPayload({ token: '19'.padEnd(60, 'x'), end: 1 }, KEY, null, '1');
    expect(() => decryptPayload({ data: data.slice(0, 32) + data.slice(64), iv_date }, KEY)).toThrow();
    // Any numbers in place of digits would write the first block anew.
    expect(() => decryptPayload({ data, iv_date: ['1', '1'] }, KEY)).toThrow();
  });

  it('reads hexadecimal text leniently', () => {
    expect([...fromHex('0aFf7-zz-1')]).toEqual([10, 255, 7, 0, 0]);
    expect(toHex(new Uint8Array([10, 255]))).toBe('0aff');
    expect(randomHex(8)).toMatch(/^[0-9a-f]{16}$/);
  });
});
