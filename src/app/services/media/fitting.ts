export interface Size {
  width: number;
  height: number;
}

/** A part of a picture, in the pixels of that picture after it was turned clockwise by `rotate` degrees. */
export interface Cut extends Size {
  x: number;
  y: number;
  /** A multiple of 90. */
  rotate: number;
}

export type FittingOrder = {
  picture: Blob | ImageBitmap;
  /** The type to encode in. One that the browser can't write gives PNG. */
  type: string;
  quality?: number;
} & ({ box: Size } | { cut: Cut; width: number });

/** How a camera's photograph is kept. */
export const PHOTO = { box: { width: 1920, height: 1200 }, type: 'image/jpeg', quality: 0.7 };

/** The largest size of these proportions within the box, which is turned to lie as the picture does. Nothing grows. */
export function fittedSize({ width, height }: Size, box: Size): Size {
  const scale = Math.min(1, box.width / Math.max(width, height), box.height / Math.min(width, height));
  const pixels = (length: number) => Math.max(1, Math.round(length * scale));
  return { width: pixels(width), height: pixels(height) };
}

/** Draws all of the picture within a box, or a part of it at a width, on a canvas of the page or of a worker. */
export async function drawFitted(canvas: HTMLCanvasElement | OffscreenCanvas, order: FittingOrder): Promise<void> {
  const picture = await createImageBitmap(order.picture);
  const { width, height } = picture;
  const cut = 'cut' in order ? order.cut : { x: 0, y: 0, width, height, rotate: 0 };
  const size =
    'cut' in order
      ? { width: order.width, height: Math.round((order.width * cut.height) / cut.width) }
      : fittedSize(picture, order.box);
  const paint = Object.assign(canvas, size).getContext('2d') as CanvasRenderingContext2D;
  if (order.type === 'image/jpeg') {
    // JPEG would make black of what is transparent.
    paint.fillStyle = 'white';
    paint.fillRect(0, 0, size.width, size.height);
  }
  const [turnedWidth, turnedHeight] = cut.rotate % 180 ? [height, width] : [width, height];
  paint.imageSmoothingQuality = 'high';
  paint.scale(size.width / cut.width, size.height / cut.height);
  paint.translate(turnedWidth / 2 - cut.x, turnedHeight / 2 - cut.y);
  paint.rotate((cut.rotate * Math.PI) / 180);
  paint.drawImage(picture, -width / 2, -height / 2);
  picture.close();
}
