import { computed, inject } from '@angular/core';
import type { UserAnswerer } from '@/records/answerer';
import type { Data } from '@/records/api-response';
import { AnswererService } from '@/services/api/answerer.service';
import { GlobalData } from '@/services/core/global-data';
import { OWN_CHOICES } from '@/services/core/own-choices';
import { Reading } from '@/shared/reading';

/** The names are missing for a label that is none of the user's. */
export interface GoodsLabel {
  labelCode: string;
  sceneName?: string;
  labelName?: string;
}

/** The user's qualifications, under one of which a goods is published. */
export class LabelList extends Reading<Data<UserAnswerer[]>> {
  private readonly workingCode = GlobalData.getStorageItem(OWN_CHOICES.labelCode);

  readonly all = computed(() => this.value() ?? []);

  /** For a goods without a label: the host's, else the one that the user worked under when he began, else the first. */
  readonly fallback = computed((): GoodsLabel | undefined => {
    const given = this.givenCode;
    const labelCode = given || this.workingCode;
    const held = this.all().find((label) => label.labelCode === labelCode);
    return held ?? (given ? undefined : this.all().at(0)) ?? (labelCode ? { labelCode } : undefined);
  });

  constructor(private readonly givenCode?: string) {
    const answerers = inject(AnswererService);
    super(() => answerers.my());
  }
}
