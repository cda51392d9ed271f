import { computed, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { isCharity } from '@/records/labels';
import { parseFloat } from '@/basics/values';
import { isOk, isSilent, type Data, type Refusal } from '@/records/api-response';
import { CHANGED_PRICE_TEXT, NO_MONEY_TEXT, type NewQuestion } from '@/records/question';
import { ChannelService } from '@/services/api/channel.service';
import { FinanceService } from '@/services/api/finance.service';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { hasLessonPermissions } from '@/services/native/lesson-permissions';
import { NativeService } from '@/services/native/native.service';
import { Utils } from '@/services/utils/utils';
import { Reading } from '../reading';
import { Wish } from '../wish';
import type { AskLabel } from './ask-label';
import { AskLabels } from './ask-labels';
import { AskPreferences } from './ask-preferences';
import { DispatchFollower } from './dispatch-follower';
import type { DispatchManner } from './dispatch-manner';
import { liveBody, taskBody, type QuestionDraft } from './question-bodies';
import { TaskPosting } from './task-posting';

export interface AskingOptions {
  manner: DispatchManner;
  /** Lets a live question go without a picture. */
  needsNoPicture?: boolean;
  noLabelToast?: string;
  /** What the deposit page says in place of the missing price. */
  depositTips?: string;
  /** That of a draft which outlasts the screen. */
  wish?: Wish<Data<string>>;
  /** Takes the screen away after a refused live question. */
  close?: () => Promise<void>;
}

const isAboutMoney = ({ msg }: Refusal) => msg.endsWith(NO_MONEY_TEXT) || msg === CHANGED_PRICE_TEXT;

/** One screen's way from label and settings to a posted question. */
export class Asking {
  private readonly channels = inject(ChannelService);
  private readonly finance = inject(FinanceService);
  private readonly follower = inject(DispatchFollower);
  private readonly globalData = inject(GlobalData);
  private readonly links = inject(PageLinks);
  private readonly native = inject(NativeService);
  private readonly tasks = new TaskPosting();
  private readonly utils = inject(Utils);
  private readonly wish: Wish<Data<string>>;

  readonly labels = new AskLabels();
  readonly preferences = new AskPreferences(this.labels);
  readonly wallet = new Reading(() => this.finance.loadUserBalance());

  /** Says who pays the quoted price in her place. Empty when it is her own money. */
  readonly payerNote = computed(() => {
    const [label, tries] = [this.labels.currentLabel(), this.wallet.value()?.tryCount];
    const { channel, batch } = this.preferences.askCfg();
    if (!label || isCharity(label)) return '';
    if (channel) return this.labels.payTypeOf(channel) === '1' ? '由频道余额支付，不扣您的钱' : '';
    return tries && !label.buyed && batch === '0' ? `免费提问还剩${tries}次，本次不扣费` : '';
  });

  constructor(private readonly options: AskingOptions) {
    this.wish = options.wish ?? new Wish();
    // A search that comes to nothing gives its money or its free try back.
    this.follower.ended.pipe(takeUntilDestroyed()).subscribe(() => void this.wallet.reload());
  }

  /** The labels that arrive are quoted again, from fresh prices. Call it whenever the user is to see a quote. */
  async load(): Promise<void> {
    this.channels.forgetPrices();
    await Promise.all([this.labels.load(), this.wallet.reload()]);
  }

  /** The money test, which leads to the deposit page, and the permissions that a lesson will need. */
  async mayAsk(): Promise<boolean> {
    if (!this.isShortOfMoney()) return hasLessonPermissions(this.native);
    await this.links.go('deposit', { tips: this.depositTips() });
    return false;
  }

  /** For a screen that takes the picture only after its button: what stands in the way is settled before that. */
  async makeWay(): Promise<boolean> {
    return !!this.requireLabel() && !!(await this.follower.afterMakingWay(this.options.manner, async () => true));
  }

  /** Posts a task and opens its chat, or a live question, whose search begins. Answers it with its id once it is posted. */
  async ask(draft: QuestionDraft): Promise<(Omit<NewQuestion, 'id'> & { id: string }) | undefined> {
    const { manner, needsNoPicture, close } = this.options;
    const askCfg = this.preferences.askCfg();
    const isTask = askCfg.kinds === '1' || !!draft.answerer;
    // Both before a running search is given up for this question.
    if (!draft.imgUrl && (isTask || !needsNoPicture)) return void this.utils.showToast('请上传图片后提问');
    const label = this.requireLabel();
    if (!label) return undefined;

    const agreedPrice = this.payerNote() ? 0 : askCfg.price;
    const parts = { ...draft, label, askCfg, askerAvatar: this.globalData.getUserProfile().avatar, agreedPrice };
    if (isTask) {
      const task = taskBody(parts);
      const id = await this.follower.afterMakingWay(manner, () => this.tasks.post(task, this.wish));
      if (id) return { ...task, id };
      // It may have become dearer.
      void this.load();
      return undefined;
    }
    const question = liveBody(parts);
    const answer = await this.follower.askPost(question, manner, this.wish);
    if (answer && isOk(answer)) return { ...question, id: answer.data };
    // Without an answer the picture stays for another try, and so it does until the money is settled.
    if (answer && isAboutMoney(answer)) await this.settleMoney(answer);
    else if (answer && !isSilent(answer)) await close?.();
    return undefined;
  }

  /** For a draft that is put away. */
  giveUp(): void {
    this.wish.end();
  }

  /** Shows the new price, or has the user top up above what she has prepared. */
  private async settleMoney({ msg }: Refusal): Promise<void> {
    if (msg === NO_MONEY_TEXT) await this.links.modal('deposit', { tips: this.depositTips() });
    await this.load();
  }

  private depositTips(): string {
    return this.options.depositTips ?? `余额不足${this.preferences.askCfg().price || 10}元,请充值!`;
  }

  private requireLabel(): AskLabel | undefined {
    const label = this.labels.currentLabel();
    if (!label) this.utils.showToast(this.options.noLabelToast ?? '请选择标签提问');
    return label;
  }

  /** Until the wallet has arrived, and who pays in the channel, the server alone decides. */
  private isShortOfMoney(): boolean {
    const [label, wallet] = [this.labels.currentLabel(), this.wallet.value()];
    const { channel, price } = this.preferences.askCfg();
    if (!label || !wallet || isCharity(label)) return false;
    // Memberships and free tries don't count in a channel.
    if (channel ? this.labels.payTypeOf(channel) !== '0' : label.buyed || wallet.tryCount) return false;
    return wallet.usable < parseFloat(price);
  }
}
