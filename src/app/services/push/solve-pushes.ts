import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import { LOST_GRAB_TEXT, OWN_GRAB_TEXT, SOLVE_CODE, type Received, type SolveMessage } from '@/records/push-messages';
import { QuestionsService } from '@/services/api/questions.service';
import { StateService } from '@/services/core/state.service';
import { Utils } from '@/services/utils/utils';
import { CallScreens } from './call-screens';
import { LiveRooms } from './live-rooms';
import { RingRules } from './ring-rules';
import { isStale } from './packets';

/** Answers whether it shows by itself how the search for a teacher goes, so that no alert has to. */
type Follower = (message: SolveMessage) => boolean;

/** What the news from the dispatch of a question mean for its asker and for those whom it was offered to. */
@Injectable({ providedIn: 'root' })
export class SolvePushes {
  private readonly globalData = inject(GlobalData);
  private readonly offers = inject(RingRules);
  private readonly questions = inject(QuestionsService);
  private readonly rooms = inject(LiveRooms);
  private readonly screens = inject(CallScreens);
  private readonly state = inject(StateService);
  private readonly utils = inject(Utils);

  private readonly followers = new Set<Follower>();

  /** Tells `follower` of every solve push, whichever screen holds the event, until the answered function is called. */
  follow(follower: Follower): () => void {
    this.followers.add(follower);
    return () => this.followers.delete(follower);
  }

  async onSolveProc(message: Received<SolveMessage>): Promise<void> {
    const isFollowed = [...this.followers].map((follower) => follower(message)).includes(true);
    switch (message.code) {
      case SOLVE_CODE.offer:
        return this.offers.incomingProc(message);
      case SOLVE_CODE.cancelled:
        return this.withdraw(message, '订单取消');
      case SOLVE_CODE.taken:
        if (this.isUser(message.uid)) return this.adjAnswers(message);
        if (this.isUser(message.answererId)) return this.withdraw(message, OWN_GRAB_TEXT);
        return this.withdraw(message, message.state === '-2' ? '用户答疑取消' : LOST_GRAB_TEXT);
      case SOLVE_CODE.expected:
        return this.answerSummons(message, '1');
      case SOLVE_CODE.nobody:
        if (this.globalData.invokingEvent('EVNET_SOLVE', message) || isFollowed) return;
        return this.utils.showAlert('无人候单', '当前无人接单,已通知Zefo们尽快上线,请稍候再试!');
      case SOLVE_CODE.closed:
        this.globalData.invokingEvent('EVNET_SOLVE', message);
    }
  }

  private isUser(userId: string | undefined): boolean {
    return userId === this.globalData.getUserProfile().userId;
  }

  /** Ends the offer or the room of this very question, and nothing else. */
  private withdraw(message: SolveMessage, reason: string): void {
    if (this.rooms.isInRoomOf(message.tid)) this.globalData.invokingEvent('EVNET_SOLVE_CANCEL', message);
    const offer = this.screens.find('offer', message.tid);
    if (!offer) return;
    this.screens.close(offer);
    this.offers.forgetOffer(message.tid);
    this.utils.showToast(reason);
  }

  /** The user's own question was taken. */
  private async adjAnswers(message: Received<SolveMessage>): Promise<void> {
    this.globalData.invokingEvent('EVNET_SOLVE', message);
    await this.answerSummons(message, '0');
  }

  /** The other side waits in the room. The server repeats this until the user was there, who may have left again. */
  private async answerSummons(message: Received<SolveMessage>, initiator: '0' | '1'): Promise<void> {
    const { tid } = message;
    if (this.rooms.hasLeft(tid) || this.rooms.isInRoomOf(tid)) return;
    if (this.rooms.isInRoom())
      // A login that ends in a room leads out of it too.
      return this.rooms.afterRoom(
        () => this.globalData.userProfile().userId && void this.answerSummons(message, initiator),
      );
    // The search or the offer is over, and nothing else may ring before the user is on the way into the room.
    const letGo = this.state.holdBusying();
    const offer = this.screens.find('offer', tid);
    if (offer) this.screens.close(offer);
    const isRunning = !isStale(message) || (await this.isBeingAnswered(tid));
    letGo();
    if (isRunning) await this.rooms.enterQuestion(message, initiator);
  }

  private async isBeingAnswered(questionId: string): Promise<boolean> {
    const answer = await firstValueFrom(this.questions.loadQuestionInfo(questionId));
    if (!isOk(answer)) this.utils.showToast(answer.msg);
    return isOk(answer) && answer.data.state === '1';
  }
}
