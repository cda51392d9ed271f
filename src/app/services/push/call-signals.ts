import { Injectable, inject } from '@angular/core';
import { firstValueFrom, of, timeout } from 'rxjs';
import { getUuid } from '@/basics/texts';
import { isOk, type ApiResponse, type Refusal } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import type { Answer } from '@/services/core/http.service';
import { insist } from '@/services/core/insist';
import { NativeService } from '@/services/native/native.service';
import type { CallSignal } from '@/records/push-messages';
import { Utils } from '@/services/utils/utils';

const CALLER_WAITS_MS = 30_000;
const HUNG_UP: Refusal = { code: 500, msg: '对方已挂断' };

/**
 * Sends a step of taking a call until the server answers, while `isDue` and the caller may still wait. Over a silent line
 * nobody hears the caller hang up, who would then be awaited in an empty room.
 */
export function whileCallerWaits<T>(request: () => Answer<T>, isDue: () => boolean): Answer<T> {
  return insist(request, isDue).pipe(timeout({ first: CALLER_WAITS_MS, with: () => of(HUNG_UP) }));
}

/** A signal without what is the same in all that this user sends. */
type Signal = Omit<CallSignal, 'type' | 'userId' | 'userName' | 'userAvatar'>;

/** Sends the steps of a call to its other side, in the user's name. */
@Injectable({ providedIn: 'root' })
export class CallSignals {
  private readonly globalData = inject(GlobalData);
  private readonly native = inject(NativeService);
  private readonly utils = inject(Utils);

  /** Answers whether the server took it, and tells the user if not. */
  async send(to: string, signal: Signal): Promise<boolean> {
    return this.isTaken(await this.sendQuietly(to, signal));
  }

  /** Like `send`, but repeats it over a silent line while `isDue`, because the caller may have heard it. */
  async insist(to: string, signal: Signal, isDue: () => boolean): Promise<boolean> {
    return this.isTaken(await firstValueFrom(whileCallerWaits(this.requestOf(to, signal), isDue)));
  }

  sendQuietly(to: string, signal: Signal): Promise<ApiResponse> {
    return firstValueFrom(this.requestOf(to, signal)());
  }

  private requestOf(to: string, signal: Signal): () => Answer {
    const { userId, userName, avatar: userAvatar } = this.globalData.getUserProfile();
    const text = JSON.stringify({ type: 'call', userId, userName, userAvatar, ...signal });
    const requestId = getUuid(20);
    return () => this.native.sendP2PWithMQTT(to, text, requestId);
  }

  private isTaken(answer: ApiResponse): boolean {
    if (!isOk(answer)) this.utils.showAlert('错误', answer.msg);
    return isOk(answer);
  }
}
