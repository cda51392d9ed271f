import { Injectable } from '@angular/core';

/** Calls in a browser. Not built yet: it joins nothing. */
@Injectable({ providedIn: 'root' })
export class AgoraService {
  init(_ionContentId: string): void {}
  async joinRoom(_data: { roomId: string; token?: string }): Promise<void> {}
  onLeave(): void {}
}
