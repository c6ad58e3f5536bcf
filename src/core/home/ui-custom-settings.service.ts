import { Injectable } from '@angular/core';
import { BackendService } from '../cloud/backend.service';
import { SocketService } from '../link/socket.service';
import type { CustomSetting } from '../records/hub';
import { StorageService } from '../store/storage.service';
import { soundCustomSettings } from '../records/intake';
import { UiCapabilitiesService } from '../ui/ui-capabilities.service';
import { UiEventsService } from '../ui/ui-events.service';

const STORED = 'custom-settings';

/** The pages that the hub defines. */
@Injectable({ providedIn: 'root' })
export class UiCustomSettingsService {
  /** Null after a change of hubs, until the new one has sent its pages. */
  customSettings: CustomSetting[] | null = [];
  /** The open page. It stays the same record while the hub's list is loaded anew. */
  customSetting?: CustomSetting | null;

  constructor(
    private readonly socket: SocketService,
    private readonly backend: BackendService,
    private readonly capabilities: UiCapabilitiesService,
    private readonly events: UiEventsService,
    private readonly storage: StorageService,
  ) {}

  /** Those of the last time, for lists that work without a connection. The hub's own answer counts as soon as it is there. */
  async restore(onLoaded: () => void): Promise<void> {
    const hub = this.backend.getServerId();
    const stored = await this.storage.getServerObject<CustomSetting[]>(STORED).catch(() => undefined);
    if (!stored?.length || this.backend.getServerId() !== hub || this.customSettings?.length) return;
    this.customSettings = soundCustomSettings(stored);
    onLoaded();
  }

  /** Loads the list anew. A failure leaves everything as it is. */
  async getCustomSettings(onLoaded?: () => void): Promise<void> {
    const hub = this.backend.getServerId();
    try {
      const version = await this.socket.getVersion();
      if (this.backend.getServerId() !== hub) return;
      this.backend.serverVersion = version?.version ?? null;
      if (!this.capabilities.checkServerVersion('>=1.1.193')) return;

      const reply = await this.socket.getCustomSettings();
      if (this.backend.getServerId() !== hub || !Array.isArray(reply?.settings)) return;
      this.take(soundCustomSettings(reply.settings));
    } catch {
      return;
    }
    onLoaded?.();
  }

  private take(settings: CustomSetting[]): void {
    this.customSettings = settings;
    void this.storage.setServerObj(STORED, settings).catch(() => undefined);
    const open = this.customSetting;
    const page = open && settings.find(({ ident }) => ident === open.ident);
    if (!page) return;
    open.fields = page.fields;
    this.events.customSettingsUpdateSubject.next({});
  }
}
