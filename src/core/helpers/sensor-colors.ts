/*
 * Turns readings into colours. Each table of bands is made once into a function that takes a
 * reading of whatever type and gives the light shade of the first band that ends above it.
 */
import { MATERIAL_COLORS } from './material-colors';

type Color = Exclude<keyof typeof MATERIAL_COLORS, 'shades'>;

/** Where each band ends, rising; the last colour is for all that lies above. */
const TEMPERATURE = scale('red', [
  [20, 'deepPurple'],
  [21, 'indigo'],
  [22, 'blue'],
  [23, 'lightBlue'],
  [24, 'cyan'],
  [25, 'teal'],
  [26, 'green'],
  [27, 'lightGreen'],
  [28, 'lime'],
  [29, 'yellow'],
  [30, 'amber'],
  [31, 'orange'],
  [32, 'deepOrange'],
]);
/**
 * Runs the other way round: dry air is red, and 58 or more is deep purple.
 */
const HUMIDITY = scale('deepPurple', [
  [28, 'red'],
  [30, 'deepOrange'],
  [32, 'orange'],
  [34, 'amber'],
  [36, 'yellow'],
  [38, 'lime'],
  [40, 'lightGreen'],
  [43, 'green'],
  [46, 'teal'],
  [49, 'cyan'],
  [52, 'lightBlue'],
  [55, 'blue'],
  [58, 'indigo'],
]);
const CO2 = scale('red', [
  [350, 'deepPurple'],
  [400, 'indigo'],
  [450, 'blue'],
  [500, 'lightBlue'],
  [550, 'cyan'],
  [600, 'teal'],
  [650, 'green'],
  [700, 'lightGreen'],
  [750, 'lime'],
  [800, 'yellow'],
  [850, 'amber'],
  [900, 'orange'],
  [950, 'deepOrange'],
]);
const PARTICLES = scale('red', [
  [20, 'teal'],
  [30, 'green'],
  [40, 'lightGreen'],
  [50, 'lime'],
  [60, 'yellow'],
  [70, 'amber'],
  [80, 'orange'],
  [90, 'deepOrange'],
]);

/**
 * The bands must rise, as the first match wins. An end belongs to the next band: for temperatures
 * 19.9 is deep purple, 20 is indigo.
 */
function scale(above: Color, bands: [number, Color][]) {
  return (value: unknown): string | undefined => {
    // A 0 counts as no reading, too, but the text "0" does not: it falls into the first band.
    if (!value) return 'primary';
    const number = Number(value);
    if (Number.isNaN(number)) return undefined;
    return MATERIAL_COLORS[bands.find(([end]) => number < end)?.[1] ?? above].lighten3;
  };
}

/** The colour of a reading; "primary" without one, none for a text that is no number. */
export const temperatureColor = TEMPERATURE;
export const humidityColor = HUMIDITY;
export const co2Color = CO2;
export const particlesColor = PARTICLES;
