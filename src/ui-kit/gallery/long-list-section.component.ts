/*
 * Puts the list under load in two ways: 1000 categories with three rows each, or one category with
 * 1000 rows. A button switches between the two through asRows, and a counter shows the clicks and
 * deletes that were reported. Both data sets are built once with the component, so switching
 * recreates the list but not the records.
 */
import { Component } from '@angular/core';
import { ButtonComponent } from '../button/button.component';
import type { ListCategoryClickEvent } from '../list/list-records';
import { ListComponent } from '../list/list.component';

/**
 * The numbers 1 to 1000, used as ids for categories and devices alike.
 */
const THOUSAND = Array.from({ length: 1000 }, (_, index) => index + 1);

/** What 1000 of a kind are like: as categories, and as the rows of one. */
@Component({
  selector: 'app-long-list-section',
  imports: [ButtonComponent, ListComponent],
  template: `
    <div class="line">
      <app-button
        class="secondary"
        presentation="settings"
        [title]="asRows ? 'As categories' : 'As rows'"
        (onClick)="asRows = !asRows"
      />
      {{ clicks }}
    </div>
    <div class="page hide-scrollbar">
      @if (asRows) {
        <app-list
          itemsName="devices"
          itemDesc="text"
          [categories]="one"
          [fullWidth]="true"
          (onClick)="clicks = clicks + 1"
          (onDelete)="clicks = clicks + 1"
        />
      } @else {
        <app-list
          itemsName="devices"
          itemDesc="text"
          categoryIcon="icon"
          categoryLeftIcon="arrow_right"
          [categories]="categories"
          [itemsVisibleCheck]="true"
          [categoryCounters]="true"
          (onSelectCategory)="toggle($event)"
          (onClick)="clicks = clicks + 1"
          (onDelete)="clicks = clicks + 1"
        />
      }
    </div>
  `,
  styles: `
    .line {
      --button-background: var(--secondary-background);
      display: flex;
      gap: 16px;
      align-items: center;
    }

    .page {
      height: 600px;
      margin-top: 16px;
      overflow: hidden auto;
    }
  `,
})
export class LongListSectionComponent {
  protected asRows = false;
  protected clicks = 0;
  /**
   * Makes 3000 device records in all. Device ids 1 to 3 repeat in every room, so a device id is
   * unique only within its category.
   */
  protected readonly categories = THOUSAND.map((id) => ({
    id,
    name: `Room ${id}`,
    icon: 'room-living',
    devices: this.devices(3),
  }));
  protected readonly one = [{ name: 'All devices', expanded: true, devices: this.devices(1000) }];

  /**
   * The flag is stored on the category record, so it outlives a switch to rows and back.
   */
  protected toggle({ item, last_state }: ListCategoryClickEvent): void {
    item.visible = !last_state;
  }

  /**
   * Returns new objects on each call, at most 1000 since that is the length of the source. Device
   * 250 gets 50% (250 % 100) and the color room-5-inactive (250 % 7); device 7 gets
   * room-0-inactive.
   */
  private devices(count: number) {
    return THOUSAND.slice(0, count).map((id) => ({
      id,
      name: `Device ${id}`,
      text: `Zigbee, <b>${id % 100}%</b>`,
      icon: 'table_lamp',
      iconColor: `room-${id % 7}-inactive`,
    }));
  }
}
