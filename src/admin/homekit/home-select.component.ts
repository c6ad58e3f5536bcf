/*
 * Offers the user's Apple homes in a drop-down and hands the choice to `chooseHome`. It keeps no
 * state of its own: the list, the chosen home and the lock while something is busy are all read
 * from the bridge. A choice without an id is passed on as an empty string.
 */
import { Component, Input } from '@angular/core';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { SelectComponent } from '../../ui-kit/select/select.component';
import type { Bridge } from './bridge';

/** Which of the user's Apple homes is meant; asked only when there are several. */
@Component({
  selector: 'app-home-select',
  imports: [SelectComponent],
  template: `
    @if ((bridge.rooms.appleHomes?.length ?? 0) > 1) {
      <app-select
        [modern]="true"
        [settings]="true"
        [hide_clear]="true"
        [title]="ui.lcl.homekit.rooms_home"
        [items]="bridge.rooms.appleHomeOptions"
        [value]="bridge.rooms.selectedAppleHome"
        [readOnly]="bridge.busy"
        (onSelect)="bridge.chooseHome('' + ($event?.id ?? ''))"
      />
    }
  `,
})
export class HomeSelectComponent extends BaseControlComponent {
  @Input({ required: true }) bridge!: Bridge;
}
