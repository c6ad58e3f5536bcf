import { Component, Input } from '@angular/core';
import { textOf } from '../assets/texts/look-up';
import type { RoomDevice } from '../core/records/home';
import { BaseControlComponent } from '../ui-kit/base/base-control.component';
import { ButtonComponent } from '../ui-kit/button/button.component';

/** One command. What follows a live value of the device comes in pairs: an icon or a command for each state. */
export interface ButtonsPanelButton {
  height?: string;
  /** False takes the frame away. */
  border?: boolean;
  round?: boolean;
  title?: string;
  icon?: string;
  icon_active?: string;
  icon_inactive?: string;
  model?: string;
  command?: string;
  command_active?: string;
  command_inactive?: string;
  /** Whatever the function's command template asks for besides. */
  [field: string]: unknown;
}

export interface ButtonsPanelGroup {
  containerWidth?: string;
  padding?: string;
  /** Of the column, and of each of its buttons. */
  width?: string;
  /** All buttons in one frame. */
  combine?: boolean;
  buttons: ButtonsPanelButton[];
}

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
  @Input() container?: ButtonsPanelGroup[] | null;
  @Input() justifyContent?: string | null;
  @Input() modern = false;
  @Input() readOnly = false;

  getModel(path: string): unknown {
    return this.ui.getModel(path, this.device?.ident);
  }

  protected getIcon(button: ButtonsPanelButton): string | undefined {
    const { icon, icon_active, icon_inactive } = button;
    if (icon) return icon;
    if (!icon_active || !icon_inactive) return undefined;
    return this.isOn(button) ? icon_active : icon_inactive;
  }

  /** Without icons of its own for both states, a button is greyed while its value is off. */
  protected getInactive(button: ButtonsPanelButton): boolean {
    return Boolean(button.model && !button.icon_active && !button.icon_inactive && !this.isOn(button));
  }

  /** What a screen reader calls a button that has only an icon. */
  protected label({ command, command_active }: ButtonsPanelButton): string | undefined {
    const name = command ?? command_active;
    return name && (textOf(this.ui.lcl.player, name) ?? name);
  }

  /** Of two commands the one that leads away from how things are. */
  protected click(button: ButtonsPanelButton): void {
    if (this.readOnly) return;
    const { command_active, command_inactive } = button;
    if (command_active && command_inactive) {
      button.command = this.isOn(button) ? command_inactive : command_active;
    }
    this.onClick.emit(button);
  }

  private isOn({ model }: ButtonsPanelButton): boolean {
    return Boolean(model && this.getModel(model));
  }
}
