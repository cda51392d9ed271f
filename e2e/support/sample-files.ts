/*
 * Makes files for upload in memory and reads stored pictures back. One table of four colours
 * serves both ways: a picture is painted from it, and the corners of a stored one are named by it,
 * which shows how the picture was turned or cropped.
 */
import type { Page } from '@playwright/test';
import sharp from 'sharp';

/** What `setInputFiles` takes. */
export interface SampleFile {
  name: string;
  mimeType: string;
  buffer: Buffer;
}

/**
 * The order counts: these are the pixels of a 2 by 2 picture, row by row.
 */
const QUARTERS = { red: [255, 0, 0], green: [0, 255, 0], blue: [0, 0, 255], yellow: [255, 255, 0] };

/** A JPEG whose quarters are red, green, blue and yellow in reading order. `orientation` is the tag that cameras write. */
export async function quarteredPicture(width: number, height: number, orientation = 1): Promise<SampleFile> {
  // "nearest" keeps the quarters' edges hard, where a smoother kernel would mix colours. The
  // orientation is only written as a tag; the pixels stay unturned.
  const buffer = await sharp(Buffer.from(Object.values(QUARTERS).flat()), { raw: { width: 2, height: 2, channels: 3 } })
    .resize(width, height, { kernel: 'nearest', fit: 'fill' })
    .withMetadata({ orientation })
    .jpeg()
    .toBuffer();
  return { name: 'photo.jpg', mimeType: 'image/jpeg', buffer };
}

/** The size of a stored picture, and which colour of `quarteredPicture` lies in each corner, in reading order. */
export async function inspectPicture(url: string) {
  const picture = sharp(await (await fetch(url)).arrayBuffer());
  // Without alpha a pixel takes three bytes, on which the offset in `colourAt` relies.
  const { data, info } = await picture.removeAlpha().raw().toBuffer({ resolveWithObject: true });
  const { width, height } = info;
  const colourAt = (x: number, y: number) => {
    const pixel = data.subarray(3 * (y * width + x));
    // JPEG shifts colours a little: 240, 20, 10 still counts as red, while white matches none and
    // gives undefined.
    return Object.entries(QUARTERS).find(([, rgb]) => rgb.every((part, at) => Math.abs(part - pixel[at]) < 60))?.[0];
  };
  return { width, height, corners: [2, height - 3].flatMap((y) => [colourAt(2, y), colourAt(width - 3, y)]) };
}

/** A PDF whose pages show their numbers. */
export function numberedPdf(pageCount: number): SampleFile {
  // Objects 1 to 3 are the catalog, the page list and the font. Each page takes two more, itself
  // and its content: page 2 is 6 and 7.
  const pages = Array.from({ length: pageCount }, (_, index) => ({ number: index + 1, id: 4 + 2 * index }));
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    `<</Type/Pages/Count ${pageCount}/Kids[${pages.map(({ id }) => `${id} 0 R`).join(' ')}]>>`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
    ...pages.flatMap(({ number, id }) => {
      const text = `BT /F 64 Tf 72 700 Td (Page ${number}) Tj ET`;
      return [
        `<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Resources<</Font<</F 3 0 R>>>>/Contents ${id + 1} 0 R>>`,
        `<</Length ${text.length}>>\nstream\n${text}\nendstream`,
      ];
    }),
  ];
  let body = '%PDF-1.4\n';
  let table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n`;
  for (const [index, object] of objects.entries()) {
    // The offset must be taken before the object is added; the first is 9, the length of the
    // header line. Characters count as bytes because the text is all ASCII.
    table += `${String(body.length).padStart(10, '0')} 00000 n \n`;
    body += `${index + 1} 0 obj\n${object}\nendobj\n`;
  }
  const trailer = `trailer\n<</Size ${objects.length + 1}/Root 1 0 R>>\nstartxref\n${body.length}\n%%EOF`;
  return { name: 'Notes.PDF', mimeType: 'application/pdf', buffer: Buffer.from(body + table + trailer) };
}

/** About a second of the made-up camera and microphone, which the page must be allowed to use. */
export async function filmedVideo(page: Page): Promise<SampleFile> {
  const bytes = await page.evaluate(async () => {
    const stream = await navigator.mediaDevices.getUserMedia({ video: true, audio: true });
    const recorder = new MediaRecorder(stream, { mimeType: 'video/webm' });
    const parts: Blob[] = [];
    await new Promise((resolve) => {
      // `push` gives the new length, so the fourth quarter of a second stops the recorder. The
      // last piece, which stopping brings, makes five and does not stop it again.
      recorder.ondataavailable = ({ data }) => parts.push(data) === 4 && recorder.stop();
      recorder.onstop = resolve;
      recorder.start(250);
    });
    for (const track of stream.getTracks()) track.stop();
    // Only serializable values leave the page, hence a plain array of numbers.
    return [...new Uint8Array(await new Blob(parts).arrayBuffer())];
  });
  return { name: 'film.webm', mimeType: 'video/webm', buffer: Buffer.from(bytes) };
}
