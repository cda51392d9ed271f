import { Injectable, inject } from '@angular/core';
import { getUuid } from '@/basics/texts';
import { isOk } from '@/records/api-response';
import type { PushMessages } from '@/records/push-messages';
import { insist } from '@/services/core/insist';
import { NativeService } from '@/services/native/native.service';
import { Utils } from '@/services/utils/utils';

/** Tells another user that a chat has news, once and as soon as the line allows. */
@Injectable({ providedIn: 'root' })
export class ChatNotices {
  private readonly native = inject(NativeService);
  private readonly utils = inject(Utils);

  send(to: string, notice: PushMessages['chat']): void {
    const [data, requestId] = [JSON.stringify(notice), getUuid(20)];
    insist(() => this.native.sendP2PWithMQTT(to, data, requestId)).subscribe(
      (answer) => isOk(answer) || this.utils.showAlert('错误', answer.msg),
    );
  }
}
