import { Component, inject } from '@angular/core';
import { UiService } from '../../core/ui/ui.service';

/** Stands for a view that this version does not have: it says so, and leads back. */
@Component({
  selector: 'app-view-placeholder',
  template: `
    <p>{{ name }}: {{ ui.names.notYet }}</p>
    <button type="button" (click)="ui.showView('rooms')">{{ ui.names.toRooms }}</button>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      align-items: center;
      justify-content: center;
      gap: 16px;
      height: 100%;
      min-height: 240px;
      padding: 24px;
      text-align: center;
    }

    p {
      color: var(--primary-shaded-color);
    }

    button {
      height: 48px;
      padding: 0 20px;
      border: 0;
      border-radius: var(--radius-control);
      background: var(--secondary-background);
      font: 600 16px/20px var(--font-family);
      cursor: pointer;
    }
  `,
})
export class ViewPlaceholderComponent {
  protected readonly ui = inject(UiService);

  /** As the menu calls it: some entries have names of their own. */
  protected get name(): string {
    const { frames, lcl, view } = this.ui;
    const titles: Partial<Record<string, string>> = lcl.menu;
    return titles[frames.subFrameCurrent ?? ''] || titles[view?.view ?? ''] || view?._name || frames.title;
  }
}
