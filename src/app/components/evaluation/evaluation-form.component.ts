import { Component, ElementRef, effect, inject, input, linkedSignal, output, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { closeCircleOutline } from 'ionicons/icons';
import { firstValueFrom } from 'rxjs';
import { isOk } from '@/records/api-response';
import type { EvaluateDesc } from '@/records/question';
import { GlobalData } from '@/services/core/global-data';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '@/shared/one-at-a-time';
import { BackDirective } from '@/shared/screen/back.directive';
import { RatingFieldsComponent } from './rating-fields.component';
import { RatingPost } from './rating-post';

const BEST_RATING = 5;
/** Of the whole JSON text, which is what the server stores. */
const LONGEST_EVALUATION = 100;

/**
 * The dialog in which the asker rates an answer. It stands after the page's content.
 *   <app-evaluation-form #evaluation [questionId]="id" (evaluated)="…" />, then `evaluation.open()`
 */
@Component({
  selector: 'app-evaluation-form',
  imports: [BackDirective, IonIcon, RatingFieldsComponent],
  templateUrl: './evaluation-form.component.html',
  styles: `
    .confirm-content {
      width: var(--evaluation-width, 80%);
      min-width: 280px;
    }
  `,
})
export class EvaluationFormComponent {
  private readonly globalData = inject(GlobalData);
  private readonly rating = new RatingPost();
  private readonly utils = inject(Utils);

  /** Another question closes the dialog and forgets the words. */
  readonly questionId = input.required<string>();
  readonly starsLabel = input('五星评分');
  readonly isUncounted = input(false);
  /** Whether the text box takes the focus when the dialog opens. */
  readonly focusesText = input(false);
  /** The id of the question whose evaluation the server has taken. */
  readonly evaluated = output<string>();
  readonly refused = output();

  private readonly box = viewChild<ElementRef<HTMLTextAreaElement>>('box');
  protected readonly closeCircleOutline = closeCircleOutline;
  protected readonly posting = new OneAtATime();
  protected readonly isOpen = linkedSignal({ source: this.questionId, computation: () => false });
  protected readonly solved = signal(true);
  protected readonly stars = signal(BEST_RATING);
  /** Missing until the box has been typed in. */
  protected readonly txt = linkedSignal({ source: this.questionId, computation: (): string | undefined => undefined });
  /** Then what is typed next takes the place of the former words. */
  private wasClosed = false;

  constructor() {
    effect(() => this.focusesText() && this.box()?.nativeElement.focus());
  }

  /** With the best rating, and the words that were typed before. */
  open(): void {
    this.solved.set(true);
    this.stars.set(BEST_RATING);
    this.isOpen.set(true);
  }

  close(): void {
    this.wasClosed = true;
    this.isOpen.set(false);
  }

  protected startAfresh(box: HTMLTextAreaElement): void {
    if (this.wasClosed && box.value) this.txt.set((box.value = ''));
    this.wasClosed = false;
  }

  protected async postEvaluate(): Promise<void> {
    const questionId = this.questionId();
    const evaluateDesc = JSON.stringify({ txt: this.txt(), solved: this.solved() } satisfies EvaluateDesc);
    if (evaluateDesc.length > LONGEST_EVALUATION) return this.utils.showToast('评价过长，请减少字数');
    await this.posting.run(async () => {
      const answer = await firstValueFrom(this.rating.send({ questionId, stars: this.stars(), evaluateDesc }));
      if (!isOk(answer)) {
        this.utils.showToast(answer.msg);
        return this.refused.emit();
      }
      this.globalData.isFlash = true;
      this.utils.showToast('评价成功');
      if (questionId === this.questionId()) this.close();
      this.evaluated.emit(questionId);
    });
  }
}
