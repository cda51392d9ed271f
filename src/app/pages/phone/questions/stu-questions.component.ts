import { Component, computed, effect, inject, input, output, untracked } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { camera, heart, megaphoneOutline, personAddOutline } from 'ionicons/icons';
import { LabelStripComponent } from '@/components/label-strip/label-strip.component';
import { CardActions } from '@/pages/common/questions/card-actions';
import { QuestionCardComponent } from '@/pages/common/questions/question-card.component';
import { QuestionList } from '@/pages/common/questions/question-list';
import type { MemberAnswerer, SigningState } from '@/records/answerer';
import type { Data } from '@/records/api-response';
import { isCharity } from '@/records/labels';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { NativeService } from '@/services/native/native.service';
import { Utils } from '@/services/utils/utils';
import { DEFAULT_SETTINGS } from '@/shared/asking/ask-cfg';
import { AskLabels } from '@/shared/asking/ask-labels';
import { taskBody } from '@/shared/asking/question-bodies';
import { SignedAnswerers } from '@/shared/asking/signed-answerers';
import { TaskPosting } from '@/shared/asking/task-posting';
import { LastSteps } from '@/shared/last-steps';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { RefresherComponent } from '@/shared/lists/refresher.component';
import { OneAtATime } from '@/shared/one-at-a-time';
import { PicturePicker, type PickedPicture } from '@/shared/picture-picker';
import { withRetry } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
import { UploadsComponent } from '@/shared/uploads/uploads.component';
import { Wish } from '@/shared/wish';
import { FaceComponent } from './face.component';

const NOT_SIGNED: Partial<Record<SigningState, string>> = {
  RE: '待签约，不能发起此操作',
  NO: '签约被拒绝，不能发起此操作',
};

/** What the user has asked under one label, below the answerers whom they have signed on it. */
@Component({
  selector: 'stu-questions',
  imports: [
    IonContent,
    IonIcon,
    FaceComponent,
    LabelStripComponent,
    ListEndComponent,
    LoadStateComponent,
    NoDataComponent,
    QuestionCardComponent,
    RefresherComponent,
    UploadsComponent,
  ],
  templateUrl: './stu-questions.component.html',
  styleUrls: ['./half.scss', './stu-questions.component.scss'],
})
export class StuQuestionsPage {
  private readonly globalData = inject(GlobalData);
  private readonly links = inject(PageLinks);
  private readonly native = inject(NativeService);
  protected readonly picker = new PicturePicker();
  private readonly steps = inject(LastSteps);
  private readonly tasks = new TaskPosting();
  private readonly utils = inject(Utils);
  private readonly posting = new OneAtATime();

  /** Whether the host shows this list at present. */
  readonly showRefresher = input(false);
  readonly addLabel = output();

  protected readonly list = new QuestionList('asker');
  protected readonly actions = new CardActions(this.list);
  protected readonly labels = new AskLabels({ withChannels: false, onLabels: () => this.followLabels() });
  protected readonly labelRead = withRetry(this.labels.identities, () => this.doFlash());
  protected readonly answerers = new SignedAnswerers(this.labels.labelCode);
  protected readonly icons = { camera, heart, megaphoneOutline, personAddOutline };

  protected readonly isFree = computed(() => {
    const label = this.labels.currentLabel();
    return !!label && !label.buyed && isCharity(label);
  });

  constructor() {
    onScreen({
      read: () => this.doFlash(),
      // The tab lives on, but a question that is on its way must not go out from behind another page or list.
      running: () => () => this.dropPicture(),
    });
    effect(() => this.showRefresher() || untracked(() => this.dropPicture()));
  }

  protected doFlash(): void {
    void this.labels.load();
    void this.answerers.load();
  }

  /** A pull also ends a call that the shell has kept running. */
  protected doRefresh(): void {
    this.native.hangup(null).subscribe();
    this.doFlash();
  }

  protected selectLabel(labelCode: string): void {
    // Labels that are still on their way must not lead away from here.
    this.steps.take('asker');
    this.labels.selectLabel({ labelCode });
    this.answerers.clearPicks();
    this.showLabel();
  }

  protected addAnswerer(): void {
    void this.links.go(...this.labels.signingPage());
  }

  /** Photographs a question and gives it to this answerer as a task. */
  protected async addQueue({ state, answererUserId, answererName, answererAvatar }: MemberAnswerer): Promise<void> {
    const label = this.labels.currentLabel();
    if (!label) return;
    if (NOT_SIGNED[state]) return this.utils.showAlert('提示', NOT_SIGNED[state]);
    const wish = new Wish<Data<string>>();
    const post = async ({ url, voice }: PickedPicture): Promise<boolean> => {
      const task = taskBody({
        label,
        askCfg: DEFAULT_SETTINGS,
        askerAvatar: this.globalData.getUserProfile().avatar,
        answerer: { id: answererUserId, name: answererName, avatar: answererAvatar },
        imgUrl: url,
        voiceUrl: voice,
      });
      const id = await this.tasks.post(task, wish);
      // The membership may be over, and with it her answerers.
      if (!id) this.doFlash();
      return !!id;
    };
    await this.posting.run(() => this.picker.photograph(post, { voice: true }));
  }

  /** Gives up a photograph that is on its way, and tells her, who may take her question for asked. */
  private dropPicture(): void {
    // Once it is stored the question may have arrived, even if no answer has.
    if (this.picker.all().some(({ isStored }) => !isStored())) this.utils.showToast('提问尚未发出，已取消');
    this.picker.drop();
  }

  private followLabels(): void {
    this.labels.goTo(this.steps.take('asker'));
    this.showLabel();
  }

  private showLabel(): void {
    const label = this.labels.currentLabel();
    if (label) this.list.show({ labelCode: label.labelCode });
    else this.list.clear();
  }
}
