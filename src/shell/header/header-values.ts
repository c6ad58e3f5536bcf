import type { DeviceFunction, Room, RoomDevice } from '../../core/records/home';
import type { LiveDevice, Summary } from '../../core/records/live';

export interface HeaderSummaryValue {
  id: string;
  value: number;
  measure: string;
  /** The reading shows where the header has more room than this. */
  threshold: number;
}

export interface HeaderQuickToggle {
  id: string;
  icon?: string;
  title: string;
  active: boolean;
  device: RoomDevice;
  func: DeviceFunction;
}

const SECTIONS: Record<string, { step: number; threshold: number }> = {
  temperature: { step: 0.1, threshold: 96 },
  humidity: { step: 1, threshold: 190 },
  co2: { step: 1, threshold: 311 },
};

/** Rounds down; a sum such as 10.699999 of three times 10.7 is meant as 10.7. */
function roundDown(value: number, step: number): number {
  const digits = step < 1 ? 1 : 0;
  return Number((Math.floor(value / step + 1e-6) * step).toFixed(digits));
}

/** The home's climate in three numbers: the averages of the readings that the hub marks for the header. */
export function headerValues(summary: Summary | null | undefined): HeaderSummaryValue[] {
  return (summary?.info ?? []).flatMap((section) => {
    const rule = Object.hasOwn(SECTIONS, section.id) ? SECTIONS[section.id] : undefined;
    const readings = (section.values ?? []).filter(
      ({ toolbar, value }) => toolbar && Number.isFinite(parseFloat(String(value))),
    );
    if (!rule || readings.length === 0) return [];
    const sum = readings.reduce((total, { value }) => total + parseFloat(String(value)), 0);
    return {
      id: String(section.id),
      value: roundDown(sum / readings.length, rule.step),
      measure: readings.at(-1)?.measure ?? '',
      threshold: rule.threshold,
    };
  });
}

/** How much room the readings have in a window of this width. */
export function maxValuesWidth(windowWidth: number): number {
  if (windowWidth >= 1140) return 312;
  if (windowWidth > 870) return 191;
  return windowWidth > 570 ? 97 : 0;
}

/** Functions that the hub wants within reach: one a device. Those that are there stay the same objects. */
export function quickToggles(
  known: readonly HeaderQuickToggle[],
  rooms: readonly Room[],
  live: readonly LiveDevice[],
): HeaderQuickToggle[] {
  const toggles = new Map<string, HeaderQuickToggle>();
  for (const device of rooms.flatMap((room) => room.devices)) {
    const func = device.functions?.find((item) => item['leftMenu']);
    if (!func || toggles.has(device.ident)) continue;
    const isNamedAfterDevice = device.icon === 'night' || device.icon === 'security';
    const title = isNamedAfterDevice ? device.title : [func.title].flat().join(' ');
    const status = live.find(({ ident }) => ident === device.ident)?.status;
    const toggle = known.find(({ id, device: old }) => id === device.ident && old === device) ?? {
      id: device.ident,
      active: Boolean(status?.['power']),
      device,
    };
    toggles.set(
      device.ident,
      Object.assign(toggle, { icon: device.icon, title: title || device.title, func }),
    );
  }
  return [...toggles.values()];
}
