import { Injectable, computed, inject, signal } from '@angular/core';
import { numbersIn } from '@/records/board/board-fields';
import { pageOn } from '@/records/board/page-mapping';
import type { ViewerMessage } from '@/records/board/room-message';
import type { ScreenSize } from '@/records/board/screen-mapping';
import { CMD, type SketchpadCmd } from '@/records/board/sketchpad';
import { SHARED } from '@/records/board/versions';
import { ownScreen } from '@/services/sketchpad/own-screen';
import { Sketchpad } from '@/services/sketchpad/sketchpad';
import type { Newcomer } from '@/services/sketchpad/sketchpad-types';
import { isWebAddress } from '@/services/utils/page';
import { BOARD_OPTIONS } from './board-options';
import { BoardOutlet } from './board-outlet';
import { BoardTools } from './board-tools';

const ZOOM_STEP = 0.1;
const LEAST_ZOOM = 0.1;
/** The canvas grows with the document, and the larger it gets, the coarser it is painted. */
const MOST_ZOOM = 5;
const TOP = { left: 0, top: 0 };
/** The version of what a screen shows by itself: whatever a member has done counts more. */
const BEFORE_ALL = 0;

type Message<Code extends ViewerMessage['code']> = Extract<ViewerMessage, { code: Code }>;

/** How the loading of a document has ended. A failed one has no pages. */
export interface Loaded {
  url: string;
  pageCount: number;
  /** A picture's height divided by its width. */
  proportion?: number;
}

/**
 * The document under the board, and the messages that keep it alike for all. A message does all that it does at once,
 * so the result of many never depends on when their documents have loaded.
 */
@Injectable()
export class DocumentViewer {
  private readonly options = inject(BOARD_OPTIONS);
  private readonly sketchpad = inject(Sketchpad);
  private readonly outlet = inject(BoardOutlet);
  private readonly tools = inject(BoardTools);

  private readonly lastLoaded = signal<Loaded | null>(null);

  readonly imageUrl = signal<string | null>(null);
  readonly imageAngle = signal(0);
  readonly pdfUrl = signal<string | null>(null);
  readonly pdfCurrentPage = signal(1);
  readonly viewerZoom = signal(1);
  /** Whether the document and its tools show. */
  readonly showLockCtrl = signal(false);
  readonly margins = signal(TOP);
  readonly screenWidth = signal(ownScreen().sw);
  /** Where the page lies on the sheet, also while it is hidden. */
  readonly page = computed(() => pageOn(this.screenWidth(), this.margins(), this.viewerZoom()));
  /** Where the page is to scroll, until it has done so with the document in place. */
  readonly scrollWish = signal<{ left: number; top: number } | null>(null);

  private readonly url = computed(() => this.imageUrl() ?? this.pdfUrl());
  readonly currentViewer = computed(() => (this.url() ? 'pdf' : null));
  readonly loaded = computed(() => (this.lastLoaded()?.url === this.url() ? this.lastLoaded() : null));
  readonly pdfPageCount = computed(() => this.loaded()?.pageCount ?? 0);
  /** Clockwise. Without an angle of its own a wide picture lies on its side. */
  readonly pictureAngle = computed(() => {
    const { proportion = 1 } = this.loaded() ?? {};
    return this.imageAngle() || (this.options.turnsPictures && proportion < 1 ? 90 : 0);
  });
  readonly hasFailed = computed(() => this.loaded()?.pageCount === 0);
  /** Whether a document that should show is still on its way. */
  readonly isLoading = computed(() => this.showLockCtrl() && !!this.url() && !this.loaded());

  /** Back to no document. The one that was loaded is remembered, so a seek that returns to it waits for nothing. */
  reset(): void {
    this.imageUrl.set(null);
    this.imageAngle.set(0);
    this.pdfUrl.set(null);
    this.pdfCurrentPage.set(1);
    this.viewerZoom.set(1);
    this.showLockCtrl.set(false);
    this.margins.set(TOP);
    this.scrollWish.set(TOP);
    this.sketchpad.clearPageHisQueue();
    this.chooseMapping();
  }

  /** Shows a picture on this screen only, or keeps it ready for the eye. */
  showPicture(url: string, showLockCtrl = true): void {
    this.syncImageProc({ code: 'syncImage', url, showLockCtrl, version: BEFORE_ALL });
  }

  sendSyncImage(url: string, angle?: number): void {
    const size = this.options.sendsWindowSize ? { sw: innerWidth, sh: innerHeight } : {};
    this.outlet.send({ code: 'syncImage', url, ...this.sender(), ...size, showLockCtrl: true, angle });
  }

  rotatePic(): void {
    const url = this.imageUrl();
    if (url) this.sendSyncImage(url, this.pictureAngle() + 90);
  }

  sendPdfUrl(url: string): void {
    this.outlet.send({ code: 'syncPdfUrl', url, ...this.sender() });
  }

  sendPdfScroll(scrollLeft: number, scrollTop: number): void {
    const viewer = this.currentViewer();
    this.outlet.send({ code: 'syncViewerScroll', viewer, ...this.sender(), scrollTop, scrollLeft });
  }

  zoomMax(): void {
    this.sendviewerZoom(this.viewerZoom() + ZOOM_STEP);
  }

  zoomMin(): void {
    this.sendviewerZoom(this.viewerZoom() - ZOOM_STEP);
  }

  sendJumpPage(page: -1 | 1): void {
    this.outlet.send({ code: 'syncViewerPage', page });
  }

  showOrHideViewer(): void {
    this.outlet.send({ code: 'syncHideViewer', showFlag: !this.showLockCtrl() });
  }

  /** Tells a member who has missed it how the document is now. */
  handOver({ touid, lacks }: Newcomer): void {
    const tell = (name: string, message: ViewerMessage) => {
      const version = this.sketchpad.versionOf(name);
      if (lacks(name)) this.sketchpad.sendMessage(touid, { ...message, version });
    };
    const [url, showFlag] = [this.imageUrl(), this.showLockCtrl()];
    const picture = { ...this.sender(), showLockCtrl: showFlag, angle: this.imageAngle() };
    if (url) tell(SHARED.picture, { code: 'syncImage', url, ...picture });
    // What is on the newcomer's board stays, and the rest of the drawing follows.
    const command = { code: CMD.cleared, gone: [] };
    tell(SHARED.zoom, { code: 'syncViewerZoom', zoom: this.viewerZoom(), command });
    tell(SHARED.visibility, { code: 'syncHideViewer', showFlag });
  }

  /** Applies a message, and answers whether its kind is the viewer's. */
  receiveMessage(received: { code?: unknown }): boolean {
    const message = received as ViewerMessage;
    switch (message.code) {
      case 'syncImage':
        this.syncImageProc(message);
        break;
      case 'syncPdfUrl':
        if (this.options.showsPdfs) this.syncPdfUrlProc(message);
        break;
      case 'syncViewerPage':
        if (this.options.showsPdfs) this.syncViewerPage(message);
        break;
      case 'syncViewerScroll':
        this.syncdViewerScrollProc(message);
        break;
      case 'syncViewerZoom':
        this.syncViewerZoom(message);
        break;
      case 'syncHideViewer':
        this.syncHideViewerProc(message);
        break;
      case 'syncRevert':
        if (message.command) this.sketchpad.followRevert(message.command);
        else if (message.type === 'undo' || message.type === 'redo') this.sketchpad.revert(message.type);
        break;
      default:
        return false;
    }
    return true;
  }

  /** Leaves the document the part of this screen that the other member's maps to. */
  calcPdfMargin(peer: Partial<ScreenSize>): void {
    const mapping = this.options.keepsMargins && this.sketchpad.mappingFrom(peer);
    if (!mapping) return;
    const margins = { left: Math.max(mapping.displacementX, 0), top: Math.max(mapping.displacementY, 0) };
    this.layOut(() => this.margins.set(margins));
  }

  followScreen(): void {
    this.layOut(() => this.screenWidth.set(ownScreen().sw));
  }

  /** The view tells how the loading of a document has ended. */
  noteLoaded(loaded: Loaded): void {
    this.lastLoaded.set(loaded);
    if (this.pdfPageCount()) this.pdfCurrentPage.update((page) => Math.min(page, this.pdfPageCount()));
  }

  private syncImageProc(message: Message<'syncImage'>): void {
    const { angle = 0 } = this.options.turnsPictures ? numbersIn(message, 'angle') : {};
    if (!isWebAddress(message.url) || angle % 90) return;
    if (!this.sketchpad.isLatest(SHARED.picture, message.version)) return;
    if (message.url !== this.imageUrl() || angle !== this.imageAngle()) {
      this.beginDocument();
      this.imageUrl.set(message.url);
      this.imageAngle.set(angle);
      this.pdfUrl.set(null);
      this.pdfCurrentPage.set(1);
    }
    this.present(message, !!message.showLockCtrl);
  }

  private syncPdfUrlProc(message: Message<'syncPdfUrl'>): void {
    if (!isWebAddress(message.url)) return;
    if (message.url !== this.pdfUrl()) {
      this.beginDocument();
      this.pdfUrl.set(message.url);
      this.imageUrl.set(null);
    }
    this.present(message, true);
  }

  private beginDocument(): void {
    this.scrollWish.set(TOP);
    // Who comes while the document is hidden has its drawing before the document itself.
    if (this.url()) this.sketchpad.clearPageHisQueue();
  }

  /** Also for the document that is there already: it may be hidden, or have failed. */
  private present(message: Message<'syncImage' | 'syncPdfUrl'>, isShown: boolean): void {
    if (this.hasFailed()) this.lastLoaded.set(null);
    // The margins are for the other's screen, of which the own message says nothing.
    if (!this.isOwn(message)) this.calcPdfMargin(message);
    if (isShown && this.sketchpad.isLatest(SHARED.visibility, message.version)) {
      this.sketchpad.hideOlder(0);
      this.showLockCtrl.set(true);
    }
    this.chooseMapping();
  }

  private syncViewerPage({ page: step }: Message<'syncViewerPage'>): void {
    if (!this.pdfUrl() || !Number.isInteger(step)) return;
    const from = this.pdfCurrentPage();
    // Of a document that is still loading, or is tried again, the last page is not known yet.
    const to = Math.min(Math.max(from + step, 1), this.pdfPageCount() || Infinity);
    this.sketchpad.savePageHis(from);
    this.pdfCurrentPage.set(to);
    this.sketchpad.reloadPageHis(to);
  }

  private syncdViewerScrollProc(message: Message<'syncViewerScroll'>): void {
    const mapping = this.sketchpad.mappingFrom(message);
    if (!mapping || this.isOwn(message)) return;
    const { scrollLeft = 0, scrollTop = 0 } = numbersIn(message, 'scrollLeft', 'scrollTop');
    this.scrollWish.set({ left: mapping.translationX(scrollLeft), top: mapping.translationY(scrollTop) });
  }

  private syncViewerZoom({ zoom, version, command }: Message<'syncViewerZoom'>): void {
    if (!Number.isFinite(zoom)) return;
    if (this.options.zoomClearsDrawing) this.clearDrawing(command);
    if (this.sketchpad.isLatest(SHARED.zoom, version)) this.layOut(() => this.viewerZoom.set(boundedZoom(zoom)));
  }

  private syncHideViewerProc({ showFlag, version }: Message<'syncHideViewer'>): void {
    if (!this.sketchpad.isLatest(SHARED.visibility, version)) return;
    if (this.isInRoom) this.sketchpad.hideOlder(showFlag ? 0 : this.sketchpad.versionOf(SHARED.visibility));
    else this.changeDrawing(!!showFlag);
    if (!showFlag) {
      this.tools.menuClick('brush');
      this.scrollWish.set(TOP);
      // The lock goes with the document, and nothing else would bring the drawing back.
      this.tools.showSketchpad.set(true);
    }
    this.showLockCtrl.set(!!showFlag);
    this.chooseMapping();
  }

  /** Recordings are made and played so: what is drawn while the document is hidden goes when it shows again. */
  private changeDrawing(isShown: boolean): void {
    const page = this.pdfCurrentPage();
    if (isShown) return this.sketchpad.reloadPageHis(page);
    if (this.showLockCtrl()) this.sketchpad.savePageHis(page);
    this.tools.cleanCanvas();
  }

  /** In a room only what its sender saw goes, so that nothing is lost that was drawn at the same moment. */
  private clearDrawing(command: SketchpadCmd = { code: CMD.cleared }): void {
    if (!this.isInRoom) return this.tools.cleanCanvas();
    this.sketchpad.netCmdProc(command);
    this.tools.menuClick('brush');
  }

  /** Changes where the page lies, and takes along what is drawn on it. */
  private layOut(change: () => void): void {
    const from = this.page();
    change();
    const to = this.page();
    if (from.left !== to.left || from.top !== to.top || from.width !== to.width)
      this.sketchpad.followPage(from, to, this.showLockCtrl());
  }

  private sendviewerZoom(wanted: number): void {
    const zoom = boundedZoom(Math.round(wanted * 100) / 100);
    if (zoom === this.viewerZoom()) return;
    const command = this.isInRoom ? this.sketchpad.clearingCommand() : undefined;
    this.outlet.send({ code: 'syncViewerZoom', zoom, command });
  }

  private chooseMapping(): void {
    const { displacement } = this.options;
    this.sketchpad.setCalcDisplacement(displacement === 'hidden' ? !this.showLockCtrl() : displacement === 'always');
  }

  private get isInRoom(): boolean {
    return this.outlet.mode === 'online';
  }

  private sender() {
    return { userId: this.sketchpad.GLOBAL_UID, ...ownScreen() };
  }

  private isOwn({ userId }: { userId?: string | null }): boolean {
    return !!userId && userId === this.sketchpad.GLOBAL_UID;
  }
}

function boundedZoom(zoom: number): number {
  return Math.min(Math.max(zoom, LEAST_ZOOM), MOST_ZOOM);
}
