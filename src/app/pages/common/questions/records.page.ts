import { Component, computed, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { LabelStripComponent } from '@/components/label-strip/label-strip.component';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import type { Data } from '@/records/api-response';
import { mergeLabels, type LabelPlace } from '@/records/labels';
import { AnswererService } from '@/services/api/answerer.service';
import { AskerService } from '@/services/api/asker.service';
import { GlobalData } from '@/services/core/global-data';
import { Utils } from '@/services/utils/utils';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { viewOf } from '@/shared/lists/list-view';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { Reading } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
import { CardActions } from './card-actions';
import { QuestionCardComponent } from './question-card.component';
import { QuestionList } from './question-list';

/** The history: label by label, the user's questions that an answerer has taken. */
@Component({
  selector: 'app-phone-records',
  imports: [
    IonContent,
    LabelStripComponent,
    ListEndComponent,
    LoadStateComponent,
    NoDataComponent,
    PageHeaderComponent,
    QuestionCardComponent,
  ],
  templateUrl: './records.page.html',
  styleUrl: './question-cards.scss',
})
export default class RecordsPage {
  private readonly isAsker = inject(GlobalData).getUserProfile().userType === GlobalData.USER_TYPE_STU;
  private readonly identities = this.isAsker ? inject(AskerService) : inject(AnswererService);
  protected readonly labels = new Reading<Data<LabelPlace[]>>(() => this.identities.my(), {
    onValue: () => this.showFirstLabel(),
  });

  protected readonly isTablet = Utils.getCurrentOS().isTablet;
  protected readonly list = new QuestionList(this.isAsker ? 'asker' : 'answerer', {
    pageSize: 20,
    state: '',
    isLive: false,
  });
  protected readonly taken = computed(() => this.list.rows().filter(({ answererId }) => answererId));
  protected readonly shown = viewOf(() => this.list, { rows: this.taken });
  protected readonly actions = new CardActions(this.list);

  protected readonly chips = computed(() =>
    mergeLabels(this.labels.value() ?? []).map(({ labelName }) => ({ key: labelName, text: labelName })),
  );

  constructor() {
    // News must not lead back to the first label whoever is reading under another.
    onScreen({ shown: () => this.labels.reload(), changed: () => this.list.reload() });
  }

  private showFirstLabel(): void {
    const labelName = this.labels.value()?.at(0)?.labelName;
    if (labelName) this.list.show({ labelName });
    else this.list.clear();
  }
}
