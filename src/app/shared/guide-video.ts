import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk } from '@/records/api-response';
import { DictService } from '@/services/api/dict.service';
import { getCurrentOS } from '@/services/core/device';
import { GlobalData } from '@/services/core/global-data';

/** The beginner's video for this kind of device and the user's role. */
export class GuideVideo {
  private readonly dict = inject(DictService);
  private readonly globalData = inject(GlobalData);

  /** Its address. A failure passes for there being none. */
  async find(): Promise<string | null> {
    const label = `${getCurrentOS().isTablet ? 'PAD' : 'PHONE'}_${this.globalData.getUserProfile().userType}`;
    const answer = await firstValueFrom(this.dict.getData('SYS_GUIDE_URL'));
    const rows = isOk(answer) ? (answer.data ?? []) : [];
    return rows.findLast(({ dictLabel }) => dictLabel === label)?.dictValue ?? null;
  }
}
