import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { parseFloat, toDecimal } from '@/basics/values';
import { isOk, type ApiResponse } from '@/records/api-response';
import { QuestionsService } from '@/services/api/questions.service';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { LiveRooms } from '@/services/push/live-rooms';
import { Utils } from '@/services/utils/utils';
import { DispatchFollower } from '@/shared/asking/dispatch-follower';
import type { ChatMessage } from '@/shared/chat/chat-message';
import { Confirm } from '@/shared/confirm';
import { OneAtATime } from '@/shared/one-at-a-time';
import type { QuestionThread } from './question-thread';
import type { Reward } from './reward-dialog.component';

/** What the users of a question's chat do with the question itself. */
export class QuestionActions {
  private readonly confirm = new Confirm();
  private readonly follower = inject(DispatchFollower);
  private readonly globalData = inject(GlobalData);
  private readonly links = inject(PageLinks);
  private readonly questions = inject(QuestionsService);
  private readonly rewarding = new OneAtATime();
  private readonly rooms = inject(LiveRooms);
  private readonly utils = inject(Utils);

  /** The asker ends the question; the answerer gives it back. */
  async cancel(thread: QuestionThread): Promise<void> {
    const request = thread.chat.following(this.questions.cancelQueue({ questionId: thread.id }));
    if (!(await this.confirm.run(request, { message: '您确认取消此单吗?', success: '取消成功' }))) return;
    this.follower.noteCancelled(thread.id);
    this.globalData.isFlash = true;
    void thread.chat.reload();
  }

  /** Answers nothing to a second tap. */
  async reward(thread: QuestionThread, { yuan, wish }: Reward): Promise<'given' | 'declined' | 'refused' | undefined> {
    return this.rewarding.run(async () => {
      if (!(await this.utils.confirm('加赏确认', '您确认追加此金额的奖金吗?'))) return 'declined';
      const addition = { id: thread.id, reward: yuan };
      // What is shown may hold the work of a silent try by now.
      const isRepeated = wish.isUnanswered(addition);
      const sum = toDecimal(parseFloat(thread.questionInfo()?.reward) + yuan);
      const findDone = () => this.findReward(thread.id, sum);
      const request = thread.chat.following(wish.post(this.questions.rewardQueue, addition, { findDone }));
      const answer = await firstValueFrom(request);
      this.utils.showToast(isOk(answer) ? '追加赏金成功' : answer.msg);
      if (!isOk(answer)) return 'refused';
      this.globalData.isFlash = true;
      thread.change(isRepeated ? {} : { reward: sum });
      return 'given';
    });
  }

  goMarking({ id }: QuestionThread): void {
    void this.links.go('marking', { key: id });
  }

  openReply(thread: QuestionThread): void {
    if (thread.offers()?.replay) void this.links.go('replay', { key: thread.id });
    else if (thread.offers()?.record) this.goMarking(thread);
  }

  rejoinRoom({ id, role, questionInfo }: QuestionThread): void {
    void this.rooms.enterQuestion(
      { tid: id, channelCode: questionInfo()?.channelCode },
      role() === 'asker' ? '0' : '1',
    );
  }

  /** About the question, or about one message. */
  async complain({ id, role }: QuestionThread, message?: ChatMessage): Promise<void> {
    const subject = {
      questionId: id,
      ...(role() === 'asker' && { isStu: true }),
      ...(message && {
        toId: message.fromUserId,
        toName: message.fromUserName,
        relationType: 'C',
        relationId: message.id,
      }),
    };
    await this.links.openInstead('complaint', subject);
  }

  private async findReward(id: string, sum: number): Promise<ApiResponse | undefined> {
    const answer = await firstValueFrom(this.questions.loadQuestionInfo(id));
    if (!isOk(answer)) return answer;
    return parseFloat(answer.data.reward) < sum ? undefined : { code: 200 };
  }
}
