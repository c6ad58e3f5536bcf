import { Component, EventEmitter, Input, Output } from '@angular/core';
import { BaseControlComponent } from '../base/base-control.component';

/** The numbers of the pages. `onMore` tells the chosen one counted from 0; the caller loads it and sets `page`. */
@Component({
  selector: 'app-pagination',
  template: `
    <div class="pages" role="group" [class.settings-pagination]="modern">
      @for (number of numbers; track number) {
        <button
          type="button"
          [class.active]="number === page"
          [attr.aria-current]="number === page ? 'page' : null"
          (click)="onMore.emit(number - 1)"
        >
          {{ number }}
        </button>
      }
    </div>
  `,
  styleUrl: './pagination.component.css',
})
export class PaginationComponent extends BaseControlComponent {
  @Input() set pagination(pages: number | null | undefined) {
    this.numbers = Array.from({ length: pages ?? 0 }, (_, index) => index + 1);
  }
  /** The current one, counted from 1. */
  @Input() page?: number | null;
  /** The look of settings pages. */
  @Input() modern = false;

  @Output() onMore = new EventEmitter<number>();

  protected numbers: number[] = [];
}
