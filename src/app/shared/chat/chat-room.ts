import { Injectable, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { merge } from 'rxjs';
import type { ChatLine } from '@/records/net';
import { GlobalData } from '@/services/core/global-data';
import { NetService } from '@/services/net/net.service';
import { PushService } from '@/services/push/push.service';
import { wordOf } from './chat-message';

/** What the room needs of a chat. */
export interface RoomGuest {
  readonly relationId: string;
  receive(line: ChatLine): void;
  /** `isQuiet` when the user did nothing to cause it. */
  reload(isQuiet?: boolean): unknown;
  /** A notice says that the chat of this question or order has news. */
  hearNotice(relationId: string): void;
}

/** Gives the app's one room socket, and the chat notices, to the chat that came on screen last. */
@Injectable({ providedIn: 'root' })
export class ChatRoom {
  private readonly globalData = inject(GlobalData);
  private readonly net = inject(NetService);
  private guest?: RoomGuest;

  constructor() {
    // Also at the socket's first opening: a line may have been said between the load and it. And one that was open all
    // along repeats neither a load that failed nor a lost push.
    merge(this.net.openings, inject(PushService).lineOpened)
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.guest?.reload(true));
  }

  /** Answers the way out. */
  enter(guest: RoomGuest): () => void {
    this.guest = guest;
    const exit = this.net.visit(guest.relationId);
    this.net.addEventListener('EVNET_CHAT', (line) => this.guest?.receive(line));
    this.globalData.addEventListener('EVNET_CHAT', ({ questionId, orderId }) =>
      this.guest?.hearNotice(wordOf(questionId ?? orderId)),
    );
    this.globalData.addEventListener('EVNET_URGE', ({ questionId }) => this.guestOf(wordOf(questionId))?.reload(true));
    return () => {
      if (this.guest === guest) this.guest = undefined;
      exit();
    };
  }

  /** The chat on screen, if it is the one of this question or order. The socket leads to no other room. */
  guestOf(relationId: string): RoomGuest | undefined {
    return this.guest?.relationId === relationId ? this.guest : undefined;
  }
}
