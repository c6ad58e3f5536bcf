/*
 * Pins down how clip addresses, dates in file names and player addresses are read, then how
 * pictures are fetched and shown. The last two tests replace the hub's device command with a stub
 * that answers with the very path it was asked for, so an expected image address tells which
 * picture it is. One drives the thumbnail store alone; the other renders the viewer and steps it
 * with the arrow keys.
 */
import { TestBed } from '@angular/core/testing';
import { UiService } from '../../../core/ui/ui.service';
import type { EventRecord } from '../event-records';
import { archiveVhsType, clipAddresses, pictureDate, svgAddress } from './event-media';
import { EventSnapshots } from './event-snapshots';
import { EventViewerComponent } from './event-viewer.component';

/**
 * The slash in the device name shows that it is encoded in an address but kept in the file name;
 * `video` and `ident` differ, as the playlist and the download lie in different folders.
 */
const event = {
  id: 1,
  kind: 12,
  created_at: '2020-05-02T03:04:05',
  device: { name: 'Gate / left' },
  parent: 'archive/gate',
  video: 'a',
  ident: 9,
};

it.each([
  ['directly', true, 'http://hub/', 'http://hub'],
  ['from outside', false, 'http://hub/', 'https://out'],
])('finds a clip %s', (_, connectedLocal, savedUrl, base) => {
  const road = { connectedLocal, savedUrl, externalUrl: 'https://out/', session: 's' };
  expect(clipAddresses(event, road)).toEqual({
    playlist: `${base}/archive/gate/a/main.m3u8?session=s`,
    download: `${base}/archive/gate/9/clip-Gate%20%2F%20left-2020-05-02-03-04-05.mp4?session=s`,
    filename: 'clip-Gate / left-2020-05-02-03-04-05.mp4',
  });
});

it('reads a moment from a file name, and draws no markup', () => {
  // `Date` counts months from 0, so 05 becomes 4; the seventh part, `1.jpg`, is cut off.
  expect(pictureDate('clips/2020-05-02-03-04-05-1.jpg')).toEqual(new Date(2020, 4, 2, 3, 4, 5));
  // The first has too few parts; the second has six, but none is a number.
  expect([pictureDate('clips/1.jpg'), pictureDate('a-b-c-d-e-f')]).toEqual([null, null]);
  expect(svgAddress('<svg fill="#fff">')).toBe('data:image/svg+xml;utf8,%3Csvg%20fill%3D%22%23fff%22%3E');
  // The query is cut off before the ending is read, so `?a=.ts` does not make a segment of a
  // playlist.
  expect(['x/MAIN.M3U8?a=.ts', '0.ts?x', 'enc.key', 'page', ''].map(archiveVhsType)).toEqual([
    'manifest',
    'segment',
    'key',
    'other',
    null,
  ]);
});

it('fetches a thumbnail once, and another one when the event has got another picture', async () => {
  const asked: unknown[] = [];
  const deviceCommand = async ({ value }: { value?: unknown }) => {
    asked.push(value);
    return { snapshot: value };
  };
  const snapshots = new EventSnapshots({ deviceCommand } as never);
  const row: EventRecord = { id: 1, kind: 12, created_at: '', device: { ident: 'gate' } };
  for (const snapshot of ['a', 'a', 'b']) {
    row.description = JSON.stringify({ snapshot });
    snapshots.fill([row]);
    await vi.waitFor(() => expect(row.snapshot).toBe(`data:image/jpeg;base64,${snapshot}`));
  }
  // Three fills, two requests: the second `a` is answered from the promise that is kept.
  expect(asked).toEqual(['a', 'b']);
});

it('does not let one picture pass for another that did not come', async () => {
  const ui = TestBed.inject(UiService);
  const deviceCommand = ({ value }: { value?: unknown }) =>
    value === 'b' ? Promise.reject(new Error('No')) : Promise.resolve({ snapshot: value });
  Object.assign(ui.socket, { deviceCommand });
  const { componentRef, nativeElement } = TestBed.createComponent(EventViewerComponent);
  const row = { id: 1, kind: 13, created_at: '', device: { ident: 'door' }, images: ['a', 'b'] };
  componentRef.setInput('event', row);
  componentRef.setInput('snapshots', new EventSnapshots(ui.socket));
  componentRef.setInput('look', { texts: ui.lcl, seconds: false });
  const shows = (picture: string | undefined) =>
    vi.waitFor(() => {
      componentRef.changeDetectorRef.detectChanges();
      // Without a picture there must be no image element at all: an element lacking its `src`
      // would give null, not undefined.
      const image = nativeElement.querySelector('app-preview img');
      expect(image?.getAttribute('src')).toBe(picture && `data:image/jpeg;base64,${picture}`);
    });
  await shows('a');
  for (const [key, picture] of [
    ['ArrowRight', undefined],
    ['ArrowLeft', 'a'],
  ] as const) {
    document.dispatchEvent(new KeyboardEvent('keydown', { key }));
    await shows(picture);
  }
  componentRef.destroy();
});
