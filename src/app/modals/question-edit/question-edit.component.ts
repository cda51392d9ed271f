import { Component, DestroyRef, computed, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { closeOutline } from 'ionicons/icons';
import { DispatchAssignmentComponent } from '@/components/dispatch/dispatch-assignment.component';
import { DispatchDialogComponent } from '@/components/dispatch/dispatch-dialog.component';
import { DispatchHourglassComponent } from '@/components/dispatch/dispatch-hourglass.component';
import { LabelStripComponent } from '@/components/label-strip/label-strip.component';
import { TextTabsComponent } from '@/components/text-tabs/text-tabs.component';
import { PageLinks } from '@/services/core/page-link';
import { NativeService } from '@/services/native/native.service';
import { Asking } from '@/shared/asking/asking';
import { DispatchFollower, type Ending } from '@/shared/asking/dispatch-follower';
import { DISPATCH_MANNERS } from '@/shared/asking/dispatch-manner';
import { SignedAnswerers } from '@/shared/asking/signed-answerers';
import { Drafts } from '@/shared/drafts/drafts';
import { OneAtATime } from '@/shared/one-at-a-time';
import { BackDirective } from '@/shared/screen/back.directive';
import { onScreen } from '@/shared/screen/on-screen';
import { PageExit } from '@/shared/screen/page-exit';
import { TextModelDirective } from '@/shared/text-model.directive';
import { OwnProfile } from '@/shared/user/own-profile';
import { AnswererStripComponent } from './answerer-strip.component';
import { AskOptionsComponent } from './ask-options.component';
import { PictureBoxComponent } from './picture-box.component';
import { PreparedQuestion } from './prepared-question';

/** The phone's ask sheet: one question is prepared, priced and posted, and its search is shown. */
@Component({
  selector: 'question-edit',
  imports: [
    IonButton,
    IonContent,
    IonIcon,
    AnswererStripComponent,
    AskOptionsComponent,
    BackDirective,
    DispatchAssignmentComponent,
    DispatchDialogComponent,
    DispatchHourglassComponent,
    LabelStripComponent,
    PictureBoxComponent,
    TextModelDirective,
    TextTabsComponent,
  ],
  templateUrl: './question-edit.component.html',
  styleUrl: './question-edit.component.scss',
})
export default class QuestionEditComponent {
  private readonly follower = inject(DispatchFollower);
  private readonly links = inject(PageLinks);
  private readonly exit = new PageExit();
  private readonly tapping = new OneAtATime();
  private readonly life = inject(DestroyRef);
  private readonly drafts = inject(Drafts);
  protected readonly prepared =
    this.drafts.find(PreparedQuestion, ({ isAsked }) => !isAsked()) ?? this.drafts.begin(() => new PreparedQuestion());
  private readonly asking = new Asking({
    manner: DISPATCH_MANNERS.sheet,
    wish: this.prepared.wish,
    close: () => this.exit.leave(),
  });
  /** A sheet that opens under the dialog, after a reload, is there for that question alone. */
  private askedId = this.follower.phases.phase() === 'dialog' ? this.follower.questionId() : undefined;

  protected readonly labels = this.asking.labels;
  protected readonly preferences = this.asking.preferences;
  protected readonly payerNote = this.asking.payerNote;
  protected readonly answerers = new SignedAnswerers(this.labels.labelCode);
  protected readonly closeIcon = closeOutline;

  protected readonly phase = this.follower.phases.phase;
  protected readonly isCovered = computed(() => this.phase() === 'dialog');
  protected readonly isBusy = computed(() => this.tapping.busy() || this.follower.busy());
  protected readonly askText = computed(() => {
    const { priceDesc, kinds } = this.preferences.askCfg();
    return `${priceDesc} ${kinds === '1' ? '发布任务' : '呼叫答疑'}`;
  });

  constructor() {
    onScreen({ engages: () => !this.askedId && !!this.prepared.picture().url, loses: () => false });
    this.life.onDestroy(() => this.prepared.isAsked() && this.drafts.drop(this.prepared));
    this.follower.ended.pipe(takeUntilDestroyed()).subscribe((ending) => this.closeAfter(ending));
    // Early, so that no question of the system stands in the way of the photograph.
    inject(NativeService).requestPermissions(null).subscribe();
    void this.asking.load();
    void this.answerers.load();
    // Questions carry the asker's avatar, which may have changed on another device.
    void inject(OwnProfile).reload();
  }

  protected askConfirm(): void {
    void this.tapping.run(async () => {
      const { picker, picture, description, isAsked } = this.prepared;
      if (!(await this.asking.mayAsk()) || !(await picker.settled()) || this.life.destroyed) return;
      const { url, voice } = picture();
      const draft = { imgUrl: url, voiceUrl: voice, content: description(), offerTo: this.answerers.offerTo() };
      const asked = await this.asking.ask(draft);
      if (!asked) return;
      this.askedId = asked.id;
      isAsked.set(true);
      if (this.life.destroyed) this.drafts.drop(this.prepared);
    });
  }

  protected async onExit(): Promise<void> {
    const asksFirst = this.phase() === 'dialog' || this.phase() === 'background';
    if (asksFirst && !(await this.follower.cancelConfirm())) return;
    this.drafts.drop(this.prepared);
    await this.exit.leave();
  }

  protected openLabels(): void {
    void this.links.go('stuLabels');
  }

  protected openChannels(): void {
    void this.links.go('channelsSearch', { labelCode: this.labels.currentLabel()?.labelCode });
  }

  protected addAnswerer(): void {
    void this.links.go(...this.labels.signingPage());
  }

  /** The end of an earlier sheet's question must not take away the one that is being prepared here. */
  private closeAfter({ id, outcome }: Ending): void {
    const isOwnEnd = id === this.askedId && (outcome === 'cancelled' || outcome === 'published');
    if (isOwnEnd || outcome === 'taken') void this.exit.leave();
  }
}
