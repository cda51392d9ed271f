import { IText, type FabricObject } from 'fabric';
import { carriedAlong, type PageFrame } from '@/records/board/page-mapping';
import type { BoardCanvas } from './board-canvas';
import { toldText } from './open-text';
import { Stroke } from './stroke';

/** What stands on the board during one visit, with the ways back: undo, redo, and each document page's own drawing. */
export class Drawing {
  /** The strokes that undo can take back, the oldest first. */
  private hisPathQueue: FabricObject[] = [];
  /** Whatever was removed and redo can bring back, the oldest first. */
  private delPathQueue: FabricObject[] = [];
  private readonly pageHisQueue = new Map<number, FabricObject[]>();
  /** What a room's document has taken along when it was hidden, by id. */
  private readonly away = new Map<string, FabricObject>();
  /** The version of that hiding. What is older belongs to the document. */
  private hiddenAt = 0;

  constructor(readonly canvas: BoardCanvas) {}

  /** Adds an object, or puts it in the place of its former state. */
  add(object: FabricObject): void {
    const former = this.canvas.find(object.id);
    if (former) this.canvas.take(former);
    if (this.belongsToHidden(object)) this.away.set(object.id, object);
    else this.canvas.put(object);
    if (object instanceof Stroke && !former) this.hisPathQueue.push(object);
  }

  /** Also what a room's document has taken along. */
  find(id = ''): FabricObject | undefined {
    return this.canvas.find(id) ?? this.away.get(id);
  }

  /** Whether redo could bring it back. */
  hasRemoved(id: string): boolean {
    return !this.canvas.find(id) && this.delPathQueue.some((object) => object.id === id);
  }

  isAway({ id }: FabricObject): boolean {
    return this.away.has(id);
  }

  /** From the bottom up, with those that are away. */
  all(): FabricObject[] {
    return [...this.away.values(), ...this.canvas.getObjects()];
  }

  ids(): string[] {
    return this.canvas.getObjects().map(({ id }) => id);
  }

  erase(id: string | undefined): void {
    const object = this.canvas.find(id);
    if (id) this.away.delete(id);
    if (!object) return;
    // If it comes back, then as the other boards have it.
    if (object instanceof IText) object.set({ text: toldText(object) });
    this.canvas.take(object);
    this.delPathQueue.push(object);
  }

  /** Answers what has left the board. */
  undo(): FabricObject | undefined {
    const last = this.hisPathQueue.findLast(({ id }) => !this.away.has(id));
    if (!last) return undefined;
    this.hisPathQueue = this.hisPathQueue.filter(({ id }) => id !== last.id);
    const object = this.canvas.find(last.id);
    this.erase(last.id);
    return object;
  }

  /** Answers what has come back. In a room it comes back as something new. */
  redo(version?: number, wanted?: string): FabricObject | undefined {
    // In a room another member may have brought the last one back already.
    const last = this.delPathQueue.findLast(({ id }) => !this.canvas.find(id) && id === (wanted ?? id));
    if (!last) return undefined;
    this.delPathQueue = this.delPathQueue.filter(({ id }) => id !== last.id);
    this.hisPathQueue.push(last);
    this.canvas.put(Object.assign(last, { born: version }));
    return last;
  }

  /** Takes an object away for good: what another board knows of it by now may be more. */
  forget(id: string): void {
    this.erase(id);
    this.delPathQueue = this.delPathQueue.filter((object) => object.id !== id);
  }

  /** Takes away these, or all that is on the board. */
  clear(ids?: readonly string[]): void {
    if (ids) this.canvas.takeAll(ids.flatMap((id) => this.canvas.find(id) ?? []));
    else this.canvas.takeAll();
    ids?.forEach((id) => this.away.delete(id));
    this.hisPathQueue = this.hisPathQueue.filter(({ id }) => this.canvas.find(id));
    this.delPathQueue = [];
  }

  /** With the version at which a room's document was hidden, all that is older goes with it; with 0 it comes back. */
  hideOlder(hiddenAt: number): void {
    this.hiddenAt = hiddenAt;
    for (const object of this.canvas.getObjects()) {
      if (!this.belongsToHidden(object)) continue;
      this.canvas.take(object);
      this.away.set(object.id, object);
    }
    for (const [id, object] of this.away) {
      if (this.belongsToHidden(object)) continue;
      this.away.delete(id);
      this.canvas.put(object);
    }
  }

  /** Moves along with a page that lies elsewhere now: what is on it, and whatever may come back to it. */
  follow(from: PageFrame, to: PageFrame, isShown: boolean): void {
    const onPage = isShown ? [...this.canvas.getObjects(), ...this.delPathQueue] : [];
    const objects = [...onPage, ...this.away.values(), ...[...this.pageHisQueue.values()].flat()];
    // A page's kept drawing may be on the board as well. And what is selected goes where its selection goes.
    for (const object of new Set(objects.map((object) => object.group ?? object)))
      object.set(carriedAlong(object, from, to)).setCoords();
    this.canvas.requestRenderAll();
  }

  savePage(page: number): void {
    this.pageHisQueue.set(page, this.canvas.getObjects());
  }

  reloadPage(page: number): void {
    this.clear();
    this.pageHisQueue.get(page)?.forEach((object) => this.canvas.put(object));
  }

  forgetPages(): void {
    this.pageHisQueue.clear();
    this.away.clear();
  }

  private belongsToHidden({ born = Infinity }: FabricObject): boolean {
    return born < this.hiddenAt;
  }
}
