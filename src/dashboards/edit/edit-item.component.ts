import { Component, EventEmitter, inject, Input, Output } from '@angular/core';
import type { DashboardItem } from '../../core/records/dashboards';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { DashboardValues } from '../values/dashboard-values';
import { MOVE, RESIZE } from './grid-drag';

/** Where a handle leads with one press of an arrow key: the mode, then cells to the right and down. */
export interface KeyStep {
  mode: number;
  x: number;
  y: number;
}

const ARROWS: Record<string, [x: number, y: number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** An item in edit mode: its name, a handle that moves it and one that resizes it. */
@Component({
  selector: 'app-edit-item',
  imports: [SvgIconComponent],
  template: `
    <div class="heading">
      @if (movable) {
        <button
          type="button"
          class="handle"
          [attr.aria-label]="ui.names.move + ': ' + title"
          (pointerdown)="grab.emit({ event: $event, mode: move })"
          (keydown)="key($event, move)"
        >
          <svg-icon name="drag-drop" />
        </button>
      }
      <b>{{ title }}</b>
    </div>
    @if (movable) {
      <button
        type="button"
        class="handle resize"
        [attr.aria-label]="ui.names.resize + ': ' + title"
        (pointerdown)="grab.emit({ event: $event, mode: resize })"
        (keydown)="key($event, resize)"
      >
        <svg-icon name="resize" />
      </button>
    }
  `,
  styleUrl: './edit-item.component.css',
})
export class EditItemComponent extends BaseControlComponent {
  private readonly values = inject(DashboardValues);

  @Input({ required: true }) item!: DashboardItem;
  @Input() movable = true;
  @Output() grab = new EventEmitter<{ event: PointerEvent; mode: number }>();
  @Output() nudge = new EventEmitter<KeyStep>();

  protected readonly move = MOVE;
  protected readonly resize = RESIZE;

  protected get title(): string {
    return getDashboardItemTitle(this.item, this.values, this.ui.rooms);
  }

  protected key(event: KeyboardEvent, mode: number): void {
    if (!Object.hasOwn(ARROWS, event.key)) return;
    event.preventDefault();
    const [x, y] = ARROWS[event.key];
    this.nudge.emit({ mode, x, y });
  }
}

/** The item's own title, else that of the first of its devices that is in a room, else its type. */
export function getDashboardItemTitle(
  item: DashboardItem,
  values: DashboardValues,
  rooms: { devices: { ident: string; title: string }[] }[],
): string {
  const own = item['title'] ? values.getTitle(item) : '';
  if (own) return own;
  const device = rooms.flatMap(({ devices }) => devices).find(({ ident }) => item.ident.includes(ident));
  return device?.title || item.type;
}
