import { computed, inject } from '@angular/core';
import { HeldLabels } from '@/pages/common/labels/held-labels';
import { AskerService } from '@/services/api/asker.service';
import { GoodsService } from '@/services/api/goods.service';
import { GlobalData } from '@/services/core/global-data';
import { LABEL_KEY, LabelChoice } from '@/shared/label-choice';
import { GoodsList } from '../../goods-list/goods-list';

/** Both name and code of the choice that stands for the goods of every label. */
const SUGGEST = 'suggest';

/** Where the codes are remembered whose goods were shown last. */
const CODES_KEY = 'discoverLabelCodes';

/** The user's interests, which are their asker's labels in both modes, and the goods under the chosen one. */
export class DiscoverFeed {
  private readonly askers = inject(AskerService);
  private readonly goods = inject(GoodsService);

  readonly held = new HeldLabels(() => this.askers.my(), { onValue: () => this.showDefault() });
  readonly labels = new LabelChoice(this.held.rows);
  readonly hasLabels = computed(() => this.held.rows().length > 0);
  readonly chips = computed(() => (this.hasLabels() ? [{ key: SUGGEST, text: '推荐' }, ...this.labels.chips()] : []));
  readonly list = new GoodsList((query) =>
    this.goods.discoverPage({ ...query, labelCode: this.ahead ?? this.codes().join(), labelName: '' }),
  );

  private readonly codes = computed(() => (this.labels.name() === SUGGEST ? [SUGGEST] : this.labels.codes()));
  /** The codes whose goods are asked for beside the labels, which mostly only confirm them. */
  private ahead = GlobalData.getStorageItem(CODES_KEY) ?? undefined;

  constructor() {
    if (this.ahead) this.list.reset();
  }

  selectLabel(name: string): void {
    this.labels.select(name);
    this.loadGoods();
  }

  doRefresh(): void {
    if (this.hasLabels()) this.list.doRefresh();
    else void this.held.reload();
  }

  /** Goes on to the goods of the remembered label. */
  private showDefault(): void {
    const shown = this.labels.name();
    if (this.labels.selectDefault(SUGGEST)) this.loadGoods({ keepsPlace: this.labels.name() === shown });
  }

  private loadGoods({ keepsPlace = false } = {}): void {
    const codes = this.codes().join();
    GlobalData.setStorageItem(LABEL_KEY, this.codes()[0]);
    GlobalData.setStorageItem(CODES_KEY, codes);
    const isAsked = this.ahead === codes && this.list.state() !== 'error';
    this.ahead = undefined;
    if (isAsked) return;
    if (keepsPlace) this.list.reload();
    else this.list.reset();
  }
}
