import { open } from 'node:fs/promises';
import { BUCKETS } from '@env/buckets';
import type { Bucket } from './storage';

/** All that a browser may show in place, by its first bytes read as Latin-1. None of these can run a script. */
const INLINE_TYPES: [type: string, start: RegExp][] = [
  ['image/jpeg', /^\xff\xd8\xff/],
  ['image/png', /^\x89PNG\r\n/],
  ['image/gif', /^GIF8[79]a/],
  ['image/webp', /^RIFF.{4}WEBP/s],
  ['image/avif', /^.{4}ftypavi[fs]/s],
  ['image/heic', /^.{4}ftyp(heic|heix|mif1)/s],
  ['audio/mp4', /^.{4}ftypM4A/s],
  ['audio/aac', /^\xff[\xf0\xf1\xf8\xf9]/],
  ['audio/mpeg', /^(ID3|\xff[\xe2\xe3\xf2\xf3\xfa\xfb])/],
  ['audio/wav', /^RIFF.{4}WAVE/s],
  ['audio/ogg', /^OggS/],
  ['video/mp4', /^.{4}ftyp/s],
  ['video/webm', /^.E\xdf\xa3/s],
  ['application/pdf', /^%PDF-/],
];

/** What a file truly holds, whatever its key says; undefined for all that is only offered as a download. */
export async function inlineType(path: string, bucket: Bucket): Promise<string | undefined> {
  const file = await open(path);
  const { buffer, bytesRead } = await file.read(Buffer.alloc(16), 0, 16, 0).finally(() => file.close());
  const head = buffer.toString('latin1', 0, bytesRead);
  const type = INLINE_TYPES.find(([, start]) => start.test(head))?.[0];
  // Browsers record voices into the containers of films.
  return bucket === BUCKETS[3] ? type?.replace('video/', 'audio/') : type;
}
