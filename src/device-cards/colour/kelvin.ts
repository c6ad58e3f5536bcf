/** The colour of a glowing body, scaled to full brightness: from 1000 K up, every 100 K. */
const GLOW = `
  ff3800 ff4700 ff5300 ff5d00 ff6500 ff6d00 ff7300 ff7900 ff7e00 ff8300
  ff8a12 ff8e21 ff932c ff9836 ff9d3f ffa148 ffa54f ffa957 ffad5e ffb165
  ffb46b ffb872 ffbb78 ffbe7e ffc184 ffc489 ffc78f ffc994 ffcc99 ffce9f
  ffd1a3 ffd3a8 ffd5ad ffd7b1 ffd9b6 ffdbba ffddbe ffdfc2 ffe1c6 ffe3ca
  ffe4ce ffe6d2 ffe8d5 ffe9d9 ffebdc ffece0 ffeee3 ffefe6 fff0e9 fff2ec
  fff3ef fff4f2 fff5f5 fff6f8 fff8fb fff9fd fef9ff fcf7ff f9f6ff f7f5ff
  f5f3ff f3f2ff f0f1ff eff0ff edefff ebeeff e9edff e7ecff e6ebff e4eaff
  e3e9ff e1e8ff e0e7ff dee6ff dde6ff dce5ff dae5ff d9e3ff d8e3ff d7e2ff
  d6e1ff d4e1ff d3e0ff d2dfff d1dfff d0deff cfddff cfddff cedcff cddcff
  cfdaff cfdaff ced9ff cdd9ff ccd8ff ccd8ff cbd7ff cad7ff cad6ff c9d6ff
  c8d5ff c8d5ff c7d4ff c6d4ff c6d4ff c5d3ff c5d3ff c5d2ff c4d2ff c3d2ff
  c3d1ff`;

export const KELVIN_RGB_TABLE: ReadonlyMap<number, string> = new Map(
  GLOW.trim()
    .split(/\s+/)
    .map((digits, index) => [1000 + index * 100, `#${digits}`]),
);

export interface ColorTemperatureStep {
  value: number;
  title: string;
  /** The step is active from here up to, but not at, the end. */
  start: number;
  end: number;
}

export interface ColorTemperatureSwatch {
  value: number;
  image: string;
  start: number;
  end: number;
}

export const STEP_COUNT = 6;

const hundreds = (value: number): number => Math.floor(value / 100) * 100;

/** Names that lamp makers print on their boxes, in every language. */
function titleOf(value: number): string {
  if (value <= 2700) return 'Extra Warm White';
  if (value <= 3000) return 'Warm White';
  if (value <= 3500) return 'Standard White';
  return value <= 4000 ? 'Cool White' : 'Daylight White';
}

/** Evenly spaced values, the highest first, each with the halves of the ways to its neighbours. */
function spread(min: number, max: number, count: number) {
  const distance = (max - min) / (count - 1);
  const at = (index: number) => hundreds(min + distance * Math.min(count - 1, Math.max(0, index)));
  return Array.from({ length: count }, (_, index) => {
    const value = at(index);
    return { value, start: (value + at(index - 1)) / 2, end: (value + at(index + 1)) / 2 };
  }).reverse();
}

export const temperatureSteps = (min: number, max: number): ColorTemperatureStep[] =>
  spread(min, max, STEP_COUNT).map((step) => ({ ...step, title: titleOf(step.value) }));

export const temperatureSwatches = (
  min: number,
  max: number,
  colorOf: (kelvin: number) => string,
): ColorTemperatureSwatch[] =>
  spread(min, max, STEP_COUNT + 1).map(({ value, ...ends }) => {
    const [start, end] = [hundreds(ends.start), hundreds(ends.end)];
    return { value, start, end, image: `linear-gradient(${colorOf(end)}, ${colorOf(start)})` };
  });

/** The highest step is lit up to the very end of the scale. */
export function isActiveStep(
  value: unknown,
  { start, end }: ColorTemperatureStep,
  isHighest: boolean,
  max: number,
): boolean {
  if (typeof value !== 'number' || value < start) return false;
  return value < end || (isHighest && value <= max);
}

/** Half a step at both ends, where the scale gives its bounds. */
const MARGIN = 26;

/** The value at a height within the column, in hundredths of the range. */
export function temperatureAt(y: number, height: number, min: number, max: number): number {
  const fromTop = Math.floor((Math.max(0, Math.floor(y) - MARGIN) * 100) / (height - 2 * MARGIN));
  const value = Math.floor(min + ((max - min) / 100) * (100 - fromTop));
  return Math.min(max, Math.max(min, value));
}
