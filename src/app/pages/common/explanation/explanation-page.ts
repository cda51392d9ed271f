import { DestroyRef, inject, signal, type Signal } from '@angular/core';
import type { BoardComponent } from '@/components/board/board.component';
import type { QuestionInfo } from '@/records/question';
import { QuestionsService } from '@/services/api/questions.service';
import { GlobalData } from '@/services/core/global-data';
import { MediaService } from '@/services/media/media.service';
import { Utils } from '@/services/utils/utils';
import { DocumentViewer } from '@/shared/board/document-viewer';
import { LatestRead } from '@/shared/lists/latest-read';
import { PageExit } from '@/shared/screen/page-exit';
import type { Sideways } from '@/shared/screen/sideways';

/** One stay on the page. Whatever waits for an answer checks that it is still the page's `visit`. */
export interface Visit {
  /** The question's id. */
  key: string;
}

/** What recording and replay share: each entry starts afresh on one question, and every way out lets go of all. */
export abstract class ExplanationPage {
  protected readonly globalData = inject(GlobalData);
  protected readonly media = inject(MediaService);
  protected readonly questions = inject(QuestionsService);
  protected readonly utils = inject(Utils);
  protected readonly viewer = inject(DocumentViewer);
  private readonly exit = new PageExit();

  abstract readonly data: Signal<Partial<Visit> | undefined>;
  protected abstract readonly board: Signal<BoardComponent>;
  protected abstract readonly sideways: Sideways;

  protected readonly reading = new LatestRead();
  protected readonly questionInfo = signal<QuestionInfo | undefined>(undefined);
  protected visit?: Visit;
  private wasCovered = false;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.exitProc());
  }

  ionViewWillEnter(): void {
    if (!this.wasCovered) this.enter();
  }

  /** A covered page begins again only now: it is also announced for a swipe back that is given up. */
  ionViewDidEnter(): void {
    if (!this.visit) this.enter();
  }

  /** Before the next page enters, which may need the board, the player or the microphone itself. */
  ionViewWillLeave(): void {
    this.wasCovered = true;
    this.exitProc();
  }

  protected abstract onQuestion(question: QuestionInfo, visit: Visit): unknown;

  /** Ends what the page itself has begun. */
  protected abstract release(): void;

  protected async loadQuestionInfo(): Promise<void> {
    const { visit } = this;
    const answer = visit?.key && (await this.reading.run(this.questions.loadQuestionInfo(visit.key)));
    if (!answer) return;
    this.questionInfo.set(answer.data);
    await this.onQuestion(answer.data, visit);
  }

  protected onExit(): void {
    this.globalData.isFlash = true;
    void this.exit.leave();
  }

  private enter(): void {
    this.visit = { key: this.data()?.key ?? '' };
    this.questionInfo.set(undefined);
    this.sideways.enter();
    this.board().start();
    void this.loadQuestionInfo();
  }

  private exitProc(): void {
    if (!this.visit) return;
    this.visit = undefined;
    this.reading.forget();
    this.release();
    this.media.stopMedia();
    this.board().stop();
    this.sideways.leave();
  }
}
