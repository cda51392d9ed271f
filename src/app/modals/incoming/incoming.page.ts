import { Component, DestroyRef, computed, inject, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { heart } from 'ionicons/icons';
import { firstValueFrom } from 'rxjs';
import { CountdownRingComponent } from '@/components/countdown-ring/countdown-ring.component';
import { ZoomViewComponent } from '@/components/zoom-view/zoom-view.component';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { CallScreens, type CallScreen } from '@/services/push/call-screens';
import { LiveRooms } from '@/services/push/live-rooms';
import type { Incoming } from '@/services/push/ring-rules';
import { isStale } from '@/services/push/packets';
import { GoodsService } from '@/services/api/goods.service';
import { QuestionsService } from '@/services/api/questions.service';
import { UserService } from '@/services/login/user.service';
import { turnedForWindow } from '@/services/utils/pictures';
import { Countdown } from '@/shared/countdown';
import { Reading } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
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
export default class IncomingPage {
  private readonly answer = inject(IncomingAnswer);
  private readonly goodsService = inject(GoodsService);
  private readonly questions = inject(QuestionsService);
  private readonly rooms = inject(LiveRooms);
  private readonly screens = inject(CallScreens);
  private readonly users = inject(UserService);
  private readonly exit = new PageExit();

  readonly data = input.required<Incoming>();
  readonly screen = input.required<CallScreen>();

  protected readonly countdown = new Countdown();
  protected readonly total = OFFER_SECONDS;
  protected readonly heart = heart;

  /** Of whom and what the push tells. */
  private readonly ids = computed((): { userId: string; questionId?: string; goodsId?: string } => {
    const data = this.data();
    return data.type === 'call' ? data : { userId: data.uid, questionId: data.tid };
  });
  private readonly profile = new Reading(() => this.users.getUserProfile(this.ids().userId));
  private readonly goods = new Reading((id) => id && this.goodsService.getInfo(id), {
    about: () => this.ids().goodsId,
  });
  protected readonly question = new Reading((id) => id && this.questions.loadQuestionInfo(id), {
    about: () => this.ids().questionId,
  });
  /** A caller may have sent their name along. */
  protected readonly person = computed((): { name?: string; avatar?: string } => {
    const data = this.data();
    const isNamed = data.type === 'call' && data.userName;
    return isNamed ? { name: data.userName, avatar: data.userAvatar } : (this.profile.value() ?? {});
  });
  protected readonly picture = signal('');
  /** Whether the asker's words are shown to their end. */
  protected readonly isWhole = signal(false);
  private isClosed = false;

  protected readonly isCall = computed(() => this.data().type === 'call');
  protected readonly name = computed(() => this.person().name || this.question.value()?.askerName);
  protected readonly subject = computed(() => {
    const [goods, question] = [this.goods.value(), this.isCall() ? undefined : this.question.value()];
    const words = goods ? [goods.sceneName, goods.title] : [question?.sceneName, question?.labelName];
    return words.filter(Boolean).join('  ');
  });

  constructor() {
    onScreen({ shown: () => this.begin(), entered: () => this.closeStale() });
    // Closed in any other way, as by the back button, it counts as ignored.
    inject(DestroyRef).onDestroy(() => this.accept(false));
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
    return { ...data, channelCode: this.question.value()?.channelCode ?? data.channelCode };
  }

  private close(): void {
    if (this.isClosed) return;
    this.isClosed = true;
    void this.exit.leave();
  }

  private begin(): void {
    void this.screen().over.then(() => this.close());
    this.countdown.start(OFFER_SECONDS, () => this.accept(false));
    if (!this.person().name) void this.profile.reload();
    void this.goods.reload();
    // The photograph comes first.
    void this.loadQuestion().then(() => this.rooms.prepare());
  }

  private async loadQuestion(): Promise<void> {
    const question = await this.question.reload();
    if (question?.imgUrl) this.picture.set(await firstValueFrom(turnedForWindow(question.imgUrl)));
  }

  private closeStale(): void {
    if (isStale(this.data(), OFFER_SECONDS * 1000)) this.screens.close(this.screen());
  }
}
