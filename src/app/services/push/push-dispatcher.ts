import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Engagement } from '@/services/core/engagement';
import { GlobalData } from '@/services/core/global-data';
import { Overlays } from '@/services/core/overlays';
import { PageLinks } from '@/services/core/page-link';
import type { PushPacket } from '@/services/native/plugins/dravelon-plugin';
import type { PushHandlers, PushMessages, Received } from '@/records/push-messages';
import { StateService } from '@/services/core/state.service';
import { NetService } from '@/services/net/net.service';
import { Utils } from '@/services/utils/utils';
import { CallPushes } from './call-pushes';
import { CallScreens } from './call-screens';
import { LiveRooms } from './live-rooms';
import { RingRules } from './ring-rules';
import { decode, isSolveOrCall, messageListMerge } from './packets';
import { SolvePushes } from './solve-pushes';

/** Turns pushes into actions. */
@Injectable({ providedIn: 'root' })
export class PushDispatcher {
  private readonly calls = inject(CallPushes);
  private readonly engagement = inject(Engagement);
  private readonly globalData = inject(GlobalData);
  private readonly links = inject(PageLinks);
  private readonly net = inject(NetService);
  private readonly offers = inject(RingRules);
  private readonly overlays = inject(Overlays);
  private readonly rooms = inject(LiveRooms);
  private readonly router = inject(Router);
  private readonly screens = inject(CallScreens);
  private readonly solves = inject(SolvePushes);
  private readonly state = inject(StateService);
  private readonly utils = inject(Utils);

  private readonly handlers: PushHandlers = {
    solve: (message) => this.solves.onSolveProc(message),
    call: (signal) => this.calls.callProc(signal),
    urge: (message) => this.urgeProc(message),
    chat: (message) => this.chatProc(message),
    aftercare: () => this.aftercareProc(),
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

  forgetUser(): void {
    this.offers.forgetUser();
  }

  private handle<Type extends keyof PushMessages>(type: Type, message: Received<PushMessages[Type]>): unknown {
    return this.handlers[type](message);
  }

  private urgeProc(message: PushMessages['urge']): void {
    this.globalData.invokingEvent('EVNET_URGE', message);
    const { title, questionId } = message;
    this.globalData.isFlash = true;
    if (!questionId || this.net.isInChat(questionId)) this.utils.showToast(title);
    else this.announce(title, () => this.openChat({ type: 'chat', questionId }));
  }

  private async chatProc(message: PushMessages['chat']): Promise<void> {
    this.globalData.invokingEvent('EVNET_CHAT', message);
    const { questionId, orderId, byGuest } = message;
    if (this.net.isInChat(questionId ?? orderId)) return;
    if (byGuest || this.isEngaged()) this.announce('您收到一条新消息', () => this.openChat(message));
    else await this.openChat(message);
  }

  private async openChat(message: PushMessages['chat']): Promise<void> {
    const { questionId, orderId } = message;
    // An order's chat may also have been opened by its session, so that its address names neither.
    const isOnScreen = [orderId, undefined].some((id) => this.rooms.shows('chat', { questionId, orderId: id }));
    if (isOnScreen)
      await this.router.navigate([this.links.address('chat')], { queryParams: message, replaceUrl: true });
    else await this.links.go('chat', message);
  }

  private async aftercareProc(): Promise<void> {
    if (this.state.isUserBusying()) return;
    const open = () => this.links.go('chats');
    if (this.isEngaged()) this.announce('您有新的售后消息', open);
    else await open();
  }

  private isEngaged(): boolean {
    return this.rooms.isInRoom() || this.engagement.isEngaged();
  }

  /** Leaves it to the user when to look. Until then the lists show what is unread. */
  private announce(news: string, open: () => Promise<unknown>): void {
    this.globalData.isFlash = true;
    this.overlays.showNews(news, async () => {
      if (!(await this.engagement.mayLeave())) return;
      await this.overlays.dismissAll();
      await open();
    });
  }
}
