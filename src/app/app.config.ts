import { ErrorHandler, provideZoneChangeDetection, type ApplicationConfig } from '@angular/core';
import { HTTP_PROVIDERS } from '../core/cloud/interceptors';
import { GlobalErrorHandler } from './global-error-handler';

/** What the whole application registers. */
export const APP_CONFIG: ApplicationConfig = {
  providers: [
    provideZoneChangeDetection(),
    HTTP_PROVIDERS,
    { provide: ErrorHandler, useClass: GlobalErrorHandler },
  ],
};
