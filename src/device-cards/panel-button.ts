/** One command. What follows a live value of the device comes in pairs: an icon or a command for each state. */
export interface PanelButton {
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

export interface PanelGroup {
  containerWidth?: string;
  padding?: string;
  /** Of the column, and of each of its buttons. */
  width?: string;
  /** All buttons in one frame. */
  combine?: boolean;
  buttons: PanelButton[];
}

/** Of two commands the one that leads away from how things are. */
export function commandOf(button: PanelButton, isOn: boolean): string | undefined {
  const { command, command_active, command_inactive } = button;
  if (!command_active || !command_inactive) return command;
  return isOn ? command_inactive : command_active;
}

export function iconOf({ icon, icon_active, icon_inactive }: PanelButton, isOn: boolean): string | undefined {
  if (icon) return icon;
  return icon_active && icon_inactive ? (isOn ? icon_active : icon_inactive) : undefined;
}
