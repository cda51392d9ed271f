declare const workbench: import('./workbench').Workbench;
declare const boardBench: import('./board/board.page').BoardBench;
