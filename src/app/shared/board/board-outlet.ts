import { Injectable, inject } from '@angular/core';
import { Subject } from 'rxjs';
import type { ViewerMessage } from '@/records/board/room-message';
import { Sketchpad } from '@/services/sketchpad/sketchpad';

/** The way that a page's viewer messages take. In a room they act when they come back, so all see one order. */
@Injectable()
export class BoardOutlet {
  private readonly sketchpad = inject(Sketchpad);

  /** Whether the page's board is running, and whether in a room. */
  mode: 'stopped' | 'offline' | 'online' = 'stopped';
  /** The messages that no room will bring back. */
  readonly offline = new Subject<ViewerMessage>();

  send(message: ViewerMessage): void {
    if (this.mode === 'online') this.sketchpad.sendMessage(null, { ...message, version: this.sketchpad.nextVersion() });
    else if (this.mode === 'offline') this.offline.next(message);
  }
}
