import type { LocalizationDictionary } from '../../../assets/texts';
import { textOf } from '../../../assets/texts/look-up';
import { jsonStringify } from '../../../core/helpers/json';
import type { Room, RoomDevice } from '../../../core/records/home';
import { getDateTime, readDate } from '../event-dates';
import { getEventKindTitle } from '../event-kinds';
import type { EventRecord, EventSeverity, StructuredEventPayload } from '../event-records';
import {
  deviceNameOf,
  DURATIONS,
  formatEventDuration,
  isEventDetailValue,
  normalizeEventSeverity,
} from '../event-texts';

export interface EventDetailRow {
  title: string;
  value: string;
}

export interface EventDeviceBlock {
  title: string;
  severity: EventSeverity;
  details: { label: string; value: string }[];
}

/** What the texts are made with. */
export interface DetailSources {
  texts: Pick<LocalizationDictionary, 'events' | 'main' | 'users'>;
  /** For devices that an event names by their id only. */
  rooms: readonly Room[];
}

/** The rows of a structured event, in this order. */
const FIELDS = [
  'message',
  'reason',
  'event_type',
  'type',
  'event',
  'action',
  'source',
  'provider',
  'integration',
  'plugin',
  'object',
  'label',
  'name',
  'state',
  'camera',
  ...DURATIONS,
  'score',
  'top_score',
  'confidence',
  'zones',
  'requires_confirmation',
  'start_time',
  'end_time',
  'created_at',
];

const filled = (rows: { title: string; value: unknown }[]): EventDetailRow[] =>
  rows
    .filter(({ value }) => isEventDetailValue(value))
    .map(({ title, value }) => ({
      title,
      value: typeof value === 'object' ? jsonStringify(value) : String(value),
    }));

export function getEventDetailsTitle(
  event: EventRecord,
  payload: StructuredEventPayload | null,
  { texts }: DetailSources,
): string {
  const named = [payload?.['title'], payload?.['summary']].find(isEventDetailValue);
  if (isEventDetailValue(named) && typeof named !== 'object') return String(named);
  if (event.desc && event.desc !== event.description) return event.desc;
  return getEventKindTitle(event.kind, texts.events) || texts.events.event_details;
}

/** Who did it, and what; for what people do by hand in the program. */
export function getManualDetailsRows(
  event: EventRecord,
  user: string,
  { texts }: DetailSources,
): EventDetailRow[] {
  const { main, users } = texts;
  return filled([
    { title: users.user, value: user },
    { title: main.device, value: deviceNameOf(event) },
    { title: main.value, value: event.state },
    { title: main.date, value: getDateTime(event.created_at) },
    { title: main.text, value: event.description },
  ]);
}

export function getGenericDetailsRows(
  event: EventRecord,
  { texts: { main } }: DetailSources,
): EventDetailRow[] {
  const rows = filled([
    { title: main.device, value: deviceNameOf(event) },
    { title: main.value, value: event.state },
    { title: main.date, value: getDateTime(event.created_at) },
    { title: main.text, value: event.description },
  ]);
  return rows.length ? rows : filled([{ title: main.value, value: event.value }]);
}

export function getStructuredDetailsRows(
  event: EventRecord,
  payload: StructuredEventPayload,
  sources: DetailSources,
): EventDetailRow[] {
  const { main } = sources.texts;
  const rows = FIELDS.filter((field) => isEventDetailValue(payload[field])).map((field) => ({
    title: getEventDetailLabel(field, sources),
    value: formatEventDetailValue(field, payload[field], sources),
  }));
  if (!payload['created_at'])
    rows.push(...filled([{ title: main.date, value: getDateTime(event.created_at) }]));
  return rows.length ? rows : filled([{ title: main.value, value: event.value }]);
}

const BLOCK_HEAD = ['name', 'title', 'zone', 'severity', 'details'];

export function getStructuredDeviceBlocks(
  payload: StructuredEventPayload,
  sources: DetailSources,
): EventDeviceBlock[] {
  const { events, main } = sources.texts;
  const entries = Array.isArray(payload.devices) ? payload.devices.filter(isRecord) : [];
  return entries.map((entry) => {
    const detail = (item: unknown) => {
      if (!isRecord(item)) return { label: main.value, value: formatEventDetailValue('', item, sources) };
      const key = String(item['key'] || item['name'] || '');
      return {
        label: String(item['label'] || item['title'] || getEventDetailLabel(key, sources)),
        value: formatEventDetailValue(key, 'value' in item ? item['value'] : item, sources),
      };
    };
    const listed = entry['details'];
    const zone = entry['zone'] ? ` (${entry['zone']})` : '';
    return {
      title: `${entry['name'] || entry['title'] || events.analytics_device}${zone}`,
      severity: normalizeEventSeverity(entry['severity']) || normalizeEventSeverity(payload.severity),
      details: Array.isArray(listed)
        ? listed.map(detail)
        : Object.entries(entry)
            .filter(([field, value]) => !BLOCK_HEAD.includes(field) && isEventDetailValue(value))
            .map(([field, value]) => ({
              label: getEventDetailLabel(field, sources),
              value: formatEventDetailValue(field, value, sources),
            })),
    };
  });
}

/** What a field is called; one that nobody has named is called by its key, made readable. */
export function getEventDetailLabel(key: string, { texts: { events, main } }: DetailSources): string {
  if (!key) return main.value;
  return (
    textOf(events, `event_${key}`) ??
    textOf(events, `analytics_${key}`) ??
    key.replaceAll('_', ' ').replace(/(^|\s)\S/g, (letter) => letter.toUpperCase())
  );
}

export function formatEventDetailValue(key: string, value: unknown, sources: DetailSources): string {
  const { events, main } = sources.texts;
  if (key === 'requires_confirmation') return value ? main.yes : main.no;
  if (['created_at', 'start_time', 'end_time'].includes(key)) return formatAnalyticsDate(value);
  if (DURATIONS.includes(key)) return formatEventDuration(value, events);
  if (['score', 'top_score', 'confidence'].includes(key)) return formatEventScore(value);
  if (key === 'devices' || key === 'device_ids')
    return [value]
      .flat()
      .map((device) => formatAnalyticsDevice(device, sources))
      .join('\n');
  if (Array.isArray(value)) return value.map((item) => formatEventDetailValue('', item, sources)).join('\n');
  return isRecord(value) ? jsonStringify(value, null, 2) : String(value ?? '');
}

/** Up to here a number counts seconds, not milliseconds. */
const SECONDS_END = 100_000_000_000;

export function formatAnalyticsDate(value: unknown): string {
  const number =
    typeof value === 'number' || (typeof value === 'string' && value.trim()) ? Number(value) : NaN;
  const isSeconds = number > 0 && number < SECONDS_END;
  return getDateTime(isSeconds ? new Date(number * 1000) : readDate(value)) || String(value);
}

function formatEventScore(value: unknown): string {
  const score =
    typeof value === 'number' || (typeof value === 'string' && value.trim()) ? Number(value) : NaN;
  return score >= 0 && score <= 1 ? `${Math.round(score * 100)}%` : String(value);
}

function formatAnalyticsDevice(device: unknown, sources: DetailSources): string {
  if (!isEventDetailValue(device)) return '';
  const fields = isRecord(device) ? device : null;
  const name = fields?.['name'] || fields?.['title'];
  if (fields && name) {
    const place = ['zone', 'room', 'zone_name', 'room_name'].map((field) => fields[field]).find(Boolean);
    const about = fields['description'];
    return `${name}${place ? ` (${place})` : ''}${about ? `: ${about}` : ''}`;
  }
  const names = fields
    ? [fields['device_id'], fields['id'], fields['ident']].filter(isEventDetailValue)
    : [device];
  const found = findAnalyticsDevice(names, sources.rooms);
  if (found)
    return `${found.device.title || found.device['name']}${found.room.title ? ` (${found.room.title})` : ''}`;
  const { analytics_device, analytics_unknown_device } = sources.texts.events;
  return fields
    ? `${analytics_device}: ${names[0] ?? jsonStringify(fields)}`
    : `${analytics_unknown_device}: ${device}`;
}

function findAnalyticsDevice(
  names: unknown[],
  rooms: readonly Room[],
): { room: Room; device: RoomDevice } | null {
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

function isRecord(value: unknown): value is Record<string, unknown> {
  return value !== null && typeof value === 'object' && !Array.isArray(value);
}
