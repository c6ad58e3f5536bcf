/*
 * Turns the hub's report on a thermostat's equipment into a short text, a tooltip and a warning
 * for each channel. EquipmentCache.of() picks the channel's entry, judges the report's age and, if
 * an input has changed, calls summarize(). That first reduces the devices to one state with
 * counts, then words the label, and last the tooltip, which repeats the label. The cache holds the
 * only lasting state; everything else is computed from its arguments.
 */
import { textOf } from '../../assets/texts/look-up';
import { equipmentTitle, type HubText } from '../../core/helpers/hub-text';
import type { ChannelKey } from './channels';

/** What the hub tells of the valves, dampers and machines that work for a thermostat. */
export interface ClimateEquipmentReport {
  version: number;
  source: string;
  /** ms */
  updatedAt: number;
  channels: Partial<Record<ChannelKey, ClimateEquipmentChannel>>;
}

export interface ClimateEquipmentChannel {
  /** "valve" and "damper" have positions, everything else is on or off. */
  kind: string;
  devices: ClimateEquipmentDevice[];
}

export interface ClimateEquipmentDevice {
  ident: string;
  title?: HubText;
  state: string;
  /** Of a valve or damper, in percent. */
  position?: number;
}

type EquipmentState = 'none' | 'on' | 'off' | 'error' | 'unavailable' | 'stale' | 'unknown';

export interface ClimateEquipmentSummary {
  state: EquipmentState;
  devices: ClimateEquipmentDevice[];
  kind: string;
  /**
   * Devices that report "on"; it stays 0 when the report is stale or the thermostat unavailable.
   */
  active: number;
  /**
   * Devices that report neither "on" nor "off", or all of them when the report cannot be relied
   * on.
   */
  uncertain: number;
  warning: boolean;
  text: string;
  tooltip: string;
}

/** What the texts are made with. */
export interface EquipmentWords {
  /** The dictionary's section: its identity changes with the language. */
  texts: object;
  language: 'ru' | 'en';
  format(value: unknown, unit: string): string;
}

/**
 * Milliseconds that a report's time may lie ahead of the clock it is compared with, as two clocks
 * seldom agree exactly.
 */
const AHEAD = 60_000;
const BEHIND = 180_000;
/**
 * The text for "on" comes first, the one for "off" second. Other kinds use the general pair in
 * equipmentStateLabel().
 */
const STATE_TEXTS = new Map([
  ['valve', ['valveOpen', 'valveClosed']],
  ['damper', ['damperOpen', 'damperClosed']],
]);
/** The worst first. */
const TROUBLES = ['error', 'unavailable', 'stale', 'unknown'] as const;

const isKnown = (state: unknown): state is 'on' | 'off' => state === 'on' || state === 'off';

/**
 * Anything but a finite number is stale, so a report without a time is never taken for fresh.
 */
export const isStale = (updatedAt: unknown, now: number): boolean =>
  typeof updatedAt !== 'number' ||
  !Number.isFinite(updatedAt) ||
  updatedAt - now > AHEAD ||
  now - updatedAt > BEHIND;

/** A channel's entry in a report that this client understands. */
export function channelEntry(report: unknown, key: ChannelKey): ClimateEquipmentChannel | null {
  const { version, source, channels } = (report ?? {}) as Partial<ClimateEquipmentReport>;
  // Another version or a missing source gives null, just as a missing channel does; count() then
  // reads it as unknown.
  return (version === 1 && typeof source === 'string' && channels?.[key]) || null;
}

export const labelOf = (texts: object, key: string): string => textOf(texts, key) ?? key;

export function equipmentStateLabel(texts: object, state: unknown, kind: string): string {
  if (isKnown(state)) {
    const [on, off] = STATE_TEXTS.get(kind) ?? ['equipmentOn', 'equipmentOff'];
    return labelOf(texts, state === 'on' ? on : off);
  }
  // An empty state becomes "unknown", so there is a first letter to raise: "stale" leads to the
  // key equipmentStale.
  const name = typeof state === 'string' && state ? state : 'unknown';
  return labelOf(texts, `equipment${name[0].toUpperCase()}${name.slice(1)}`);
}

type Counted = Pick<ClimateEquipmentSummary, 'state' | 'devices' | 'kind' | 'active' | 'uncertain'>;

function count(entry: ClimateEquipmentChannel | null, available: boolean, stale: boolean): Counted {
  if (!entry || !Array.isArray(entry.devices)) {
    // Nothing can be counted here, so uncertain is 0; the warning comes from the state "unknown"
    // itself.
    return { state: 'unknown', devices: [], kind: 'power', active: 0, uncertain: 0 };
  }
  const { devices, kind } = entry;
  // This comes before the devices are looked at, because their last states prove nothing now.
  // Being unavailable takes precedence over being stale.
  if (!available || stale) {
    const state = available ? 'stale' : 'unavailable';
    return { state, devices, kind, active: 0, uncertain: devices.length };
  }
  const states = devices.map((device) => device?.state);
  const active = states.filter((state) => state === 'on').length;
  const uncertain = states.filter((state) => !isKnown(state)).length;
  // One device that is on decides the state, whatever the others report. With none on, the worst
  // trouble wins over "off": off, unavailable and error make "error". A state outside the list
  // counts as "unknown".
  let state: EquipmentState = 'off';
  if (!devices.length) state = 'none';
  else if (active) state = 'on';
  else if (uncertain) state = TROUBLES.find((trouble) => states.includes(trouble)) ?? 'unknown';
  return { state, devices, kind, active, uncertain };
}

/** How far valves and dampers are open on average; nothing unless all of them tell. */
function openness({ devices, kind, uncertain }: Counted): number | null {
  // One uncertain device is enough to give no average: it would speak for equipment that nobody
  // knows about.
  if ((kind !== 'valve' && kind !== 'damper') || uncertain || !devices.length) return null;
  const positions = devices.map(({ position }) => position as number);
  // A missing position fails the test for a finite number, so a single gap also leaves the label
  // without a percentage.
  const known = positions.every((position) => Number.isFinite(position) && position >= 0 && position <= 100);
  return known ? positions.reduce((sum, position) => sum + position, 0) / positions.length : null;
}

export function equipmentLabel(summary: Counted, { texts, format }: EquipmentWords): string {
  const { state, devices, kind, active, uncertain } = summary;
  const label = equipmentStateLabel(texts, state, kind);
  // A trouble is told by its name alone, without counts.
  if (!isKnown(state)) return label;
  const open = openness(summary);
  // Compared with null, so that fully closed valves still show 0 %.
  if (open !== null) {
    const percent = format(open, '%');
    return kind === 'damper' ? `${labelOf(texts, 'damper')}: ${percent}` : `${label} · ${percent}`;
  }
  const parts = [label];
  // Two devices on and one failed read "On · 2/3 · 1 unknown"; a single device needs no fraction.
  if (devices.length > 1) parts.push(`${active}/${devices.length}`);
  if (uncertain) parts.push(`${uncertain} ${labelOf(texts, 'equipmentUncertain')}`);
  return parts.join(' · ');
}

export function equipmentTooltip(
  key: ChannelKey,
  summary: Counted & { text: string },
  { texts, language, format }: EquipmentWords,
): string {
  const { state, devices, kind, text } = summary;
  const lines = [`${labelOf(texts, 'equipment')}: ${text}`];
  if (kind === 'valve' || kind === 'damper') lines.push(labelOf(texts, 'valveFeedback'));
  else if (key === 'cooling') lines.push(labelOf(texts, 'coolingFeedback'));
  for (const device of devices) {
    // An empty entry gets no line of its own, although count() has already counted it as
    // uncertain.
    if (!device) continue;
    // When the whole report is in doubt, each device shows that doubt in place of its last state,
    // and the test below then drops its position as well.
    const shown = state === 'stale' || state === 'unavailable' ? state : device.state;
    const line = `${equipmentTitle(device.title, language, device.ident)}: ${equipmentStateLabel(texts, shown, kind)}`;
    const hasPosition = device.position !== undefined && device.position !== null && isKnown(shown);
    lines.push(hasPosition ? `${line} · ${format(device.position, '%')}` : line);
  }
  return lines.join('\n');
}

export function summarize(
  key: ChannelKey,
  entry: ClimateEquipmentChannel | null,
  available: boolean,
  stale: boolean,
  words: EquipmentWords,
): ClimateEquipmentSummary {
  const counted = count(entry, available, stale);
  // Both parts are needed: "on" with one uncertain device warns by the count, a missing entry by
  // its state.
  const warning = counted.uncertain > 0 || TROUBLES.some((trouble) => trouble === counted.state);
  const text = equipmentLabel(counted, words);
  return { ...counted, warning, text, tooltip: equipmentTooltip(key, { ...counted, text }, words) };
}

/** Rows ask with every pass; their texts are made anew only when something that they say has changed. */
export class EquipmentCache {
  private readonly entries = new Map<ChannelKey, { inputs: unknown[]; summary: ClimateEquipmentSummary }>();

  of(
    key: ChannelKey,
    report: unknown,
    available: boolean,
    words: EquipmentWords,
    now = Date.now(),
  ): ClimateEquipmentSummary {
    const updatedAt = (report as ClimateEquipmentReport | null | undefined)?.updatedAt;
    const stale = isStale(updatedAt, now);
    const entry = channelEntry(report, key);
    // The age enters as the flag stale and not as the time, so passing time alone renews the texts
    // only when a limit is crossed. The format function is left out, since callers may pass a new
    // one each time; it must depend on nothing but the language.
    const inputs = [report, entry, updatedAt, available, stale, words.language, words.texts];
    const known = this.entries.get(key);
    // Object.is treats NaN as equal to itself, so an unusable time does not renew the texts with
    // every pass.
    if (known?.inputs.every((input, index) => Object.is(input, inputs[index]))) return known.summary;
    const summary = summarize(key, entry, available, stale, words);
    this.entries.set(key, { inputs, summary });
    return summary;
  }

  /**
   * To be called when another device takes over, as the entries are told apart by channel alone.
   */
  clear(): void {
    this.entries.clear();
  }
}
