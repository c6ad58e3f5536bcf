/*
 * Shows the filter panel with three kinds of field and prints the last applied event below it as
 * JSON.
 */
import { Component } from '@angular/core';
import type { InputDescriptor } from '../base/forms';
import { FilterComponent, type FilterApplyEvent } from '../filter-panel/filter.component';

@Component({
  selector: 'app-filter-section',
  imports: [FilterComponent],
  template: `
    <app-filter [visible]="true" [inputs]="inputs" (onApply)="applied = $event" />
    <p id="filter-state">{{ stringify(applied) }}</p>
  `,
  styles: `
    app-filter {
      max-width: 440px;
    }
  `,
})
export class FilterSectionComponent {
  protected readonly inputs: InputDescriptor[] = [
    {
      name: 'room',
      type: 'select',
      title: 'Room',
      items: [
        { id: 1, title: 'Kitchen' },
        { id: 2, title: 'Hall' },
      ],
    },
    { name: 'text', type: 'text', title: 'Text' },
    { name: 'unread', type: 'checkbox', title: 'Only unread' },
  ];
  /**
   * Templates cannot reach globals such as JSON, so the function is exposed as a member.
   */
  protected readonly stringify = JSON.stringify;
  /**
   * Undefined until the first apply, and stringify then returns undefined, so the paragraph starts
   * empty.
   */
  protected applied?: FilterApplyEvent;
}
