/*
 * Checks the pure helpers for coloured and white light: hex text to RGB to HSV and back, the guard
 * for RGB records, and the kelvin scale cut into steps, swatches and pointer heights. The expected
 * numbers pin the rounding, so a change from floor to round in the helpers shows up here.
 */
import { fromHex, isColor, toHex, toHsv, toRgb } from './hsv';
import { isActiveStep, temperatureAt, temperatureSteps, temperatureSwatches } from './kelvin';

describe('colours', () => {
  it('come back from the box as they went in', () => {
    for (const hex of [
      '#ED9970',
      '#E5C26C',
      '#97BC7C',
      '#7CB6CC',
      '#9C95CF',
      '#CF8DA5',
      '#000000',
      '#FFFFFF',
    ])
      expect(toHex(toRgb(toHsv(fromHex(hex)!)))).toBe(hex);
  });

  it.each([
    [' ed9970 ', true],
    ['#ed997', false],
    ['#e97', false],
  ])('reads %j: %s', (text, valid) => expect(fromHex(text) !== null).toBe(valid));

  it.each([
    [{ red: 0, green: 0, blue: 255 }, true],
    [{ red: 256, green: 0, blue: 0 }, false],
    [{ red: '1', green: 0, blue: 0 }, false],
    [{ red: 1, green: 0 }, false],
    [null, false],
  ])('takes %j for a colour: %s', (color, valid) => expect(isColor(color)).toBe(valid));
});

describe('the scale of white light', () => {
  it('names its steps and spreads them over the range', () => {
    const steps = temperatureSteps(2700, 6500);
    expect(steps.map(({ value, title }) => `${value} ${title}`)).toEqual([
      '6500 Daylight White',
      '5700 Daylight White',
      '4900 Daylight White',
      '4200 Daylight White',
      '3400 Standard White',
      '2700 Extra Warm White',
    ]);
    // The values are cut to hundreds before they are halved: 4200 lies between 3400 and 4900,
    // which gives 3800 and 4550.
    expect(steps[3]).toMatchObject({ start: 3800, end: 4550 });
    const swatches = temperatureSwatches(1000, 10_000, String);
    expect(swatches.map(({ start }) => start)).toEqual([9200, 7700, 6200, 4700, 3200, 1700, 1000]);
    expect(swatches[0].image).toBe('linear-gradient(10000, 9200)');
  });

  it('lights the highest step up to the end of an uneven range', () => {
    // The top value is cut to 6500 and its lower neighbour is 5600, so the step starts at 6050.
    // Its own end is 6500, and 6535 is lit only because the step counts as the highest.
    const [highest] = temperatureSteps(2000, 6535);
    const lit = (value: unknown) => isActiveStep(value, highest, true, 6535);
    expect([6049, 6050, 6535, undefined].map(lit)).toEqual([false, true, true, false]);
  });

  // 26 px at each end are margin, which leaves 298 of the 350. At 175 px, 149 of 298 is 50
  // hundredths, so 5500 K.
  it.each([
    [0, 10_000],
    [26, 10_000],
    [30, 9910],
    [100, 7840],
    [175, 5500],
    [400, 1000],
  ])('reads a pointer at %i px as %i K', (y, value) =>
    expect(temperatureAt(y, 350, 1000, 10_000)).toBe(value),
  );
});
