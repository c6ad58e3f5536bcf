import type { LocalizationDictionary } from '../../assets/texts';
import type { ClientSettings } from '../../core/settings/client-settings';
import type { InputDescriptor } from '../../ui-kit/base/forms';

/** These have places of their own, or none. */
const ELSEWHERE = ['cloudSyncDisconnected', 'cloudSyncKey', 'nightTheme'];

/** An input for everything that the user may choose for this client. */
export function clientInputs(settings: ClientSettings, lcl: LocalizationDictionary): InputDescriptor[] {
  const titles: Partial<Record<string, string>> = lcl.settings;
  const choices: Partial<Record<string, Record<string, string>>> = lcl.settings_types;
  return (
    Object.entries(settings)
      // Older clients have left settings that nobody knows any more.
      .filter(([name]) => titles[name] && !ELSEWHERE.includes(name))
      .map(([name, defaultValue]) => {
        const input = { name, title: titles[name], defaultValue };
        const options = choices[name];
        if (typeof defaultValue === 'boolean') return { ...input, type: 'checkbox' };
        if (!options) return { ...input, type: 'text' };
        const items = Object.entries(options).map(([id, title]) => ({ id, title }));
        return { ...input, type: 'select', items, required: true };
      })
  );
}
