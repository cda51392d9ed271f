import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { plainText } from '@/basics/html';
import { isOk } from '@/records/api-response';
import type { GoodsInfo } from '@/records/goods';
import { parseLogo, type MarkedGoods } from '@/records/goods-display';
import { GoodsService } from '@/services/api/goods.service';
import { GlobalData } from '@/services/core/global-data';
import { WechatService } from '@/services/native/wechat.service';
import { Utils } from '@/services/utils/utils';
import { GoodsMarks, type Mark } from './goods-marks';
import { OneAtATime } from './one-at-a-time';
import { canShare } from './sharing';

/** WeChat refuses a card whose description passes 1 KB. */
const DESCRIPTION_LENGTH = 200;

const OPERATIONS = {
  goodjob: { read: 'loadGoodjob', change: 'goodjob' },
  favorites: { read: 'loadFavorite', change: 'favorite' },
} as const;

const keyOf = (goodsId: string, mark: Mark) => `${mark} ${goodsId}`;

/** The user's likes, favourites and shares of the goods that a screen shows. */
export class GoodsReactions {
  private readonly api = inject(GoodsService);
  private readonly marks = inject(GoodsMarks);
  private readonly utils = inject(Utils);
  private readonly wechat = inject(WechatService);
  private readonly preparingShare = new OneAtATime();
  private readonly gates = new Map<string, OneAtATime>();
  /** The latest lookup of each mark. */
  private readonly lookups = new Map<string, Promise<unknown>>();

  /** The goods with the user's marks, and with counts that follow the user's taps. */
  marked<Goods extends GoodsInfo>(goods: Goods): MarkedGoods<Goods> {
    return {
      ...goods,
      goodjobFlag: this.marks.has(goods.id, 'goodjob'),
      favoritesFlag: this.marks.has(goods.id, 'favorites'),
      goodjob: this.marks.countOf(goods, 'goodjob'),
      favorites: this.marks.countOf(goods, 'favorites'),
      share: this.marks.countOf(goods, 'share'),
    };
  }

  /** Marks these goods anew and leaves the others, so a list loads each page as it comes. */
  load(list: readonly GoodsInfo[]): void {
    if (!list.length) return;
    this.marks.note(list);
    const ids = list.map(({ id }) => id);
    for (const mark of ['favorites', 'goodjob'] as const) {
      const lookup = this.lookUp(ids, mark);
      ids.forEach((id) => this.lookups.set(keyOf(id, mark), lookup));
    }
  }

  async toggle(goods: GoodsInfo, mark: Mark): Promise<void> {
    const key = keyOf(goods.id, mark);
    const gate = this.gates.get(key) ?? new OneAtATime();
    this.gates.set(key, gate);
    const wanted = !this.marks.has(goods.id, mark);
    await gate.run(async () => {
      // A tap that comes before the lookup's answer may ask for what is so already.
      await this.lookups.get(key);
      if (this.marks.has(goods.id, mark) === wanted) return;
      const former = this.marks.countOf(goods, mark);
      const change = this.api[OPERATIONS[mark].change]({ goodsId: goods.id, kinds: wanted ? 'ADD' : 'DEL' });
      const answer = await firstValueFrom(change);
      if (!isOk(answer)) return this.utils.showToast(answer.msg);
      this.marks.set([goods.id], mark, () => wanted);
      this.marks.count(goods, mark, former, wanted ? 1 : -1);
    });
  }

  /** Sends the goods into a WeChat chat. It counts however that ends, since WeChat doesn't always tell. */
  async share(goods: GoodsInfo): Promise<void> {
    if (!(await this.preparingShare.run(() => canShare(this.wechat, this.utils)))) return;
    const message = {
      title: goods.title,
      description: plainText(goods.content).slice(0, DESCRIPTION_LENGTH),
      thumb: parseLogo(goods).defaultLogo ?? '',
      media: { type: 7, webpageUrl: `${GlobalData.shareGoodsUrl}?id=${encodeURIComponent(goods.id)}` } as const,
    };
    await firstValueFrom(this.wechat.share({ message, scene: 0 }));
    const former = this.marks.countOf(goods, 'share');
    const answer = await firstValueFrom(this.api.addShare({ goodsId: goods.id }));
    if (isOk(answer)) this.marks.count(goods, 'share', former, 1);
    else this.utils.showToast(answer.msg);
  }

  private async lookUp(ids: string[], mark: Mark): Promise<void> {
    const answer = await firstValueFrom(this.api[OPERATIONS[mark].read]({ goodsId: ids.join() }));
    if (!isOk(answer)) return this.utils.showToast(answer.msg);
    const found = new Set(answer.data.map(({ goodsId }) => goodsId));
    this.marks.set(ids, mark, (id) => found.has(id));
  }
}
