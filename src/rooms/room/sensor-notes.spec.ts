/*
 * Checks the age text and the position of a note.
 */
import { LOCALIZATIONS } from '../../assets/texts';
import { ageText, noteLeft } from './sensor-notes';

describe('the notes of stale readings', () => {
  // Hours begin above 3600 seconds and are rounded: 5399 is just under 1.5, so 1; 5400 gives 2.
  it.each([
    [15 * 60, 'Last update: 15 min. ago'],
    [3600, 'Last update: 60 min. ago'],
    [5399, 'Last update: 1 h. ago'],
    [5400, 'Last update: 2 h. ago'],
  ])('says of %i seconds "%s"', (seconds, text) => {
    expect(ageText(0, seconds * 1000, LOCALIZATIONS.en)).toBe(text);
  });

  it('stay inside the card', () => {
    const card = new DOMRect(100, 0, 400, 200);
    expect(noteLeft(new DOMRect(150, 0, 16, 16), card)).toBe(50);
    expect(noteLeft(new DOMRect(450, 0, 16, 16), card)).toBe(218);
  });
});
