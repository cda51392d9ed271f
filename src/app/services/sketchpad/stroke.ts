import { Path, PencilBrush } from 'fabric';
import { boundsOf, strokeThrough, type Segment, type StrokeData } from '@/records/board/stroke';
import { HANDLES } from './handles';

/** A free-hand path. It skips the library's general work on paths, because a replay builds thousands at once. */
export class Stroke extends Path {
  static override createControls() {
    return { controls: HANDLES };
  }

  constructor({ type: _, path, skewX = 0, ...look }: StrokeData) {
    super(path, { ...look, skewX, fill: null, strokeLineCap: 'round', strokeLineJoin: 'round' });
  }

  toData(): StrokeData {
    const { originX, originY, left, top, angle, scaleX, scaleY, skewX, stroke, strokeWidth, path } = this;
    const place = { originX, originY, left, top, angle, scaleX, scaleY, skewX: skewX || undefined };
    return { type: 'Path', ...place, stroke, strokeWidth, path } as StrokeData;
  }

  override _setPath(path: Segment[]): void {
    this.path = path;
    this.setBoundingBox();
  }

  /** Only a selected stroke has handles to place, and selecting it asks again. */
  override calcOCoords(): Path['oCoords'] {
    return this.canvas?.getActiveObject() === this ? super.calcOCoords() : {};
  }

  override _calcBoundsFromPath() {
    return boundsOf(this.path as Segment[]);
  }
}

/** The brush. It leaves adding the finished stroke to its listener: the library would paint the whole board again. */
export class Pen extends PencilBrush {
  override _finalizeAndAddPath(): void {
    this.canvas.clearContext(this.canvas.contextTop);
    this.canvas.fire('path:created', { path: new Stroke(strokeThrough(this._points, this.color, this.width)) });
  }
}
