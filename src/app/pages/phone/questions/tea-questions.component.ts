import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input, output } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { call, megaphoneOutline } from 'ionicons/icons';
import { LabelStripComponent } from '@/components/label-strip/label-strip.component';
import { AnswererQuestions } from '@/pages/common/questions/answerer-questions';
import { CardActions } from '@/pages/common/questions/card-actions';
import { QuestionCardComponent } from '@/pages/common/questions/question-card.component';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import type { QuestionInfo } from '@/records/question';
import { NativeService } from '@/services/native/native.service';
import { Utils } from '@/services/utils/utils';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { RefresherComponent } from '@/shared/lists/refresher.component';
import { onScreen } from '@/shared/screen/on-screen';
import { emptyNotice } from './empty-notice';
import { FaceComponent } from './face.component';

/** What the user has answered under one label, below the people of that label and their requests for a signing. */
@Component({
  selector: 'tea-questions',
  imports: [
    NgTemplateOutlet,
    IonContent,
    IonIcon,
    DefaultAvatarPipe,
    FaceComponent,
    LabelStripComponent,
    ListEndComponent,
    LoadStateComponent,
    NoDataComponent,
    QuestionCardComponent,
    RefresherComponent,
  ],
  templateUrl: './tea-questions.component.html',
  styleUrls: ['./half.scss', './tea-questions.component.scss'],
})
export class TeaQuestionsPage {
  private readonly native = inject(NativeService);
  private readonly utils = inject(Utils);

  /** Whether the host shows this list at present. */
  readonly showRefresher = input(false);
  readonly addLabel = output();

  protected readonly answered = new AnswererQuestions();
  protected readonly list = this.answered.list;
  protected readonly labels = this.answered.labels;
  protected readonly people = this.answered.people;
  private readonly actions = new CardActions(this.list);
  protected readonly icons = { call, megaphoneOutline };

  /** A signing shows only under its label. */
  protected readonly shownPeople = computed(() => (this.labels.name() ? this.people.all() : this.people.companions()));
  protected readonly requests = computed(() => this.shownPeople().filter(({ signing }) => signing?.state === 'RE'));
  protected readonly notice = computed(() =>
    emptyNotice(this.answered.held.rows(), this.labels.name(), this.people.companions().length > 0),
  );

  constructor() {
    onScreen(() => this.doFlash());
  }

  protected doFlash(): void {
    void this.answered.load();
  }

  /** A pull also ends a call that the shell has kept running. */
  protected doRefresh(): void {
    this.native.hangup(null).subscribe();
    this.doFlash();
  }

  protected call(): void {
    if (!this.people.call()) this.utils.showToast('对方已下线');
  }

  protected showUserDetail(question: QuestionInfo): void {
    void this.actions.showUserDetail(question, this.people.signingWith(question.askerId, question.labelCode)?.id);
  }
}
