import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk, type Agreed } from '@/records/api-response';
import type { Answer } from '@/services/core/http.service';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from './one-at-a-time';

export interface ConfirmOptions {
  header?: string;
  /** The question; null to act without one. */
  message?: string | null;
  /** The words on the button that acts. */
  yes?: string;
  /** The words on the button that only closes the question. */
  no?: string;
  /** The toast after success; null for none. */
  success?: string | null;
  /** Shows a refusal as an alert under this header instead of as a toast. */
  refusalHeader?: string;
}

/** Asks, calls the server and says how it went; one action of a page at a time. */
export class Confirm {
  private readonly utils = inject(Utils);
  private readonly gate = new OneAtATime();

  /** Answers the server's answer if the user said yes and the server agreed. */
  run<T>(request: Answer<T>, options: ConfirmOptions = {}): Promise<Agreed<T> | undefined> {
    const { header = '操作确认', message = '是否确认此操作?', yes, no, success = '操作成功', refusalHeader } = options;
    return this.gate.run(async () => {
      if (message !== null && !(await this.utils.confirm(header, message, yes, no))) return undefined;
      const answer = await firstValueFrom(request);
      if (isOk(answer)) {
        if (success) this.utils.showToast(success);
        return answer;
      }
      if (refusalHeader) this.utils.showAlert(refusalHeader, answer.msg);
      else this.utils.showToast(answer.msg);
      return undefined;
    });
  }
}
