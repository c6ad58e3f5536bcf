import { DashboardUiAction, NotifyMessage } from '../records/hub';

const IDENT = /^[a-zA-Z0-9_.:-]{1,200}$/;

const isIdent = (value: unknown): value is string => typeof value === 'string' && IDENT.test(value);

/** What a plugin asks a dashboard to do; null when it is anything but opening or closing a camera. */
export function parseDashboardUiAction({ plugin_ident, ui_action }: NotifyMessage): DashboardUiAction | null {
  if (!isIdent(plugin_ident)) return null;
  if (ui_action?.type === 'camera.close') return { type: 'camera.close' };
  if (ui_action?.type === 'camera.open' && isIdent(ui_action.ident)) {
    return { type: 'camera.open', ident: ui_action.ident };
  }
  return null;
}
