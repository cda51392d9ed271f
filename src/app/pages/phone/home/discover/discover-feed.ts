import { computed, inject } from '@angular/core';
import { HeldLabels } from '@/pages/common/labels/held-labels';
import { AskerService } from '@/services/api/asker.service';
import { GoodsService } from '@/services/api/goods.service';
import { GlobalData } from '@/services/core/global-data';
import { OWN_CHOICES } from '@/services/core/own-choices';
import { LabelChoice } from '@/shared/label-choice';
import { GoodsList } from '../../goods-list/goods-list';

/** Both name and code of the choice that stands for the goods of every label. */
const SUGGEST = 'suggest';

/** The user's interests, which are their asker's labels in both modes, and the goods under the chosen one. */
export class DiscoverFeed {
  private readonly askers = inject(AskerService);
  private readonly goods = inject(GoodsService);

  readonly held = new HeldLabels(() => this.askers.my(), { onValue: () => this.followLabels() });
  readonly labels = new LabelChoice(this.held.rows, { key: SUGGEST, text: '推荐' });
  readonly hasLabels = computed(() => this.held.rows().length > 0);
  readonly list = new GoodsList((query) =>
    this.goods.discoverPage({ ...query, labelCode: this.ahead ?? this.codes().join(), labelName: '' }),
  );

  private readonly codes = computed(() => (this.labels.name() === SUGGEST ? [SUGGEST] : this.labels.codes()));
  /** The codes whose goods are asked for beside the labels, which mostly only confirm them. */
  private ahead = GlobalData.getStorageItem(OWN_CHOICES.discoveredCodes) ?? undefined;

  constructor() {
    if (this.ahead) this.list.reset();
  }

  selectLabel(name: string): void {
    this.labels.select(name);
    this.showChosen();
  }

  doRefresh(): void {
    if (this.hasLabels()) this.list.doRefresh();
    else void this.held.reload();
  }

  private followLabels(): void {
    if (this.labels.keep()) this.list.reload();
    else if (this.hasLabels()) this.showChosen();
  }

  private showChosen(): void {
    const codes = this.codes().join();
    GlobalData.setStorageItem(OWN_CHOICES.labelCode, this.codes()[0]);
    GlobalData.setStorageItem(OWN_CHOICES.discoveredCodes, codes);
    const isAsked = this.ahead === codes && this.list.state() !== 'error';
    this.ahead = undefined;
    if (!isAsked) this.list.reset();
  }
}
