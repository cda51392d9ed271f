import { Injectable, inject } from '@angular/core';
import { firstValueFrom, of, timeout } from 'rxjs';
import { getUuid } from '@/basics/texts';
import { isOk, isSilent, type ApiResponse, type Refusal } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import type { Answer } from '@/services/core/http.service';
import { insist, untilMinutesPass } from '@/services/core/insist';
import { StateService } from '@/services/core/state.service';
import { NativeService } from '@/services/native/native.service';
import type { CallSignal } from '@/records/push-messages';
import { Utils } from '@/services/utils/utils';

const CALLER_WAITS_MS = 30_000;
const HUNG_UP: Refusal = { code: 500, msg: '对方已挂断' };
/** For so long somebody may wait alone in the room of a call that the other side has given up. */
const AWAITED_MINUTES = 3;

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
  private readonly state = inject(StateService);
  private readonly utils = inject(Utils);

  /** Answers whether the server took it, and tells the user if not. After silence it goes on trying while `isDue`. */
  async send(to: string, signal: Signal, isDue = () => false): Promise<boolean> {
    const request = this.requestOf(to, signal);
    const answer = await firstValueFrom(request());
    if (isSilent(answer) && isDue()) insist(request, isDue).subscribe((later) => this.isTaken(later));
    return this.isTaken(answer);
  }

  /** Like `send`, but repeats it over a silent line while `isDue`, because the caller may have heard it. */
  async accept(to: string, signal: Omit<Signal, 'code'>, isDue: () => boolean): Promise<boolean> {
    const answer = await firstValueFrom(whileCallerWaits(this.requestOf(to, { ...signal, code: 'accept' }), isDue));
    if (answer === HUNG_UP) this.hangUp(to, signal, { isQuiet: true });
    return this.isTaken(answer);
  }

  /**
   * Repeats it over a silent line: the other side may have come into the room, and would wait there for nobody. `isQuiet`
   * for a call that is over for the user anyway, whatever the server says.
   */
  hangUp(to: string, signal: Omit<Signal, 'code'>, { isQuiet = false } = {}): void {
    const isRecent = untilMinutesPass(AWAITED_MINUTES);
    // It would end the user's next call too.
    const isDue = () => isRecent() && !this.state.isUserBusying();
    const request = this.requestOf(to, { ...signal, code: 'hangup' });
    insist(request, isDue).subscribe((answer) => isQuiet || this.isTaken(answer));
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
