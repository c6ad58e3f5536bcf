import type { LocalizationDictionary } from '../../assets/texts';
import { dateText } from '../../core/helpers/dates';
import { soundRecords } from '../../core/records/intake';
import { readDate } from './event-dates';
import { eventClasses, eventIcon, hasPictures, KIND } from './event-kinds';
import type { EventHolder, EventPage, EventRecord, EventZone } from './event-records';
import {
  deviceNameOf,
  getEvent,
  getEventPayload,
  hasDetails,
  normalizeEventSeverity,
  parseObject,
} from './event-texts';

export interface EventLook {
  texts: Pick<LocalizationDictionary, 'events' | 'main'>;
  /** Times show their seconds. */
  seconds: boolean;
}

/** Rows come in one after another, and begin anew with this one. */
const WAVE = 25;

/** Waits for somebody to read it. */
export const isUnreadReadableEvent = (event: EventRecord): boolean =>
  event.is_readable === true && event.is_read !== true;

export const getUnreadReadableEventIds = (events: readonly EventRecord[]): number[] =>
  events.filter(isUnreadReadableEvent).map(({ id }) => id);

/** Adds a page to what is shown, and gives every event what its row prints. */
export function mergeEvents(reply: EventPage, holder: EventHolder, look: EventLook): void {
  const page = { ...reply, items: soundRecords(reply.items), zones: soundRecords(reply.zones ?? []) };
  if (holder.events) addPage(holder.events, page);
  else holder.events = page;

  const { items, zones = [] } = holder.events;
  let come = 0;
  const dateOf = dateNames(look.texts.main);
  items.forEach((event, index) => {
    event.delay ??= `${((come++ % WAVE) * 5) / 100}s`;
    decorate(event, zones, look);
    event.visibleDate = dateOf(event);
    event.dateVisible = event.visibleDate !== items[index - 1]?.visibleDate;
  });
}

export interface EventDay {
  /** The same day may come twice: what nobody has read stands above the rest. */
  key: string;
  date: string;
  events: EventRecord[];
}

/** The list as it is drawn: a panel for each date. */
export function eventDays(events: readonly EventRecord[]): EventDay[] {
  const days: EventDay[] = [];
  const times = new Map<string, number>();
  for (const event of events) {
    if (event.dateVisible) {
      const date = event.visibleDate ?? '';
      times.set(date, (times.get(date) ?? 0) + 1);
      days.push({ key: `${date} ${times.get(date)}`, date, events: [] });
    }
    days.at(-1)?.events.push(event);
  }
  return days;
}

function addPage(list: EventPage, { page, pages, items, zones }: EventPage): void {
  Object.assign(list, { page, pages });
  // Somebody may have named them anew.
  if (zones?.length) list.zones = zones;
  const known = new Map(list.items.map((event) => [event.id, event]));
  for (const event of items) {
    const listed = known.get(event.id);
    if (listed) {
      const { updated_at, state, description, value, is_readable, is_read } = event;
      Object.assign(listed, { updated_at, state, description, value, is_readable, is_read });
      // A device that is no more keeps its name here.
      if (event.device) listed.device = event.device;
      if (event.device_function) listed.device_function = event.device_function;
    } else {
      list.items.push(event);
      known.set(event.id, event);
    }
  }
  list.items.sort(
    (a, b) =>
      Number(isUnreadReadableEvent(b)) - Number(isUnreadReadableEvent(a)) ||
      Number(b.created_at > a.created_at) - Number(b.created_at < a.created_at),
  );
}

function decorate(event: EventRecord, zones: readonly EventZone[], { texts, seconds }: EventLook): void {
  const time = (value: unknown) => {
    const date = readDate(value);
    return date ? dateText(date, seconds ? 'HH:mm:ss' : 'HH:mm') : '';
  };
  event.createdTime = time(event.created_at);
  event.updatedTime = time(event.updated_at);
  event.deviceName = deviceNameOf(event);
  event.desc = getEvent(event, zones, texts.events);
  event.details = hasDetails(event);
  readPictures(event);
  if (event.kind === KIND.analytics)
    event.analyticsSeverity = normalizeEventSeverity(getEventPayload(event)?.severity);
  event.class = eventClasses(event);
  event.icon = eventIcon(event.kind, event.state);
}

/** What the description tells of pictures, a clip, and whom or what they show. */
function readPictures(event: EventRecord): void {
  const object = parseObject(event.description);
  if (!object) return;
  const { images, text, mark, model, color, video, parent, id, forbidden } = object as Partial<EventRecord>;
  Object.assign(event, { text, mark, model, color });
  event.images = Array.isArray(images) ? images.filter((path) => typeof path === 'string') : undefined;
  if (!hasPictures(event.kind)) return;
  if (video) Object.assign(event, { video, parent, ident: id });
  if (event.kind !== KIND.camera && typeof forbidden === 'boolean') event.forbidden = forbidden;
}

/** "Today" and "Yesterday", for the others their date. */
function dateNames({ today, yesterday }: LocalizationDictionary['main']): (event: EventRecord) => string {
  const now = new Date();
  const before = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  const name = (date: Date) => dateText(date, 'dd.MM.yyyy');
  const names = new Map([
    [name(now), today],
    [name(before), yesterday],
  ]);
  return ({ updated_at, created_at }) => {
    const date = readDate(updated_at) ?? readDate(created_at);
    const text = date ? name(date) : '';
    return names.get(text) ?? text;
  };
}
