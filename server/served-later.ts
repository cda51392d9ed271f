import type { Routes } from './frame/operation';

/** What the app's services offer and the local server does not know yet. Whoever serves one removes its line. */
export const SERVED_LATER: (keyof Routes)[] = [];
