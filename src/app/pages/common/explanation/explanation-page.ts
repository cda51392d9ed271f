import { computed, inject, type Signal } from '@angular/core';
import type { BoardComponent } from '@/components/board/board.component';
import type { QuestionInfo } from '@/records/question';
import { QuestionsService } from '@/services/api/questions.service';
import { GlobalData } from '@/services/core/global-data';
import { MediaService } from '@/services/media/media.service';
import { Utils } from '@/services/utils/utils';
import { DocumentViewer } from '@/shared/board/document-viewer';
import { Reading } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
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

  protected readonly key = computed(() => this.data()?.key ?? '');
  protected readonly question = new Reading((key) => key && this.questions.loadQuestionInfo(key), {
    about: this.key,
  });
  protected visit?: Visit;

  constructor() {
    onScreen({
      about: this.key,
      holding: () => (this.key() ? this.enter() : undefined),
      engages: () => !!this.key() && this.engages(),
    });
  }

  protected engages(): boolean | string {
    return true;
  }

  protected abstract onQuestion(question: QuestionInfo): unknown;

  /** Ends what the page itself has begun. */
  protected abstract release(): void;

  protected async load(): Promise<void> {
    const question = await this.question.reload();
    if (question) await this.onQuestion(question);
  }

  protected onExit(): void {
    this.globalData.isFlash = true;
    void this.exit.leave();
  }

  /** Answers the way out. */
  private enter(): () => void {
    this.visit = { key: this.key() };
    this.sideways.enter();
    this.board().start();
    void this.load();
    return () => this.exitProc();
  }

  private exitProc(): void {
    this.visit = undefined;
    this.question.clear();
    this.release();
    this.media.stopMedia();
    this.board().stop();
    this.sideways.leave();
  }
}
