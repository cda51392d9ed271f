import { Component, ViewEncapsulation, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { Subscription, timer } from 'rxjs';
import { AgoraService } from '@/services/rtc/agora.service';
import { isOk } from '@/records/api-response';
import { BROWSER_JOIN_DELAY_MS } from '@/services/native/native.service';
import { OssService } from '@/services/media/oss.service';
import { CallSignals } from '@/services/push/call-signals';
import { Utils } from '@/services/utils/utils';
import { environment } from '@env/environment';
import { onScreen } from '@/shared/screen/on-screen';

const TEST_GOODS_ID = '5';

/** Tries out calls in a browser: everybody who joins here meets in the test channel. No screen leads to it. */
@Component({
  selector: 'app-agora',
  imports: [IonButton, IonContent],
  host: { class: 'whole-window' },
  template: `
    <ion-content id="ionContent">
      <div class="controls" slot="fixed">
        <ion-button expand="block" (click)="join()">JOIN</ion-button>
        <ion-button expand="block" fill="outline" (click)="leave()">LEAVE</ion-button>
      </div>
    </ion-content>
  `,
  // The call's tiles stand in no template, so scoped styles would miss them.
  encapsulation: ViewEncapsulation.None,
  styles: `
    @use '../../../../theme/video';

    app-agora .controls {
      inset: auto 0 var(--ion-safe-area-bottom, 0);
      display: flex;
      gap: 20px;
      max-width: 420px;
      margin: 0 auto;
      padding: 20px;
    }

    app-agora ion-button {
      flex: 1;
    }
  `,
})
export default class AgoraPage {
  private readonly agora = inject(AgoraService);
  private readonly oss = inject(OssService);
  private readonly signals = inject(CallSignals);
  private readonly utils = inject(Utils);

  /** The step that the join waits for: first the token, then the delay. */
  private waiting = Subscription.EMPTY;

  constructor() {
    onScreen({ holding: () => () => this.leave(), engages: () => true });
  }

  protected join(): void {
    const roomId = environment.testChannel;
    void this.signals.send(environment.testUserId, {
      code: 'call',
      os: Utils.getCurrentOsName(),
      goodsId: TEST_GOODS_ID,
    });
    this.waiting.unsubscribe();
    this.waiting = this.oss.getRtcToken(roomId).subscribe((answer) => {
      if (!isOk(answer)) return this.utils.showToast(answer.msg);
      const { token } = answer;
      this.agora.init('ionContent');
      this.waiting = timer(BROWSER_JOIN_DELAY_MS).subscribe(() => void this.agora.joinRoom({ roomId, token }));
    });
  }

  protected leave(): void {
    this.waiting.unsubscribe();
    this.agora.onLeave();
  }
}
