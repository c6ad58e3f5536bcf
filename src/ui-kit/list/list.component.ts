import { Component, EventEmitter, Input, Output } from '@angular/core';
import { BaseControlComponent } from '../base/base-control.component';
import { SvgIconComponent } from '../icon/svg-icon.component';

@Component({
  selector: 'app-list',
  imports: [SvgIconComponent],
  template: `
    @for (c of categories; track $index) {
      <div class="row" role="button" tabindex="0" (click)="select(c)">
        <span>{{ $any(c)[categoryName] }}</span>
        @if (categoryLeftIcon) {
          <svg-icon [name]="$any(c)[categoryLeftIcon] || categoryLeftIcon" (click)="icon($event, c)" />
        }
      </div>
    }
    @if (addTitle) {
      <div class="row" role="button" tabindex="0" (click)="onAdd.emit()">{{ addTitle }}</div>
    }
  `,
  styles: `
    .row {
      display: flex;
      align-items: center;
      justify-content: space-between;
      min-height: 60px;
      padding: 8px 16px;
      border-top: 1px solid var(--separator-color);
      cursor: pointer;
      font-weight: 500;
    }
  `,
})
export class ListComponent extends BaseControlComponent {
  @Input() categories?: unknown[] = [];
  @Input() categoryName = 'name';
  @Input() items = true;
  @Input() fullWidth?: boolean;
  @Input() noWrap?: boolean;
  @Input() categoryLeftIcon?: string;
  @Input() addTitle?: string;
  @Input() appearance?: string;
  @Output() onAdd = new EventEmitter<void>();
  @Output() onSelectCategory = new EventEmitter<{ item: never }>();
  @Output() onIconCategory = new EventEmitter<never>();
  @Output() onDeleteCategory = new EventEmitter<never>();

  protected select(item: unknown): void {
    this.onSelectCategory.emit({ item: item as never });
  }

  protected icon(event: Event, item: unknown): void {
    if (!this.onIconCategory.observed) return;
    event.stopPropagation();
    this.onIconCategory.emit(item as never);
  }
}
