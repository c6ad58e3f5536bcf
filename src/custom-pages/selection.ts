import type { UiService } from '../core/ui/ui.service';
import { itemsOf, type CustomDataCommandRequest, type CustomFooterCommand } from './records';
import type { ShownData } from './shown-data';

/** Many cards at once: chosen on the list, for one of the footer's commands. */
export class Selection {
  isOn = false;

  constructor(
    private readonly ui: Pick<UiService, 'setFooterItems' | 'changeMode'>,
    private readonly shown: ShownData,
    private readonly send: (value: CustomDataCommandRequest['value']) => void,
  ) {}

  start(): void {
    this.ui.setFooterItems(this.shown.setting?.footer ?? []);
    this.ui.changeMode(true);
    this.isOn = true;
  }

  end(): void {
    if (!this.isOn) return;
    this.ui.changeMode(false);
    this.isOn = false;
    // The next command would count them too, and they may be out of sight by then.
    for (const card of itemsOf(this.shown.data)) card.selected = false;
  }

  press({ ident }: CustomFooterCommand): void {
    if (!this.isOn) return;
    const cards = itemsOf(this.shown.data);
    if (ident === 'invert_all') {
      for (const category of this.shown.data?.categories ?? []) category.visible = true;
      for (const card of cards) card.selected = !card.selected;
      return;
    }
    const items = cards.filter(({ selected }) => selected).map(({ id }) => id);
    this.end();
    this.send({ command: ident, items });
  }
}
