import { Component, computed, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { chevronForwardOutline } from 'ionicons/icons';
import { jsonObject } from '@/basics/values';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import type { LevelPrices } from '@/records/labels';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { Utils } from '@/services/utils/utils';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { ScenePicker } from '../labels/picker/scene-picker';

const UNPRICED = { L1: '未定价', L2: '未定价', L3: '未定价' };

const parsePriceJson = (text: string) => jsonObject<LevelPrices, typeof UNPRICED>(text, UNPRICED);

/** What an answer costs outside channels, for the labels of the user's default scene. */
@Component({
  selector: 'app-manual',
  imports: [AccountPageComponent, IonIcon, LoadStateComponent],
  templateUrl: './manual.page.html',
  styleUrl: './manual.page.scss',
})
export default class ManualPage {
  private readonly links = inject(PageLinks);
  private readonly user = inject(GlobalData).userProfile;
  protected readonly picker = new ScenePicker({ requiresKinds: true, defaultOnly: true });

  protected readonly isAsker = computed(() => this.user().userType === 'STU');
  protected readonly labels = computed(() =>
    this.picker.labelList().map(({ id, name, pricePiece, priceTime }) => ({
      id,
      name,
      lines: [
        { way: '计件', prices: parsePriceJson(pricePiece), unit: '元/每小题' },
        { way: '计时', prices: parsePriceJson(priceTime), unit: '元/每分钟' },
      ],
    })),
  );

  protected readonly forwardIcon = chevronForwardOutline;

  constructor() {
    void this.picker.loadMyDefaultSceneList();
  }

  protected buyMembership(): Promise<void> {
    return Utils.getCurrentOS().isTablet
      ? this.links.openInstead('stuMembership', { showType: 1 })
      : this.links.openInstead('membership');
  }
}
