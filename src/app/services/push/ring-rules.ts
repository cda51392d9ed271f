import { Injectable, inject } from '@angular/core';
import { PageLinks } from '@/services/core/page-link';
import { GlobalData } from '@/services/core/global-data';
import type { CallSignal, Received, SolveMessage } from '@/records/push-messages';
import { StateService } from '@/services/core/state.service';
import { CallScreens, type CallScreen } from './call-screens';
import { CallSignals } from './call-signals';
import { isStale } from './packets';

/** A question that is offered, or a call that comes in. */
export type Incoming = Received<SolveMessage | CallSignal>;

/** Decides whether an offer or a call may ring, and opens its screen above whatever the user is doing. */
@Injectable({ providedIn: 'root' })
export class RingRules {
  private readonly globalData = inject(GlobalData);
  private readonly links = inject(PageLinks);
  private readonly screens = inject(CallScreens);
  private readonly signals = inject(CallSignals);
  private readonly state = inject(StateService);
  /** The question that was offered last. It doesn't ring twice. */
  private currentQuestionId?: string;

  constructor() {
    this.links.prepare('incoming');
  }

  incomingProc(message: Incoming): void {
    // The server repeats a call to all devices when one more of them connects.
    if (message.type === 'call' && this.screens.find('incoming', message.userId)) return;
    if (!this.admit(message)) return this.screens.silence();
    const screen =
      message.type === 'solve'
        ? this.screens.open('offer', message.tid)
        : this.screens.open('incoming', message.userId);
    this.show(screen, message).catch(console.warn);
  }

  /** An offer that the server took back may return: a question rests while its asker is in a lesson. */
  forgetOffer(questionId: string): void {
    if (questionId === this.currentQuestionId) this.currentQuestionId = undefined;
  }

  forgetUser(): void {
    this.currentQuestionId = undefined;
    this.globalData.rejectOrderId = '';
    this.screens.closeAll();
  }

  private admit(message: Incoming): boolean {
    if (isStale(message)) return false;
    if (this.state.isUserBusying()) {
      if (message.type === 'call') this.answerBusy(message);
      return false;
    }
    // Anybody can name a question in a call, which must not hide its offer.
    if (message.type === 'call') return true;
    if (message.tid === this.currentQuestionId || this.globalData.isOrderRejected(message.tid)) return false;
    this.currentQuestionId = message.tid;
    return true;
  }

  private async show(screen: CallScreen, message: Incoming): Promise<void> {
    try {
      await this.links.modal('incoming', message, 'fullscreen-modal', { screen });
    } finally {
      // Only if its page never came up: every answer stops the ring.
      if (this.screens.isRinging(screen)) this.screens.close(screen);
    }
  }

  private answerBusy({ userId, questionId, labelCode, callId }: CallSignal): void {
    void this.signals.sendQuietly(userId, { code: 'busying', questionId, labelCode, callId });
  }
}
