import { Component, EventEmitter, Input, Output } from '@angular/core';
import { BaseControlComponent } from '../ui-kit/base/base-control.component';
import { FrameComponent, FrameContentDirective } from '../ui-kit/frame/frame.component';
import { ListComponent } from '../ui-kit/list/list.component';
import { toggleCategory } from './list-toggle';

/**
 * Two pages that find something of a device: the rooms, then what the devices of one can do or tell. The records are the
 * parent's; their fields go by the names that the inputs give.
 */
@Component({
  selector: 'app-zone-picker',
  imports: [FrameComponent, FrameContentDirective, ListComponent],
  template: `
    <app-frame [id]="zonesFrame">
      <div *appFrameContent class="page narrow">
        <app-list
          appearance="settings"
          categoryLeftIcon="arrow_right"
          [itemsName]="devicesName"
          [categories]="zones"
          [items]="false"
          [categoryCounters]="true"
          [hideEmptyCategories]="true"
          [fullWidth]="true"
          (onSelectCategory)="onZone.emit($event.item)"
        />
      </div>
    </app-frame>
    <app-frame [id]="devicesFrame">
      <div *appFrameContent class="page">
        <app-list
          categoryIcon="icon"
          categoryIconDefault="close"
          categoryIconColor="iconColor"
          [itemsName]="choicesName"
          [itemName]="choiceName"
          [categories]="devices"
          [icon]="choiceIcons"
          [itemsVisibleCheck]="true"
          [hideEmptyCategories]="true"
          [independentColumns]="true"
          (onSelectCategory)="toggle($event)"
          (onClick)="onChoose.emit($event.item)"
        />
      </div>
    </app-frame>
  `,
  styleUrl: './page.css',
})
export class ZonePickerComponent extends BaseControlComponent {
  /** The two pages in the frames table. */
  @Input({ required: true }) zonesFrame!: string;
  @Input({ required: true }) devicesFrame!: string;

  @Input() zones: readonly object[] = [];
  /** The chosen one. */
  @Input() zone: object | null = null;
  /** Of a zone: its devices. */
  @Input() devicesName = 'devices';
  /** Of a device: what to choose from, and what that is called. */
  @Input({ required: true }) choicesName!: string;
  @Input() choiceName = 'name';
  @Input() choiceIcons = false;

  /* eslint-disable @typescript-eslint/no-explicit-any -- records of the parent */
  @Output() onZone = new EventEmitter<any>();
  @Output() onChoose = new EventEmitter<any>();
  /* eslint-enable @typescript-eslint/no-explicit-any */

  protected readonly toggle = toggleCategory;

  protected get devices(): readonly object[] {
    return (this.zone as Record<string, object[]> | null)?.[this.devicesName] ?? [];
  }
}
