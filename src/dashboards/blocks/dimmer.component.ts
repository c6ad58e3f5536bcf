import { Component, inject, Input } from '@angular/core';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { DashboardSliderComponent } from './dashboard-slider.component';
import { switcherExists } from './device-rules';
import { DimmerPopup } from './dimmer-popup';
import { LongPress } from './long-press';
import { dimmerValue, sliderValue } from './slider-rules';
import { DashboardWidget } from './widget';

/**
 * A lamp with its sliders: "dimmer" and "dimmer2" upright below the power button, "dimmer3" lying and without one. An
 * expandable one shows the button alone, and the rest over the dashboard when the button is held.
 */
@Component({
  selector: 'app-dashboard-dimmer',
  imports: [DashboardSliderComponent, SvgIconComponent],
  templateUrl: './dimmer.component.html',
  styleUrls: ['./plates.css', './dimmer.component.css'],
  host: { '[class]': 'item.type', '[class.without-switch]': '!hasSwitch', '[class.expandable]': 'isFolded' },
})
export class DashboardDimmerComponent extends DashboardWidget {
  private readonly popup = inject(DimmerPopup);

  /** Drawn over the dashboard: everything is there. */
  @Input() expanded = false;

  protected readonly press = new LongPress((text) => this.popup.dimmerLog(text));

  override onDestroy(): void {
    this.press.end();
  }

  protected get isFolded(): boolean {
    return this.item.type === 'dimmer2' && this.item.expandable && !this.expanded;
  }

  protected get hasSwitch(): boolean {
    return switcherExists(this.device, this.item);
  }

  protected get textOf() {
    return this.item.type === 'dimmer2' ? dimmerValue : sliderValue;
  }

  protected get sliders() {
    if (this.item.type === 'dimmer3') return this.chosen('slider');
    return this.item.type === 'dimmer2' ? this.functions('slider', 'ct') : this.functions('slider');
  }

  protected held(button: HTMLElement): void {
    this.popup.clickDimmer(this.device, this.item, this.room, button);
  }

  /** As menus do, for those who can't hold a button. */
  protected open(event: Event, button: HTMLElement): void {
    event.preventDefault();
    this.held(button);
  }
}
