import { Injectable, Injector, inject, runInInjectionContext } from '@angular/core';
import { noteFailure } from '@/services/core/missing-code';
import type { BrowserCall } from './browser-call';

/** Picture and sound of a room in a browser, where no native layer makes the call. */
@Injectable({ providedIn: 'root' })
export class AgoraService {
  private readonly injector = inject(Injector);
  /** A promise, because its code loads at first use. */
  private call?: Promise<BrowserCall | void>;

  /** Ends the running call and prepares the next. Its pictures go into the element with this id. */
  init(ionContentId: string): void {
    this.onLeave();
    this.call = import('./browser-call').then(
      ({ BrowserCall }) => runInInjectionContext(this.injector, () => new BrowserCall(ionContentId)),
      noteFailure,
    );
  }

  /** Joins the room's channel with microphone and camera. After `onLeave` it does nothing until the next `init`. */
  async joinRoom({ roomId, token }: { roomId: string; token?: string }): Promise<void> {
    await this.call?.then((call) => call?.join(roomId, token));
  }

  onLeave(): void {
    void this.call?.then((call) => call?.leave());
    this.call = undefined;
  }
}
