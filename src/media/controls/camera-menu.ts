import type { LocalizationDictionary } from '../../assets/texts';
import type { DeviceFunction, RoomDevice } from '../../core/records/home';
import type { ContextMenuItem } from '../../core/ui/ui-interaction.service';

/** Ids of entries; a function of the camera has its place in the camera's list, from 0. */
export const ENTRY = {
  power: -2,
  /** The format's three buttons, and the channel's four. */
  formats: [-3, -4, -5],
  channels: [-6, -7, -8, -9],
  nightMode: -10,
  videoFormat: -11,
  hls: -12,
  mjpeg: -13,
  events: -14,
} as const;

const OFFERED = ['format', 'night_mode', 'power', 'channel'];

type Entry = Omit<ContextMenuItem, 'data' | 'owner'>;

const titleOf = ({ title }: DeviceFunction): string => [title].flat().filter(Boolean).join(' ');

export function menuEntries(
  device: RoomDevice,
  stream: string,
  hasEvents: boolean,
  { main, menu }: LocalizationDictionary,
): Entry[] {
  const entries: Entry[] = (device.functions ?? [])
    .map((func, id) => ({ id, title: titleOf(func), type: func.type }))
    .filter(({ type }) => OFFERED.includes(type));
  if (stream) entries.push({ id: ENTRY.videoFormat, title: main.video_format, type: 'format2' });
  if (hasEvents) entries.push({ id: ENTRY.events, title: menu.events, type: 'events1' });
  return entries;
}

/** What a function's entry leads to: a switch, or one entry for each of its buttons. */
export function functionEntries(func: DeviceFunction | undefined): Entry[] {
  if (!func) return [];
  const choices = (ids: readonly number[]) =>
    (func.buttons ?? []).slice(0, ids.length).map(({ title = '' }, at) => ({ id: ids[at], title }));
  const control = (id: number) => [{ id, title: titleOf(func), type: 'switcher', value: func.value }];
  switch (func.type) {
    case 'power':
      return control(ENTRY.power);
    case 'night_mode':
      return control(ENTRY.nightMode);
    case 'format':
      return choices(ENTRY.formats);
    case 'channel':
      return choices(ENTRY.channels);
    default:
      return [];
  }
}

export const videoFormatEntries = (stream: string): Entry[] => [
  { id: ENTRY.hls, title: 'HLS Stream' },
  ...(stream ? [{ id: ENTRY.mjpeg, title: 'MJPEG Stream' }] : []),
];
