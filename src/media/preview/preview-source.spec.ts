/*
 * Runs `PreviewSource` with a real version check but a stubbed hub, queue, storage and screen.
 * `start` records what goes out (commands, confirmations, addresses tried) and what reaches the
 * screen, and `answers` decides how each download ends. The tests cover the command chosen for a
 * hub's version, the address a picture is loaded from, and what follows a failure, a refusal or a
 * screen that is gone.
 */
import { satisfies } from 'semver';
import type { UiService } from '../../core/ui/ui.service';
import type { CameraCommand } from '../camera/camera-command';
import type { PreviewLoadQueueService, PreviewLoadResult } from './preview-load-queue.service';
import { PreviewSource, type PreviewScreen } from './preview-source';
import type { PreviewStorageQueueService } from './preview-storage-queue.service';

const LOADED: PreviewLoadResult = { loaded: true, cancelled: false };

function start(version: string, isDirect = false) {
  const sent: CameraCommand[] = [];
  const confirmed: unknown[] = [];
  const shown: string[] = [];
  const tried: string[] = [];
  // Used up in order, one for each download; when it is empty, the download succeeds.
  const answers: (PreviewLoadResult | 'broken')[] = [];
  const ui = {
    backend: { serverVersion: version, token: 'T' },
    storage: { server_id: 'H' },
    servers: { defaultUrl: 'http://hub' },
    socket: {
      connectedLocal: isDirect,
      externalUrl: 'https://outside',
      // Confirmations go through the socket and commands through `postData`, so the two are
      // recorded apart.
      send: (_: string, frame: unknown) => confirmed.push(frame),
    },
    // Compares for real, so the version given to `start` decides which way of asking is taken.
    checkServerVersion: (range: string) => satisfies(version, range),
    getUrl: (path: string, kind: string, file: string) =>
      `http://hub/${kind}/${path}/${file}?token=T&server_id=H`,
  } as unknown as UiService;
  const screen = {
    ident: 'cam',
    visible: true,
    destroyed: false,
    dashboard: false,
    previewInterval: 15_000,
    postData: { emit: (command: CameraCommand) => sent.push(command) },
    startLoading: vi.fn(),
    stopLoading: vi.fn(),
    frameArrived: vi.fn(),
    fail: vi.fn(),
    show: (picture: string) => shown.push(picture),
  };
  const load = (_: string, address: string) => {
    tried.push(address);
    const answer = answers.shift() ?? LOADED;
    // A broken download rejects, whereas a refused one resolves with a reason, just as in the
    // queue itself.
    return answer === 'broken' ? Promise.reject(new Error()) : Promise.resolve(answer);
  };
  const stored = { enqueueUrl: vi.fn(), enqueueDataUrl: vi.fn() };
  const source = new PreviewSource(
    ui,
    { load } as unknown as PreviewLoadQueueService,
    stored as unknown as PreviewStorageQueueService,
    screen as unknown as PreviewScreen,
  );
  return { source, screen, sent, confirmed, shown, tried, answers };
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test.each([
  ['1.1.220', 'subscribe'],
  ['1.1.230', 'get-image'],
])('a hub %s is asked to "%s", and every frame is confirmed', async (version, value) => {
  const { source, sent, confirmed, shown } = start(version);
  source.request('init');
  expect(sent).toEqual([{ command: 'preview', value }]);
  // Meant for another camera: it is neither shown nor confirmed.
  source.onFrame({ ident: 'other', counter: 1, data: 'AA' });
  source.onFrame({ ident: 'cam', counter: 2, data: 'BB' });
  expect(shown).toEqual(['data:image/jpeg;base64,BB']);
  // Neither data nor address: the picture is looked for under the counter, as `3.jpeg`.
  source.onFrame({ ident: 'cam', counter: 3 });
  // Moves no time, but lets the promises of the download finish.
  await vi.advanceTimersByTimeAsync(0);
  expect(shown[1]).toBe('https://outside/preview/cam/3.jpeg?token=T&server_id=H&_vesk_preview_counter=3');
  // Only an address that brings its own token is asked elsewhere.
  const reported = ['https://elsewhere/4.jpeg?token=U', '/preview/cam/4.jpeg?token=U'];
  for (const url of reported) {
    // The first address is complete and just gets the counter. The second has a token but no host,
    // so only its file name is kept and the address is built anew with token `T`.
    source.onFrame({ ident: 'cam', counter: 4, url });
    await vi.advanceTimersByTimeAsync(0);
  }
  expect(shown.slice(2)).toEqual([
    'https://elsewhere/4.jpeg?token=U&_vesk_preview_counter=4',
    'https://outside/preview/cam/4.jpeg?token=T&server_id=H&_vesk_preview_counter=4',
  ]);
  expect(confirmed).toEqual([2, 3, 4, 4].map((counter) => ({ counter, ident: 'cam' })));
});

test('a new hub answers with an address, once for each request; a failure leads to frames for good', async () => {
  const { source, screen, sent, shown, tried, answers } = start('1.1.261', true);
  source.request('init');
  // The first request is still unanswered, so this one sends nothing.
  source.request('retry');
  expect(sent).toHaveLength(1);
  const { id, data } = sent[0];
  expect([id, data]).toEqual([expect.stringMatching(/^camera-preview-cam-\d+-1$/), { return_preview: true }]);
  // Meets the first address, the hub's own. The one from outside finds the list empty and loads.
  answers.push('broken');
  // The reply's time, 7, becomes the counter in the address, and the query `?x` is dropped.
  source.onReply({ id, result: { preview_url: '/preview/cam/T.jpeg?x', preview_time: 7 } });
  await vi.advanceTimersByTimeAsync(0);
  expect(tried).toEqual([
    'http://hub/preview/cam/T.jpeg?token=T&server_id=H&_vesk_preview_counter=7',
    'https://outside/preview/cam/T.jpeg?token=T&server_id=H&_vesk_preview_counter=7',
  ]);
  expect(shown).toEqual([tried[1]]);

  // Gets no reply, so it counts as failed after 10 seconds.
  source.request('interval');
  vi.advanceTimersByTime(10_000);
  expect(screen.fail).toHaveBeenCalledOnce();
  // After a failure the next request is not due at once, but it is within another second, well
  // before the usual 15 have passed.
  expect(source.isDue).toBe(false);
  vi.advanceTimersByTime(1000);
  expect(source.isDue).toBe(true);
  source.request('interval');
  // From here on the hub is asked for a frame instead of an address.
  expect(sent.at(-1)).toEqual({ command: 'preview', value: 'get-image-ws' });
});

test('a download that the queue refused is no failure, and a picture that comes too late is not shown', async () => {
  const { source, screen, shown, answers, confirmed } = start('1.1.230');
  // Another download is already under way for this player, so the screen must not show an error.
  answers.push({ loaded: false, cancelled: true, reason: 'active-in-progress' });
  source.onFrame({ ident: 'cam', counter: 1 });
  await vi.advanceTimersByTimeAsync(0);
  expect(screen.fail).not.toHaveBeenCalled();
  source.onFrame({ ident: 'cam', counter: 2 });
  // The download itself succeeds, but its screen has gone by the time the result is handled.
  screen.destroyed = true;
  await vi.advanceTimersByTimeAsync(0);
  // Neither frame is confirmed: one was not loaded, the other not shown.
  expect([shown, confirmed]).toEqual([[], []]);
});
