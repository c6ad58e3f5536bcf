/*
 * Describes the form that chooses which statistics are shown, keeps its fields in step with the
 * view, and reads and stores the choice. The rules of a view decide which fields it has, which
 * types it knows and which devices it can show. A stored filter is checked only for its shape when
 * read; followView is what fits type and devices to the view, and it also fills the lists that
 * statsInputs leaves empty.
 */
import type { LocalizationDictionary } from '../../assets/texts';
import { periodRange } from '../../core/helpers/period';
import type { RoomDevice } from '../../core/records/home';
import type { InputDescriptor, SelectOption } from '../../ui-kit/base/forms';
import type { FormGroup } from '@angular/forms';
import type { StorageService } from '../../core/store/storage.service';
import type { UiService } from '../../core/ui/ui.service';
import { isStatsView, STATS_VIEWS, viewRules, type StatsFilter, type StatsView } from './stats-records';

type Home = Pick<UiService, 'lcl' | 'rooms' | 'getRoomTitle'>;

/** What each view can be narrowed by. */
export function statsInputs({ main, stats, devices }: LocalizationDictionary): InputDescriptor[] {
  return [
    {
      name: 'view',
      type: 'select',
      title: main.view,
      required: true,
      items: (Object.keys(STATS_VIEWS) as StatsView[]).map((id) => ({ id, title: stats[id] })),
    },
    { name: 'date', type: 'calendar', title: main.period },
    { name: 'type', type: 'select', title: main.type, required: true, items: [] },
    {
      name: 'group',
      type: 'select',
      required: true,
      title: main.group,
      items: [
        { id: 'days', title: devices.by_days },
        { id: 'hours', title: devices.by_hours },
        { id: 'none', title: devices.none },
      ],
    },
    { name: 'device', type: 'select', title: main.device, multi: true, items: [] },
  ];
}

/**
 * A view without a graphKind matches no device; the first test also keeps functions that have no
 * kind from matching it.
 */
const hasGraph = ({ functions }: RoomDevice, kind: number | undefined): boolean =>
  kind !== undefined && Boolean(functions?.some((func) => func.view === 'graph' && func.kind === kind));

/** The devices that a view can show, each once. */
export function deviceOptions(view: StatsView, ui: Home): SelectOption[] {
  const { graphKind } = viewRules(view);
  const options = new Map<string, SelectOption>();
  for (const room of ui.rooms) {
    for (const device of room.devices ?? []) {
      // A device that stands in several rooms is listed once, with the title of the first of them.
      if (!hasGraph(device, graphKind) || options.has(device.ident)) continue;
      options.set(device.ident, { id: device.ident, title: `${device.title} (${ui.getRoomTitle(room)})` });
    }
  }
  return [...options.values()];
}

/**
 * Keyed by the first type of a view's list, so a list that begins with another type needs an entry
 * here.
 */
const LAST_RESORT: Record<string, string> = { rooms: 'types', day: 'week' };

/** The type that a view falls back on when it does not know the chosen one. */
export function typeFor(view: StatsView, type: string): string {
  const { types } = viewRules(view);
  // Going from categories to periods turns "types" into "week", and going back turns "week" into
  // "types". Views without types keep the value for later.
  return !types || types.includes(type) ? type : LAST_RESORT[types[0]];
}

export function typeOptions(
  view: StatsView,
  { stats, devices }: LocalizationDictionary,
): SelectOption[] | null {
  const titles: Record<string, string> = {
    rooms: devices.by_rooms,
    types: devices.by_types,
    day: stats.day,
    week: stats.week,
    month: stats.month,
  };
  // Null, not an empty list, tells followView to leave the present items alone.
  return viewRules(view).types?.map((id) => ({ id, title: titles[id] })) ?? null;
}

/** The other fields follow the view: which of them there are, and what they offer. */
export function followView(form: FormGroup, inputs: readonly InputDescriptor[], ui: Home): void {
  const { view, type, device } = form.value as StatsFilter;
  if (!isStatsView(view)) {
    // This patch emits, so a listener on the form's changes gets another turn with a known view;
    // the rest is left to that turn.
    form.patchValue({ view: 'electricity' });
    return;
  }
  // The rules do not list the view itself; without adding it the select would be hidden.
  const fields: string[] = ['view', ...viewRules(view).fields];
  const devices = deviceOptions(view, ui);
  const types = typeOptions(view, ui.lcl);
  for (const input of inputs) {
    input.hidden = !fields.includes(input.name);
    if (input.name === 'device') input.items = devices;
    if (input.name === 'type' && types) input.items = types;
  }
  // Drops devices that the new view cannot show: of a and b, only b stays if a lacks the graph.
  // Null is kept, as it means that nobody has chosen yet.
  const known = Array.isArray(device)
    ? device.filter((ident) => devices.some(({ id }) => id === ident))
    : device;
  // Silent, as otherwise a listener that calls this function would be set off again by its own
  // change.
  form.patchValue({ type: typeFor(view, type), device: known }, { emitEvent: false });
}

/**
 * The date is left out, so a visit starts with a fresh period. The names are part of the storage
 * keys; renaming one loses what was stored under it.
 */
const STORED = ['view', 'type', 'group', 'device'] as const;
const key = (name: string): string => `stats_filter_${name}`;

/** What was chosen last on this hub, of this month. */
export async function readFilter(storage: StorageService): Promise<StatsFilter> {
  // Each read has its own catch, so one that fails falls back to its default and the others still
  // count.
  const values = await Promise.all(
    STORED.map((name) => storage.getServerObject(key(name)).catch(() => null)),
  );
  // Taken by position, so this must follow the order of STORED.
  const [view, type, group, device] = values;
  return {
    view: isStatsView(view) ? view : 'electricity',
    date: periodRange(2, new Date()),
    type: typeof type === 'string' ? type : 'types',
    group: typeof group === 'string' ? group : 'days',
    device: Array.isArray(device) ? device : null,
  };
}

export async function storeFilter(storage: StorageService, filter: StatsFilter): Promise<void> {
  // Rejects as soon as one write fails, though the others have been started and may still succeed.
  await Promise.all(STORED.map((name) => storage.setServerObj(key(name), filter[name])));
}
