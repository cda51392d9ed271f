import { inject } from '@angular/core';
import { GlobalData } from '@/services/core/global-data';

/** Tells a page whether anyone has set `isFlash` since it was created or last asked. */
export class ReloadWatch {
  private readonly globalData = inject(GlobalData);
  private loadedAt = this.globalData.changes();

  /** Ask on entering, and reload when the answer is yes. */
  isDue(): boolean {
    const isDue = this.loadedAt !== this.globalData.changes();
    this.loadedAt = this.globalData.changes();
    if (isDue) this.globalData.isFlash = false;
    return isDue;
  }
}
