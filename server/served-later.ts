import type { Routes } from './frame/operation';

/** What the app's services offer and the local server does not know yet. Whoever serves one removes its line. */
export const SERVED_LATER: (keyof Routes)[] = [
  // apps.service.ts
  'GET /velko/appStore/list',
  'GET /velko/appStore/whiteList',
  'GET /velko/appMine/list',
  'POST /velko/appMine',
  'DELETE /velko/appMine/:id',

  // discover.service.ts
  'GET /velko/resLink/list',
];
