import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk } from '@/records/api-response';
import type { QuestionInfo } from '@/records/question';
import { AnswererService } from '@/services/api/answerer.service';
import { QuestionsService } from '@/services/api/questions.service';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { LiveRooms } from '@/services/push/live-rooms';
import { Utils } from '@/services/utils/utils';
import { DispatchFollower } from '@/shared/asking/dispatch-follower';
import { Confirm } from '@/shared/confirm';
import { OneAtATime } from '@/shared/one-at-a-time';
import type { QuestionList } from './question-list';

const DELETION = { header: '删除确认', message: '您确认删除吗?', success: null };

/** What the face and the bin on a list's cards do. */
export class CardActions {
  private readonly answerers = inject(AnswererService);
  private readonly follower = inject(DispatchFollower);
  private readonly globalData = inject(GlobalData);
  private readonly links = inject(PageLinks);
  private readonly questions = inject(QuestionsService);
  private readonly rooms = inject(LiveRooms);
  private readonly utils = inject(Utils);
  private readonly confirm = new Confirm();
  private readonly tapping = new OneAtATime();

  constructor(private readonly list: QuestionList) {}

  /** The other party's profile. An asker's offers to answer the signing that is named. */
  async showUserDetail({ askerId, answererId: userId, labelCode }: QuestionInfo, signingId?: string): Promise<void> {
    await this.tapping.run(async () => {
      if (this.list.side === 'answerer') return this.links.go('stuProfile', { userId: askerId, answererId: signingId });
      const answer = await firstValueFrom(this.answerers.loadInfo({ userId, labelCode }));
      if (!isOk(answer)) return this.utils.showToast(answer.msg);
      // A lesson that has begun meanwhile would end.
      if (!this.rooms.mustStay()) await this.links.go('teaProfile', { userId, answererId: answer.data?.id });
    });
  }

  async deleteQuestion({ id, state }: QuestionInfo, { asksFirst = true } = {}): Promise<void> {
    const question = asksFirst ? DELETION : { ...DELETION, message: null };
    if (!(await this.confirm.run(this.questions.deleteQuestion({ id }), question))) return;
    this.list.remove((question) => question.id === id);
    // One that was still waiting has been cancelled too: its search is over, and it has left the hall.
    this.follower.noteCancelled(id);
    if (state === '0') this.globalData.isFlash = true;
  }
}
