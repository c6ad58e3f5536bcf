/*
 * Opens a context menu through the UI service and logs what the menu reports. The items go out
 * through showContextMenu, and the answers come back on a separate stream that the constructor
 * subscribes to once.
 */
import { Component, inject } from '@angular/core';
import { ButtonComponent } from '../button/button.component';
import type { ContextMenuItem } from '../../core/ui/ui-interaction.service';
import { UiService } from '../../core/ui/ui.service';
import { ContextMenuComponent } from '../context-menu/context-menu.component';

@Component({
  selector: 'app-menu-section',
  imports: [ButtonComponent, ContextMenuComponent],
  template: `
    <div class="line">
      <app-button class="secondary" presentation="settings" title="Menu" (onClick)="open()" />
    </div>
    <p id="menu-log">{{ log }}</p>
    <app-context-menu />
  `,
  styles: `
    .line {
      --button-background: var(--secondary-background);
      display: flex;
    }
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
    // Only null and undefined become an empty text; 0 and false are still logged. Speed at 60 adds
    // "Speed 60; ".
    this.ui.contextMenuSub().subscribe(({ title, value }) => (this.log += `${title} ${value ?? ''}; `));
  }

  protected open(): void {
    // Spreading into a new array keeps items at three entries however often the menu opens, and
    // the last title is read from the dictionary at that moment.
    this.ui.showContextMenu([...this.items, { id: -1, title: this.ui.lcl.main.extended }]);
  }
}
