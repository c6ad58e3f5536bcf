import { Component, EventEmitter, Input, Output } from '@angular/core';
import { BaseControlComponent } from '../base/base-control.component';
import { ButtonComponent } from '../button/button.component';
import type { ListLine } from './list-records';

/** One button. */
export const ACTION_WIDTH = 65;
const FADE = 100;

/** The buttons that a swipe reveals over the end of a line. The list moves the panel; this only draws it. */
@Component({
  selector: 'app-list-actions',
  imports: [ButtonComponent],
  template: `
    @if (item.visible || item.width) {
      @if (edit) {
        <app-button presentation="command" icon="edit" [label]="ui.lcl.main.edit" (onClick)="onEdit.emit()" />
      }
      @if (info) {
        <app-button
          presentation="command"
          icon="info"
          [label]="ui.lcl.events.info"
          (onClick)="onInfo.emit()"
        />
      }
      @if (setActive) {
        <app-button
          presentation="command"
          [icon]="flag(itemActive) ? 'pause' : 'play'"
          [label]="flag(itemActive) ? ui.lcl.player.pause : ui.lcl.player.play"
          [loading]="flag(itemActiveLoading)"
          (onClick)="toggleActive()"
        />
      }
      @if (delete) {
        <app-button
          class="delete"
          presentation="command"
          icon="delete"
          [label]="ui.lcl.main.delete"
          [loading]="flag(itemDeleteLoading)"
          (onClick)="onDelete.emit()"
        />
      }
    }
  `,
  styleUrl: './list-actions.component.css',
  host: {
    '[class]': 'classes',
    '[class.settled]': '!item.width',
    '[hidden]': 'item.width === "0px"',
    '[style.width]': 'width',
  },
})
export class ListActionsComponent extends BaseControlComponent {
  /** The row or category. */
  @Input({ required: true }) item!: ListLine;
  /** The names of its fields that say: it runs, it is being started or stopped, it is being deleted. */
  @Input() itemActive?: string;
  @Input() itemActiveLoading?: string;
  @Input() itemDeleteLoading?: string;
  @Input() edit = false;
  @Input() info = false;
  @Input() setActive = false;
  @Input() delete = false;

  @Output() onEdit = new EventEmitter<void>();
  @Output() onInfo = new EventEmitter<void>();
  @Output() onSetActive = new EventEmitter<void>();
  @Output() onDelete = new EventEmitter<void>();

  private animation = '';

  /** Where the finger has it, else as wide as the buttons: in figures, so that it glides there. */
  protected get width(): string {
    const buttons = [this.edit, this.info, this.setActive, this.delete].filter(Boolean);
    return this.item.width ?? `${ACTION_WIDTH * buttons.length}px`;
  }

  protected get classes(): string {
    return this.ui.getAnimationClasses(this.animation).join(' ');
  }

  protected flag(name: string | undefined): boolean {
    return name !== undefined && Boolean((this.item as Record<string, unknown>)[name]);
  }

  protected toggleActive(): void {
    const { item } = this;
    this.onSetActive.emit();
    this.animation = 'fadeOut';
    this.after(FADE, () => {
      item.visible = false;
      item.width = null;
      this.animation = '';
    });
  }
}
