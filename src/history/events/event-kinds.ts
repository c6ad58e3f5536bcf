import type { LocalizationDictionary } from '../../assets/texts';

type EventText = keyof LocalizationDictionary['events'];

interface EventKind {
  /** Names the kind in the filter and above an event's details. */
  title: EventText;
  /** In the filter; a kind without one cannot be filtered by. */
  filterIcon?: string;
  icon: string;
  classes: string[];
}

const DETAILS = 'event_details';

/** The kinds as the hub numbers them. */
export const EVENT_KINDS: readonly EventKind[] = [
  { title: 'action', filterIcon: 'footer-automation', icon: 'footer-automation', classes: ['action'] },
  { title: 'manual', filterIcon: 'settings-profile', icon: 'settings-profile', classes: ['manual'] },
  { title: 'critical', filterIcon: 'error', icon: 'error', classes: ['critical'] },
  { title: 'event', filterIcon: 'footer-events', icon: 'footer-events', classes: ['event'] },
  { title: 'info', filterIcon: 'light', icon: 'footer-events', classes: ['info'] },
  { title: 'new_device', filterIcon: 'plus', icon: 'plus', classes: ['info'] },
  { title: 'delete_device', filterIcon: 'delete', icon: 'delete', classes: ['info'] },
  { title: 'vehicle', filterIcon: 'vehicle', icon: 'vehicle', classes: [] },
  { title: DETAILS, icon: 'delete', classes: ['info'] },
  { title: DETAILS, icon: 'plus', classes: ['info'] },
  { title: DETAILS, icon: 'delete', classes: ['info'] },
  { title: 'hand', filterIcon: 'hand', icon: 'hand', classes: ['hand'] },
  { title: 'camera', filterIcon: 'camera', icon: 'footer-events', classes: ['camera'] },
  { title: 'face', filterIcon: 'multisensor', icon: 'settings-profile', classes: ['face', 'camera'] },
  { title: 'voice', filterIcon: 'mic', icon: 'footer-events', classes: ['voice'] },
  { title: 'analytics', filterIcon: 'settings-stats', icon: 'settings-stats', classes: ['analytics'] },
];

export const KIND = {
  action: 0,
  manual: 1,
  critical: 2,
  info: 4,
  newDevice: 5,
  deleteDevice: 6,
  vehicle: 7,
  camera: 12,
  face: 13,
  voice: 14,
  analytics: 15,
} as const;

/** These come from a camera, with pictures of what it saw. */
export const hasPictures = (kind: number): boolean =>
  kind === KIND.vehicle || kind === KIND.camera || kind === KIND.face;

/** What the filter offers, in its order. */
export const FILTER_KINDS = [0, 1, 11, 7, 12, 13, 14, 15, 2, 3, 4, 5, 6];

export function getEventKindTitle(kind: number, texts: LocalizationDictionary['events']): string {
  return texts[EVENT_KINDS[kind]?.title ?? DETAILS];
}

const VOICE_ICONS: Record<string, string> = { command: 'mic', command_error: 'error' };
const SEEN_ICONS: Record<string, string> = { person: 'settings-profile', car: 'vehicle' };

export function eventIcon(kind: number, state: string | null | undefined): string {
  const icons = kind === KIND.voice ? VOICE_ICONS : hasPictures(kind) ? SEEN_ICONS : {};
  const own = state && Object.hasOwn(icons, state) ? icons[state] : undefined;
  return own ?? EVENT_KINDS[kind]?.icon ?? 'footer-events';
}

interface Judged {
  kind: number;
  forbidden?: boolean;
  analyticsSeverity?: string;
}

/** The flags that give the icon its colour; where two of them have one, the style sheet says which wins. */
export function eventClasses({ kind, forbidden, analyticsSeverity }: Judged): Record<string, boolean> {
  const flags = [...(EVENT_KINDS[kind]?.classes ?? ['info'])];
  if (forbidden !== undefined) flags.push(forbidden ? 'forbidden' : 'permitted');
  else if (kind === KIND.vehicle) flags.push('info');
  if (analyticsSeverity)
    flags.push(`analytics${analyticsSeverity[0].toUpperCase()}${analyticsSeverity.slice(1)}`);
  return Object.fromEntries(flags.map((flag) => [flag, true]));
}
