import { provideHttpClient } from '@angular/common/http';
import {
  ErrorHandler,
  provideAppInitializer,
  provideBrowserGlobalErrorListeners,
  type ApplicationConfig,
} from '@angular/core';
import {
  RouteReuseStrategy,
  provideRouter,
  withComponentInputBinding,
  withHashLocation,
  type Routes,
} from '@angular/router';
import { AngularDelegate, ConfigToken, provideComponentInputBinding } from '@ionic/angular/common';
import { IonicRouteStrategy } from '@ionic/angular/ionic-route-strategy';
import { initialize, type IonicConfig } from '@ionic/core/components';
import { AppErrorHandler } from './services/core/missing-code';

export function appConfig(routes: Routes): ApplicationConfig {
  return {
    providers: [
      provideBrowserGlobalErrorListeners(),
      { provide: ErrorHandler, useClass: AppErrorHandler },
      provideHttpClient(),
      provideRouter(routes, withHashLocation(), withComponentInputBinding()),
      provideIonic({ mode: 'ios', backButtonText: '', loadingSpinner: 'crescent', useSetInputAPI: true }),
      { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
    ],
  };
}

/** Ionic's `provideIonicAngular` without its modal and popover, which would be a seventh of the first load. */
function provideIonic(config: IonicConfig & { useSetInputAPI: boolean }): ApplicationConfig['providers'] {
  return [
    { provide: ConfigToken, useValue: config },
    AngularDelegate,
    provideComponentInputBinding(),
    provideAppInitializer(() => {
      document.documentElement.classList.add('ion-ce');
      initialize(config);
    }),
  ];
}
