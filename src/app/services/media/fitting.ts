export interface Size {
  width: number;
  height: number;
}

export interface FittingOrder {
  picture: Blob | ImageBitmap;
  /** Bounds the picture's longer side by `width` and its shorter by `height`, whichever way it lies. */
  box: Size;
  /** The type to encode in. One that the browser can't write gives PNG. */
  type: string;
  quality?: number;
}

/** How a camera's photograph is kept. */
export const PHOTO = { box: { width: 1920, height: 1200 }, type: 'image/jpeg', quality: 0.7 };

/** The largest size of these proportions that lies within the box. Nothing grows. */
export function fittedSize({ width, height }: Size, box: Size): Size {
  const scale = Math.min(1, box.width / Math.max(width, height), box.height / Math.min(width, height));
  const pixels = (length: number) => Math.max(1, Math.round(length * scale));
  return { width: pixels(width), height: pixels(height) };
}

/** Draws the picture upright and fitted, on a canvas of the page or of a worker. */
export async function drawFitted(canvas: HTMLCanvasElement | OffscreenCanvas, order: FittingOrder): Promise<void> {
  const picture = await createImageBitmap(order.picture);
  Object.assign(canvas, fittedSize(picture, order.box));
  const paint = canvas.getContext('2d') as CanvasRenderingContext2D;
  if (order.type === 'image/jpeg') {
    // JPEG would make black of what is transparent.
    paint.fillStyle = 'white';
    paint.fillRect(0, 0, canvas.width, canvas.height);
  }
  paint.imageSmoothingQuality = 'high';
  paint.drawImage(picture, 0, 0, canvas.width, canvas.height);
  picture.close();
}
