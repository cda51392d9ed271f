import { Component, computed, inject, input, signal, type OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { heart } from 'ionicons/icons';
import { firstValueFrom } from 'rxjs';
import { CountdownRingComponent } from '@/components/countdown-ring/countdown-ring.component';
import { ZoomViewComponent } from '@/components/zoom-view/zoom-view.component';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { isOk, type Data } from '@/records/api-response';
import type { Answer } from '@/services/core/http.service';
import { CallScreens, type CallScreen } from '@/services/push/call-screens';
import { LiveRooms } from '@/services/push/live-rooms';
import type { Incoming } from '@/services/push/offer-rules';
import { isStale } from '@/services/push/packets';
import type { GoodsInfo } from '@/records/goods';
import type { QuestionInfo } from '@/records/question';
import { GoodsService } from '@/services/api/goods.service';
import { QuestionsService } from '@/services/api/questions.service';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import { turnedForWindow } from '@/services/utils/pictures';
import { Countdown } from '@/shared/countdown';
import { OneAtATime } from '@/shared/one-at-a-time';
import { PageExit } from '@/shared/screen/page-exit';
import { IncomingAnswer } from './incoming-answer';

const OFFER_SECONDS = 60;

/** Shows who asks or calls, and about what. There is a minute to take it or to ignore it. */
@Component({
  selector: 'app-incoming',
  imports: [IonButton, IonIcon, CountdownRingComponent, ZoomViewComponent, DefaultAvatarPipe],
  host: { class: 'whole-window' },
  templateUrl: './incoming.page.html',
  styleUrl: './incoming.page.scss',
})
export default class IncomingPage implements OnInit {
  private readonly answer = inject(IncomingAnswer);
  private readonly goodsService = inject(GoodsService);
  private readonly questions = inject(QuestionsService);
  private readonly rooms = inject(LiveRooms);
  private readonly screens = inject(CallScreens);
  private readonly users = inject(UserService);
  private readonly utils = inject(Utils);
  private readonly exit = new PageExit();

  readonly data = input.required<Incoming>();
  readonly screen = input.required<CallScreen>();

  protected readonly countdown = new Countdown();
  protected readonly total = OFFER_SECONDS;
  protected readonly heart = heart;
  protected readonly person = signal<{ name?: string; avatar?: string }>({});
  protected readonly question = signal<QuestionInfo | undefined>(undefined);
  private readonly goods = signal<GoodsInfo | undefined>(undefined);
  protected readonly picture = signal('');
  private readonly asking = new OneAtATime();
  private readonly closing = new AbortController();
  private isClosed = false;

  protected readonly isCall = computed(() => this.data().type === 'call');
  protected readonly name = computed(() => this.person().name || this.question()?.askerName);
  protected readonly subject = computed(() => {
    const [goods, question] = [this.goods(), this.isCall() ? undefined : this.question()];
    const words = goods ? [goods.sceneName, goods.title] : [question?.sceneName, question?.labelName];
    return words.filter(Boolean).join('  ');
  });

  ngOnInit(): void {
    const data = this.data();
    void this.screen().over.then(() => this.close());
    this.countdown.start(OFFER_SECONDS, () => this.accept(false));
    if (data.type === 'call' && data.userName) this.person.set({ name: data.userName, avatar: data.userAvatar });
    else void this.loadPerson(data.type === 'call' ? data.userId : data.uid);
    if (data.type === 'call' && data.goodsId) void this.loadGoods(data.goodsId);
    const questionId = data.type === 'call' ? data.questionId : data.tid;
    // The photograph comes first.
    void Promise.resolve(questionId && this.loadQuestion(questionId)).then(() => this.rooms.prepare());
  }

  ionViewDidEnter(): void {
    if (isStale(this.data(), OFFER_SECONDS * 1000)) this.screens.close(this.screen());
  }

  /** Closed in any other way, as by the back button, it counts as ignored. */
  ionViewWillLeave(): void {
    this.accept(false);
  }

  protected take(): void {
    void this.asking.run(async () => {
      if (!this.rooms.hasUnsavedTake() || (await this.confirmLoss())) this.accept(true);
    });
  }

  protected accept(isTaken: boolean): void {
    if (this.isClosed) return;
    this.close();
    if (isTaken) void this.answer.take(this.screen(), this.completed());
    else this.answer.refuse(this.screen(), this.data());
  }

  /** The push, with what was loaded since. */
  private completed(): Incoming {
    const data = this.data();
    if (data.type === 'call') return { ...data, userName: this.name(), userAvatar: this.person().avatar };
    return { ...data, channelCode: this.question()?.channelCode ?? data.channelCode };
  }

  private confirmLoss(): Promise<boolean> {
    return this.utils.confirm('警示', '讲解未保存，确认退出吗?', '确认', '取消', this.closing.signal);
  }

  private close(): void {
    if (this.isClosed) return;
    this.isClosed = true;
    this.closing.abort();
    void this.exit.leave();
  }

  private async loadPerson(userId: string): Promise<void> {
    this.person.set((await this.load(this.users.getUserProfile(userId))) ?? {});
  }

  private async loadQuestion(id: string): Promise<void> {
    const question = await this.load(this.questions.loadQuestionInfo(id));
    this.question.set(question);
    if (question?.imgUrl) this.picture.set(await firstValueFrom(turnedForWindow(question.imgUrl)));
  }

  private async loadGoods(id: string): Promise<void> {
    this.goods.set(await this.load(this.goodsService.getInfo(id)));
  }

  private async load<T>(request: Answer<Data<T>>): Promise<T | undefined> {
    const answer = await firstValueFrom(request);
    if (isOk(answer)) return answer.data;
    if (!this.isClosed) this.utils.showToast(answer.msg);
    return undefined;
  }
}
