import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { getUuid } from '@/basics/texts';
import { isOk, isSilent, type Once } from '@/records/api-response';
import type { NewCall } from '@/records/call';
import { CallService } from '@/services/api/call.service';
import { GlobalData } from '@/services/core/global-data';
import { hasLessonPermissions } from '@/services/native/lesson-permissions';
import { NativeService } from '@/services/native/native.service';
import { SOLVE_CODE, type CallSignal, type SolveMessage } from '@/records/push-messages';
import { CallScreens, type CallScreen } from '@/services/push/call-screens';
import { CallSignals, whileCallerWaits } from '@/services/push/call-signals';
import { LiveRooms } from '@/services/push/live-rooms';
import { RingRules, type Incoming } from '@/services/push/ring-rules';
import { SolvePushes } from '@/services/push/solve-pushes';
import { QuestionsService } from '@/services/api/questions.service';
import { Utils } from '@/services/utils/utils';
import { insist } from '@/services/core/insist';

/**
 * Takes or refuses an offer or a call, after its page has closed. The user stays busy until the outcome is known,
 * and a push may end the screen at every wait: it has then told the user why.
 */
@Injectable({ providedIn: 'root' })
export class IncomingAnswer {
  private readonly calls = inject(CallService);
  private readonly globalData = inject(GlobalData);
  private readonly native = inject(NativeService);
  private readonly offers = inject(RingRules);
  private readonly questions = inject(QuestionsService);
  private readonly rooms = inject(LiveRooms);
  private readonly screens = inject(CallScreens);
  private readonly signals = inject(CallSignals);
  private readonly solves = inject(SolvePushes);
  private readonly utils = inject(Utils);

  async take(screen: CallScreen, message: Incoming): Promise<void> {
    this.screens.silence(screen);
    const isPermitted = await hasLessonPermissions(this.native);
    if (!this.screens.isOpen(screen)) return;
    if (!isPermitted) return this.refuse(screen, message);
    await (message.type === 'solve' ? this.grabAnswers(screen, message) : this.acceptCall(screen, message));
  }

  refuse(screen: CallScreen, message: Incoming): void {
    if (!this.screens.isOpen(screen)) return;
    void (message.type === 'solve'
      ? this.rejectAnswers(message.tid)
      : this.signals.send(message.userId, { code: 'reject', ...detailsOf(message) }));
    this.screens.close(screen);
  }

  private async grabAnswers(screen: CallScreen, offer: SolveMessage): Promise<void> {
    const answer = await firstValueFrom(this.questions.grab({ id: offer.tid }));
    if (isSilent(answer)) {
      this.utils.showToast(answer.msg);
      await this.learnOutcome(offer);
    } else if (isOk(answer)) {
      this.screens.close(screen);
      await this.rooms.enterQuestion(offer, '1');
    } else if (this.screens.isOpen(screen)) {
      this.utils.showToast(answer.msg);
    }
    this.screens.close(screen);
  }

  /**
   * When only the answer was lost, the asker is on her way into the room. The server's pushes may be lost too, or not
   * name the winner, but the question's record tells the same.
   */
  private async learnOutcome(offer: SolveMessage): Promise<void> {
    const answer = await firstValueFrom(insist(() => this.questions.loadQuestionInfo(offer.tid)));
    // Who has lost it may not read it for long.
    const { state, answererId, timing } = isOk(answer) ? answer.data : {};
    // Then the grab never came through, and the server offers the question again.
    if (state === '0') return this.offers.forgetOffer(offer.tid);
    const isElsewhere = answererId !== this.globalData.getUserProfile().userId || timing?.isReaderIn;
    const { taken, expected, cancelled } = SOLVE_CODE;
    const code = isElsewhere ? taken : state === '1' ? expected : cancelled;
    await this.solves.onSolveProc({ ...offer, code, state, answererId, time: Date.now() });
  }

  private async rejectAnswers(id: string): Promise<void> {
    this.globalData.rejectOrder(id);
    const answer = await firstValueFrom(this.questions.reject({ id }));
    if (!isOk(answer)) this.utils.showToast(answer.msg);
  }

  private async acceptCall(screen: CallScreen, received: CallSignal): Promise<void> {
    const call = received.goodsId ? received : await this.withCallLog(screen, received);
    const isDue = () => this.screens.isOpen(screen);
    const isAgreed = call && isDue() && (await this.signals.accept(call.userId, detailsOf(call), isDue));
    if (!isAgreed || !this.screens.isOpen(screen)) return this.screens.close(screen);
    this.screens.close(screen);
    await this.rooms.enterCall(call, call.userId, '1');
  }

  /** The call with the id of its new log; nothing if the server refuses one. */
  private async withCallLog(screen: CallScreen, call: CallSignal): Promise<CallSignal | undefined> {
    const me = this.globalData.getUserProfile();
    const log: Once<NewCall> = {
      requestId: getUuid(20),
      fromUserId: call.userId,
      fromUserName: call.userName ?? '',
      fromUserAvatar: call.userAvatar ?? '',
      toUserId: me.userId ?? '',
      toUserName: me.userName ?? '',
      toUserAvatar: me.avatar ?? '',
      kinds: call.kinds || (call.labelCode ? 'help' : 'common'),
      taskId: call.labelCode,
    };
    const create = () => this.calls.createCall(log);
    const answer = await firstValueFrom(whileCallerWaits(create, () => this.screens.isOpen(screen)));
    if (isOk(answer)) return { ...call, callId: answer.data };
    if (this.screens.isOpen(screen)) this.utils.showAlert('提示', answer.msg);
    return undefined;
  }
}

/** What an answer to a call echoes. */
function detailsOf({ questionId, goodsId, labelCode, callId }: CallSignal) {
  return { questionId, goodsId, labelCode, callId, os: Utils.getCurrentOsName() };
}
