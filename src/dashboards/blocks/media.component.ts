/*
 * Draws a player's power buttons, volume sliders and transport keys from the device's functions.
 * The keys come out of the groups of its button panels, and isOn() reads a key's model to settle
 * both the icon shown and the command that a press sends. The lists are worked out again at each
 * reading, so they follow the device.
 */
import { Component } from '@angular/core';
import type { DeviceFunction } from '../../core/records/home';
import { commandOf, iconOf, type PanelButton, type PanelGroup } from '../../device-cards/panel-button';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { DashboardSliderComponent } from './dashboard-slider.component';
import { mediaSwitches } from './device-rules';
import { DashboardWidget } from './widget';

const KEYS = ['previous', 'next', 'play', 'pause'] as const;

/** The essentials of a player: power, volume, and what plays. */
@Component({
  selector: 'app-dashboard-media',
  imports: [DashboardSliderComponent, SvgIconComponent],
  template: `
    <div class="row power">
      @for (func of switches; track func) {
        <button
          type="button"
          class="plate"
          [class.active]="func.value"
          [attr.aria-pressed]="!!func.value"
          [attr.aria-disabled]="func.readOnly || null"
          [attr.aria-label]="nameOf(func)"
          (click)="toggle(func, $event)"
        >
          <svg-icon [name]="device.icon" />
        </button>
      }
    </div>
    @for (func of volumes; track func) {
      <app-dashboard-slider [device]="device" [func]="func" [text]="percent" [plain]="true" />
    }
    @for (func of functions('buttons_panel'); track func) {
      <div class="row">
        @for (button of transport(func); track button) {
          <button
            type="button"
            class="plate key"
            [attr.aria-label]="keyName(button)"
            (click)="clickButton(func, button)"
          >
            <svg-icon [name]="getIcon(button)" />
          </button>
        }
      </div>
    }
  `,
  styleUrls: ['./plates.css', './media.component.css'],
})
export class DashboardMediaComponent extends DashboardWidget {
  /**
   * Only null and undefined give the dash; a volume of 0 reads 0%.
   */
  protected readonly percent = ({ value }: DeviceFunction): string => `${value ?? '—'}%`;

  protected get switches(): DeviceFunction[] {
    return mediaSwitches(this.device);
  }

  /** The timeline is a slider as well. */
  protected get volumes(): DeviceFunction[] {
    return this.functions('slider').filter(({ infoType }) => infoType !== 'seconds');
  }

  /**
   * Flattens the groups and keeps previous, next and the play key, which is known by its active
   * icon 'pause' whatever its resting icon is. A missing container or a group without buttons adds
   * nothing.
   */
  protected transport(func: DeviceFunction): PanelButton[] {
    const groups = (func['container'] ?? []) as PanelGroup[];
    return groups
      .flatMap(({ buttons }) => buttons ?? [])
      .filter(({ icon, icon_active }) => icon === 'previous' || icon === 'next' || icon_active === 'pause');
  }

  protected getIcon(button: PanelButton): string | undefined {
    return iconOf(button, this.isOn(button));
  }

  /**
   * The label follows the icon in view: one of KEYS gets its localised name, another icon leaves
   * the button's own title.
   */
  protected keyName(button: PanelButton): string | undefined {
    const icon = this.getIcon(button);
    const key = KEYS.find((name) => name === icon);
    return key ? this.ui.lcl.player[key] : button.title;
  }

  protected clickButton(func: DeviceFunction, button: PanelButton): void {
    // Set before the call, because the button itself is what carries the command to the ui
    // service.
    button.command = commandOf(button, this.isOn(button));
    this.ui.clickButton(this.device, func, button);
  }

  /**
   * A button without a model counts as off.
   */
  private isOn({ model }: PanelButton): boolean {
    return Boolean(model && this.ui.getModel(model, this.device.ident));
  }
}
