import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk, type Data } from '@/records/api-response';
import type { NewQuestion } from '@/records/question';
import { QuestionsService } from '@/services/api/questions.service';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { Utils } from '@/services/utils/utils';

const NEWEST = { pageNum: 1, pageSize: 5, orderByColumn: 'create_time', isAsc: 'desc' } as const;

/** Posts tasks, each once whatever the line does, and opens their chats. */
export class TaskPosting {
  private readonly globalData = inject(GlobalData);
  private readonly links = inject(PageLinks);
  private readonly questions = inject(QuestionsService);
  private readonly utils = inject(Utils);

  /** Answers the task's id, and after a refusal nothing. */
  async post(task: NewQuestion): Promise<string | undefined> {
    const answer = await firstValueFrom(this.questions.applyQueue(task, () => this.findPosted(task)));
    if (!isOk(answer)) return void this.utils.showToast(answer.msg);
    this.globalData.isFlash = true;
    await this.links.go('chat', { questionId: answer.data });
    return String(answer.data);
  }

  private async findPosted({ imgUrl }: NewQuestion): Promise<Data<string> | undefined> {
    const answer = await firstValueFrom(this.questions.loadAskerPage(NEWEST));
    const posted = isOk(answer) && answer.rows.find((question) => question.imgUrl === imgUrl);
    return posted ? { data: posted.id } : undefined;
  }
}
