/*
 * Builds the title, the rows and the device blocks of an event's details. Manual and generic
 * events share the same plain rows, while structured ones are read field by field from their
 * payload, in a fixed order and with labels and formats from event-values. Fields that
 * isEventDetailValue refuses get no row. Should no row remain, a generic or structured event falls
 * back on its bare value.
 */
import { jsonStringify } from '../../../core/helpers/json';
import { isRecord } from '../../../core/records/intake';
import { getDateTime } from '../event-dates';
import { getEventKindTitle } from '../event-kinds';
import type { EventRecord, EventSeverity, StructuredEventPayload } from '../event-records';
import { deviceNameOf, DURATIONS, isEventDetailValue, normalizeEventSeverity } from '../event-texts';
import { formatEventDetailValue, getEventDetailLabel, type DetailSources } from './event-values';

export interface EventDetailRow {
  title: string;
  value: string;
}

export interface EventDeviceBlock {
  title: string;
  severity: EventSeverity;
  details: { label: string; value: string }[];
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

/**
 * The check comes before the conversion: String would turn undefined into a text that looks like a
 * value.
 */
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
  // The first usable one is taken, title before summary; if that is an object it cannot serve as a
  // heading, and the event's own desc is next.
  const named = [payload?.['title'], payload?.['summary']].find(isEventDetailValue);
  if (isEventDetailValue(named) && typeof named !== 'object') return String(named);
  // A desc that merely repeats the description is passed over for the name of the event's kind.
  if (event.desc && event.desc !== event.description) return event.desc;
  return getEventKindTitle(event.kind, texts.events) || texts.events.event_details;
}

/**
 * Values are left raw here; the callers pass them through filled, which drops the unusable ones
 * and makes text of the rest.
 */
const plainRows = (event: EventRecord, { main }: DetailSources['texts']) => [
  { title: main.device, value: deviceNameOf(event) },
  { title: main.value, value: event.state },
  { title: main.date, value: getDateTime(event.created_at) },
  { title: main.text, value: event.description },
];

/** Who did it, and what; for what people do by hand in the program. */
export const getManualDetailsRows = (
  event: EventRecord,
  user: string,
  { texts }: DetailSources,
): EventDetailRow[] => filled([{ title: texts.users.user, value: user }, ...plainRows(event, texts)]);

export function getGenericDetailsRows(event: EventRecord, { texts }: DetailSources): EventDetailRow[] {
  const rows = filled(plainRows(event, texts));
  // The value is shown just when none of the plain rows has anything to say.
  return rows.length ? rows : filled([{ title: texts.main.value, value: event.value }]);
}

export function getStructuredDetailsRows(
  event: EventRecord,
  payload: StructuredEventPayload,
  sources: DetailSources,
): EventDetailRow[] {
  const { main } = sources.texts;
  // Going through the list of fields, not the payload's keys, keeps the order fixed and leaves
  // unlisted keys out.
  const rows = FIELDS.filter((field) => isEventDetailValue(payload[field])).map((field) => ({
    title: getEventDetailLabel(field, sources),
    value: formatEventDetailValue(field, payload[field], sources),
  }));
  // The payload's own created_at is dealt with among the fields; the event's date steps in when
  // that is absent.
  if (!payload['created_at'])
    rows.push(...filled([{ title: main.date, value: getDateTime(event.created_at) }]));
  return rows.length ? rows : filled([{ title: main.value, value: event.value }]);
}

/**
 * Keys with a part of their own in building a block; they must not turn up again among its
 * details.
 */
const BLOCK_HEAD = ['name', 'title', 'zone', 'severity', 'details'];

export function getStructuredDeviceBlocks(
  payload: StructuredEventPayload,
  sources: DetailSources,
): EventDeviceBlock[] {
  const { events, main } = sources.texts;
  // Entries that are no records, such as bare ids, make no block.
  const entries = Array.isArray(payload.devices) ? payload.devices.filter(isRecord) : [];
  return entries.map((entry) => {
    const detail = (item: unknown) => {
      // A bare item has no key, so its type alone decides the format.
      if (!isRecord(item)) return { label: main.value, value: formatEventDetailValue('', item, sources) };
      // The key serves both label and format: { key: 'score', value: 0.873 } reads 87%. An item
      // with a value property shows that, even when it is false; otherwise the whole item is
      // formatted.
      const key = String(item['key'] || item['name'] || '');
      return {
        label: String(item['label'] || item['title'] || getEventDetailLabel(key, sources)),
        value: formatEventDetailValue(key, 'value' in item ? item['value'] : item, sources),
      };
    };
    const listed = entry['details'];
    const zone = entry['zone'] ? ` (${entry['zone']})` : '';
    // The device's own severity goes first, then the event's. A list of details wins even when it
    // is empty; without one, the remaining fields of the entry become the details.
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
