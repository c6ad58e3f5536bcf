/*
 * Compares the Russian and English dictionaries text by text, and tries the look-up and filling of
 * texts with awkward keys and values. Both dictionaries must have been loaded before the describe
 * block runs, since it flattens them at once.
 */
import { fillText, LOCALIZATIONS, textOf } from '.';

/** Every text by its path, lists and groups included. */
function flatten(value: object, path = ''): [string, string][] {
  return Object.entries(value).flatMap(([key, inner]) =>
    typeof inner === 'string' ? [[path + key, inner]] : flatten(inner, `${path}${key}.`),
  );
}

describe('texts', () => {
  const ru = flatten(LOCALIZATIONS.ru);
  const en = new Map(flatten(LOCALIZATIONS.en));

  it('exist in both languages, with the same placeholders', () => {
    // Sorted, because a translation may put its placeholders in another order.
    const placeholders = (text = '') => (text.match(/:[a-z_]+:?|\{\w+\}|<br\/>/g) ?? []).sort().join();
    const faulty = ru.filter(([path, text]) => {
      const other = en.get(path);
      return !text.trim() || !other?.trim() || placeholders(text) !== placeholders(other);
    });
    expect(faulty).toEqual([]);
    // The list above starts from the Russian paths; equal counts also rule out an English text
    // without a Russian one.
    expect(en.size).toBe(ru.length);
  });

  it('are English in the English dictionary', () => {
    const russian = [...en].filter(([, text]) => /[а-яё]/i.test(text)).map(([path]) => path);
    expect(russian).toEqual(['settings_types.localization.ru']);
  });

  it('are looked up by any key that the hub may send', () => {
    const { station } = LOCALIZATIONS.en;
    expect(textOf(station.repeat_modes, 'One')).toBe('track');
    for (const key of ['errors', 'constructor', '__proto__', 'missing']) {
      expect(textOf(station, key)).toBeUndefined();
    }
  });

  it('take any value in the place of a placeholder', () => {
    const { rooms_create } = LOCALIZATIONS.en.homekit;
    // In a plain replacement string, $& and $' would be expanded.
    expect(fillText(rooms_create, '{name}', "$& $' {name}")).toBe("Create “$& $' {name}”");
  });
});
