import { CdkTrapFocus } from '@angular/cdk/a11y';
import { Component } from '@angular/core';
import { FormsModule } from '@angular/forms';
import type { ContextMenuItem } from '../../core/ui/ui-interaction.service';
import { BaseControlComponent } from '../base/base-control.component';
import { LayerDirective } from '../layer/layer.directive';
import { SliderComponent } from '../slider/slider.component';
import { SwitcherComponent, type SwitcherButton } from '../switcher/switcher.component';

/** Entries whose control may be used again and again: the sheet stays. */
const STAYS_OPEN = [-2, -3];
const AUTO_CLOSE = 180_000;

/** The menu that some part of the program has set, as a sheet at the bottom. What its entries mean is known there. */
@Component({
  selector: 'app-context-menu',
  imports: [CdkTrapFocus, FormsModule, LayerDirective, SliderComponent, SwitcherComponent],
  templateUrl: './context-menu.component.html',
  styleUrl: './context-menu.component.css',
})
export class ContextMenuComponent extends BaseControlComponent {
  /** Whatever menu is open closes when this ends. */
  handle?: ReturnType<typeof setTimeout>;

  protected readonly buttons: SwitcherButton[] = [
    { title: 'off', value: false },
    { title: 'on', value: true },
  ];

  override onInit(): void {
    this.startAutoClose();
    this.listen(this.ui.roomsSub(), () => {
      const device = this.interaction.menu?.[0]?.data?.device;
      // Somebody has deleted it.
      if (device && !this.ui.findDevice(device.ident)) this.close();
    });
  }

  override onDestroy(): void {
    clearTimeout(this.handle);
  }

  /** Where the slider's thumb stands. */
  protected percent({ value, params }: ContextMenuItem): number {
    const { valueMin = 0, valueMax = 100 } = params ?? {};
    return (100 * (Number(value) - valueMin)) / (valueMax - valueMin);
  }

  /** A control's own click carries its value and goes no further anyway. */
  protected choose(item: ContextMenuItem, event?: Event): void {
    event?.stopPropagation();
    if (item.id === null) return;
    if (STAYS_OPEN.includes(item.id)) this.startAutoClose();
    else this.close();
    this.ui.clickContextMenu(item);
  }

  protected close(): void {
    this.ui.showContextMenu(null);
  }

  private startAutoClose(): void {
    clearTimeout(this.handle);
    this.handle = setTimeout(() => this.close(), AUTO_CLOSE);
  }
}
