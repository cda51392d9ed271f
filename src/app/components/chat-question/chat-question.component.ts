import {
  Component,
  DestroyRef,
  Injector,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  output,
  runInInjectionContext,
  untracked,
} from '@angular/core';
import { chatbubbleEllipsesOutline, giftOutline, starOutline, trashOutline, videocamOutline } from 'ionicons/icons';
import { parseString, type Maybe } from '@/basics/values';
import { EvaluationFormComponent } from '@/components/evaluation/evaluation-form.component';
import { endedUncounted, type QuestionInfo } from '@/records/question';
import { ChatComponent } from '@/shared/chat/chat.component';
import { ChatActionComponent } from '@/shared/chat/parts/chat-action.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { QuestionActions } from './question-actions';
import { QuestionCardsComponent } from './question-cards.component';
import { QuestionThread } from './question-thread';
import { RewardDialogComponent, type Reward } from './reward-dialog.component';

/** The conversation of one question, with the actions on it. It fills its host: the chat page, or a tablet's panel. */
@Component({
  selector: 'chat-question',
  imports: [
    ChatActionComponent,
    ChatComponent,
    EvaluationFormComponent,
    NoDataComponent,
    QuestionCardsComponent,
    RewardDialogComponent,
  ],
  templateUrl: './chat-question.component.html',
  styleUrl: './chat-question.component.scss',
})
export class ChatQuestionComponent {
  private readonly injector = inject(Injector);
  private readonly life = inject(DestroyRef);
  protected readonly actions = new QuestionActions();

  readonly questionId = input<Maybe<string>>();
  /** Only its id is used, which counts before `questionId`. Another record of the same question loads it again. */
  readonly question = input<Maybe<{ id?: Maybe<string> }>>();
  readonly showBack = input(false);
  /** The id of another question, which a line has brought on screen. */
  readonly switched = output<string>();
  /** The question as it stands now that its chat has been read. */
  readonly seen = output<QuestionInfo>();

  private readonly given = computed(() => ({ id: parseString(this.question()?.id || this.questionId()) }));
  /** A line of another question switches the chat to that one, until the host names a question again. */
  private readonly shownId = linkedSignal(() => this.given().id);
  protected readonly thread = computed(() => {
    const id = this.shownId();
    return id ? untracked(() => this.initChat(id)) : undefined;
  });
  protected readonly showReward = linkedSignal({ source: this.thread, computation: () => false });
  protected readonly endedUncounted = endedUncounted;
  protected readonly icons = { chatbubbleEllipsesOutline, giftOutline, starOutline, trashOutline, videocamOutline };

  constructor() {
    let shown: QuestionThread | undefined;
    effect(() => {
      this.given();
      const thread = this.thread();
      if (thread === shown) untracked(() => void thread?.chat.reload());
      shown = thread;
    });
  }

  protected async postReward(thread: QuestionThread, reward: Reward): Promise<void> {
    const outcome = await this.actions.reward(thread, reward);
    // After a refusal another sum can be tried.
    if (outcome && outcome !== 'refused' && thread === this.thread()) this.showReward.set(false);
  }

  protected noteEvaluated(id: string): void {
    if (id === this.shownId()) this.thread()?.change({ state: '3' });
  }

  private initChat(id: string): QuestionThread {
    const switchTo = (other: string) => {
      this.shownId.set(other);
      this.switched.emit(other);
    };
    const hearOtherNotice = (other: string) => other === this.given().id && switchTo(other);
    const onRead = (question: QuestionInfo) => this.life.destroyed || this.seen.emit(question);
    return runInInjectionContext(this.injector, () => new QuestionThread(id, { switchTo, hearOtherNotice }, onRead));
  }
}
