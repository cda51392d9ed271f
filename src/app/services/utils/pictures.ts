import { defer, of, type Observable, throwError } from 'rxjs';
import type { Maybe } from '@/basics/values';

/**
 * Turns a picture clockwise and delivers it as a PNG data address; without an angle, a landscape picture is stood upright.
 * One that needs no turn, or can't be loaded or read, keeps its address and so is shown as it is stored.
 */
function rotateBase64Img(address: string, angle?: Maybe<number>): Observable<string> {
  if (angle && angle % 90 !== 0) {
    const error = new Error('旋转角度必须是90的倍数!');
    console.error(error.message);
    return throwError(() => error);
  }
  return defer(async () => {
    const picture = await load(address);
    if (!picture) return address;
    const upright = picture.naturalWidth > picture.naturalHeight ? 1 : 0;
    const quarters = angle ? (angle / 90) % 4 : upright;
    return quarters ? turn(picture, quarters).catch(() => address) : address;
  });
}

/** In an upright window a wide picture is turned, so that it fills more of it. */
export function turnedForWindow(address: string): Observable<string> {
  return innerWidth > innerHeight ? of(address) : rotateBase64Img(address);
}

function load(address: string): Promise<HTMLImageElement | null> {
  return new Promise((resolve) => {
    const picture = new Image();
    picture.crossOrigin = 'anonymous';
    picture.onload = () => resolve(picture);
    picture.onerror = () => resolve(null);
    picture.src = address;
  });
}

async function turn(picture: HTMLImageElement, quarters: number): Promise<string> {
  const { naturalWidth: width, naturalHeight: height } = picture;
  const canvas = document.createElement('canvas');
  [canvas.width, canvas.height] = quarters % 2 ? [height, width] : [width, height];
  const paint = canvas.getContext('2d')!;
  paint.translate(canvas.width / 2, canvas.height / 2);
  paint.rotate((quarters * Math.PI) / 2);
  paint.drawImage(picture, -width / 2, -height / 2);
  // Unlike `toDataURL`, this encodes a large photograph without holding up the page.
  const png = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'));
  if (!png) throw new Error('The picture is too large for a canvas.');
  return toDataAddress(png);
}

export function toDataAddress(bytes: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(bytes);
  });
}
