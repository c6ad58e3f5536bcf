/*
 * Draws each icon found in the sprite above its name. The names are taken from the sprite text,
 * which is imported on demand, so the grid stays empty until that import resolves.
 */
import { Component } from '@angular/core';
import { SvgIconComponent } from '../icon/svg-icon.component';

/** The whole sprite, to choose a name from and to see whether all icons are of one family. */
@Component({
  selector: 'app-icon-section',
  imports: [SvgIconComponent],
  template: `
    @for (name of names; track name) {
      <figure>
        <svg-icon [name]="name" />
        <figcaption>{{ name }}</figcaption>
      </figure>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(96px, 1fr));
      gap: var(--space-4) var(--space-2);
      padding: var(--space-4);
      border-radius: var(--radius-card);
      background: var(--secondary-background);
    }

    figure {
      display: flex;
      flex-direction: column;
      align-items: center;
      gap: var(--space-1);
      margin: 0;
    }

    figcaption {
      font: var(--font-footer);
      color: var(--primary-shaded-color);
      text-align: center;
      overflow-wrap: anywhere;
    }
  `,
})
export class IconSectionComponent {
  protected names: string[] = [];

  constructor() {
    void import('../../assets/sprite/sprite').then(({ SPRITE }) => {
      // Each match holds the full text first and the captured id second, hence the skipped slot.
      // The pattern expects id right after the word symbol; an entry with another attribute first
      // would not be listed.
      this.names = [...SPRITE.matchAll(/<symbol id="([^"]+)"/g)].map(([, name]) => name);
    });
  }
}
