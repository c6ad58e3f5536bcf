/*
 * Turns the journal's filter into a form and into a query for the hub. filterInputs describes the
 * fields, whose names are the keys of EventFilter, and leaves the lists of users, rooms and
 * devices empty; userOptions, roomOptions and fillDevices make the choices for them. showFieldsOf
 * then hides the fields that do not belong to the chosen kind, changing the descriptors in place.
 * A filled EventFilter goes to eventsQuery for the request and to isNarrowed for the question
 * whether it leaves anything out.
 */
import type { LocalizationDictionary } from '../../assets/texts';
import { dateText } from '../../core/helpers/dates';
import { isEmpty } from '../../core/helpers/is-empty';
import type { PeriodRange } from '../../core/helpers/period';
import { sortByZoneThenTitle } from '../../core/helpers/sort';
import type { Room } from '../../core/records/home';
import type { HubUser } from '../../core/records/catalogue';
import type { InputDescriptor, SelectOption } from '../../ui-kit/base/forms';
import { EVENT_KINDS, FILTER_KINDS, hasPictures, KIND } from './event-kinds';

/** What the journal is narrowed by; an empty text is nothing. */
export interface EventFilter {
  user_id?: unknown;
  kind?: unknown;
  state?: unknown;
  text?: unknown;
  zone_id?: unknown;
  /**
   * One id or a list of them; a list is sent as one parameter, joined by commas.
   */
  device_id?: unknown;
  date?: PeriodRange | '' | null;
  /**
   * Counted from 1 to 24 by the end of the hour: 1 is 00:00 to 01:00. No hour is 0, so a plain
   * truth test can tell whether one is chosen.
   */
  hours?: number | '' | null;
  /**
   * Concerns the display, like "autoload": neither is sent to the hub nor counts as narrowing.
   */
  seconds?: boolean | '';
  autoload?: boolean | '';
}

/**
 * Date and hours are absent because eventsQuery combines them into "start" and "finish".
 */
const SENT = ['user_id', 'kind', 'state', 'text', 'zone_id', 'device_id'] as const;
const DETECTIONS = ['person', 'car', 'cat', 'dog'] as const;
const VOICE_RESULTS = [
  'command',
  'profile_deleted',
  'identify_success',
  'identify_unknown',
  'identify_error',
  'enroll_success',
  'enroll_error',
] as const;

/** Whether some events are left out. */
export const isNarrowed = ({ seconds: _, autoload: __, ...fields }: EventFilter): boolean =>
  Object.values(fields).some((value) => (Array.isArray(value) ? value.length > 0 : !isEmpty(value)));

/** The filter as the hub reads it. Days and hours are those of this device. */
export function eventsQuery(filter: EventFilter, now = new Date()): string {
  // Every parameter brings its own "&", so the result has to follow a query that has already
  // begun.
  let query = '';
  const add = (name: string, value: unknown) => (query += `&${name}=${encodeURIComponent(String(value))}`);
  // The kind 0 is sent, as it is not empty here. An emptied list is sent too, as "device_id=",
  // though isNarrowed does not count it.
  for (const name of SENT) if (!isEmpty(filter[name])) add(name, filter[name]);

  const { date, hours } = filter;
  // An hour without a date means that hour of today.
  const start = date ? new Date(date.start) : hours ? now : null;
  if (!start) return query;
  if (hours) {
    // The Date constructor carries hour 24 over to midnight of the next day: hours 24 on 2 May
    // runs from 23:00 to 00:00 on 3 May. With a period and an hour, the first day alone is asked
    // for.
    const at = (hour: number) => new Date(start.getFullYear(), start.getMonth(), start.getDate(), hour);
    add('start', dateText(at(hours - 1), 'yyyy-MM-dd HH:mm'));
    add('finish', dateText(at(hours), 'yyyy-MM-dd HH:mm'));
  } else {
    add('start', dateText(start, 'yyyy-MM-dd'));
    if (date && date.finish) add('finish', dateText(new Date(date.finish), 'yyyy-MM-dd'));
  }
  return query;
}

interface FilterSources {
  lcl: LocalizationDictionary;
  /** Several devices can be chosen. */
  multi: boolean;
}

/** The fields of the filter; both "state" fields share one value. Users, rooms and devices are still to come. */
export function filterInputs({ lcl, multi }: FilterSources): InputDescriptor[] {
  const { main, events, users } = lcl;
  // Each id is both the state to filter by and the key of its text.
  const named = (keys: readonly (keyof typeof events)[]) => keys.map((id) => ({ id, title: events[id] }));
  const two = (hour: number) => String(hour).padStart(2, '0');
  return [
    { name: 'user_id', type: 'select', title: users.user, items: [] },
    {
      name: 'kind',
      type: 'select',
      title: main.type,
      items: FILTER_KINDS.map((id) => {
        const { title, filterIcon } = EVENT_KINDS[id];
        return { id, title: events[title], icon: filterIcon };
      }),
    },
    { name: 'state', type: 'select', title: main.detection_type, items: named(DETECTIONS), for: KIND.camera },
    { name: 'state', type: 'select', title: main.voice_type, items: named(VOICE_RESULTS), for: KIND.voice },
    { name: 'zone_id', type: 'select', title: main.zone, items: [] },
    { name: 'device_id', type: 'select', title: main.device, multi, items: [] },
    { name: 'date', type: 'calendar', title: main.period, optional: true },
    {
      name: 'hours',
      type: 'select',
      title: main.hours,
      items: Array.from({ length: 24 }, (_, hour) => ({
        id: hour + 1,
        title: `${two(hour)}:00 - ${two(hour)}:59`,
      })),
    },
    { name: 'text', type: 'text', title: main.license_plate, for: KIND.vehicle },
    { name: 'seconds', type: 'checkbox', title: main.show_seconds },
    { name: 'autoload', type: 'checkbox', title: main.autoload },
  ];
}

/** Some fields belong to one kind only. */
export function showFieldsOf(kind: unknown, inputs: readonly InputDescriptor[]): void {
  // The comparison is strict, so the kind must be a number; without one every field bound to a
  // kind is hidden. Fields without "for" keep what they have.
  for (const input of inputs) if (input['for'] !== undefined) input.hidden = input['for'] !== kind;
}

export const userOptions = (users: readonly HubUser[]): SelectOption[] =>
  users.map(({ id, name, login }) => ({ id, title: name || login }));

/**
 * Sorting works on the new array that map returns, so the caller's rooms keep their order.
 */
export const roomOptions = (rooms: readonly Room[], roomTitle: (room: Room) => string): SelectOption[] =>
  rooms
    .filter((room) => !room.is_parent && room.title)
    .map((room) => ({ id: room.id, title: roomTitle(room) }))
    .sort((a, b) => a.title.localeCompare(b.title));

/** The devices of a room, or with their rooms those of all; for pictures only the cameras. */
export function fillDevices(
  rooms: readonly Room[],
  roomTitle: (room: Room) => string,
  { zone_id, kind }: EventFilter,
): SelectOption[] {
  // True for the kinds 7, 12 and 13; a kind given as text does not narrow the devices.
  const onlyCameras = typeof kind === 'number' && hasPictures(kind);
  const options = rooms
    .filter(({ id }) => isEmpty(zone_id) || id === zone_id)
    .flatMap((room) =>
      (room.devices ?? [])
        .filter(({ functions }) => !onlyCameras || functions?.some(({ type }) => type === 'camera'))
        .map(({ device_id, title, icon }) => ({
          id: device_id,
          title: isEmpty(zone_id) ? `${title} (${roomTitle(room)})` : title,
          icon,
          zone_name: roomTitle(room),
        })),
    );
  return sortByZoneThenTitle(options);
}
