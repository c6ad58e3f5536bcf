/*
 * Drives the log service with fake timers and a fake socket that collects each batch it is given.
 * The service wraps the global console when constructed, so every test prints through console.log,
 * moves the clock by the flush interval and looks at the batches; afterwards the real console
 * methods go back.
 */
import type { NgZone } from '@angular/core';
import { Subject } from 'rxjs';
import type { BackendService } from '../cloud/backend.service';
import type { SocketService } from '../link/socket.service';
import type { StorageService } from '../store/storage.service';
import { ClientLogService, type ClientLogItem } from './client-log.service';

describe('ClientLogService', () => {
  // Copied before any test runs, while the methods are still the real ones.
  const kept = { ...console };
  let batches: ClientLogItem[][];
  const left = new Subject<void>();
  let socket: { connected: boolean; send: (event: string, batch: { items: ClientLogItem[] }) => void };
  let log: ClientLogService;

  beforeEach(() => {
    vi.useFakeTimers();
    // Must come before the service is built: install keeps whatever console.log is at that moment
    // as its original, and this one prints nothing.
    vi.spyOn(console, 'log').mockImplementation(() => {});
    batches = [];
    socket = {
      connected: true,
      send: (_event, { items }) => {
        batches.push(items);
        console.log('the socket prints too');
      },
    };
    // Object.assign returns the same socket object, so a test that changes socket.connected
    // changes what the service sees.
    log = new ClientLogService(
      Object.assign(socket, { disconnectSub: () => left }) as unknown as SocketService,
      { deviceIdOrRandomId: 'd1' } as StorageService,
      { clientVersion: '1.1.264' } as unknown as BackendService,
      { runOutsideAngular: (work: () => void) => work() } as NgZone,
    );
  });

  afterEach(() => {
    Object.assign(console, kept);
    vi.restoreAllMocks();
    vi.useRealTimers();
  });

  it('sends the latest 200 lines in batches of 20, one a second, without what the sending itself prints', () => {
    for (let line = 0; line < 250; line++) console.log(`line ${line}`);
    vi.advanceTimersByTime(1000);
    expect(batches).toHaveLength(1);
    // Ten batches of 20 need ten seconds. The surplus time would bring out any extra line.
    vi.advanceTimersByTime(20_000);
    const messages = batches.flat().map((item) => item.message);
    expect(messages).toHaveLength(200);
    expect([messages[0], messages.at(-1)]).toEqual(['line 50', 'line 249']);
  });

  it('keeps nothing for the next hub', () => {
    console.log('at home');
    left.next();
    console.log('at the lake');
    vi.advanceTimersByTime(1000);
    expect(batches.flat().map((item) => item.message)).toEqual(['at the lake']);
  });

  it('keeps nothing for a hub that is not there', () => {
    socket.connected = false;
    console.log('lost');
    vi.advanceTimersByTime(1000);
    socket.connected = true;
    // The error's text lies behind the cut at 4000 characters, so only the stack still shows it.
    console.log('x'.repeat(5000), new Error('boom'));
    vi.advanceTimersByTime(1000);
    expect(batches.flat().map((item) => item.message)).toEqual([`${'x'.repeat(4000)}...`]);
    expect(batches[0][0].stack).toContain('boom');
  });

  it('never tells the query of the address: a connection link carries keys there', () => {
    history.replaceState(null, '', '?key=secret');
    console.log('hello');
    // Put back before the flush: the address is recorded when the line is printed.
    history.replaceState(null, '', location.pathname);
    vi.advanceTimersByTime(1000);
    expect(batches[0][0].url).not.toContain('secret');
  });

  it.each([
    [{ a: 1, token: 'secret' }, '{"a":1,"token":"***"}'],
    ['no', 'no'],
    [undefined, 'Unhandled promise rejection'],
    [new Error('gone'), 'gone'],
  ])('gives a rejection with %o the text %s', (reason, message) => {
    log.handleUnhandledRejection({ reason } as PromiseRejectionEvent);
    vi.advanceTimersByTime(1000);
    expect(batches[0][0].message).toBe(message);
  });
});
