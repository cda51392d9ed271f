import { inject, type WritableSignal } from '@angular/core';
import type { Subject } from 'rxjs';
import type { EventPool } from '@/services/core/event-pool';
import { GlobalData } from '@/services/core/global-data';
import type { NetEvents, RoomCommand, RoomNews, RoomRequests, TransferMessage } from '@/records/net';
import { Line } from './line';
import { answerTransfers } from './transfers';

const REJOIN_MS = 200;
/** Many a server drops what comes together with the end of a line, such as the word that somebody leaves. */
const LAST_WORDS_MS = 300;

/** Where a connection tells what happens on it. */
interface Net extends EventPool<NetEvents> {
  readonly openings: Subject<void>;
  readonly isOpen: WritableSignal<boolean>;
}

/** One connection of `NetService`, with the user and the room that it announces at every opening. */
export class RoomConnection {
  private readonly globalData = inject(GlobalData);
  // Held messages leave before any announcement can, so the user and the room already travel in the handshake.
  private readonly line = new Line<RoomNews, RoomRequests>(GlobalData.websocketUrl, () => ({
    token: this.globalData.userProfile().token,
    roomId: this.data.roomId,
    // The room of a video purchase has the name of its question's chat, and only who is in the room is in the meeting.
    ...(this.isChat && { isChat: true }),
  }));
  private readonly socket = this.line.socket;
  private rejoin?: ReturnType<typeof setTimeout>;
  private readonly noteLoss = () => this.net.isOpen.set(false);

  constructor(
    private readonly net: Net,
    private data: { roomId?: string | null; userId?: string | null },
    private readonly isChat = false,
  ) {
    this.socket
      .on('connect', () => this.announce())
      .on('disconnect', this.noteLoss)
      .on('chat', (line) => this.tell('EVNET_CHAT', line))
      .on('sync-message', (command) => this.tell('EVNET_SKETCHPAD', command))
      .on('transfer', (message) => this.receiveTransfer(message));
    answerTransfers(net, (message) => this.send('transfer', message));
  }

  reconnect(): void {
    this.line.open();
  }

  send<Event extends keyof RoomRequests>(event: Event, ...payload: Parameters<RoomRequests[Event]>): void {
    this.reconnect();
    this.socket.emit(event, ...payload);
  }

  joinRoom(command: RoomCommand): void {
    if (command.roomId) this.data = { ...this.data, roomId: command.roomId };
    this.send('join-room', command);
  }

  logout(userId: string | null): void {
    this.data = {};
    this.send('logout', { userId });
    this.exit();
  }

  /** Nothing more is heard from now on, but the line stays until the server has the last words. */
  exit(): void {
    this.close(LAST_WORDS_MS);
  }

  /**
   * Closes for good: nothing that still arrives reaches the pool. And at once: a server that keeps one connection for
   * each user would forget the next one with this.
   */
  discard(): void {
    this.socket.off('chat').off('sync-message').off('transfer').off('disconnect', this.noteLoss);
    this.close();
  }

  private close(delayMs?: number): void {
    clearTimeout(this.rejoin);
    this.line.close(delayMs);
  }

  private tell<Name extends keyof NetEvents>(name: Name, news: NetEvents[Name]): void {
    if (!this.line.isClosed) this.net.invokingEvent(name, news);
  }

  private announce(): void {
    // A line that opens only to let held messages leave announces nobody.
    if (this.line.isClosed) return;
    this.net.isOpen.set(true);
    const { roomId, userId } = this.data;
    if (userId) this.socket.emit('online', { userId });
    clearTimeout(this.rejoin);
    if (roomId)
      this.rejoin = setTimeout(() => {
        this.socket.emit('join-room', this.data);
        this.net.invokingEvent('rejoined', undefined);
      }, REJOIN_MS);
    this.net.openings.next();
  }

  private receiveTransfer(message: TransferMessage): void {
    if (message.replyCode === 'OK') return;
    this.tell(message.replyCode === 'NOT' ? `${message.code}_err` : message.code, message);
  }
}
