import { computed, inject, signal } from '@angular/core';
import { MediaDraft } from '@/components/media-grid/media-draft';
import { isOk, type ApiResponse, type Data } from '@/records/api-response';
import type { GoodsDraft, GoodsInfo } from '@/records/goods';
import { parseJsonProc } from '@/records/goods-display';
import { GoodsService } from '@/services/api/goods.service';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '@/shared/one-at-a-time';
import { RecordSave } from '@/shared/record-save';
import { PRICE_FIELDS } from '../prices';
import type { GoodsLabel, LabelList } from './label-list';
import { numberOf, textOf } from './number-text';

/** What is written about one goods, and its saves. */
export class GoodsForm {
  private readonly api = inject(GoodsService);
  private readonly utils = inject(Utils);
  /** Two saves of a new goods side by side would make two goods. */
  private readonly saving = new OneAtATime();
  private readonly record = new RecordSave<GoodsDraft>();

  readonly id = signal<string | undefined>(undefined);
  /** A goods stays what it is. New ones are services. */
  readonly kinds: GoodsDraft['kinds'];
  readonly title = signal('');
  readonly content = signal('');
  readonly media = new MediaDraft();
  readonly prices = { pricePlay: signal(''), priceOne: signal(''), priceTime: signal(''), priceFixed: signal('') };
  /** The label that it was stored with, or that the user has chosen. */
  readonly ownLabel = signal<GoodsLabel | undefined>(undefined);
  readonly label = computed(() => this.ownLabel() ?? this.labels.fallback());

  constructor(
    private readonly labels: LabelList,
    readonly stored?: GoodsInfo,
  ) {
    this.kinds = stored?.kinds || 'S';
    if (stored) this.fill(stored);
  }

  /** Whether title, description and a picture are there. If not, it says what is missing. */
  hasEssentials(): boolean {
    if (!this.title().trim()) return this.complain('请输入商品标题');
    if (!this.content()) return this.complain('请输入详细描述');
    return this.media.pictures().length > 0 || this.complain('请至少上传一张封面图片');
  }

  /** Answers whether the server has taken it. */
  async publish(hasSkus: () => boolean): Promise<boolean> {
    return !!(await this.whenComplete(async () => {
      if (!this.label()?.labelCode) return this.complain('未指明场景标签');
      if (this.kinds === 'P' && !hasSkus()) return this.complain('请至少添加一个销售价格');
      return this.keepId(this.record.run(this.draft(), this.api.saveGoods));
    }));
  }

  /** Staff and sale items hang on the goods' id, so a new goods is saved for them. Without an id the user knows why. */
  savedId(): Promise<string | undefined> {
    return this.whenComplete(() => this.keepId(this.record.run(this.draft(), this.api.checkGoodsSave), '请先保存：'));
  }

  private async keepId(save: Promise<ApiResponse<Data<string>>>, lead = ''): Promise<string | undefined> {
    const answer = await save;
    if (!isOk(answer)) return void this.utils.showToast(lead + answer.msg);
    this.id.set(answer.data);
    return answer.data;
  }

  private whenComplete<T>(save: () => Promise<T>): Promise<T | undefined> {
    return this.saving.run(async () => ((await this.media.settled()) && this.hasEssentials() ? save() : undefined));
  }

  private complain(message: string): false {
    this.utils.showAlert('提示', message);
    return false;
  }

  /** The whole stored record with its changes: a backend may keep just what it is sent. */
  private draft(): GoodsDraft {
    return {
      ...this.stored,
      id: this.id(),
      kinds: this.kinds,
      title: this.title().trim(),
      content: this.content(),
      labelCode: this.label()?.labelCode ?? '',
      logo: this.media.pictures().join(),
      videoUrl: this.media.video(),
      docs: JSON.stringify(this.media.docs()),
      ...Object.fromEntries(PRICE_FIELDS.map((field) => [field, numberOf(this.prices[field]())])),
    };
  }

  private fill(goods: GoodsInfo): void {
    const { logoArr, docsArr } = parseJsonProc(goods);
    this.id.set(goods.id);
    this.title.set(goods.title);
    this.content.set(goods.content);
    this.media.show({ pictures: logoArr, video: goods.videoUrl, docs: docsArr });
    PRICE_FIELDS.forEach((field) => this.prices[field].set(textOf(goods[field])));
    if (goods.labelCode) this.ownLabel.set(goods);
  }
}
