import { FormControl, FormRecord } from '@angular/forms';
import type { ZoneItem } from '../../core/home/catalog-items';
import { ROOM_ICONS } from '../../core/home/room-icons';
import type { UiService } from '../../core/ui/ui.service';
import type { InputDescriptor } from '../../ui-kit/base/forms';

type Texts = Pick<UiService, 'lcl' | 'localizations' | 'localization_name'>;

export const nameInput = (title: string): InputDescriptor => ({
  name: 'name',
  type: 'text',
  title,
  required: true,
});

/** A name, the same in each language, and what the hub must be told but nobody is asked. */
export function zoneInputs(ui: Texts, title: string, hidden: string[]): InputDescriptor[] {
  const names = ui.localizations.map((code) => ({
    name: `name_${code}`,
    type: 'text',
    title: `${title} (${ui.localization_name(code)})`,
  }));
  return [nameInput(title), ...names.reverse(), ...hidden.map((name) => ({ name, hidden: true }))];
}

/** The names by language, which the hub keeps among the zone's parameters. */
export function namesOf(ui: Texts, { params }: Pick<ZoneItem, 'params'>): Record<string, unknown> {
  return Object.fromEntries(ui.localizations.map((code) => [`name_${code}`, params?.[`name_${code}`] ?? '']));
}

/** The first one leaves the choice to the room's name. */
export const ROOM_ICON_CATALOG = [
  { id: '', icon: 'room-home', key: 'auto' },
  ...ROOM_ICONS.map(({ id, key }) => ({ id, icon: id, key })),
];

export type Choices = FormRecord<FormControl<boolean>>;

/** One yes or no for each record, by its id. */
export function choicesOf<T extends { id?: number | null }>(
  records: readonly T[],
  isChosen: (record: T) => boolean,
): Choices {
  return new FormRecord(
    Object.fromEntries(
      records.map((record) => [String(record.id), new FormControl(isChosen(record), { nonNullable: true })]),
    ),
  );
}
