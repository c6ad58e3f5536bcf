/*
 * Gives every test a new ErrorService with console.log silenced, then checks what reaches its list
 * and the console. The service reads the shared ENVIRONMENT on each logEx call, so the switch
 * cases write into that object and afterEach puts the first values back.
 */
import { ENVIRONMENT } from '../environment';
import { ErrorService, ExceptionNotice } from './error.service';
import type { LogSwitches } from './log-switch';

describe('log', () => {
  // A shallow copy is enough while tests replace production and log as a whole; a change inside
  // the log object would survive the reset.
  const shipped = { ...ENVIRONMENT };
  let errors: ErrorService;
  // The pattern is as long as the time it stands for, so nine characters go: "12:34:56 a" becomes
  // "a".
  const lines = () => errors.messages.map((line) => line.message.slice('HH:mm:ss '.length));

  beforeEach(() => {
    vi.spyOn(console, 'log').mockReturnValue(undefined);
    errors = new ErrorService();
  });
  afterEach(() => {
    Object.assign(ENVIRONMENT, shipped);
    vi.restoreAllMocks();
  });

  it('joins values to one line, with the time', () => {
    errors.log('a', { x: 1 }, 5, null, undefined, new TypeError('no'));
    expect(lines()).toEqual(['a {\n  "x": 1\n} 5 null undefined TypeError: no']);
    expect(errors.messages[0].message).toMatch(/^\d\d:\d\d:\d\d a/);
  });

  it('keeps the newest hundred, newest first', () => {
    // 101 lines go in, 0 to 100, so 0 drops out and 1 ends up at index 99.
    for (let n = 0; n <= 100; n++) errors.error(`${n}`);
    expect(errors.messages).toHaveLength(100);
    expect(lines()[0]).toBe('100');
    expect(errors.messages[99]).toEqual({ message: expect.stringMatching(/ 1$/), error: true });
  });

  it('gives no secret away, neither to the console nor to the list', () => {
    // The text is masked by redactAddress, the object's field by redactField. The second call
    // names no group, so no switch can drop it.
    errors.log('open https://h/x?token=secret', { token: 'secret' });
    errors.logEx('login', undefined, undefined, undefined, { user: { refresh_token: 'secret' } });
    const printed = vi.mocked(console.log).mock.calls.flat().join();
    expect(lines().join() + printed).not.toContain('secret');
  });

  /** production, switches, error → what is written */
  it.each<[boolean, LogSwitches, boolean, string[]]>([
    [true, {}, true, []],
    [true, { backend: true }, false, ['(7 ms) backend: response: list: GET x{"a":1}']],
    [
      true,
      { backend: { response: { list: true } } },
      false,
      ['(7 ms) backend: response: list: GET x{"a":1}'],
    ],
    [true, { backend: { request: true } }, false, []],
    [false, {}, false, ['(7 ms) backend: response: list: GET x{"a":1}']],
    [false, { backend: { body: false } }, false, ['(7 ms) backend: response: list: GET x7 bytes']],
    [false, { backend: false }, false, []],
    [false, { backend: false }, true, ['(7 ms) backend: response: list: GET x{"a":1} 404 gone']],
  ])(
    'writes grouped lines by their switch: production %s, %j, error %s',
    (production, log, failed, written) => {
      // With body false, the 7 characters of {"a":1} become "7 bytes". Outside production an error
      // gets past a switch of false; in production a missing switch drops even an error.
      Object.assign(ENVIRONMENT, { production, log });
      const error = failed ? { code: 404, message: 'gone' } : undefined;
      errors.logEx('GET x', 'backend', 'response', 'list', { a: 1 }, 7, error);
      expect(lines()).toEqual(written);
    },
  );

  it('hands out notices', () => {
    const notices: ExceptionNotice[] = [];
    errors.exceptionSub().subscribe((notice) => notices.push(notice));
    errors.onException('error', 'text', 'CODE', 'hub', 5000);
    expect(notices).toEqual([{ type: 'error', message: 'text', code: 'CODE', id: 'hub', timeout: 5000 }]);
  });
});
