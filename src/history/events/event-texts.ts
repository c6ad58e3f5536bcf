/*
 * Puts events into words: the line of a row, the zone and device it names, durations, severities
 * and the raw description. getEvent chooses by kind between fixed texts, deviceLine for events
 * told by their device and state, and getStructuredEventDescription for those that carry a JSON
 * payload. All payloads are read through parseObject, which answers null instead of throwing, so
 * each caller has a fallback. The functions keep no state and leave the events as they are.
 */
import type { LocalizationDictionary } from '../../assets/texts';
import { textOf } from '../../assets/texts/look-up';
import { isEmpty } from '../../core/helpers/is-empty';
import { KIND } from './event-kinds';
import type {
  EventDevice,
  EventRecord,
  EventSeverity,
  EventZone,
  StructuredEventPayload,
} from './event-records';

type Texts = LocalizationDictionary['events'];

// ——— what an event says about itself

/** A text as the object that it holds; nothing for lists, other texts and broken ones. */
export function parseObject(value: unknown): Record<string, unknown> | null {
  let found = value;
  if (typeof value === 'string') {
    // Texts such as "[1]" or "plain" end here without being parsed; blanks before the brace do no
    // harm.
    if (!value.trim().startsWith('{')) return null;
    try {
      found = JSON.parse(value);
    } catch {
      return null;
    }
  }
  // The check for lists is for values that arrive already parsed, since a list in a text was
  // turned away above.
  return found && typeof found === 'object' && !Array.isArray(found)
    ? (found as Record<string, unknown>)
    : null;
}

export function getEventPayload(event: EventRecord): StructuredEventPayload | null {
  // The two are not merged: "value" is read when the description holds no object.
  return parseObject(event.description) ?? parseObject(event.value);
}

/** 0 and false say something; nothing and the empty text do not. */
export function isEventDetailValue(value: unknown): boolean {
  return !isEmpty(value);
}

const SEVERITIES: Record<string, EventSeverity> = {
  critical: 'critical',
  error: 'critical',
  danger: 'critical',
  warning: 'warning',
  warn: 'warning',
  success: 'success',
  ok: 'success',
  normal: 'success',
  info: 'info',
  notice: 'info',
};

export function normalizeEventSeverity(severity: unknown): EventSeverity {
  // Spelling counts: "Warning" with a capital gives the empty text, for which eventClasses adds no
  // class. hasOwn keeps inherited names such as "constructor" from being found.
  return typeof severity === 'string' && Object.hasOwn(SEVERITIES, severity) ? SEVERITIES[severity] : '';
}

/** Whether there is more to say than the row does. */
export function hasDetails(event: EventRecord): boolean {
  return (
    (event.kind === KIND.analytics && Boolean(event.description || event.value)) ||
    (event.kind === KIND.action && getEventPayload(event) !== null) ||
    event.kind === KIND.manual ||
    event.is_readable === true
  );
}

/** A number, also as text; nothing else counts as 0. */
export const numberOf = (value: unknown): number =>
  typeof value === 'number' || (typeof value === 'string' && value.trim()) ? Number(value) : NaN;

export function formatEventDuration(value: unknown, texts: Texts): string {
  const seconds = numberOf(value);
  // What is no number is shown as it came: "soon" stays "soon".
  if (Number.isNaN(seconds)) return String(value);
  if (seconds < 60) return `${Math.round(seconds)} ${texts.event_seconds}`;
  // Rounded before it is divided, so that 179.7 becomes "3 min" and not 2 minutes with 60 seconds
  // left.
  const whole = Math.round(seconds);
  const minutes = `${Math.floor(whole / 60)} ${texts.event_minutes}`;
  const rest = whole % 60;
  return rest ? `${minutes} ${rest} ${texts.event_seconds}` : minutes;
}

// ——— where it happened

const eventDevice = (event: EventRecord): EventDevice | null | undefined =>
  event.device_function?.device ?? event.device;

const zoneName = (device: EventDevice | null | undefined, zones: readonly EventZone[]): string =>
  zones.find(({ id }) => id === device?.zone_id)?.name ?? '';

/** The zone of the event's device; nothing where the device is called like its zone. */
export function getEventZoneName(event: EventRecord, zones: readonly EventZone[]): string {
  // The device of the function goes before the event's own.
  const device = eventDevice(event);
  const name = zoneName(device, zones);
  return name === device?.name ? '' : name;
}

// ——— the line of a row

/** What happened, in one line; the device's name stands above it. */
export function getEvent(event: EventRecord, zones: readonly EventZone[], texts: Texts): string {
  switch (event.kind) {
    case KIND.action:
      return getEventPayload(event)
        ? getStructuredEventDescription(event, zones, texts)
        : deviceLine(event, zones, texts);
    case KIND.newDevice:
      return texts.new_device;
    case KIND.deleteDevice:
      return texts.delete_device;
    case KIND.vehicle:
      // A description that is no object leaves nothing after the comma.
      return `${texts.vehicle}, ${parseObject(event.description)?.['text'] ?? ''}`;
    case KIND.face:
      return `${texts.face}, ${event.state ?? ''}`;
    case KIND.voice:
      return String(parseObject(event.description)?.['text_normalized'] ?? '');
    case KIND.analytics:
      // Needs no test for a payload as actions do: the function has its own answer for events
      // without one.
      return getStructuredEventDescription(event, zones, texts);
    default:
      return deviceLine(event, zones, texts);
  }
}

function deviceLine(event: EventRecord, zones: readonly EventZone[], texts: Texts): string {
  const { device_function: func, device } = event;
  const state = event.state ?? '';
  if (func?.device) {
    // A code without a text of its own shows name and state, as in "Level 7"; without a code the
    // zone stands alone.
    const what = func.code && (textOf(texts, func.code) ?? `${func.name ?? ''} ${state}`);
    return [zoneName(func.device, zones), what].filter(Boolean).join(', ');
  }
  if (device)
    return [getEventZoneName(event, zones), textOf(texts, state) ?? state].filter(Boolean).join(', ');
  // Critical events leave their description out of the line, but the blank after the state stays.
  return `${state} ${event.kind === KIND.critical ? '' : (event.description ?? '')}`;
}

/**
 * The order decides, as the first filled field is taken: actions prefer their message, the others
 * their title.
 */
const LINE_OF_ACTION = ['message', 'summary', 'description', 'title'];
const LINE_OF_OTHERS = ['title', 'message', 'summary', 'description'];
const WHAT = ['event_type', 'type', 'event', 'action'];
const ABOUT = ['object', 'label', 'name', 'state'];
export const DURATIONS = ['duration', 'duration_sec', 'duration_seconds'];
const BY = ['source', 'provider', 'integration', 'plugin'];

const isText = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';

export function getStructuredEventDescription(
  event: EventRecord,
  zones: readonly EventZone[],
  texts: Texts,
): string {
  const payload = getEventPayload(event);
  // Without a payload the raw content is the line: a description of "[1]" is shown as "[1]".
  if (!payload) return String(event.value || event.description || texts.analytics);
  // Puts the zone in front for actions; the lines of other kinds pass unchanged.
  const titled = (line: string) => formatStructuredEventListTitle(event, line, zones);

  if (event.kind === KIND.action) {
    const { schema, action, source, characteristic } = payload;
    if (schema === 'automation_event.v1' && isText(action)) {
      // The zone goes first so that "Lamp: on (Hall)" becomes "Lamp: on", and then the device's
      // name is cut, which leaves "on". An event without a device name would have ": " as its
      // prefix, so nothing is cut then.
      const line = withoutZone(action.trim(), getEventZoneName(event, zones));
      const name = `${deviceNameOf(event)}: `;
      return titled(name !== ': ' && line.startsWith(name) ? line.slice(name.length) : line);
    }
    if (source === 'homekit' && typeof characteristic === 'string') {
      return titled(
        [getHomeKitEventAction(characteristic, event, texts), 'HomeKit'].filter(Boolean).join(', '),
      );
    }
  }

  // Stops at the first filled field, even if that holds an object; the fields after it are then
  // not tried.
  const first = (fields: string[]) => fields.map((field) => payload[field]).find(isEventDetailValue);
  const line = first(event.kind === KIND.action ? LINE_OF_ACTION : LINE_OF_OTHERS);
  if (isEventDetailValue(line) && typeof line !== 'object') return titled(String(line));

  const duration = first(DURATIONS);
  // At most one value from each group, in this order: event "fall", object 0, duration 125 and
  // plugin "eye" give "fall, 0, 2 min 5 sec, eye". Objects are dropped, as they would print as
  // "[object Object]".
  const parts = [
    first(WHAT),
    first(ABOUT),
    isEventDetailValue(duration) && typeof duration !== 'object'
      ? formatEventDuration(duration, texts)
      : null,
    first(BY),
  ].filter((part) => isEventDetailValue(part) && typeof part !== 'object');
  return parts.length ? titled(parts.join(', ')) : String(event.value || texts.analytics);
}

/** Automatic actions begin with their zone, which their line may name once more at its end. */
export function formatStructuredEventListTitle(
  event: EventRecord,
  line: string,
  zones: readonly EventZone[],
): string {
  const zone = event.kind === KIND.action && getEventZoneName(event, zones);
  return zone ? `${zone}, ${withoutZone(line, zone)}` : line;
}

/** Without "(zone)" and the blanks before it. */
function withoutZone(line: string, zone: string): string {
  // An empty zone would make the separator "()" and cut empty brackets out of the line.
  if (!zone) return line;
  // Cuts out every mention, not just the last: "a (Hall) b" is split into "a " and " b" and joined
  // as "a b".
  const [first, ...rest] = line.split(`(${zone})`);
  return rest.reduce((text, part) => text.trimEnd() + part, first);
}

export const deviceNameOf = (event: EventRecord): string =>
  event.device_function?.device?.name || event.device?.name || '';

const ON = ['on', 'true', 'power on', 'включить'];
const OFF = ['off', 'false', 'power off', 'выключить'];

export function getHomeKitEventAction(characteristic: string, event: EventRecord, texts: Texts): string {
  const raw = event.state ?? '';
  // The lists above are in lower case, so the state is compared that way; the line at the end
  // prints it as it came.
  const state = String(raw).trim().toLowerCase();
  const { code = '', name } = event.device_function ?? {};
  if (characteristic === 'On') {
    if (ON.includes(state)) return texts.power_on;
    if (OFF.includes(state)) return texts.power_off;
  }
  const isMode = /^mode(_\d+)?$/.test(code);
  // 2 and 1 mean open and closed for the codes "mode" and "mode_" with a number; under other codes
  // they decide nothing.
  const opens = ON.includes(state) || (isMode && state === '2');
  const closes = OFF.includes(state) || (isMode && state === '1');
  if (opens || closes) {
    if (characteristic === 'TargetDoorState' || characteristic === 'TargetPosition')
      return opens ? texts.command_open : texts.command_close;
    if (characteristic === 'LockTargetState') return opens ? texts.command_unlock : texts.command_lock;
  }
  // Reached by other characteristics and by states that none of the lists knows: the code's text
  // if there is one, otherwise the best name at hand with the state.
  return textOf(texts, code) ?? [name || code || characteristic, raw].filter(Boolean).join(' ');
}

// ——— the raw description

/** Of "info" events a sentence with the old and the new value; of all others what the hub wrote. */
export function getDescription(event: EventRecord, texts: Texts): string {
  const raw = event.description ?? '';
  // Other kinds are not parsed, so their JSON comes back as the hub wrote it.
  const change = event.kind === KIND.info ? parseObject(raw) : null;
  const sentence = change && textOf(texts, String(change['type']));
  if (!sentence) return raw;
  // The replacement is a function because a plain text would have patterns like "$&" expanded. An
  // empty or missing value leaves its placeholder in the sentence.
  return ['old_value', 'new_value'].reduce(
    (text, field) => (change[field] ? text.replace(`:${field}`, () => String(change[field])) : text),
    sentence,
  );
}
