import { Injectable, inject } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { NEVER, ReplaySubject, type Observable } from 'rxjs';
import { Engagement } from '@/services/core/engagement';
import { PageLinks, type PageName } from '@/services/core/page-link';
import type { CallSignal, SolveMessage } from '@/records/push-messages';
import { PURCHASE_CHANNEL } from '@/records/question';
import { roomName, roomOfQuestion } from '@/records/room-name';
import { StateService } from '@/services/core/state.service';
import { Utils, type RoomEntry } from '@/services/utils/utils';

type Initiator = RoomEntry['initiator'];

/** Which room a question or a call leads to, and whether the user is in one, and so is busy. */
@Injectable({ providedIn: 'root' })
export class LiveRooms {
  private readonly engagement = inject(Engagement);
  private readonly links = inject(PageLinks);
  private readonly router = inject(Router);
  private readonly state = inject(StateService);
  private readonly utils = inject(Utils);
  /** The rooms whose entry still waits for overlays to close or for the code. */
  private readonly entering = new Set<string>();
  /** The rooms that have been on screen since the app started. */
  private readonly seen = new Set<string>();
  /** The call that the user has accepted last. Its hang-up is kept, because it may come before the room listens. */
  private accepted?: { callerId: string; roomId: string; hangUp: ReplaySubject<void> };
  private freeUser?: () => void;

  constructor() {
    // Only the address of a room names one.
    const note = () => {
      this.seen.add(this.router.parseUrl(this.router.url).queryParams['roomId']);
      this.holdUser();
    };
    note();
    this.router.events.subscribe((event) => event instanceof NavigationEnd && note());
  }

  enterQuestion({ tid, channelCode }: Pick<SolveMessage, 'tid' | 'channelCode'>, initiator: Initiator): Promise<void> {
    const roomId = roomOfQuestion(tid, channelCode);
    return channelCode?.includes(PURCHASE_CHANNEL)
      ? this.enter({ roomId, type: 'buy', key: channelCode.replaceAll(PURCHASE_CHANNEL, ''), initiator })
      : this.enter({ roomId, type: 'answer', key: tid, initiator });
  }

  /** Whether this question's room has been on screen since the app started. Who has left it isn't called back in. */
  hasEntered(questionId: string): boolean {
    return this.seen.has(roomName('lesson', questionId)) || this.seen.has(roomName('purchase', questionId));
  }

  enterCall({ callId, goodsId }: Partial<CallSignal>, callerId: string, initiator: Initiator): Promise<void> {
    const room: RoomEntry = goodsId
      ? { roomId: roomName('caller', callerId), type: 'buy', key: goodsId, initiator }
      : { roomId: roomName('call', String(callId)), type: 'call', key: callId, initiator };
    this.accepted = initiator === '1' ? { callerId, roomId: room.roomId, hangUp: new ReplaySubject(1) } : undefined;
    return this.enter(room);
  }

  /** Fetches the room's code while somebody waits anyway. */
  prepare(): void {
    this.links.prepare('tutor');
  }

  /** For a hang-up that has crossed the acceptance: its sender will never come to the room. */
  noteHangUp(userId: string): void {
    if (userId === this.accepted?.callerId) this.accepted.hangUp.next();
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
    // Of a taken question the asker may hear twice at once: from a push, and when she looks after her search.
    if (this.entering.has(room.roomId)) return;
    this.entering.add(room.roomId);
    this.holdUser();
    try {
      await (room.type === 'buy' ? this.utils.joinSeebuy(room) : this.utils.joinTutor(room));
    } finally {
      this.entering.delete(room.roomId);
      this.holdUser();
    }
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
