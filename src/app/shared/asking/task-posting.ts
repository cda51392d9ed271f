import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk, type ApiResponse, type Data } from '@/records/api-response';
import type { NewQuestion } from '@/records/question';
import { QuestionsService } from '@/services/api/questions.service';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { Utils } from '@/services/utils/utils';
import { LastSteps } from '../last-steps';
import type { Wish } from '../wish';

const NEWEST = { pageNum: 1, pageSize: 5, orderByColumn: 'create_time', isAsc: 'desc' } as const;

/** Posts tasks, each once whatever the line does, and opens their chats. */
export class TaskPosting {
  private readonly globalData = inject(GlobalData);
  private readonly links = inject(PageLinks);
  private readonly questions = inject(QuestionsService);
  private readonly steps = inject(LastSteps);
  private readonly utils = inject(Utils);

  /** `wish` is that of the draft. Answers the task's id, and after a refusal nothing. */
  async post(task: NewQuestion, wish: Wish<Data<string>>): Promise<string | undefined> {
    const { imgUrl, answererId } = task;
    // The photograph is the question. Posted with a changed text it would be paid for twice.
    const options = { words: [imgUrl, answererId], findDone: () => this.findPosted(task) };
    const answer = await firstValueFrom(wish.post(this.questions.applyQueue, task, options));
    if (!isOk(answer)) return void this.utils.showToast(answer.msg);
    this.steps.note('asker', task.labelCode);
    this.globalData.isFlash = true;
    await this.links.go('chat', { questionId: answer.data });
    return answer.data;
  }

  private async findPosted({ imgUrl }: NewQuestion): Promise<ApiResponse<Data<string>> | undefined> {
    const answer = await firstValueFrom(this.questions.loadAskerPage(NEWEST));
    if (!isOk(answer)) return answer;
    const posted = answer.rows.find((question) => question.imgUrl === imgUrl);
    return posted && { code: 200, data: posted.id };
  }
}
