import { Component, inject, Injector, Input, type OnChanges } from '@angular/core';
import type { IconPack } from '../../core/records/hub';

/** Draws a symbol of the sprite, or of the icon set that the hub names. */
@Component({
  selector: 'svg-icon',
  template: `
    <span class="icon" [style.width]="width" [style.marginLeft.px]="marginLeft">
      <svg version="1.1" aria-hidden="true" focusable="false">
        <use width="100%" height="100%" [attr.href]="reference ?? '#' + name" />
      </svg>
    </span>
  `,
  styles: `
    :host {
      display: inline-flex;
    }

    .icon {
      display: flex;
      align-items: center;
      justify-content: center;
      width: 100%;
      height: 100%;
    }

    /* Most symbols are 4 : 3 with empty sides. In a square they keep their height, and the sides stand over unseen. */
    svg {
      --width: var(--icon-width, 32px);
      --drawn: max(var(--width), calc(var(--icon-height, 24px) * 4 / 3));
      display: block;
      flex: none;
      width: var(--drawn);
      height: var(--icon-height, 24px);
      margin: 0 calc((var(--width) - var(--drawn)) / 2);
      fill: none;
      stroke: currentColor;
      stroke-width: 1.6;
      stroke-linecap: round;
      stroke-linejoin: round;
    }
  `,
})
export class SvgIconComponent implements OnChanges {
  private readonly injector = inject(Injector);

  @Input() name?: string | null;
  @Input() iconPack?: IconPack | null;
  @Input() width?: string;
  @Input() marginLeft?: number;
  /** Accepted from callers; the drawing takes its colour from around it. */
  @Input() color?: unknown;
  @Input() height = '16px';

  protected reference: string | null = null;
  private generation = 0;

  ngOnChanges(): void {
    const generation = ++this.generation;
    const name = String(this.name ?? '').trim();
    this.reference = name ? `#${name}` : null;
    if (!name || !this.iconPack || typeof this.iconPack !== 'object') return;
    this.resolve(name, this.iconPack).then(
      (id) => {
        if (generation === this.generation) this.reference = `#${id || name}`;
      },
      // The built-in symbol of that name stays.
      () => {},
    );
  }

  /** Few icons come from outside: what fetches them comes with the first. */
  private async resolve(name: string, iconPack: IconPack): Promise<string> {
    const { SvgRuntimeIconService } = await import('./svg-runtime-icon.service');
    return this.injector.get(SvgRuntimeIconService).resolve(name, iconPack);
  }
}
