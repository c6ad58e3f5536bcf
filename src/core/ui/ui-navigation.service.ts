import { Injectable } from '@angular/core';
import type { LocalizationDictionary } from '../../assets/texts';
import { StorageService } from '../store/storage.service';
import { FramesService } from './frames.service';

/** What is known of the current view: the menu item that opened it, or at least its name. */
export interface ViewItem {
  view: string;
  id?: number;
  ident?: string;
  device_id?: number;
  _name?: string;
}

type Device = { ident: string; device_id: number };

/** The current view, and the dashboard that the user last chose on this hub. */
@Injectable({ providedIn: 'root' })
export class UiNavigationService {
  view: ViewItem | null = null;

  private dashboardIdent?: string | null;
  private dashboardDeviceId?: number | null;

  constructor(
    private readonly frames: FramesService,
    private readonly storage: StorageService,
  ) {}

  get selectedDashboard(): string | null | undefined {
    return this.dashboardIdent;
  }

  get selectedDashboardId(): number | null | undefined {
    return this.dashboardDeviceId;
  }

  showViewEx(
    item: ViewItem | null | undefined,
    lcl: LocalizationDictionary,
    subFrame: string | null = null,
  ): void {
    if (!item) return;
    this.view = item;
    const picker = item.view === 'dashboard' && subFrame === 'dashboardList';
    const titles: Partial<Record<string, string>> = lcl.menu;
    // Pages that the hub defines are called as it says.
    const title = picker ? lcl.dashboardPicker.title : (titles[item.view] ?? item._name ?? '');
    this.frames.setCurrent(item.view, subFrame, title);
  }

  /** Opens the view by its footer button. Who has no rooms button starts with the settings. */
  showView(
    name: string,
    footer: { items: ViewItem[] } | null | undefined,
    lcl: LocalizationDictionary,
  ): void {
    const button = footer?.items.find((item) => item.view === name);
    this.showViewEx(button ?? { view: name === 'rooms' ? 'settings' : 'welcome' }, lcl);
  }

  /** Selects a dashboard by its ident, by its device, or by both. */
  changeDashboard(
    findDeviceById: (id: number) => Device | null | undefined,
    findDeviceByDashboard: (ident: string) => Device | null | undefined,
    ident?: string | null,
    deviceId?: number | null,
    store = true,
  ): void {
    if (!ident && deviceId) ident = findDeviceById(deviceId)?.ident;
    if (!deviceId && ident) deviceId = findDeviceByDashboard(ident)?.device_id;
    this.dashboardIdent = ident;
    this.dashboardDeviceId = deviceId;
    if (store && ident) void this.storage.setServerObj('dashboard', ident);
  }
}
