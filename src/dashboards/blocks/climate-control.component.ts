/*
 * Picks from the device the functions that match the item's climate control, and names a step down
 * and a step up for each. One stepper is made per component and cancelled when the component goes.
 */
import { Component, inject } from '@angular/core';
import { LongClickService } from '../../core/home/long-click.service';
import type { DeviceFunction } from '../../core/records/home';
import { Stepper, type Direction } from '../../rooms/device-view/stepper';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { LoaderComponent } from '../../ui-kit/loader/loader.component';
import { climateFuncVisible } from './device-rules';
import { DashboardWidget } from './widget';

const STEPS: readonly Direction[] = [-1, 1];

/** One wished value in large figures, with its steps, and "off" where the hub offers that. */
@Component({
  selector: 'app-dashboard-climate-control',
  imports: [LoaderComponent, SvgIconComponent],
  templateUrl: './climate-control.component.html',
  styleUrls: ['./plates.css', './climate-control.component.css'],
})
export class DashboardClimateControlComponent extends DashboardWidget {
  protected readonly steps = STEPS;
  protected readonly stepper = new Stepper(this.ui, inject(LongClickService));

  /**
   * The stepper is made with new, so Angular does not destroy it: the component has to cancel it
   * itself.
   */
  override onDestroy(): void {
    this.stepper.cancelStep();
  }

  /**
   * A known control wins over capabilities: floor lets through target_temperature_14 alone.
   * Otherwise the type must equal the whole capabilities string, so the list a,b does not match a.
   */
  protected get targets(): DeviceFunction[] {
    return (this.device.functions ?? []).filter((func) => climateFuncVisible(this.item, func));
  }

  protected stepName(func: DeviceFunction, step: Direction): string {
    const { decrease, increase } = this.ui.lcl.deviceControls;
    return `${step < 0 ? decrease : increase}: ${this.nameOf(func)}`;
  }
}
