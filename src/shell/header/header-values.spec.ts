/*
 * Checks the averages, the sections left out and the widths at which one more reading fits.
 */
import { headerValues, maxValuesWidth } from './header-values';

/**
 * One section whose readings all carry `toolbar`, without which they would not count.
 */
const section = (id: string, ...values: number[]) => ({
  info: [{ id, values: values.map((value) => ({ value, measure: 'u', toolbar: true })) }],
});

describe('the readings in the header', () => {
  it.each([
    ['temperature', [21.37, 21.38], 21.3],
    ['temperature', [10.7, 10.7, 10.7], 10.7],
    ['temperature', [-2.35], -2.4],
    ['temperature', [0.3], 0.3],
    ['humidity', [45.6, 45.9], 45],
  ])('averages %s of %j to %f', (id, values, average) => {
    expect(headerValues(section(id, ...values))).toEqual([
      expect.objectContaining({ id, value: average, measure: 'u' }),
    ]);
  });

  it('leaves out sections without a marked reading', () => {
    expect(headerValues({ info: [{ id: 'co2', values: [{ value: 600 }] }] })).toEqual([]);
  });

  it.each([
    [570, 0],
    [571, 1],
    [870, 1],
    [871, 2],
    [1139, 2],
    [1140, 3],
  ])('a window of %i px has room for %i', (width, count) => {
    // Counts the thresholds that are strictly exceeded: 571 px gives 97, which beats 96 alone.
    expect([96, 190, 311].filter((threshold) => maxValuesWidth(width) > threshold)).toHaveLength(count);
  });
});
