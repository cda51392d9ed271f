import { computed, inject, signal } from '@angular/core';
import { updateJsonArrData } from '@/basics/lists';
import { isOk, isSilent, type Data } from '@/records/api-response';
import type { SkuDraft } from '@/records/goods';
import { GoodsService } from '@/services/api/goods.service';
import { Utils } from '@/services/utils/utils';
import { Confirm } from '@/shared/confirm';
import { Reading } from '@/shared/reading';
import { RecordSave } from '@/shared/record-save';
import type { GoodsForm } from '../goods-form';

/** A sale item while it is being written. */
export type SkuEntries = Partial<Omit<SkuDraft, 'spuId' | 'status'>>;

/** The sale items of a product. Each change is stored at once. */
export class Skus {
  private readonly api = inject(GoodsService);
  private readonly utils = inject(Utils);
  private readonly confirm = new Confirm();
  /** Of the one that was begun last. */
  private record = new RecordSave<SkuDraft>();

  /** Before its first save, a goods has none. */
  readonly read = new Reading<Data<SkuDraft[]>>(() => {
    const spuId = this.form.id();
    return spuId ? this.api.loadGoodsSku({ spuId }) : undefined;
  });
  readonly list = computed(() => this.read.value() ?? []);
  /** Not while they are still to come, or have failed to. */
  readonly isEmpty = computed(() => this.read.status() === 'resolved' && !this.list().length);
  /** The one whose form is open. */
  readonly opened = signal<SkuEntries | undefined>(undefined);

  constructor(private readonly form: GoodsForm) {}

  openNew(): void {
    if (!this.form.hasEssentials()) return;
    this.record = new RecordSave();
    this.opened.set({});
  }

  async save({ url, name, price, ...others }: SkuEntries): Promise<void> {
    const [opened, record] = [this.opened(), this.record];
    if (!this.form.hasEssentials()) return;
    if (!url) return this.utils.showAlert('提示', '请上传单品图片');
    if (!name) return this.utils.showAlert('提示', '请输入单品名称');
    if (!price) return this.utils.showAlert('提示', '请输入单品价格');
    const spuId = await this.form.savedId();
    if (!spuId) return;
    const sku: SkuDraft = { ...others, url, name, price, spuId, status: '0' };
    // What was sold while the form was open stays sold, unless he has counted anew.
    if (sku.id && sku.stock === opened?.stock) {
      const list = await this.read.reload();
      if (!list) return;
      sku.stock = list.find(({ id }) => id === sku.id)?.stock ?? sku.stock;
    }
    const answer = await record.run(sku, this.api.saveGoodsSku);
    // He is told to look whether it is there.
    if (isSilent(answer)) void this.read.reload();
    if (!isOk(answer)) return this.utils.showToast(answer.msg);
    this.read.update((list = []) => updateJsonArrData(list, 'id', { ...sku, id: answer.data }));
    this.close(opened);
  }

  async delete(id: string): Promise<void> {
    const opened = this.opened();
    const deletion = this.api.delGoodsSku({ id, goodsId: this.form.id() });
    if (!(await this.confirm.run(deletion, { message: '您确认删除吗?', success: null }))) return;
    this.read.update((list) => list?.filter((sku) => sku.id !== id));
    this.close(opened);
  }

  /** Not another one that was opened while the answer was on its way. */
  close(sku = this.opened()): void {
    if (sku === this.opened()) this.opened.set(undefined);
  }
}
