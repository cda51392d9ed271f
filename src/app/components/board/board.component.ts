import {
  Component,
  DestroyRef,
  ElementRef,
  ViewEncapsulation,
  type EffectCleanupRegisterFn,
  afterRenderEffect,
  computed,
  inject,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { jsonObject } from '@/basics/values';
import type { BoardCommand, RoomMessage } from '@/records/board/room-message';
import type { SketchpadCmd, UserType } from '@/records/board/sketchpad';
import type { Point } from '@/records/board/stroke';
import { GlobalData } from '@/services/core/global-data';
import { Sketchpad } from '@/services/sketchpad/sketchpad';
import { BOARD_OPTIONS } from '@/shared/board/board-options';
import { BoardOutlet } from '@/shared/board/board-outlet';
import { BoardTools } from '@/shared/board/board-tools';
import { DocumentViewer } from '@/shared/board/document-viewer';
import { DocumentViewComponent } from './document-view.component';

/** The lowest part of every screen is covered by controls. */
const STATUS_BAR_PX = 62;
/** How long scrolling, or in a room a change of the window, rests before the others are told. */
const REST_MS = 500;
/** A hand that hasn't moved for so long only rests on the board. */
const STILL_MS = 3000;

/** Fills its page with a sheet that scrolls: the document, and the drawing over all of it. Needs `provideBoard`. */
@Component({
  selector: 'app-board',
  imports: [DocumentViewComponent],
  template: `
    <div #sheet class="sheet">
      <app-document-view />
      <div class="drawing" [hidden]="!tools.showSketchpad()"><canvas #canvas></canvas></div>
      <ng-content />
    </div>
  `,
  styleUrl: './board.component.scss',
  // It brings the classes of its whole page, which would otherwise be part of the first load.
  encapsulation: ViewEncapsulation.None,
  host: {
    role: 'region',
    'aria-label': '白板',
    tabindex: '0',
    '[class.review]': 'options.isReview',
    '[style.--screen-width.px]': 'viewer.screenWidth()',
    '[style.--fit]': 'fit()',
    '(window:resize)': 'followWindow()',
  },
})
export class BoardComponent {
  private readonly sketchpad = inject(Sketchpad);
  protected readonly viewer = inject(DocumentViewer);
  private readonly outlet = inject(BoardOutlet);
  private readonly profile = inject(GlobalData).userProfile;
  private readonly area: HTMLElement = inject(ElementRef).nativeElement;
  protected readonly options = inject(BOARD_OPTIONS);
  protected readonly tools = inject(BoardTools);

  /** Every command that leaves, in order. Offline the viewer's messages are among them, not wrapped for a room. */
  readonly sent = output<BoardCommand>();
  /** A room message that is not the viewer's. */
  readonly roomMessage = output<RoomMessage>();
  /** A double tap beside any text, while the user is selecting. */
  readonly doubleTap = output<Point>();

  private readonly sheet = viewChild.required<ElementRef<HTMLElement>>('sheet');
  private readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');
  private readonly sheetWatch = new ResizeObserver(() => this.fitCanvas());
  private scrollRest?: ReturnType<typeof setTimeout>;
  private windowRest?: ReturnType<typeof setTimeout>;
  /** Where the area was last scrolled to by a message, which nobody needs to be told. */
  private followed?: Point;

  private readonly window = signal({ innerWidth, innerHeight });
  /** How far down this screen a recording's was drawn on. */
  private readonly reach = signal(0);
  /** Who only watches sees all that the recording's screen showed, also on a smaller one or upright. */
  protected readonly fit = computed(() => {
    const { innerWidth, innerHeight } = this.window();
    return Math.min(1, innerWidth / this.viewer.screenWidth(), (innerHeight - STATUS_BAR_PX) / this.reach());
  });

  constructor() {
    // Not in `host`, where every step of a scroll would have the page checked for changes.
    this.area.addEventListener('scroll', () => this.reportScroll(), { passive: true });
    this.outlet.offline.subscribe((message) => {
      this.sent.emit({ ...message });
      this.viewer.receiveMessage(message);
    });
    afterRenderEffect((onCleanup) => this.followScroll(onCleanup));
    inject(DestroyRef).onDestroy(() => this.stop());
  }

  /** Starts with an empty board: offline, or in a room as the user who is logged in. */
  start(room?: { roomId: string; userType: UserType }): void {
    const { sketchpad, viewer } = this;
    const { userId, userName } = this.profile();
    const document = room && viewer;
    const visit = { ...room, userId, userName, reviewModel: this.options.isReview, document };
    sketchpad.init(this.canvas().nativeElement, visit);
    // The next page's board ends it too, and may start before this page is gone.
    sketchpad.addListener('visitEnds', () => this.release());
    sketchpad.addListener('sendSocketCmd', (command) => this.sent.emit(command));
    sketchpad.addListener('receiveMessage', ({ msg }) => this.receive(jsonObject<RoomMessage, object>(msg, {})));
    sketchpad.addListener('syncScreenSize', (peer) => viewer.calcPdfMargin(peer));
    sketchpad.addListener('handOver', (newcomer) => viewer.handOver(newcomer));
    sketchpad.addListener('syncScroll', (top) => viewer.scrollWish.set({ left: this.area.scrollLeft, top }));
    sketchpad.addListener('mouse:dblclick', (point) => this.doubleTap.emit(point));
    this.outlet.mode = room ? 'online' : 'offline';
    this.reach.set(0);
    this.reset();
    this.sheetWatch.observe(this.sheet().nativeElement);
  }

  /** After this nothing is sent or applied. */
  stop(): void {
    if (this.isRunning) this.sketchpad.destroy();
  }

  /** Everything as at the start, on this screen only: for a seek or a new take. */
  reset(): void {
    if (!this.isRunning) return;
    clearTimeout(this.scrollRest);
    this.sketchpad.clearCanvas();
    this.sketchpad.showSketchpadBg(false);
    this.tools.showSketchpad.set(true);
    this.tools.menuClick('brush');
    this.viewer.reset();
  }

  /** Applies a recorded command of either kind. One that fails is skipped. */
  apply(recorded: object): void {
    if (!this.isRunning) return;
    // Without its sender, the one who recorded it sees it too.
    const { userId: _, ...command }: SketchpadCmd = Object(recorded);
    try {
      if (Number.isNaN(Number.parseInt(String(command.code), 10))) return this.receive(command);
      this.sketchpad.netCmdProc(command);
      const bottom = this.sketchpad.mappingFrom(command)?.translationY(command.sh! - STATUS_BAR_PX) ?? 0;
      if (bottom > this.reach()) this.reach.set(bottom);
    } catch (failure) {
      console.warn(command.code, failure);
    }
  }

  protected followWindow(): void {
    this.viewer.followScreen();
    this.window.set({ innerWidth, innerHeight });
    clearTimeout(this.windowRest);
    if (this.outlet.mode === 'offline') this.sketchpad.sendScreenSize(false);
    if (this.outlet.mode === 'online')
      this.windowRest = setTimeout(() => this.sketchpad.sendScreenSize(false), REST_MS);
  }

  private get isRunning(): boolean {
    return this.outlet.mode !== 'stopped';
  }

  private release(): void {
    this.outlet.mode = 'stopped';
    this.sheetWatch.disconnect();
    clearTimeout(this.scrollRest);
    clearTimeout(this.windowRest);
    this.viewer.reset();
  }

  private receive(message: { code?: unknown }): void {
    if (typeof message.code === 'string' && !this.viewer.receiveMessage(message))
      this.roomMessage.emit(message as RoomMessage);
  }

  private fitCanvas(): void {
    const { clientWidth, clientHeight } = this.sheet().nativeElement;
    this.sketchpad.setCanvasSize(clientWidth, clientHeight);
  }

  private followScroll(onCleanup: EffectCleanupRegisterFn): void {
    const wish = this.viewer.scrollWish();
    if (!wish) return;
    clearTimeout(this.scrollRest);
    const canvas = this.sketchpad.GLOBAL_CANVAS;
    const hand = canvas?.hand();
    // A line would tear if the sheet moved under it.
    if (hand) {
      // Counted from its last move, or one who scrolls again and again would never be followed.
      const rest = setTimeout(() => canvas?.letGo(hand), hand.timeStamp + STILL_MS - performance.now());
      return onCleanup(() => clearTimeout(rest));
    }
    this.area.scrollTo(wish);
    this.followed = { x: this.area.scrollLeft, y: this.area.scrollTop };
    // A document that is still loading hasn't its height yet, so this is done again when it has.
    if (!this.viewer.isLoading()) this.viewer.scrollWish.set(null);
  }

  private reportScroll(): void {
    const { scrollLeft, scrollTop } = this.area;
    if (this.options.isReview || (scrollLeft === this.followed?.x && scrollTop === this.followed.y)) return;
    this.followed = undefined;
    clearTimeout(this.scrollRest);
    this.scrollRest = setTimeout(() => this.viewer.sendPdfScroll(scrollLeft, scrollTop), REST_MS);
  }
}
