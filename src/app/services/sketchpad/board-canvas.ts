import { signal } from '@angular/core';
import { ActiveSelection, Canvas, type FabricObject, type TPointerEvent } from 'fabric';
import type { Place } from '@/records/board/board-fields';
import type { SketchpadCmd } from '@/records/board/sketchpad';
import type { Point } from '@/records/board/stroke';
import { setObjectDefaults } from './handles';
import { Pen } from './stroke';

declare module 'fabric' {
  interface FabricObject {
    /** Names the same object on every member's board. */
    id: string;
    /** In a room, the version with which it came onto the board. */
    born?: number;
    /** In a room, the command that describes it as it still is. Mapping from one screen to the next would add up. */
    made?: SketchpadCmd;
    /** In a room, the screen and the document's page on which it was placed last, since it was made. */
    placedOn?: Pick<SketchpadCmd, 'sw' | 'sh' | 'page'>;
  }
}

/** Web views refuse larger canvases. */
const MAX_CANVAS_PIXELS = 16_000_000;
const MAX_CANVAS_SIDE = 16_384;
/** How close two taps are that belong together. */
const DOUBLE_TAP = { ms: 500, px: 24 };
/** No hand lies quite still on a touchscreen. */
const TREMOR_PX = 3;

/** The drawing surface: finds its objects by id, and paints no more than a change needs. */
export class BoardCanvas extends Canvas {
  readonly pen = new Pen(this);
  /** The latest step of the touch that is drawing or moving something. */
  readonly hand = signal<PointerEvent | undefined>(undefined);
  private readonly byId = new Map<string | undefined, FabricObject>();
  /** Declared only, since the library asks for it before this class has set its fields. */
  declare private density?: number;
  /** The pointer of the pen that has touched the board last. */
  private penId = -1;

  constructor(element: HTMLCanvasElement) {
    // No command carries a slant, so no handle makes one.
    super(element, { enablePointerEvents: true, uniformScaling: false, altActionKey: null });
    setObjectDefaults();
    this.freeDrawingBrush = this.pen;
    this.allowDragging(false);
    this.on('text:editing:entered', () => this.allowDragging(true));
    this.on('text:editing:exited', () => this.allowDragging(false));
    // Safari on an iPad loses every second quick stroke of the pencil to the system's handwriting recognition, unless the
    // page claims the touch that comes with it.
    const claim = (move: TouchEvent) => this.isDrawingMode && move.preventDefault();
    this.upperCanvasEl.addEventListener('touchmove', claim, { passive: false });
    // The system takes a touch away for its own gestures, and the library would go on waiting for its end.
    this.upperCanvasEl.addEventListener('pointercancel', (touch) => this.letGo(touch));
    this.on('mouse:down', ({ e }) => this.noteHand(e, true));
    this.on('mouse:move', ({ e }) => this.hasMoved(e as PointerEvent) && this.noteHand(e, true));
    this.on('mouse:up', ({ e }) => this.noteHand(e, false));
  }

  /** Ends what this touch draws or moves, even if it stays on the board. */
  letGo({ isPrimary, pointerType }: PointerEvent): void {
    this.upperCanvasEl.dispatchEvent(new PointerEvent('pointerup', { isPrimary, pointerType, bubbles: true }));
  }

  /** A hand that rests beside the pen is a pointer of its own, and the line would run to and fro. */
  override _isMainEvent(event: TPointerEvent): boolean {
    const isBesidePen = !isOfPen(event) && this.upperCanvasEl.hasPointerCapture(this.penId);
    return !isBesidePen && super._isMainEvent(event);
  }

  override _onMouseDown(event: TPointerEvent): void {
    // The browser itself lets it go, wherever the pen is lifted.
    if (isOfPen(event) && event.isPrimary) this.upperCanvasEl.setPointerCapture((this.penId = event.pointerId));
    // By any other touch the library would go on with the last line.
    if (this._isMainEvent(event)) super._onMouseDown(event);
  }

  /** Counts the taps by itself, because not every web view reports a finger's double tap as a double click. */
  onDoubleTap(handler: (point: Point) => void): void {
    let last: MouseEvent | undefined;
    this.upperCanvasEl.addEventListener('click', (tap) => {
      const first = last;
      const isSecond =
        first &&
        tap.timeStamp - first.timeStamp < DOUBLE_TAP.ms &&
        Math.hypot(tap.x - first.x, tap.y - first.y) < DOUBLE_TAP.px;
      last = isSecond ? undefined : tap;
      if (isSecond) handler({ x: tap.offsetX, y: tap.offsetY });
    });
  }

  setDrawing(isDrawing: boolean): void {
    this.isDrawingMode = isDrawing;
    // Otherwise every move of the pen looks through all objects for the one beneath it.
    this.skipTargetFind = isDrawing;
  }

  setSize(width: number, height: number): void {
    if (width === this.width && height === this.height) return;
    const most = Math.min(Math.sqrt(MAX_CANVAS_PIXELS / (width * height)), MAX_CANVAS_SIDE / Math.max(width, height));
    this.density = Math.min(Math.max(devicePixelRatio, 1), most);
    this.setDimensions({ width, height });
    if (this.density < 1) this.coarsen(this.density);
    // A new size wipes the canvas, and waiting for the next frame would show that.
    this.renderAll();
  }

  override getRetinaScaling(): number {
    return this.density ?? 1;
  }

  find(id: string | undefined): FabricObject | undefined {
    return this.byId.get(id);
  }

  /** Lays an object on what is older, and paints it alone unless everything is about to be painted anyway. */
  put(object: FabricObject): void {
    const { born = Infinity } = object;
    const place = this._objects.findLastIndex((other) => (other.born ?? 0) <= born) + 1;
    this.byId.set(object.id, object);
    this.renderOnAddRemove = !!this.getActiveObject() || place < this._objects.length;
    this.insertAt(place, object);
    this.renderOnAddRemove = true;
    if (!this.nextRenderHandle) object.render(this.getContext());
  }

  take(object: FabricObject): void {
    if (object.group) this.deselect();
    this.byId.delete(object.id);
    this.remove(object);
  }

  /** Unlike `clear`, this leaves the paper. */
  takeAll(objects = this.getObjects()): void {
    this.deselect();
    for (const { id } of objects) this.byId.delete(id);
    this.remove(...objects);
    this.requestRenderAll();
  }

  /** Also gives the members of a selection their own positions back. */
  deselect(): void {
    if (!this.getActiveObject()) return;
    // Told afterwards, the move of a selection would name none of its members.
    if (this._currentTransform) this.endCurrentTransform();
    this.discardActiveObject();
    this.requestRenderAll();
  }

  /**
   * Gives the members of a selection their own positions back, which who changes or describes these objects needs. An open
   * text, a single object, and what is being dragged without being one of these stay in the user's hand. Answers whether
   * this has ended a drag of them: where the user has left them is told just then, so it is the later word.
   */
  dissolve(objects: FabricObject[]): boolean {
    const isResting = this.getActiveObject() instanceof ActiveSelection && !this._currentTransform;
    const isHeld = objects.some(({ group }) => group);
    const endsDrag = isHeld && !!this._currentTransform?.actionPerformed;
    if (isResting || isHeld) this.deselect();
    return endsDrag;
  }

  /** Places the members, each within the selection and then the selection itself, and selects them for an idle user. */
  placeSelection(members: Map<FabricObject, Place>, group: Place): void {
    this.dissolve([...members.keys()]);
    const selection = new ActiveSelection([...members.keys()], { canvas: this });
    for (const [member, place] of members) member.set(place);
    // Drawing the frame anew around the members also takes out the offset that mapping has added to each.
    selection.triggerLayout();
    selection.set(group).setCoords();
    if (this.getActiveObject()) selection.removeAll();
    else this.setActiveObject(selection);
    this.requestRenderAll();
  }

  /** Frees the element at once: with a painting still due, the library would wait for it. */
  release(): void {
    this.hand.set(undefined);
    this.deselect();
    this.cancelRequestedRender();
    this.dispose().catch(console.warn);
  }

  /** Only marked text can be dragged, but of a draggable board the browser takes a picture at each stroke's start. */
  private allowDragging(isAllowed: boolean): void {
    this.upperCanvasEl.draggable = isAllowed;
  }

  /** A second finger, or a hand beside the pen, comes and goes without changing anything. */
  private noteHand(event: TPointerEvent, isDown: boolean): void {
    if (this._isMainEvent(event)) this.hand.set(isDown ? (event as PointerEvent) : undefined);
  }

  private hasMoved({ x, y }: PointerEvent): boolean {
    const hand = this.hand();
    return !!hand && Math.hypot(x - hand.x, y - hand.y) > TREMOR_PX;
  }

  /** The library itself applies only densities above 1. */
  private coarsen(density: number): void {
    for (const context of [this.getContext(), this.getTopContext()]) {
      Object.assign(context.canvas, { width: this.width * density, height: this.height * density });
      context.scale(density, density);
    }
  }
}

function isOfPen(event: TPointerEvent): event is PointerEvent {
  return (event as PointerEvent).pointerType === 'pen';
}
