import { bootstrapApplication } from '@angular/platform-browser';
import { AppComponent } from '@/app.component';
import { appConfig } from '@/app.config';
import { ROUTES } from '@/app.routes';
import { createWorkbench } from './workbench';

// The entry of the development and test builds. Nothing in this folder is part of the production build.
const routes = [{ path: 'workbench/media', loadComponent: () => import('./media/media.page') }, ...ROUTES];

bootstrapApplication(AppComponent, appConfig(routes)).then(({ injector }) => {
  Object.assign(window, { workbench: createWorkbench(injector) });
}, console.error);
