import type { FabricObject } from 'fabric';
import type { BoardCanvas } from './board-canvas';
import { Stroke } from './stroke';

/** What stands on the board during one visit, with the ways back: undo, redo, and each document page's own drawing. */
export class Drawing {
  /** The strokes that undo can take back, the oldest first. */
  private hisPathQueue: FabricObject[] = [];
  /** Whatever was removed and redo can bring back, the oldest first. */
  private delPathQueue: FabricObject[] = [];
  private readonly pageHisQueue = new Map<number, FabricObject[]>();

  constructor(readonly canvas: BoardCanvas) {}

  add(object: FabricObject): void {
    this.canvas.put(object);
    if (object instanceof Stroke) this.hisPathQueue.push(object);
  }

  erase(id: string | undefined): void {
    const object = this.canvas.find(id);
    if (!object) return;
    this.canvas.take(object);
    this.delPathQueue.push(object);
  }

  undo(): void {
    const last = this.hisPathQueue.at(-1);
    if (!last) return;
    this.hisPathQueue = this.hisPathQueue.filter(({ id }) => id !== last.id);
    this.erase(last.id);
  }

  redo(): void {
    const last = this.delPathQueue.at(-1);
    if (!last) return;
    this.delPathQueue = this.delPathQueue.filter(({ id }) => id !== last.id);
    this.hisPathQueue.push(last);
    if (!this.canvas.find(last.id)) this.canvas.put(last);
  }

  clear(): void {
    this.canvas.takeAll();
    this.hisPathQueue = [];
    this.delPathQueue = [];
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
  }
}
