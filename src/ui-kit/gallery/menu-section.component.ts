import { Component, inject } from '@angular/core';
import type { ContextMenuItem } from '../../core/ui/ui-interaction.service';
import { UiService } from '../../core/ui/ui.service';
import { ContextMenuComponent } from '../context-menu/context-menu.component';

@Component({
  selector: 'app-menu-section',
  imports: [ContextMenuComponent],
  template: `
    <button type="button" (click)="open()">Menu</button>
    <p id="menu-log">{{ log }}</p>
    <app-context-menu />
  `,
})
export class MenuSectionComponent {
  private readonly ui = inject(UiService);

  protected log = '';
  private readonly items: ContextMenuItem[] = [
    { id: -2, title: 'Power', type: 'switcher', value: true },
    {
      id: -3,
      title: 'Speed',
      type: 'slider',
      value: 50,
      params: { valueMin: 0, valueMax: 100, valueStep: 10, legend: true },
    },
    { id: 2, title: 'Mode', type: 'power' },
  ];

  constructor() {
    this.ui.contextMenuSub().subscribe(({ title, value }) => (this.log += `${title} ${value ?? ''}; `));
  }

  protected open(): void {
    this.ui.showContextMenu([...this.items, { id: -1, title: this.ui.lcl.main.extended }]);
  }
}
