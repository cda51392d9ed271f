import type { HttpProgressEvent } from '@angular/common/http';
import { Component, computed, input, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRange } from '@ionic/angular/ion-range';
import { pause, play } from 'ionicons/icons';
import { firstValueFrom } from 'rxjs';
import { BoardComponent } from '@/components/board/board.component';
import { EvaluationFormComponent } from '@/components/evaluation/evaluation-form.component';
import { isOk } from '@/records/api-response';
import { formatTicks } from '@/records/board/recording';
import { firstPicture, type QuestionInfo } from '@/records/question';
import { REPLAY_BOARD } from '@/shared/board/board-options';
import { provideBoard } from '@/shared/board/provide-board';
import { Reading } from '@/shared/reading';
import { Sideways } from '@/shared/screen/sideways';
import { ExplanationPage, type Visit } from '../explanation-page';
import { NoQuestionComponent } from '../no-question.component';
import { Playback } from './playback';

/** Time to turn the phone and to read the question. */
const START_DELAY_MS = 3000;

/** Plays a recorded explanation over the question's photograph, and has the asker rate it on the way out. */
@Component({
  selector: 'app-replay',
  imports: [BoardComponent, EvaluationFormComponent, IonIcon, IonRange, NoQuestionComponent],
  providers: [provideBoard(REPLAY_BOARD)],
  host: { class: 'board-page whole-window' },
  templateUrl: './replay.page.html',
  styleUrl: './replay.page.scss',
})
export default class ReplayPage extends ExplanationPage {
  protected readonly sideways = new Sideways();
  protected readonly playback = new Playback({
    rewind: () => this.showQuestionAlone(),
    apply: (command) => this.board().apply(command),
  });

  readonly data = input<Partial<Visit>>();

  protected readonly board = viewChild.required(BoardComponent);
  private readonly evaluation = viewChild.required(EvaluationFormComponent);

  /** How much of the explanation has come. Servers rarely say how much there is. */
  private readonly loadedBytes = signal(0);
  protected readonly loadedSize = computed(() => `${(this.loadedBytes() / 1e6).toFixed(1)} MB`);
  protected readonly reply = new Reading(() => {
    this.loadedBytes.set(0);
    const onProgress = ({ loaded }: HttpProgressEvent) => this.loadedBytes.set(loaded);
    return this.visit && this.questions.loadQuestionReplyWithQuestionId(this.visit.key, { onProgress });
  });
  /** Where the user holds the knob; the clock doesn't move it meanwhile. */
  protected readonly heldAt = signal<number | undefined>(undefined);
  protected readonly knob = computed(() => this.heldAt() ?? this.playback.tick());
  protected readonly secondShow = computed(() => formatTicks(this.knob()));

  protected readonly icons = { pause, play };
  private startTimer?: ReturnType<typeof setTimeout>;

  protected async onQuestion({ duration }: QuestionInfo): Promise<void> {
    const { visit } = this;
    this.showQuestionAlone();
    const reply = await this.reply.reload();
    // The next visit may have its answer before this one.
    if (visit !== this.visit || this.reply.status() !== 'resolved') return;
    this.playback.load(reply, duration);
    this.playback.prepare();
    this.startTimer = setTimeout(() => this.playback.playFrom(0), START_DELAY_MS);
  }

  /** The control also reports what the clock sets. */
  protected followKnob(tick: number): void {
    if (this.heldAt() !== undefined) this.heldAt.set(tick);
  }

  protected seek(tick: number): void {
    this.heldAt.set(undefined);
    if (tick === this.playback.tick()) return;
    clearTimeout(this.startTimer);
    this.playback.playFrom(tick);
  }

  protected exitConfirm(): void {
    const question = this.question.value();
    if (question?.state === '2' && question.askerId === this.globalData.getUserProfile().userId)
      this.evaluation().open();
    else this.onExit();
  }

  protected leaveEvaluated(): void {
    this.question.value.update((question) => question && { ...question, state: '3' });
    this.onExit();
  }

  /** Another device may have rated it, or the server may have settled it: then nothing is left to do here. */
  protected async leaveIfEvaluated(): Promise<void> {
    const { visit } = this;
    const answer = await firstValueFrom(this.questions.loadQuestionInfo(this.key()));
    if (visit === this.visit && isOk(answer) && answer.data.state !== '2') this.leaveEvaluated();
  }

  protected release(): void {
    clearTimeout(this.startTimer);
    this.reply.clear();
    this.heldAt.set(undefined);
    this.playback.load();
  }

  private showQuestionAlone(): void {
    const picture = firstPicture(this.question.value() ?? {});
    this.board().reset();
    if (picture) this.viewer.showPicture(picture);
  }
}
