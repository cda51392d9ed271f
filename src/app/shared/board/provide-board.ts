import type { Provider } from '@angular/core';
import { BOARD_OPTIONS, type BoardOptions } from './board-options';
import { BoardOutlet } from './board-outlet';
import { BoardTools } from './board-tools';
import { DocumentViewer } from './document-viewer';

/** What the board, its menu and its viewer tools share within one page: `providers: [provideBoard(ROOM_BOARD)]`. */
export function provideBoard(options: BoardOptions): Provider[] {
  return [{ provide: BOARD_OPTIONS, useValue: options }, BoardOutlet, BoardTools, DocumentViewer];
}
