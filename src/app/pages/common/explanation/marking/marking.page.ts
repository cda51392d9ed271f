import { Component, computed, inject, input, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import {
  cameraOutline,
  chatbubbleEllipsesOutline,
  imageOutline,
  imagesOutline,
  mic,
  pause,
  play,
  refreshOutline,
  stop,
  volumeHighOutline,
} from 'ionicons/icons';
import { BoardTipsComponent } from '@/components/board/board-tips.component';
import { BoardComponent } from '@/components/board/board.component';
import { ToolMenuComponent } from '@/components/board/tool-menu.component';
import { ViewerToolsComponent } from '@/components/board/viewer-tools.component';
import { formatTicks } from '@/records/board/recording';
import { firstPicture, type QuestionInfo } from '@/records/question';
import { StateService } from '@/services/core/state.service';
import { RECORDING_BOARD } from '@/shared/board/board-options';
import { BoardTools } from '@/shared/board/board-tools';
import { RECORDING_MENU } from '@/shared/board/menu-entries';
import { provideBoard } from '@/shared/board/provide-board';
import { OneAtATime } from '@/shared/one-at-a-time';
import { PicturePicker, type PickedPicture } from '@/shared/picture-picker';
import { BackDirective } from '@/shared/screen/back.directive';
import { onScreen } from '@/shared/screen/on-screen';
import { Sideways } from '@/shared/screen/sideways';
import { UploadsComponent } from '@/shared/uploads/uploads.component';
import { ExplanationPage, type Visit } from '../explanation-page';
import { NoQuestionComponent } from '../no-question.component';
import { HandIn } from './hand-in';
import { TIMING, Take } from './take';

const UNSAVED_TEXT = '讲解未保存，确认退出吗?';
const START_BUTTONS = {
  [TIMING.ready]: { text: '开讲', icon: play },
  [TIMING.recording]: { text: '暂停', icon: pause },
  [TIMING.paused]: { text: '继续', icon: play },
};

/** The answerer explains a task with voice and pen over its photograph, and hands the recording in. */
@Component({
  selector: 'app-marking',
  imports: [
    BackDirective,
    BoardComponent,
    BoardTipsComponent,
    IonIcon,
    IonSpinner,
    NoQuestionComponent,
    ToolMenuComponent,
    UploadsComponent,
    ViewerToolsComponent,
  ],
  providers: [provideBoard(RECORDING_BOARD)],
  host: { class: 'board-page whole-window', '(window:beforeunload)': 'warnOfLoss($event)' },
  templateUrl: './marking.page.html',
  styleUrl: './marking.page.scss',
})
export default class MarkingPage extends ExplanationPage {
  private readonly tools = inject(BoardTools);
  private readonly asking = new OneAtATime();
  protected readonly picker = new PicturePicker({ holdsMany: true });
  protected readonly sideways = new Sideways({ isFullscreen: true });
  protected readonly take = new Take();
  protected readonly handIn = new HandIn();

  readonly data = input<Partial<Visit>>();

  protected readonly board = viewChild.required(BoardComponent);
  private readonly tips = viewChild.required(BoardTipsComponent);

  /** The pictures that the answerer has added. */
  protected readonly replyPic = signal<readonly string[]>([]);
  protected readonly currentVoice = signal('');
  /** Whether it was explained before. The record tells how the task stood when the page was opened. */
  private readonly isExplained = computed(() => this.question.value()?.state === '2');
  protected readonly questionPic = computed(() => firstPicture(this.question.value() ?? {}));
  protected readonly secondShow = computed(() => formatTicks(this.take.tick()));

  protected readonly addPicture = ({ url }: PickedPicture) => {
    this.replyPic.update((urls) => [...urls, url]);
    this.showPic(url);
  };

  protected readonly timing = TIMING;
  protected readonly startButtons = START_BUTTONS;
  protected readonly menuList = RECORDING_MENU;
  protected readonly icons = {
    cameraOutline,
    chatbubbleEllipsesOutline,
    imageOutline,
    imagesOutline,
    mic,
    refreshOutline,
    stop,
    volumeHighOutline,
  };

  constructor() {
    super();
    const state = inject(StateService);
    // An offer would ring into the recording and cover it.
    onScreen({ entered: () => this.tips().start(), holding: () => state.holdBusying() });
  }

  protected override engages(): boolean | string {
    return !this.take.hasBegun() || UNSAVED_TEXT;
  }

  protected onQuestion({ voiceUrl }: QuestionInfo): void {
    // A replay opens with the question's picture by itself; only after something else must it be recorded.
    if (!this.take.isBlank) this.showPic(this.questionPic());
    else if (this.questionPic()) this.viewer.showPicture(this.questionPic());
    if (voiceUrl && !this.take.hasBegun()) this.playVoice(voiceUrl);
  }

  protected playVoice(url: string): void {
    this.currentVoice.set(url);
    this.media.playMedia(url);
  }

  /** On an empty board, also if it is shown already. */
  protected showPic(url: string): void {
    if (!url) return;
    this.tools.cleanCanvas();
    this.viewer.sendSyncImage(url);
  }

  protected startOrPauseTiming(): void {
    this.currentVoice.set('');
    void this.take.startOrPauseTiming();
  }

  protected async stopTiming(): Promise<void> {
    if (await this.confirm('提示', '确认停止录音记录吗？')) this.take.stop();
  }

  protected async retake(): Promise<void> {
    if (!(await this.confirm('提示', '重做将清除所有记录，确认吗？'))) return;
    this.forgetTake();
    this.board().reset();
    if (this.questionPic()) {
      this.tools.cleanCanvas();
      this.viewer.showPicture(this.questionPic());
    }
    this.startOrPauseTiming();
  }

  protected async saveMarking(): Promise<void> {
    const { visit } = this;
    if (!visit || !(await this.picker.settled())) return;
    if (this.isExplained() && !(await this.confirm('提示', '再次提交将替换之前的讲解，确认吗？'))) return;
    const { duration, content } = this.take.result();
    const reply = { duration, imgUrl: this.replyPic().at(0) ?? null, questionId: visit.key, content };
    if (!(await this.handIn.save(reply, this.question.value()?.askerId))) return;
    if (visit === this.visit) this.onExit();
    else this.globalData.isFlash = true;
  }

  protected async exitConfirm(): Promise<void> {
    if (!this.take.hasBegun() || (await this.confirm('警示', UNSAVED_TEXT))) this.onExit();
  }

  /** Has the browser ask before a reload or a closed tab takes the recording with it. */
  protected warnOfLoss(unload: BeforeUnloadEvent): void {
    // Chromium before 119 doesn't heed `preventDefault` here.
    if (this.take.hasBegun()) unload.returnValue = true;
  }

  protected release(): void {
    this.forgetTake();
    this.tips().stop();
    this.currentVoice.set('');
    this.globalData.isFlash = true;
  }

  private forgetTake(): void {
    this.take.reset();
    this.picker.drop();
    this.replyPic.set([]);
  }

  /** One question at a time; a yes that comes after the page was left counts as no. */
  private async confirm(header: string, message: string): Promise<boolean> {
    const { visit } = this;
    return !!(await this.asking.run(() => this.utils.confirm(header, message))) && visit === this.visit;
  }
}
