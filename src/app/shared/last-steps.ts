import { Injectable, inject } from '@angular/core';
import { GlobalData } from '@/services/core/global-data';

type Side = 'asker' | 'answerer';

/** Followed by the side and the user's id, it holds a label's code. */
const STEP_KEY = 'velko_last_step_';

/**
 * The label under which the user has last asked a question, or accepted a task, on this device. Their own question list
 * goes there once when it is read next; lists of what others do must not hear of it.
 */
@Injectable({ providedIn: 'root' })
export class LastSteps {
  private readonly globalData = inject(GlobalData);

  note(side: Side, labelCode: string): void {
    GlobalData.setStorageItem(this.key(side), labelCode);
  }

  /** Answers a step only once. */
  take(side: Side): string | null {
    const labelCode = GlobalData.getStorageItem(this.key(side));
    GlobalData.removeStorageItem(this.key(side));
    return labelCode;
  }

  private key(side: Side): string {
    return STEP_KEY + side + this.globalData.getUserProfile().userId;
  }
}
