import type { IncomingMessage, Server } from 'node:http';
import { Readable } from 'node:stream';
import { WebSocketServer, type WebSocket } from 'ws';
import type { Scene } from '../home/scenes';
import { Refused, type HttpCall, type HttpReply } from '../http';
import type { Hub } from '../hub/hub';
import { archiveFile } from './archive';
import { LENGTH, SEGMENT, stillAt, STILLS, type Clips } from './clips';

/** How long a camera takes to start its stream, and keeps it for nobody. */
const START = 1500;
const KEPT = 15_000;
/** Segments that a player finds when it comes. */
const WINDOW = 4;
/** What a transport stream is cut into. */
const PACKET = 188;
/** Times a second that a piece of film goes out. */
const PIECES = 10;

const BOUNDARY = 'picture';

/** The cameras' live pictures: HLS, MPEG-1 over a WebSocket, and pictures that never end. */
export class Streams {
  /** When a camera's stream was started, and last asked for. */
  private readonly running = new Map<string, { since: number; asked: number }>();

  constructor(private readonly clips: Clips) {}

  /** Nothing for an address that is none of a stream. */
  answer(hub: Hub, call: HttpCall): HttpReply | null {
    const [, kind, ident, file] = call.path.split('/').map(decodeURIComponent);
    if (kind === 'stream') return this.hls(hub, call, ident, file);
    if (kind === 'archive') return archiveFile(this.clips, call);
    return kind === 'mjpeg' ? this.mjpeg(hub, ident) : null;
  }

  /** Takes the WebSockets of cameras on a server that has others, too. Returns the end of those that are open. */
  listen(server: Server, hubFor: (query: URLSearchParams) => Hub | undefined): () => void {
    const sockets = new WebSocketServer({ noServer: true });
    server.on('upgrade', (request: IncomingMessage, socket, head) => {
      const { pathname, searchParams } = new URL(request.url ?? '/', 'http://demo');
      const ident = /^\/live\/cam\/live\/jsmpeg\/([^/]+)$/.exec(pathname)?.[1];
      if (!ident) return;
      const hub = hubFor(searchParams);
      hub?.world.logbook.note({
        transport: 'http',
        event: `film ${ident}`,
        payload: Object.fromEntries(searchParams),
      });
      if (!hub || hub.off || hub.judge(searchParams.get('token'), `film ${ident}`) !== 'ok') {
        socket.end('HTTP/1.1 401 Unauthorized\r\n\r\n');
        return;
      }
      sockets.handleUpgrade(request, socket, head, (client) => this.film(hub, ident, client));
    });
    return () => sockets.clients.forEach((client) => client.terminate());
  }

  private hls(hub: Hub, { headers, path, query }: HttpCall, ident: string, file: string): HttpReply {
    const { logbook } = hub.world;
    if (headers.serverid !== hub.home.id) logbook.complain(`GET ${path}: ServerID must name the hub`);
    const camera = hub.home.camera(ident);
    const clip = camera && this.clips.get(camera.scene as Scene);
    if (!clip) throw new Refused(404, { message: 'No stream of this camera' });
    const now = Date.now();
    const index = /^(\d+)\.ts$/.exec(file)?.[1];
    if (index) return { type: 'video/mp2t', body: clip.segments[Number(index) % clip.segments.length] };

    let run = this.running.get(ident);
    if (!run || now - run.asked > KEPT) this.running.set(ident, (run = { since: now, asked: now }));
    run.asked = now;
    if (!camera.on || now - run.since < START)
      throw new Refused(404, { message: 'The stream has not started' });
    if (!query.has('token')) logbook.complain(`GET ${path}: the token must stand in the address`);
    return { type: 'application/vnd.apple.mpegurl', body: playlist(now) };
  }

  private mjpeg(hub: Hub, ident: string): HttpReply {
    const { clips } = this;
    async function* pictures() {
      for (;;) {
        const camera = hub.home.camera(ident);
        const clip = camera && clips.get(camera.scene as Scene);
        if (!clip || hub.off) return;
        const picture = stillAt(clip, Date.now());
        yield `--${BOUNDARY}\r\nContent-Type: image/jpeg\r\nContent-Length: ${picture.length}\r\n\r\n`;
        yield Buffer.concat([picture, Buffer.from('\r\n')]);
        await new Promise((resolve) => setTimeout(resolve, 1000 / STILLS));
      }
    }
    if (!hub.home.camera(ident)) throw new Refused(404, { message: 'No such camera' });
    return { type: `multipart/x-mixed-replace; boundary=${BOUNDARY}`, body: Readable.from(pictures()) };
  }

  private film(hub: Hub, recorder: string, client: WebSocket): void {
    const due = () => Math.floor((Date.now() / 1000) * PIECES);
    let sent = due();
    const timer = setInterval(() => {
      const camera = hub.home.camera(recorder);
      const film = camera && this.clips.get(camera.scene as Scene)?.mpeg;
      // Not one piece may be missing, however late the timer is.
      for (; sent < due(); sent++) if (film) client.send(pieceOf(film, sent % (LENGTH * PIECES)));
    }, 1000 / PIECES);
    client.on('close', () => clearInterval(timer));
    client.on('error', () => client.terminate());
  }
}

function pieceOf(film: Buffer, index: number): Buffer {
  const packets = film.length / PACKET / (LENGTH * PIECES);
  const [from, to] = [index, index + 1].map((edge) => Math.round(packets * edge) * PACKET);
  return film.subarray(from, to);
}

/** The last seconds of a film that begins anew with every minute. */
function playlist(now: number): string {
  const first = Math.floor(now / 1000 / SEGMENT) - WINDOW;
  const inClip = LENGTH / SEGMENT;
  const segments = Array.from({ length: WINDOW }, (_, index) => first + index).flatMap((index) => [
    ...(index % inClip ? [] : ['#EXT-X-DISCONTINUITY']),
    `#EXTINF:${SEGMENT}.0,`,
    `${index}.ts`,
  ]);
  return [
    '#EXTM3U',
    '#EXT-X-VERSION:3',
    `#EXT-X-TARGETDURATION:${SEGMENT}`,
    `#EXT-X-MEDIA-SEQUENCE:${first}`,
    `#EXT-X-DISCONTINUITY-SEQUENCE:${Math.floor((first - 1) / inClip)}`,
    ...segments,
    '',
  ].join('\n');
}
