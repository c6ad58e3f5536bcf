/*
 * Turns the info functions of a device into the short list of readings on its tile.
 * deviceCharacteristics picks the visible ones, readingsOf walks their parallel arrays, where one
 * index ties value, type, title, measure and model together, and valueText makes the words.
 * Repeated keys are then dropped, and the rest is sorted by rank and cut to SHOWN.
 */
import type { LocalizationDictionary } from '../../assets/texts';
import { formatStatsValue } from '../../core/helpers/stats-value';
import { ownerIdent } from '../../core/home/command-template';
import { isInfo } from '../../core/home/device-folding';
import { readingOwner } from '../../core/home/live-readers';
import type { DeviceFunction, RoomDevice } from '../../core/records/home';

/** One reading on a tile. */
export interface TileCharacteristic {
  /** Tells the reading apart across refreshes. */
  key: string;
  title: string;
  value: string;
  caption?: string;
}

/** What a tile shows, the most useful first. */
const RANKS = [
  'power_load',
  'temperature',
  'humidity',
  'co2',
  'p2',
  'lastMotion',
  'lastLeak',
  'water_usage',
  'display_water_usage',
  'lastOpen',
  'street_temperature',
  'cpu_temperature',
  'balance',
  'gigabytes_free',
  'title',
];
const SHOWN = 6;
/**
 * Takes a decimal or hex number off the end, so temperature_2 ranks as temperature; co2 has no
 * underscore and stays whole.
 */
const NUMBERED = /_(\d+|0x[0-9a-f]+)$/i;

/**
 * Here 0 and false count as readings, while null, NaN, infinities and blank strings do not.
 */
const isReadable = (value: unknown): boolean =>
  typeof value === 'boolean' ||
  (typeof value === 'number' && Number.isFinite(value)) ||
  (typeof value === 'string' && value.trim() !== '');

/** A reading in words; numbers keep their unit. */
export function valueText(value: unknown, measure: string | undefined, lcl: LocalizationDictionary): string {
  if (measure === 'boolean') return value ? lcl.deviceTile.on : lcl.deviceTile.off;
  return formatStatsValue({ values: [value], measures: [measure] }, 0).trim();
}

function readingsOf(device: RoomDevice, func: DeviceFunction, lcl: LocalizationDictionary) {
  const titles: Partial<Record<string, string>> = lcl.parameters;
  return (func.values ?? []).flatMap((value, index) => {
    // A missing type becomes an empty string, which has no rank, so its value is left out.
    const type = func.types?.[index] ?? '';
    const baseType = type.replace(NUMBERED, '');
    const priority = RANKS.indexOf(baseType);
    if (priority < 0 || !isReadable(value)) return [];

    const caption = baseType === 'lastMotion' ? lcl.deviceTile.lastMotion : undefined;
    const given = (func.displayTitles ?? func.titles)?.[index]?.trim();
    // A title that is blank after trimming gives way to the caption, then to the dictionary's word
    // for the base type.
    const title = given || caption || titles[baseType];
    const text = valueText(value, func.measures?.[index], lcl);
    if (!title || !text) return [];

    const source = readingOwner(func, index, ownerIdent(device, func));
    const model = func.models?.[index];
    // With a model, functions that report the same path for the same source share a key. Without
    // one, the full type keeps temperature_1 and temperature_2 apart.
    const key = model ? model.replace(':ident', source) : `${source}:${type}:${title}`;
    return { key, title, value: text, caption, priority };
  });
}

/** The device's readings, ranked; the same value is shown once. */
export function deviceCharacteristics(device: RoomDevice, lcl: LocalizationDictionary): TileCharacteristic[] {
  const infos = (device.functions ?? []).filter((func) => isInfo(func) && !func.hidden);
  const readings = new Map<string, TileCharacteristic & { priority: number }>();
  for (const reading of infos.flatMap((func) => readingsOf(device, func, lcl))) {
    // The first one stays, so the order of the functions decides whose title is shown.
    if (!readings.has(reading.key)) readings.set(reading.key, reading);
  }
  // Sorting comes before the cut, so the lowest ranks fall out. The sort is stable: equal ranks
  // keep the order of the functions.
  return [...readings.values()].sort((a, b) => a.priority - b.priority).slice(0, SHOWN);
}
