import {
  Directive,
  ElementRef,
  Injector,
  inject,
  input,
  runInInjectionContext,
  signal,
  viewChild,
} from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { environment } from '@env/environment';
import { BoardComponent } from '@/components/board/board.component';
import { MediaService } from '@/services/media/media.service';
import { onScreen } from '@/shared/screen/on-screen';
import { forbidSwipeBack } from '@/shared/screen/swipe-back';
import { Room, type RoomConduct } from './room';
import { RoomCall } from './room-call';
import type { RoomQuery } from './room-query';

/**
 * What the pages of all live rooms do: an entry each time the page is shown or its query changes, with board and call.
 * A page provides `provideBoard(ROOM_BOARD)`, shows one `<app-board>`, and says in `begin` what is its own.
 */
@Directive({
  // A call in a browser puts its pictures into the element with this id.
  host: { id: 'ionContent', class: 'board-page whole-window', '[class.over-video]': 'isOverVideo' },
})
export abstract class RoomPage {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly media = inject(MediaService);

  readonly data = input.required<RoomQuery>();

  private readonly board = viewChild.required(BoardComponent);
  protected readonly isOverVideo = Capacitor.isNativePlatform();
  /** The latest entry and its call. Missing until the page is first shown. */
  protected readonly room = signal<Room | undefined>(undefined);
  protected readonly call = signal<RoomCall | undefined>(undefined);

  constructor() {
    onScreen({ about: this.data, holding: () => this.enter(), engages: () => '您确认退出吗?' });
  }

  /** Starts what this kind of room adds to an entry. It may `inject`; its clean-up goes to `room.onLeave`. */
  protected abstract begin(room: Room, call: RoomCall): RoomConduct;

  /** Answers the way out. */
  private enter(): () => void {
    this.media.playMedia(environment.ringtoneUrl);
    return runInInjectionContext(this.injector, () => {
      const room = new Room(this.data());
      const call = new RoomCall(room);
      this.room.set(room);
      this.call.set(call);
      room.onLeave(forbidSwipeBack(this.host));
      this.startBoard(room);
      room.conduct = this.begin(room, call);
      call.start();
      return () => room.exitProc();
    });
  }

  private startBoard(room: Room): void {
    const [board, { roomId }] = [this.board(), room.query];
    if (!roomId) return;
    board.start({ roomId, userType: room.initiator === '1' ? 'TEA' : 'STU' });
    const messages = board.roomMessage.subscribe((message) => room.receiveMessage(message));
    room.onLeave(() => {
      messages.unsubscribe();
      board.stop();
    });
  }
}
