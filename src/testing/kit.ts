/*
 * Stands in for the services that a control injects, so that a test can create one without the
 * real ones.
 */
import type { Provider } from '@angular/core';
import { LOCALIZATION_EN } from '../assets/texts/en';
import { BackendService } from '../core/cloud/backend.service';
import { SocketService } from '../core/link/socket.service';
import { StorageService } from '../core/store/storage.service';
import { UiService } from '../core/ui/ui.service';

/** What a control finds around it where there is no hub. */
export function kitProviders(ui: object = {}): Provider[] {
  // One object serves both as `StorageService` and as `ui.storage`, so a change through either
  // shows in both.
  const storage = { settings: { animation: true }, animationTimeout: 500 };
  // `ui` is spread last: its fields replace the defaults.
  return [
    {
      provide: UiService,
      useValue: { lc_code: 'en', lcl: LOCALIZATION_EN, errors: {}, blockSwipe: false, storage, ...ui },
    },
    { provide: StorageService, useValue: storage },
    { provide: BackendService, useValue: {} },
    { provide: SocketService, useValue: {} },
  ];
}
