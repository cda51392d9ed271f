import { Injectable, inject } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { NEVER, ReplaySubject, type Observable } from 'rxjs';
import { Engagement } from '@/services/core/engagement';
import { PageLinks, type PageName } from '@/services/core/page-link';
import type { CallSignal, SolveMessage } from '@/records/push-messages';
import { PURCHASE_CHANNEL } from '@/records/question';
import { roomName, roomOfQuestion } from '@/records/room-name';
import { StateService } from '@/services/core/state.service';
import { NetService } from '@/services/net/net.service';
import { Utils, type RoomEntry } from '@/services/utils/utils';
import { CallSignals } from './call-signals';
import { leftRooms, noteLeftRoom } from './left-rooms';

type Initiator = RoomEntry['initiator'];

/** Which room a question or a call leads to, and whether the user is in one, and so is busy. */
@Injectable({ providedIn: 'root' })
export class LiveRooms {
  private readonly engagement = inject(Engagement);
  private readonly links = inject(PageLinks);
  private readonly net = inject(NetService);
  private readonly router = inject(Router);
  private readonly signals = inject(CallSignals);
  private readonly state = inject(StateService);
  private readonly utils = inject(Utils);
  /** The rooms whose entry still waits for overlays to close or for the code. */
  private readonly entering = new Set<string>();
  /** The name of the room on screen. */
  private shown?: string;
  /** What waits for the user to leave the room. */
  private postponed?: () => void;
  /** The last call that was accepted. Its hang-up is kept, because it may come before the room listens. */
  private accepted?: { partnerId: string; roomId: string; hangUp: ReplaySubject<void> };
  private freeUser?: () => void;

  constructor() {
    this.notePage();
    this.router.events.subscribe((event) => event instanceof NavigationEnd && this.notePage());
  }

  enterQuestion({ tid, channelCode }: Pick<SolveMessage, 'tid' | 'channelCode'>, initiator: Initiator): Promise<void> {
    const roomId = roomOfQuestion(tid, channelCode);
    return channelCode?.includes(PURCHASE_CHANNEL)
      ? this.enter({ roomId, type: 'buy', key: channelCode.replaceAll(PURCHASE_CHANNEL, ''), initiator })
      : this.enter({ roomId, type: 'answer', key: tid, initiator });
  }

  /** Whether the user went out of this question's room, be it before a reload, and so isn't led back in. */
  hasLeft(questionId: string): boolean {
    const left = leftRooms();
    return left.includes(roomName('lesson', questionId)) || left.includes(roomName('purchase', questionId));
  }

  /** Acts once the user has left the room that they are in. Only the last wish counts. */
  afterRoom(act: () => void): void {
    this.postponed = act;
  }

  /** `signal` is the other side's. */
  enterCall({ userId, callId, goodsId }: CallSignal, callerId: string, initiator: Initiator): Promise<void> {
    const room: RoomEntry = goodsId
      ? { roomId: roomName('caller', callerId), type: 'buy', key: goodsId, initiator }
      : { roomId: roomName('call', String(callId)), type: 'call', key: callId, initiator };
    this.accepted = { partnerId: userId, roomId: room.roomId, hangUp: new ReplaySubject(1) };
    return this.enter(room);
  }

  /** Fetches the room's code while somebody waits anyway. */
  prepare(): void {
    this.links.prepare('tutor');
    this.net.prepare();
  }

  /** For a hang-up that has crossed the acceptance: its sender will never come to the room. */
  noteHangUp(userId: string): void {
    if (userId === this.accepted?.partnerId) this.accepted.hangUp.next();
  }

  /** The room's own word is lost on a silent line, and no record tells the other side that a call is over. */
  hangUp(roomId: string | undefined): void {
    if (this.accepted && this.accepted.roomId === roomId)
      this.signals.hangUp(this.accepted.partnerId, {}, { isQuiet: true });
  }

  hangUpIn(roomId: string): Observable<void> {
    return roomId === this.accepted?.roomId ? this.accepted.hangUp : NEVER;
  }

  /** Also on the way into one, which any other navigation would cancel. */
  isInRoom(): boolean {
    return this.entering.size > 0 || this.shows('tutor') || this.shows('seebuy');
  }

  /** Leaving would end a lesson or lose a recording. */
  mustStay(): boolean {
    return this.isInRoom() || !!this.engagement.loss();
  }

  isInRoomOf(questionId: string): boolean {
    return (
      this.shows('tutor', { roomId: roomName('lesson', questionId) }) ||
      this.shows('seebuy', { roomId: roomName('purchase', questionId) })
    );
  }

  /** Whether this page is on screen, with at least this query. */
  shows(page: PageName, queryParams: Record<string, string | undefined> = {}): boolean {
    const url = this.router.parseUrl(this.router.url);
    const isPage = url.root.children['primary']?.segments.join('/') === this.links.address(page).slice(1);
    return isPage && Object.entries(queryParams).every(([name, value]) => url.queryParams[name] === value);
  }

  private async enter(room: RoomEntry): Promise<void> {
    // Of a taken question its parties hear twice: from a push, and from the answer to a request.
    if (this.entering.has(room.roomId) || this.shown === room.roomId) return;
    this.entering.add(room.roomId);
    this.net.prepare();
    this.holdUser();
    try {
      await (room.type === 'buy' ? this.utils.joinSeebuy(room) : this.utils.joinTutor(room));
    } finally {
      this.entering.delete(room.roomId);
      this.holdUser();
    }
  }

  private notePage(): void {
    // Only the address of a room names one.
    const roomId: string | undefined = this.router.parseUrl(this.router.url).queryParams['roomId'];
    if (this.shown !== roomId) noteLeftRoom(this.shown, roomId);
    this.shown = roomId;
    this.holdUser();
    if (this.isInRoom()) return;
    const act = this.postponed;
    this.postponed = undefined;
    act?.();
  }

  /** Holds the user from the way into a room until another page has come, also if the way fails. */
  private holdUser(): void {
    if (this.isInRoom()) {
      this.freeUser ??= this.state.holdBusying();
      return;
    }
    this.freeUser?.();
    this.freeUser = undefined;
  }
}
