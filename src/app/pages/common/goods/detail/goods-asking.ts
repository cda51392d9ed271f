import { computed, inject, signal } from '@angular/core';
import { isOk, isSilent, type Data } from '@/records/api-response';
import type { GoodsInfo } from '@/records/goods';
import { showPrice, type PriceKind } from '@/records/goods-display';
import { NO_MONEY_TEXT, QUESTION_KINDS } from '@/records/question';
import { GoodsService } from '@/services/api/goods.service';
import { GlobalData } from '@/services/core/global-data';
import { Utils } from '@/services/utils/utils';
import { DispatchFollower } from '@/shared/asking/dispatch-follower';
import { DISPATCH_MANNERS } from '@/shared/asking/dispatch-manner';
import { goodsBody } from '@/shared/asking/question-bodies';
import { OneAtATime } from '@/shared/one-at-a-time';
import { Reading } from '@/shared/reading';
import { Wish } from '@/shared/wish';
import { PRICE_ICONS } from '../prices';
import type { Purchases } from './purchases';

const WAYS = [
  { kind: 'once', text: '单次提问', icon: PRICE_ICONS.priceOne },
  { kind: 'time', text: '计时提问', icon: PRICE_ICONS.priceTime },
  { kind: 'fixed', text: '包教包会', icon: PRICE_ICONS.priceFixed },
] as const;

/** The way from a service's ask button to a live question, which the dispatch follower then takes over. */
export class GoodsAsking {
  private readonly api = inject(GoodsService);
  private readonly follower = inject(DispatchFollower);
  private readonly globalData = inject(GlobalData);
  private readonly utils = inject(Utils);
  private readonly wish = new Wish<Data<string>>();
  private readonly starting = new OneAtATime();

  /** The ways of asking that have a price. */
  readonly ways: (typeof WAYS)[number][];
  readonly isMenuOpen = signal(false);
  readonly onlineStaff = new Reading(() =>
    this.api.seekGoodsStaffOnline({ goodsId: this.goods.id, userId: this.goods.ownerId }),
  );
  /** Joined by commas; null when nobody is online. */
  readonly onlineStaffIds = computed(
    () =>
      this.onlineStaff
        .value()
        ?.map(({ userId }) => userId)
        .join() || null,
  );

  constructor(
    private readonly goods: GoodsInfo,
    private readonly purchases: Purchases,
    /** Runs when the server no longer offers what is shown here. */
    private readonly onOutdated: () => unknown,
  ) {
    this.ways = WAYS.filter(({ kind }) => showPrice(goods, kind).price);
  }

  /** Opens the menu, or asks at once where there is nothing to choose. */
  async start(): Promise<void> {
    await this.starting.run(async () => {
      if (!(await this.purchases.areKnown())) return;
      if (this.ways.length > 1 && !this.purchases.canFixed()) this.isMenuOpen.set(true);
      else await this.askPost(this.ways.at(0)?.kind ?? 'time');
    });
  }

  choose(kind: PriceKind): Promise<void> {
    return kind === 'fixed' && !this.purchases.canFixed() ? this.purchases.payFixed() : this.askPost(kind);
  }

  private async askPost(chosen: PriceKind): Promise<void> {
    if (!this.goods.labelCode) return this.utils.showToast('请选择项目');
    this.isMenuOpen.set(false);
    const isPaid = this.purchases.canFixed();
    const kind = isPaid ? 'fixed' : chosen;
    const { price } = showPrice(this.goods, kind);
    const terms = {
      kinds: isPaid ? QUESTION_KINDS.courseware : QUESTION_KINDS.live,
      batch: kind === 'time' ? '1' : '0',
      money: price,
      agreedPrice: price ?? 0,
    } as const;
    const people = { online: this.onlineStaffIds(), askerAvatar: this.globalData.getUserProfile().avatar };
    const answer = await this.follower.askPost(goodsBody(this.goods, terms, people), DISPATCH_MANNERS.goods, this.wish);
    if (answer && !isOk(answer) && !isSilent(answer) && answer.msg !== NO_MONEY_TEXT) this.onOutdated();
  }
}
