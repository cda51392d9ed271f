import { inject } from '@angular/core';
import { Subject, Subscription, switchMap, tap, timer, type Observable } from 'rxjs';
import { isSilent, type ApiResponse } from '@/records/api-response';
import type { RoomMessage } from '@/records/board/room-message';
import { NetService } from '@/services/net/net.service';
import { GlobalData } from '@/services/core/global-data';
import type { Answer } from '@/services/core/http.service';
import { PageLinks } from '@/services/core/page-link';
import { LiveRooms } from '@/services/push/live-rooms';
import { Sketchpad } from '@/services/sketchpad/sketchpad';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '@/shared/one-at-a-time';
import { Reading, type ValueOf } from '@/shared/reading';
import { backUrlOf, initiatorOf, type RoomQuery } from './room-query';

/** The tap that opened the room may come twice, and must not hit its exit. */
const EXIT_LOCK_MS = 3000;
const RETURN_DELAY_MS = 500;
const REREAD_MS = 2000;
/** So long after the line has opened the board has joined the room. */
const ANNOUNCE_MS = 2000;
const ELSEWHERE_TEXT = '您已在其他设备上进入答疑';

/** What one kind of room adds to all rooms. */
export interface RoomConduct {
  /** Somebody wants to end the meeting. Sooner or later this calls `goBack`, to which its arguments belong. */
  onExit(notify: boolean, text?: string): void;
  /** A message that neither the document viewer nor the room itself knows. */
  receiveMessage?(message: RoomMessage): void;
}

/**
 * One entry into a live room, until it is left. Whatever waits or listens for it does so through `after`, `follow` and
 * `onLeave`, so that nothing of it goes on afterwards.
 */
export class Room {
  private readonly globalData = inject(GlobalData);
  private readonly links = inject(PageLinks);
  private readonly net = inject(NetService);
  private readonly rooms = inject(LiveRooms);
  private readonly sketchpad = inject(Sketchpad);
  private readonly utils = inject(Utils);
  private readonly running = new Subscription();
  private readonly confirming = new OneAtATime();
  private readonly joinTime = Date.now();
  private readonly entryId = Math.random().toString(36).slice(2);
  private returning?: ReturnType<typeof setTimeout>;
  private isExitLocked = true;

  readonly userId = this.globalData.getUserProfile().userId ?? '';
  readonly initiator: '0' | '1';
  conduct: RoomConduct = { onExit: (notify, text) => this.goBack(notify, text) };

  constructor(readonly query: RoomQuery) {
    this.initiator = initiatorOf(query);
    this.follow(this.net.openings.pipe(switchMap(() => timer(ANNOUNCE_MS))), () => this.announce());
    // Not by the device's clock, which may be set back.
    this.after(EXIT_LOCK_MS, () => (this.isExitLocked = false));
  }

  get hasLeft(): boolean {
    return this.running.closed;
  }

  /** Adds a step to the clean-up. */
  onLeave(step: () => void): void {
    this.running.add(step);
  }

  follow<Value>(source: Observable<Value>, act: (value: Value) => void): void {
    if (!this.hasLeft) this.running.add(source.subscribe(act));
  }

  /** Acts whenever the room's line has opened, and so may have lost something. */
  onReturn(act: () => void): void {
    this.follow(this.net.openings, act);
  }

  /**
   * A record that this entry needs: it is read until the server says something, and what it refuses again when the line
   * has opened anew; only the first refusal is shown. One that others change meanwhile is read again and again, so that
   * whoever has missed a message learns of it at last: `refreshMs` says how soon.
   */
  record<Payload>(
    request: () => Answer<Payload> | undefined,
    act?: (value: ValueOf<Payload>) => void,
    { refreshMs }: { refreshMs?: (value?: ValueOf<Payload>) => number } = {},
  ): Reading<Payload> {
    let isLost = false;
    const note = (answer: ApiResponse<Payload>) => (isLost = isSilent(answer));
    const record = new Reading(() => request()?.pipe(tap(note)), { isQuiet: true });
    const wishes = new Subject<number>();
    const read = async () => {
      const [wasRefused, value] = [record.error(), await record.reload()];
      if (this.hasLeft || record.isLoading()) return;
      if (value !== undefined) act?.(value);
      const refusal = record.error();
      // What stands already is only old.
      if (refusal && !wasRefused && !record.value()) this.utils.showToast(refusal.message);
      if (isLost) wishes.next(REREAD_MS);
      else if (refreshMs && (refusal || value !== undefined)) wishes.next(refreshMs(record.value()));
    };
    this.follow(wishes.pipe(switchMap((ms) => timer(ms))), read);
    this.onReturn(() => (refreshMs || record.error()) && void read());
    void read();
    return record;
  }

  after(ms: number, act: () => void): void {
    this.follow(timer(ms), act);
  }

  /** To one member, or to all: then it also comes back here. */
  send(message: RoomMessage, to?: string): void {
    if (!this.hasLeft && this.query.roomId) this.sketchpad.sendMessage(to, message);
  }

  receiveMessage(message: RoomMessage): void {
    if (this.hasLeft) return;
    if (message.code === 'entered') return this.giveWay(message);
    if (message.code !== 'exit') return this.conduct.receiveMessage?.(message);
    if (message['msg']) this.utils.showToast(String(message['msg']));
    this.onExit(false);
  }

  async exitConfirm(): Promise<void> {
    if (this.hasLeft || this.isExitLocked) return;
    await this.confirming.run(async () => {
      const withdrawal = new AbortController();
      this.onLeave(() => withdrawal.abort());
      if (await this.utils.confirm('确认退出', '您确认退出吗?', '确认', '取消', withdrawal.signal)) this.onExit(true);
    });
  }

  onExit(notify: boolean, text?: string): void {
    if (!this.hasLeft) this.conduct.onExit(notify, text);
  }

  /** Leaves the room, and soon its page. With `notify` the others follow, and read the text. */
  goBack(notify: boolean, text?: string): void {
    if (this.hasLeft) return;
    const { roomId, type, key } = this.query;
    if (notify) {
      this.send({ code: 'exit', type, key, msg: text });
      this.rooms.hangUp(roomId);
    }
    this.exitProc();
    this.returning = setTimeout(() => void this.links.backUnderOverlays(backUrlOf(this.query)), RETURN_DELAY_MS);
  }

  /** Only one device of a user is in the meeting: the one that entered last, whichever line is the quicker. */
  private announce(): void {
    this.send({ code: 'entered', entryId: this.entryId, age: Date.now() - this.joinTime }, this.userId);
  }

  /** Leaves the meeting to the user's other device, and the others in it. */
  private giveWay({ entryId, age }: RoomMessage): void {
    if (entryId === this.entryId) return;
    if (Number(age) > Date.now() - this.joinTime) return this.announce();
    this.utils.showToast(ELSEWHERE_TEXT);
    this.goBack(false);
  }

  /** The clean-up, which runs once. From outside it means that the page goes, or serves another entry, by itself. */
  exitProc(): void {
    clearTimeout(this.returning);
    if (this.hasLeft) return;
    this.globalData.isFlash = true;
    this.running.unsubscribe();
  }
}
