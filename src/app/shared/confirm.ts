import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk, type Agreed } from '@/services/api-response';
import type { Answer } from '@/services/http.service';
import { Overlays } from '@/services/overlays';
import { OneAtATime } from './one-at-a-time';

export interface ConfirmOptions {
  header?: string;
  message?: string;
  /** The toast after success; null for none. */
  success?: string | null;
  /** Shows a refusal as an alert under this header instead of as a toast. */
  refusalHeader?: string;
}

/** Asks, calls the server and says how it went; one action of a page at a time. */
export class Confirm {
  private readonly overlays = inject(Overlays);
  private readonly gate = new OneAtATime();

  /** Answers the server's answer if the user said yes and the server agreed. */
  run<T>(request: Answer<T>, options: ConfirmOptions = {}): Promise<Agreed<T> | undefined> {
    const { header = '操作确认', message = '是否确认此操作?', success = '操作成功', refusalHeader } = options;
    return this.gate.run(async () => {
      if (!(await this.overlays.confirm(header, message))) return undefined;
      const answer = await firstValueFrom(request);
      if (isOk(answer)) {
        if (success) this.overlays.showToast(success);
        return answer;
      }
      if (refusalHeader) this.overlays.showAlert(refusalHeader, answer.msg);
      else this.overlays.showToast(answer.msg);
      return undefined;
    });
  }
}
