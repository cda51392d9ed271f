import { ROUTES } from '@/app.routes';
import { startApp } from '@/app.start';
import { createWorkbench } from './workbench';

// The entry of the development and test builds. Nothing in this folder is part of the production build.
const routes = [
  { path: 'workbench/board', loadComponent: () => import('./board/board.page') },
  { path: 'workbench/media', loadComponent: () => import('./media/media.page') },
  { path: 'workbench/locality', loadComponent: () => import('./locality/locality.page') },
  { path: 'workbench/widgets', loadComponent: () => import('./widgets/widgets.page') },
  ...ROUTES,
];

startApp(routes).then((app) => {
  if (app) Object.assign(window, { workbench: createWorkbench(app.injector) });
}, console.error);
