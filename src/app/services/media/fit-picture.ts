import { drawFitted, type FittingOrder } from './fitting';

/** What a page's canvas takes by itself. A worker's would take the highest, at three times the bytes. */
const USUAL_QUALITY = 0.92;

/** Redraws a picture upright, as the order says. Fails when the bytes are no picture. */
export async function fitPicture(wanted: FittingOrder): Promise<Blob> {
  const order = { quality: USUAL_QUALITY, ...wanted };
  // Web views before iOS 16.4 can't draw in a worker.
  const fitted = await (typeof OffscreenCanvas === 'undefined' ? fitOnPage(order) : fitInWorker(order));
  if (!fitted) throw new Error('The file is not a readable picture.');
  return fitted;
}

/** On the page's own thread a large photograph would hold everything up for half a second. */
function fitInWorker(order: FittingOrder): Promise<Blob | null> {
  const worker = new Worker(new URL('./fit-picture.worker', import.meta.url), { type: 'module' });
  return new Promise<Blob | null>((resolve, reject) => {
    worker.onmessage = ({ data }) => resolve(data);
    worker.onerror = () => reject(new Error('The worker that fits pictures did not start.'));
    worker.postMessage(order);
  }).finally(() => worker.terminate());
}

async function fitOnPage(order: FittingOrder): Promise<Blob | null> {
  const canvas = document.createElement('canvas');
  await drawFitted(canvas, order);
  return new Promise((resolve) => canvas.toBlob(resolve, order.type, order.quality));
}
