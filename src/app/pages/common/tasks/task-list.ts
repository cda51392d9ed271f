import { computed, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk, type Data, type PageQuery } from '@/records/api-response';
import type { LabelPlace } from '@/records/labels';
import type { QuestionQueueItem } from '@/records/question';
import { QuestionsService } from '@/services/api/questions.service';
import { GlobalData } from '@/services/core/global-data';
import type { Answer } from '@/services/core/http.service';
import { PageLinks } from '@/services/core/page-link';
import { Utils } from '@/services/utils/utils';
import { ALL_LABELS, LabelChoice } from '@/shared/label-choice';
import { LastSteps } from '@/shared/last-steps';
import { PagedList } from '@/shared/lists/paged-list';
import { OneAtATime } from '@/shared/one-at-a-time';
import { Reading, withRetry } from '@/shared/reading';

type Identity = LabelPlace & { state: string };

export interface TaskListOptions {
  /** The identities whose labels make the strip. */
  my: () => Answer<Data<Identity[]>>;
  /** Only the open tasks, or also those that have been taken. */
  source: 'loadQueuePage' | 'queryTasksPage';
  /** Tells a user who is not certified on the task's label. */
  onUncertified: (task: QuestionQueueItem) => void;
  /** Runs beside a confirmed grab, and ends before the recording page opens. */
  onConfirmed?: () => unknown;
}

/** The tasks under the user's labels, and how an answerer takes one. The hall and the phone's home each hold one. */
export class TaskList {
  private readonly questions = inject(QuestionsService);
  private readonly profile = inject(GlobalData).userProfile;
  private readonly links = inject(PageLinks);
  private readonly steps = inject(LastSteps);
  private readonly utils = inject(Utils);
  private readonly grabbing = new OneAtATime();

  private readonly held = new Reading(() => this.options.my());
  private readonly identities = computed(() => this.held.value() ?? []);

  readonly labels = new LabelChoice(this.identities, { key: ALL_LABELS, text: '全部' });
  readonly labelRead = withRetry(this.held, () => this.loadLabelList());
  readonly hasLabels = computed(() => this.identities().length > 0);
  readonly tasks = new PagedList((query: PageQuery) => this.loadTaskQueuePage(query), {
    idOf: ({ questionId }) => questionId,
  });
  readonly rows = computed(() => (this.hasLabels() ? this.tasks.rows() : []));

  constructor(private readonly options: TaskListOptions) {}

  /** Loads the strip and then the tasks of its chosen label. Answers whether the identities arrived. */
  async loadLabelList(): Promise<boolean> {
    if (!(await this.held.reload())) return false;
    const stays = this.labels.keep();
    if (this.hasLabels()) this.tasks[stays ? 'reload' : 'reset']();
    return true;
  }

  selectLabel(name: string): void {
    this.labels.select(name);
    this.tasks.reset();
  }

  doRefresh(): void {
    if (this.hasLabels()) this.tasks.reset({ keepRows: true });
    else void this.loadLabelList();
  }

  /** Leads to the recording page: at once for a task that the user holds, else once they and the server have agreed. */
  async gradConfirm(task: QuestionQueueItem): Promise<void> {
    const { userId } = this.profile();
    if (task.askerId === userId) return this.utils.showToast('自已发布的订单哦');
    if (task.answererId === userId) return this.openRecording(task);
    await this.grabbing.run(async () => {
      // He may have been certified since they were read. Without an answer nobody knows, and a toast has said so.
      if (!this.checkIsPass(task) && !(await this.held.reload())) return;
      if (!this.checkIsPass(task)) return this.options.onUncertified(task);
      if (await this.utils.confirm('接单确认', '您确认承接此单吗?')) await this.marking(task);
    });
  }

  showUserDetail({ askerId }: QuestionQueueItem): void {
    void this.links.open('stuProfile', { userId: askerId });
  }

  /** The same label name in another scene doesn't count. */
  private checkIsPass(task: QuestionQueueItem): boolean {
    return this.identities().some(({ labelCode, state }) => labelCode === task.labelCode && state === '2');
  }

  private async marking(task: QuestionQueueItem): Promise<void> {
    const grab = firstValueFrom(this.questions.grabQueue({ id: task.id ?? '' }));
    const [answer] = await Promise.all([grab, this.options.onConfirmed?.()]);
    if (!isOk(answer) && !(await this.isHeld(task))) {
      this.tasks.reload();
      return this.utils.showToast(answer.msg);
    }
    this.steps.note('answerer', task.labelCode);
    this.tasks.change(({ id }) => id === task.id, { answererId: this.profile().userId ?? '' });
    await this.openRecording(task);
  }

  /** When only the answer was lost the task is the user's, though another try may be refused like anybody's. */
  private async isHeld({ questionId }: QuestionQueueItem): Promise<boolean> {
    const answer = await firstValueFrom(this.questions.loadQuestionInfo(questionId));
    return isOk(answer) && answer.data.state === '1' && answer.data.answererId === this.profile().userId;
  }

  private async openRecording({ questionId }: QuestionQueueItem): Promise<void> {
    await this.links.go('marking', { key: questionId });
  }

  private loadTaskQueuePage(query: PageQuery) {
    return this.questions[this.options.source]({ ...query, labelCode: this.labels.codes().join() });
  }
}
