import { inject } from '@angular/core';
import { Subscription } from 'rxjs';
import { isOk, type Agreed } from '@/records/api-response';
import type { Answer } from '@/services/core/http.service';
import { Utils } from '@/services/utils/utils';

/** The requests that fill a profile. They run side by side and are given up together. */
export class Reads {
  private readonly utils = inject(Utils);
  private running = new Subscription();

  /** A refusal is shown as a toast. */
  start<T>(request: Answer<T>, keep: (answer: Agreed<T>) => void, fail?: (msg: string) => void): void {
    const read = request.subscribe((answer) => {
      if (isOk(answer)) return keep(answer);
      this.utils.showToast(answer.msg);
      fail?.(answer.msg);
    });
    this.running.add(read);
  }

  stop(): void {
    this.running.unsubscribe();
    this.running = new Subscription();
  }
}
