import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk, type ApiResponse } from '@/records/api-response';
import { EVALUATED_STATES, type Evaluation } from '@/records/question';
import { QuestionsService } from '@/services/api/questions.service';
import type { Answer } from '@/services/core/http.service';
import { Wish } from '@/shared/wish';

/** Sends the asker's rating. If the answer is lost, the question's record tells whether it has counted. */
export class RatingPost {
  private readonly questions = inject(QuestionsService);
  private readonly wish = new Wish();

  send(evaluation: Evaluation): Answer {
    const about = evaluation.questionId;
    return this.wish.post(this.questions.evaluate, evaluation, { about, findDone: () => this.findRated(about) });
  }

  private async findRated(questionId: string): Promise<ApiResponse | undefined> {
    const answer = await firstValueFrom(this.questions.loadQuestionInfo(questionId));
    return isOk(answer) && !EVALUATED_STATES.includes(answer.data.state) ? undefined : answer;
  }
}
