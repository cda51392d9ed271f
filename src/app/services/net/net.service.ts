import { Injectable, Injector, effect, inject, runInInjectionContext, signal } from '@angular/core';
import { Subject } from 'rxjs';
import { EventPool } from '@/services/core/event-pool';
import { GlobalData } from '@/services/core/global-data';
import { fetchCode, noteFailure } from '@/services/core/missing-code';
import type { ChatLine, NetEvents, RoomCommand, TransferMessage } from '@/records/net';
import type { RoomConnection } from './room-connection';

const loadConnection = () => fetchCode(() => import('./room-connection'));

/** The one room socket, shared by the whiteboard and the chats. Pages open and close it. */
@Injectable({ providedIn: 'root' })
export class NetService extends EventPool<NetEvents> {
  readonly EVNET_SKETCHPAD = 'EVNET_SKETCHPAD';

  /** Emits whenever the line has opened, also after a loss: something may have been missed. */
  readonly openings = new Subject<void>();
  readonly isOpen = signal(false);

  private readonly injector = inject(Injector);
  private readonly profile = inject(GlobalData).userProfile;
  /** A promise, because its code loads at first use. Calls made meanwhile keep their order. */
  private connection?: Promise<RoomConnection | void>;
  /** The question or order whose chat is on screen. */
  private chatId?: string;

  constructor() {
    super();
    effect(() => this.profile().token || this.discard());
  }

  /** Fetches the code while the page that will connect is on its way, for over a slow line both take seconds. */
  prepare(): void {
    loadConnection().catch(console.warn);
  }

  /** Replaces the connection. The room, if there is one, is joined at every opening. */
  init(roomId: string | null, userId: string | null, isChat = false): void {
    this.discard();
    this.connection = loadConnection().then(
      ({ RoomConnection }) =>
        runInInjectionContext(this.injector, () => new RoomConnection(this, { roomId, userId }, isChat)),
      noteFailure,
    );
  }

  /** Connects a chat like `init` and answers the way out, which leaves alone a connection that another screen has made since. */
  visit(roomId: string): () => void {
    this.init(roomId, this.profile().userId, true);
    this.chatId = roomId;
    const { connection } = this;
    return () => {
      if (connection !== this.connection) return;
      this.chatId = undefined;
      this.exit();
    };
  }

  isInChat(relationId: string | undefined): boolean {
    return !!relationId && relationId === this.chatId;
  }

  login(userId = this.profile().userId): void {
    this.init(null, userId);
  }

  /** Closes, and forgets the user and the room. */
  logout(userId = this.profile().userId): void {
    this.use((connection) => connection.logout(userId));
  }

  /** Closes. The next send or `reconnect` returns to the same room. */
  exit(): void {
    this.use((connection) => connection.exit());
  }

  reconnect(): void {
    this.use((connection) => connection.reconnect());
  }

  joinRoom<Command extends RoomCommand>(command: Command): void {
    this.use((connection) => connection.joinRoom(command));
  }

  sendSketchpadSync<Command extends RoomCommand>(command: Command): void {
    this.use((connection) => connection.send('sync-message', command));
  }

  sendChat<Line extends ChatLine>(line: Line): void {
    this.use((connection) => connection.send('chat', line));
  }

  transfer(message: TransferMessage): void {
    this.use((connection) => connection.send('transfer', message));
  }

  private discard(): void {
    this.use((connection) => connection.discard());
    this.connection = this.chatId = undefined;
    this.isOpen.set(false);
  }

  private use(action: (connection: RoomConnection) => void): void {
    void this.connection?.then((connection) => connection && action(connection));
  }
}
