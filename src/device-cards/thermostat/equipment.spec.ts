/*
 * Checks how a channel's equipment is put into words, when it warns, and when a report is too old.
 * The helpers build small channels from short texts, and the real English dictionary and number
 * format are used, so the expected strings are those that a person reads.
 */
import { LOCALIZATIONS } from '../../assets/texts';
import { isStale, summarize, type ClimateEquipmentChannel, type EquipmentWords } from './equipment';
import { numberText } from './number-text';

const words: EquipmentWords = {
  texts: LOCALIZATIONS.en.thermostat,
  language: 'en',
  format: (value, unit) => numberText(value, unit, 'en'),
};

/** "on 20" is a device that is on at 20 percent. */
const entry = (kind: string, ...devices: string[]): ClimateEquipmentChannel => ({
  kind,
  devices: devices.map((text, index) => {
    // Without a second word the position stays undefined, which is not the same as 0. An empty
    // text gives an empty state.
    const [state, position] = text.split(' ');
    return { ident: `d${index}`, state, position: position === undefined ? undefined : Number(position) };
  }),
});

describe('the equipment of a channel', () => {
  // Positions are averaged: 20, 40 and 60 make 40 %, and a damper at 0 and 50 makes 25 % even
  // though both are off. A position of 101 is out of range, so only the word remains. One device
  // that is on outweighs a failed one, but the warning stays.
  it.each<[ClimateEquipmentChannel | null, string, boolean]>([
    [entry('valve', 'on 20', 'on 40', 'on 60'), 'Open · 40 %', false],
    [entry('damper', 'off 0', 'off 50'), 'Damper: 25 %', false],
    [entry('valve', 'on 101'), 'Open', false],
    [entry('valve', 'on 20', 'stale 20'), 'Open · 1/2 · 1 unknown', true],
    [entry('power', 'on', 'on', 'error'), 'On · 2/3 · 1 unknown', true],
    [entry('power', 'off', 'off', 'unavailable'), 'Offline', true],
    [entry('power', 'off', 'unavailable', 'error'), 'Equipment error', true],
    [entry('power', 'asleep'), 'No data', true],
    [entry('power'), 'No equipment assigned', false],
    [null, 'No data', true],
    [{ kind: 'power' } as never, 'No data', true],
  ])('%j reads %s', (channel, text, warning) => {
    expect(summarize('heating', channel, true, false, words)).toMatchObject({ text, warning });
  });

  it('explains itself: what is known of each device, and what it does not prove', () => {
    // The empty state of the third device counts as unknown. The first has only a Russian title,
    // which is used although the language is English.
    const channel = entry('power', 'on', 'off', '');
    channel.devices[0].title = { ru: 'Кондиционер' };
    expect(summarize('cooling', channel, true, false, words).tooltip.split('\n')).toEqual([
      'Equipment: On · 1/3 · 1 unknown',
      'AC power reported by the device, not confirmation of a running compressor',
      'Кондиционер: On',
      'd1: Off',
      'd2: No data',
    ]);
    expect(summarize('cooling', channel, true, true, words).tooltip).toContain('d1: Stale data');
  });

  // Both limits are inclusive: three minutes old and one minute ahead are still fresh, one
  // millisecond more is stale.
  it.each([
    [180_000, false],
    [180_001, true],
    [-60_000, false],
    [-60_001, true],
    [NaN, true],
  ])('is stale %i ms after its report: %s', (age, stale) => expect(isStale(1e12 - age, 1e12)).toBe(stale));
});
