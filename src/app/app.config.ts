import { ErrorHandler, provideZoneChangeDetection, type ApplicationConfig } from '@angular/core';
import { provideRouter, withEnabledBlockingInitialNavigation } from '@angular/router';
import { HTTP_PROVIDERS } from '../core/cloud/interceptors';
import { GlobalErrorHandler } from './global-error-handler';

/** What the whole application registers. Screens are switched by views: the router only reads the address's query. */
export const APP_CONFIG: ApplicationConfig = {
  providers: [
    provideZoneChangeDetection(),
    provideRouter([], withEnabledBlockingInitialNavigation()),
    HTTP_PROVIDERS,
    { provide: ErrorHandler, useClass: GlobalErrorHandler },
  ],
};
