import { computed, inject, signal } from '@angular/core';
import { numberOf, textOf } from '@/basics/number-text';
import { MediaDraft } from '@/components/media-grid/media-draft';
import { isOk, type ApiResponse, type Data } from '@/records/api-response';
import type { GoodsDoc, GoodsDraft, GoodsInfo } from '@/records/goods';
import { parseJsonProc } from '@/records/goods-display';
import { GoodsService } from '@/services/api/goods.service';
import { Utils } from '@/services/utils/utils';
import { FormDraft } from '@/shared/drafts/form-draft';
import { OneAtATime } from '@/shared/one-at-a-time';
import { RecordSave } from '@/shared/record-save';
import { PRICE_FIELDS, type PriceField } from '../prices';
import type { GoodsLabel, LabelList } from './label-list';

type PriceTexts = Record<PriceField, string>;

interface GoodsFields extends PriceTexts {
  title: string;
  content: string;
  label: GoodsLabel | undefined;
  pictures: readonly string[];
  video: string;
  docs: readonly GoodsDoc[];
}

const NOTHING = {} as GoodsInfo;

/** What is written about one goods, and its saves. */
export class GoodsForm extends FormDraft<GoodsFields, GoodsInfo> {
  private readonly api = inject(GoodsService);
  private readonly utils = inject(Utils);
  /** Two saves of a new goods side by side would make two goods. */
  private readonly saving = new OneAtATime();
  readonly record = new RecordSave<GoodsDraft>();

  readonly id = signal<string | undefined>(undefined);
  /** A goods stays what it is. New ones are services. */
  readonly kinds: GoodsDraft['kinds'];
  readonly title = signal('');
  readonly content = signal('');
  readonly media = new MediaDraft();
  readonly prices = { pricePlay: signal(''), priceOne: signal(''), priceTime: signal(''), priceFixed: signal('') };
  /** That of the video shows only while there is one. */
  readonly shownPrices = computed(() => PRICE_FIELDS.filter((field) => field !== 'pricePlay' || this.media.video()));
  /** The label that it was stored with, or that the user has chosen. */
  readonly ownLabel = signal<GoodsLabel | undefined>(undefined);
  readonly label = computed(() => this.ownLabel() ?? this.labels.fallback());
  protected readonly fields = {
    title: this.title,
    content: this.content,
    label: this.ownLabel,
    pictures: this.media.pictures,
    video: this.media.video,
    docs: this.media.docs,
    ...this.prices,
  };

  constructor(
    readonly labels: LabelList,
    stored?: GoodsInfo,
  ) {
    super();
    this.kinds = stored?.kinds || 'S';
    this.id.set(stored?.id);
    this.begin(stored);
  }

  /** Whether title, description and a picture are there, and each price is a number. If not, it says what is missing. */
  hasEssentials(): boolean {
    if (!this.title().trim()) return this.complain('请输入商品标题');
    if (!this.content()) return this.complain('请输入详细描述');
    if (!this.media.pictures().length) return this.complain('请至少上传一张封面图片');
    const isReadable = this.shownPrices().every((field) => !Number.isNaN(numberOf(this.prices[field]())));
    return isReadable || this.complain('收费只能填写数字');
  }

  /** Answers whether the server has taken it. */
  async publish(hasSkus: () => boolean): Promise<boolean> {
    return !!(await this.whenComplete(async () => {
      if (!this.label()?.labelCode) return this.complain('未指明场景标签');
      if (this.kinds === 'P' && !hasSkus()) return this.complain('请至少添加一个销售价格');
      const id = await this.keepId(this.record.run(this.draft(), this.api.saveGoods));
      if (id) this.isNew.set(false);
      return id;
    }));
  }

  /** Staff and sale items hang on the goods' id, so a new goods is saved for them. Without an id the user knows why. */
  savedId(): Promise<string | undefined> {
    return this.whenComplete(() => this.keepId(this.record.run(this.draft(), this.api.checkGoodsSave), '请先保存：'));
  }

  protected fieldsOf(stored?: GoodsInfo): GoodsFields {
    const { logoArr, docsArr } = parseJsonProc(stored ?? NOTHING);
    const { title = '', content = '', videoUrl, labelCode, sceneName, labelName } = stored ?? NOTHING;
    return {
      title,
      content,
      label: labelCode ? { labelCode, sceneName, labelName } : undefined,
      pictures: logoArr,
      video: videoUrl ?? '',
      docs: docsArr,
      ...(Object.fromEntries(PRICE_FIELDS.map((field) => [field, textOf(stored?.[field])])) as PriceTexts),
    };
  }

  /** A new goods may have been saved for its staff, but is still to be published. */
  protected holdsMore(): boolean {
    return this.media.isBusy() || (this.isNew() && !!this.id());
  }

  private async keepId(save: Promise<ApiResponse<Data<string>>>, lead = ''): Promise<string | undefined> {
    const written = this.read();
    const answer = await save;
    if (!isOk(answer)) return void this.utils.showToast(lead + answer.msg);
    this.id.set(answer.data);
    this.noteStored(written);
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
}
