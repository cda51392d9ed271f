import { LocationStrategy } from '@angular/common';
import { provideHttpClient } from '@angular/common/http';
import {
  ErrorHandler,
  provideAppInitializer,
  provideBrowserGlobalErrorListeners,
  type ApplicationConfig,
} from '@angular/core';
import { RouteReuseStrategy, provideRouter, withComponentInputBinding, type Routes } from '@angular/router';
import { Capacitor } from '@capacitor/core';
import { AngularDelegate, ConfigToken, provideComponentInputBinding } from '@ionic/angular/common';
import { IonicRouteStrategy } from '@ionic/angular/ionic-route-strategy';
import { NavController } from '@ionic/angular/nav-controller';
import { initialize, type IonicConfig } from '@ionic/core/components';
import { MODALS, PAGES } from './app.pages';
import { AppHistory } from './services/core/app-history';
import { AppNav } from './services/core/app-nav';
import { isIos } from './services/core/device';
import { AppErrorHandler } from './services/core/missing-code';
import { SCREENS } from './services/core/page-link';

export function appConfig(routes: Routes): ApplicationConfig {
  // Apple's browsers have a swipe of their own, and together with the kit's it would leave two pages.
  const swipeBackEnabled = Capacitor.isNativePlatform() || !isIos();
  return {
    providers: [
      provideBrowserGlobalErrorListeners(),
      { provide: ErrorHandler, useClass: AppErrorHandler },
      provideHttpClient(),
      provideRouter(routes, withComponentInputBinding()),
      { provide: LocationStrategy, useExisting: AppHistory },
      { provide: NavController, useClass: AppNav },
      provideIonic({
        mode: 'ios',
        backButtonText: '',
        loadingSpinner: 'crescent',
        useSetInputAPI: true,
        swipeBackEnabled,
      }),
      { provide: SCREENS, useValue: { ...PAGES, ...MODALS } },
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
