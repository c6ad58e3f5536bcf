import { Component, Input } from '@angular/core';
import { textOf } from '../assets/texts/look-up';
import type { RoomDevice } from '../core/records/home';
import { BaseControlComponent } from '../ui-kit/base/base-control.component';
import { ButtonComponent } from '../ui-kit/button/button.component';
import { commandOf, iconOf, type PanelButton, type PanelGroup } from './panel-button';

/** The command buttons that the hub describes, in groups. It only reports which one was pressed. */
@Component({
  selector: 'app-buttons-panel',
  imports: [ButtonComponent],
  templateUrl: './buttons-panel.component.html',
  styleUrl: './buttons-panel.component.css',
  host: { '[class.device-presentation]': 'modern', '[style.justify-content]': 'justifyContent' },
})
export class ButtonsPanelComponent extends BaseControlComponent {
  @Input() device?: RoomDevice;
  @Input() container?: PanelGroup[] | null;
  @Input() justifyContent?: string | null;
  @Input() modern = false;
  @Input() readOnly = false;

  getModel(path: string): unknown {
    return this.ui.getModel(path, this.device?.ident);
  }

  protected getIcon(button: PanelButton): string | undefined {
    return iconOf(button, this.isOn(button));
  }

  /** Without icons of its own for both states, a button is greyed while its value is off. */
  protected getInactive(button: PanelButton): boolean {
    return Boolean(button.model && !button.icon_active && !button.icon_inactive && !this.isOn(button));
  }

  /** What a screen reader calls a button that has only an icon. */
  protected label(button: PanelButton): string | undefined {
    const name = commandOf(button, this.isOn(button));
    return name && (textOf(this.ui.lcl.player, name) ?? name);
  }

  protected click(button: PanelButton): void {
    if (this.readOnly) return;
    button.command = commandOf(button, this.isOn(button));
    this.onClick.emit(button);
  }

  private isOn({ model }: PanelButton): boolean {
    return Boolean(model && this.getModel(model));
  }
}
