declare const workbench: import('./workbench').Workbench;
