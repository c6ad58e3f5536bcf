/*
 * Puts the labels and values of event details into words. The key chooses the format first, and
 * the type of the value decides where the key has no format of its own. Lists are worked through
 * item by item and joined by line breaks. Devices that bring no name are looked up in the rooms
 * that come with the texts.
 */
import type { LocalizationDictionary } from '../../../assets/texts';
import { textOf } from '../../../assets/texts/look-up';
import { jsonStringify } from '../../../core/helpers/json';
import { isRecord } from '../../../core/records/intake';
import type { Room, RoomDevice } from '../../../core/records/home';
import { getDateTime, readDate } from '../event-dates';
import { DURATIONS, formatEventDuration, isEventDetailValue, numberOf } from '../event-texts';

/** What the texts are made with. */
export interface DetailSources {
  texts: Pick<LocalizationDictionary, 'events' | 'main' | 'users'>;
  /** For devices that an event names by their id only. */
  rooms: readonly Room[];
}

/** What a field is called; one that nobody has named is called by its key, made readable. */
export function getEventDetailLabel(key: string, { texts: { events, main } }: DetailSources): string {
  if (!key) return main.value;
  // Event texts are tried before analytics texts; without either, door_left_open becomes Door Left
  // Open.
  return (
    textOf(events, `event_${key}`) ??
    textOf(events, `analytics_${key}`) ??
    key.replaceAll('_', ' ').replace(/(^|\s)\S/g, (letter) => letter.toUpperCase())
  );
}

export function formatEventDetailValue(key: string, value: unknown, sources: DetailSources): string {
  const { events, main } = sources.texts;
  // Matched by key before the type is looked at, so a 0 reads as the word for no and not as a
  // digit.
  if (key === 'requires_confirmation') return value ? main.yes : main.no;
  if (['created_at', 'start_time', 'end_time'].includes(key)) return formatAnalyticsDate(value);
  if (DURATIONS.includes(key)) return formatEventDuration(value, events);
  if (['score', 'top_score', 'confidence'].includes(key)) return formatEventScore(value);
  // Wrapping and flattening lets a single device and a list take the same path: 7 becomes [7], and
  // ['7', 9] stays as it is.
  if (key === 'devices' || key === 'device_ids')
    return [value]
      .flat()
      .map((device) => formatAnalyticsDevice(device, sources))
      .join('\n');
  // Items go in without a key, so each is formatted by its type; nested lists end up as further
  // lines.
  if (Array.isArray(value)) return value.map((item) => formatEventDetailValue('', item, sources)).join('\n');
  return isRecord(value) ? jsonStringify(value, null, 2) : String(value ?? '');
}

/** Up to here a number counts seconds, not milliseconds. */
const SECONDS_END = 100_000_000_000;

export function formatAnalyticsDate(value: unknown): string {
  const number = numberOf(value);
  // 1588388400 lies below the limit and is multiplied by 1000; 1588388400000 lies above it and is
  // read as milliseconds. Zero and negative numbers go to readDate as they are.
  const isSeconds = number > 0 && number < SECONDS_END;
  // An unreadable date gives an empty text, and the value itself is shown instead.
  return getDateTime(isSeconds ? new Date(number * 1000) : readDate(value)) || String(value);
}

function formatEventScore(value: unknown): string {
  const score = numberOf(value);
  // Both ends belong to the range, so 1 is 100%; NaN fails the comparisons and leaves the value as
  // it came.
  return score >= 0 && score <= 1 ? `${Math.round(score * 100)}%` : String(value);
}

function formatAnalyticsDevice(device: unknown, sources: DetailSources): string {
  if (!isEventDetailValue(device)) return '';
  const fields = isRecord(device) ? device : null;
  const name = fields?.['name'] || fields?.['title'];
  // A device that brings its own name is described from its fields, without a search in the rooms.
  if (fields && name) {
    const place = ['zone', 'room', 'zone_name', 'room_name'].map((field) => fields[field]).find(Boolean);
    const about = fields['description'];
    return `${name}${place ? ` (${place})` : ''}${about ? `: ${about}` : ''}`;
  }
  // Each of these may be the one that the rooms know; the first also serves as the text when
  // nothing is found.
  const names = fields
    ? [fields['device_id'], fields['id'], fields['ident']].filter(isEventDetailValue)
    : [device];
  const found = findAnalyticsDevice(names, sources.rooms);
  if (found)
    return `${found.device.title || found.device['name']}${found.room.title ? ` (${found.room.title})` : ''}`;
  const { analytics_device, analytics_unknown_device } = sources.texts.events;
  // A record without a usable id is written out as JSON, so that the line still says something
  // about it.
  return fields
    ? `${analytics_device}: ${names[0] ?? jsonStringify(fields)}`
    : `${analytics_unknown_device}: ${device}`;
}

function findAnalyticsDevice(
  names: unknown[],
  rooms: readonly Room[],
): { room: Room; device: RoomDevice } | null {
  // The numeric comparison lets '7' match the number 7; an ident has to be equal as it stands.
  const isMeant = ({ device_id, id, ident }: RoomDevice) =>
    names.some(
      (name) => name === device_id || name === id || name === ident || [device_id, id].includes(Number(name)),
    );
  for (const room of rooms) {
    const device = room.devices?.find(isMeant);
    if (device) return { room, device };
  }
  return null;
}
