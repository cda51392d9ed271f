import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { PageLinks } from '@/services/core/page-link';
import { GlobalData } from '@/services/core/global-data';
import type { PushPacket } from '@/services/native/plugins/dravelon-plugin';
import type { PushHandlers, PushMessages, Received } from '@/records/push-messages';
import { StateService } from '@/services/core/state.service';
import { Utils } from '@/services/utils/utils';
import { CallPushes } from './call-pushes';
import { CallScreens } from './call-screens';
import { LiveRooms } from './live-rooms';
import { OfferRules } from './offer-rules';
import { decode, isSolveOrCall, messageListMerge } from './packets';
import { SolvePushes } from './solve-pushes';

/** Turns pushes into actions. */
@Injectable({ providedIn: 'root' })
export class PushDispatcher {
  private readonly calls = inject(CallPushes);
  private readonly globalData = inject(GlobalData);
  private readonly links = inject(PageLinks);
  private readonly offers = inject(OfferRules);
  private readonly rooms = inject(LiveRooms);
  private readonly router = inject(Router);
  private readonly screens = inject(CallScreens);
  private readonly solves = inject(SolvePushes);
  private readonly state = inject(StateService);
  private readonly utils = inject(Utils);
  private inPane?: { id: string };

  private readonly handlers: PushHandlers = {
    solve: (message) => this.solves.onSolveProc(message),
    call: (signal) => this.calls.callProc(signal),
    urge: (message) => this.urgeProc(message),
    chat: (message) => this.chatProc(message),
    aftercare: (message) => this.aftercareProc(message),
    peek: ({ kinds, url }) => kinds === 'response' && this.utils.previewPic(url),
    network: () => undefined,
    voipBinding: (message) => this.globalData.invokingEvent('EVNET_VOIP_BINDING', message),
  };

  async dispatch(packet: PushPacket): Promise<void> {
    const message = decode(packet);
    if (message && Object.hasOwn(this.handlers, message.type)) await this.handle(message.type, message);
    else console.warn('Unknown push', packet.message);
  }

  /** Takes the JSON text of the packets that the shell has kept. */
  replay(stored: string): void {
    const packets = messageListMerge(stored);
    for (const packet of packets) this.dispatch(packet).catch(console.warn);
    // The shell still rings for an offer or a call that the merge has dropped.
    if (packets.some(isSolveOrCall)) this.screens.silence();
  }

  /** For a chat that is on screen within another page: its news open no chat page, until the answered function is called. */
  keepInPane(question: { id: string } | undefined): () => void {
    this.inPane = question;
    return () => {
      if (this.inPane === question) this.inPane = undefined;
    };
  }

  forgetUser(): void {
    this.offers.forgetUser();
  }

  private handle<Type extends keyof PushMessages>(type: Type, message: Received<PushMessages[Type]>): unknown {
    return this.handlers[type](message);
  }

  private urgeProc(message: PushMessages['urge']): void {
    this.globalData.invokingEvent('EVNET_URGE', message);
    if (message.questionId) this.globalData.isFlash = true;
    this.utils.showToast(message.title);
  }

  private async chatProc(message: PushMessages['chat']): Promise<void> {
    this.globalData.invokingEvent('EVNET_CHAT', message);
    const { questionId, orderId } = message;
    if (this.rooms.mustStay() || (questionId && String(questionId) === this.inPane?.id)) return;
    // An order's chat may also have been opened by its session, so that its address names neither.
    const isOnScreen = [orderId, undefined].some((id) => this.rooms.shows('chat', { questionId, orderId: id }));
    if (isOnScreen)
      await this.router.navigate([this.links.address('chat')], { queryParams: message, replaceUrl: true });
    else await this.links.go('chat', message);
  }

  private async aftercareProc(message: PushMessages['aftercare']): Promise<void> {
    if (!this.state.isUserBusying() && !this.rooms.mustStay()) await this.links.go('chats', message);
  }
}
