/*
 * Turns taps into events and keeps no choice of its own. Choosing a room only emits it: the second
 * list stays empty until the parent hands a room back as `zone`, and a tap there emits the
 * function. Moving from one frame to the other is left to the parent as well, which supplies the
 * ids of both.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { FrameComponent, FrameContentDirective } from '../../ui-kit/frame/frame.component';
import { ListComponent } from '../../ui-kit/list/list.component';
import type { ScriptDevice, ScriptDeviceFunction, ScriptsModel, ScriptZone } from './scripts-model';

/** Two pages that find what a new step does: rooms, then what the devices of one can do. */
@Component({
  selector: 'app-step-picker',
  imports: [FrameComponent, FrameContentDirective, ListComponent],
  template: `
    <app-frame [id]="zonesFrame">
      <div *appFrameContent class="page">
        <app-list
          appearance="settings"
          categoryLeftIcon="arrow_right"
          itemsName="devices"
          [categories]="scripts.visibleZones"
          [items]="false"
          [categoryCounters]="true"
          [fullWidth]="true"
          (onSelectCategory)="onZone.emit($event.item)"
        />
      </div>
    </app-frame>
    <app-frame [id]="actionsFrame">
      <div *appFrameContent class="page">
        <app-list
          itemsName="device_functions"
          categoryIcon="icon"
          categoryIconDefault="close"
          categoryIconColor="iconColor"
          [categories]="devices"
          [icon]="false"
          [itemsVisibleCheck]="true"
          [hideEmptyCategories]="true"
          [independentColumns]="true"
          (onSelectCategory)="toggle($event.item, $event.last_state)"
          (onClick)="onFunction.emit($event.item)"
        />
      </div>
    </app-frame>
  `,
  styleUrl: '../page.css',
})
export class StepPickerComponent extends BaseControlComponent {
  @Input({ required: true }) scripts!: ScriptsModel;
  @Input() zone: ScriptZone | null = null;
  @Input({ required: true }) zonesFrame!: string;
  @Input({ required: true }) actionsFrame!: string;

  @Output() onZone = new EventEmitter<ScriptZone>();
  @Output() onFunction = new EventEmitter<ScriptDeviceFunction>();

  /**
   * Worked out anew at each read. A room from before a hub's reply still yields the current
   * devices, since it looks for them in the model by its id.
   */
  protected get devices(): ScriptDevice[] {
    return this.zone?.devices ?? [];
  }

  /**
   * Undefined counts as closed, so the first tap on a device opens it. The state sits on the
   * device record, and a model update, which builds new records, does not carry it over.
   */
  protected toggle(device: ScriptDevice, wasOpen: boolean | undefined): void {
    device.visible = !wasOpen;
  }
}
