/*
 * Lists the readings of a device's info functions, one block for each function, and leads back
 * when tapped. The template takes the functions from infos and has readings turn the parallel
 * lists of values, measures and titles into lines of text. Both are worked out again whenever the
 * template is checked, so nothing here has to be kept in step with the device.
 */
import { Component, Input } from '@angular/core';
import { isInfo } from '../../core/home/device-folding';
import type { DeviceFunction, RoomDevice } from '../../core/records/home';
import { BaseComponent } from '../../ui-kit/base/base.component';
import { valueText } from '../device/readings';

interface Reading {
  title: string;
  text: string;
  kind: string;
}

/** Everything that a device reports. A tap leads back to its room. */
@Component({
  selector: 'app-device-view-info',
  template: `
    @for (func of infos; track func) {
      <div
        class="block"
        [class.no-separator]="func['hideSeparator']"
        [class.no-padding]="func['hideBottomPadding']"
        [class.no-background]="func['hideBackground']"
      >
        @for (reading of readings(func); track $index) {
          <div class="reading" [class]="reading.kind">
            <span>{{ reading.title }}</span>
            <b [title]="reading.text" [style.--length]="reading.text.length">{{ reading.text }}</b>
          </div>
        }
      </div>
    }
  `,
  styleUrl: './device-view-info.component.css',
  host: {
    '[class.modern]': 'modern',
    '[class.none]': 'infos.length === 0',
    '[class.compact]': '!modern && !!device.header_items?.length',
    '(click)': 'clickBack($event)',
  },
})
export class DeviceViewInfoComponent extends BaseComponent {
  @Input({ required: true }) device!: RoomDevice;
  @Input() modern = false;

  protected get infos(): DeviceFunction[] {
    return (this.device.functions ?? []).filter(isInfo);
  }

  protected readings(func: DeviceFunction): Reading[] {
    // The index ties a value to its measure and title. An undefined value drops its line without
    // shifting the others: of [5, undefined, 7] the last still takes title 2. A null value keeps
    // its line and shows a dash.
    return (func.values ?? []).flatMap((value, index) => {
      if (value === undefined) return [];
      const measure = func.measures?.[index] ?? '';
      return {
        title: (func.displayTitles ?? func.titles)?.[index] ?? '',
        text: value === null ? '—' : valueText(value, measure, this.ui.lcl),
        kind: measure === 'datetime' || measure === 'title' ? measure : 'number',
      };
    });
  }

  protected clickBack(event: Event): void {
    // In the older look a tap beside the blocks is left to bubble to the elements around; in the
    // modern one the whole host counts.
    if (!this.modern && !(event.target as Element).closest('.block')) return;
    event.stopPropagation();
    if (this.ui.activeRoom) this.ui.selectRoomNext(this.ui.activeRoom);
    this.ui.clickBack();
  }
}
