import { dateText } from '../../../core/helpers/dates';
import { isSavedHubAddress } from '../../../media/camera/hub-road';
import { readDate } from '../event-dates';
import type { EventRecord } from '../event-records';

/** The car as one text: make, model, colour. */
export const carText = ({ mark, model, color }: EventRecord): string =>
  [[mark, model].filter(Boolean).join(' '), color].filter(Boolean).join(', ');

/** The moment in a picture's file name, which may begin with year, month, day, hour, minute and second. */
export function pictureDate(path: string): Date | null {
  const parts = path.split('/').at(-1)!.split('-');
  if (parts.length < 6) return null;
  const [year, month, day, hour, minute, second] = parts.slice(0, 6).map((part) => parseInt(part, 10));
  const date = new Date(year, month - 1, day, hour, minute, second);
  return Number.isNaN(date.getTime()) ? null : date;
}

/** Plates recognised on a picture lie in a file beside it. */
export const overlayPath = (picture: string): string => picture.replace('.jpg', '.json');

/** A drawing as an image address: as an image, it can run nothing. */
export const svgAddress = (svg: string): string => `data:image/svg+xml;utf8,${encodeURIComponent(svg)}`;

export interface ClipRoad {
  connectedLocal: boolean;
  savedUrl?: string | null;
  externalUrl: string;
  /** Of the connection to the hub. */
  session: string;
}

export interface ClipAddresses {
  playlist: string;
  download: string;
  filename: string;
}

/** Where the hub keeps the clip of an event. */
export function clipAddresses(event: EventRecord, road: ClipRoad): ClipAddresses {
  const saved = road.savedUrl ?? '';
  const base = (road.connectedLocal && isSavedHubAddress(saved) ? saved : road.externalUrl || saved).replace(
    /\/$/,
    '',
  );
  const getUrl = (folder: unknown, file: string) =>
    `${base}/${event.parent}/${folder}/${encodeURIComponent(file)}?session=${road.session}`;
  const created = readDate(event.created_at);
  const time = created ? dateText(created, 'yyyy-MM-dd-HH-mm-ss') : '';
  const filename = `clip-${event.device?.name ?? ''}-${time}.mp4`;
  return { playlist: getUrl(event.video, 'main.m3u8'), download: getUrl(event.ident, filename), filename };
}

const ENDINGS: Record<string, 'manifest' | 'segment' | 'key'> = {
  m3u8: 'manifest',
  ts: 'segment',
  m4s: 'segment',
  mp4: 'segment',
  key: 'key',
};

/** What a player has asked for. */
export function archiveVhsType(address: string): 'manifest' | 'segment' | 'key' | 'other' | null {
  if (!address) return null;
  const ending = /\.([^./]+)$/.exec(address.split('?')[0].toLowerCase())?.[1] ?? '';
  return Object.hasOwn(ENDINGS, ending) ? ENDINGS[ending] : 'other';
}

const DAY = 24 * 3_600_000;

/** The camera's other clips: those of the day before the event, and itself. */
export function timelineQuery(event: EventRecord, deviceId: number): string {
  const at = readDate(event.created_at)?.getTime() ?? Date.now();
  const text = (time: number) => encodeURIComponent(dateText(new Date(time), 'yyyy-MM-dd HH:mm:ss'));
  return `&limit=50&kind=12&device_id=${deviceId}&start=${text(at - DAY)}&finish=${text(at + 1000)}`;
}
