import { FabricImage } from 'fabric';
import type { BoardCanvas } from './board-canvas';
import { ownScreen } from './own-screen';
import type { PictureTool } from './sketchpad-types';

/** Where a picture goes, and which length its width or else its height is brought to. */
export interface PictureLayout {
  left: number;
  top: number;
  angle?: number;
  selectable?: boolean;
  fit: { width: number } | { height: number };
}

/** A picture on the board. It holds its place among the objects while it loads, so what follows it isn't lost. */
export class Picture extends FabricImage {
  /** Answers whether the picture has arrived and is still wanted. One that can't be loaded leaves the board. */
  readonly shown: Promise<boolean>;

  constructor(
    readonly address: string,
    { fit, selectable = false, ...place }: PictureLayout,
  ) {
    const element = Object.assign(new Image(), { crossOrigin: 'anonymous' });
    super(element, { ...place, selectable, evented: selectable });
    this.shown = new Promise((resolve) => {
      element.onload = () => {
        this.fitTo(fit, element);
        resolve(!!this.canvas);
      };
      element.onerror = () => {
        this.visible = false;
        (this.canvas as BoardCanvas | undefined)?.take(this);
        resolve(false);
      };
      element.src = address;
    });
  }

  private fitTo(fit: PictureLayout['fit'], { naturalWidth: width, naturalHeight: height }: HTMLImageElement): void {
    const scale = 'width' in fit ? fit.width / width : fit.height / height;
    // A size is there already when a command has changed the picture meanwhile.
    if (!this.width) this.set({ width, height, scaleX: scale, scaleY: scale }).setCoords();
    this.canvas?.requestRenderAll();
  }
}

/** What the picture tool's fields ask for. */
export function pictureLayout(tool: PictureTool, displacementY = 0): PictureLayout {
  const { w, h, swap, selectable, left = 0, top = 0 } = tool;
  const { sw, sh } = ownScreen();
  if (swap && !w && !h) return { left, top: sh, angle: -90, selectable, fit: { width: sh } };
  return { left, top: top + displacementY, selectable, fit: h && !w ? { height: h } : { width: w || sw } };
}
