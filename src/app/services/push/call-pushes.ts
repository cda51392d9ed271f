import { Injectable, inject } from '@angular/core';
import { GlobalData } from '@/services/core/global-data';
import type { CallSignal, Received } from '@/records/push-messages';
import { Utils } from '@/services/utils/utils';
import { CallScreens } from './call-screens';
import { LiveRooms } from './live-rooms';
import { RingRules } from './ring-rules';

const ENDINGS = new Map([
  ['reject', '对方拒绝'],
  ['busying', '对方正忙'],
  ['hangup', '对方挂断'],
]);

/** What the signals of a direct call lead to. All but the first count only from the other side of the open call. */
@Injectable({ providedIn: 'root' })
export class CallPushes {
  private readonly globalData = inject(GlobalData);
  private readonly offers = inject(RingRules);
  private readonly rooms = inject(LiveRooms);
  private readonly screens = inject(CallScreens);
  private readonly utils = inject(Utils);

  async callProc(signal: Received<CallSignal>): Promise<void> {
    if (signal.code === 'call') return this.offers.incomingProc(signal);
    const screen = this.screens.find(signal.code === 'hangup' ? 'incoming' : 'outgoing', signal.userId);
    if (!screen) return signal.code === 'hangup' ? this.rooms.noteHangUp(signal.userId) : undefined;
    this.globalData.invokingEvent('EVNET_CALL', signal);
    if (signal.code === 'accept') {
      this.screens.close(screen);
      await this.rooms.enterCall(signal, this.globalData.getUserProfile().userId ?? '', '0');
    } else if (ENDINGS.has(signal.code)) {
      this.screens.close(screen);
      this.utils.showToast(ENDINGS.get(signal.code));
    }
  }
}
