import { inject } from '@angular/core';
import { DictService } from '@/services/api/dict.service';
import { getCurrentOS } from '@/services/core/device';
import { GlobalData } from '@/services/core/global-data';
import { Reading } from './reading';

/** The beginner's video for this kind of device and the user's role. */
export class GuideVideo {
  private readonly dict = inject(DictService);
  private readonly globalData = inject(GlobalData);
  private readonly addresses = new Reading(() => this.dict.getData('SYS_GUIDE_URL'), { isQuiet: true });

  /** Its address. A failure passes for there being none. */
  async find(): Promise<string | null> {
    const label = `${getCurrentOS().isTablet ? 'PAD' : 'PHONE'}_${this.globalData.getUserProfile().userType}`;
    const rows = await this.addresses.reload();
    return rows?.findLast(({ dictLabel }) => dictLabel === label)?.dictValue ?? null;
  }
}
