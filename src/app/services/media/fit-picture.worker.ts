import { drawFitted, type FittingOrder } from './fitting';

addEventListener('message', ({ data: order }: MessageEvent<FittingOrder>) => {
  const canvas = new OffscreenCanvas(1, 1);
  drawFitted(canvas, order)
    .then(() => canvas.convertToBlob({ type: order.type, quality: order.quality }))
    .then(
      (fitted) => postMessage(fitted),
      () => postMessage(null),
    );
});
