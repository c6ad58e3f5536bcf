import { hubText } from '../../core/helpers/hub-text';
import type { HeaderItem } from '../../core/ui/frames-table';
import type { DeviceInputs } from './device-inputs';

/** Takes away what a device has added to the tabs of the final settings. */
export function resetDeviceFinalSettingsHeaderItems(items: HeaderItem[]): void {
  items.splice(0, Infinity, ...items.filter((item) => !item['settingsExTab']));
  for (const item of items) delete item.visible;
}

/**
 * Brings the tabs of the final settings in line with the device: its own come last, and one without anything to set is
 * not there. When the open one goes, the main tab takes its place.
 */
export function updateDeviceFinalSettingsHeaderItems(
  items: HeaderItem[],
  inputs: DeviceInputs,
  model: { editGroup: string },
  language: () => string,
): void {
  resetDeviceFinalSettingsHeaderItems(items);
  for (const { ident, name, title } of inputs.getSettingsExTabs()) {
    if (items.some((item) => item.ident === ident)) continue;
    items.push({
      ident,
      title: () => hubText(name, language()) || hubText(title, language()) || ident,
      active: () => model.editGroup === ident,
      settingsExTab: true,
    });
  }
  const isFilled = (ident: unknown) =>
    ident === 'settingsMain' ||
    inputs.filterAdvancedInputs(String(ident)).some((input) => !input.hidden && !input.hidden2);
  for (const item of items) item.visible = () => isFilled(item.ident);
  if (!items.some((item) => item.ident === model.editGroup && isFilled(item.ident))) {
    model.editGroup = 'settingsMain';
  }
}
