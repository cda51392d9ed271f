import { Injectable } from '@angular/core';

/** Turns pushes into actions. Not built yet: no push arrives. */
@Injectable({ providedIn: 'root' })
export class PushService {
  loadPushMessage(): void {}
  addPushMessageListener(): void {}
  /** Drops the native listeners, so that the next login registers anew. */
  removePushMessageListener(): void {}
}
