import type { SelectOption } from '../../ui-kit/base/forms';

/** What the hub calls the two states of a switch. */
export const ON_OFF: SelectOption[] = [
  { id: 'off', title: 'off' },
  { id: 'on', title: 'on' },
];
