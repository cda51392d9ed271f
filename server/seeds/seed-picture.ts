import { copyFileSync } from 'node:fs';
import { join } from 'node:path';
import { BUCKETS } from '@env/buckets';
import { addressOf, pathOf } from '../files/storage';

/** Puts a file of `server/seeds/pictures` into the file storage, as if it had been uploaded, and answers its address. */
export function seedPicture(fileName: string): string {
  const key = `seed/${fileName}`;
  copyFileSync(join('server/seeds/pictures', fileName), pathOf(BUCKETS[1], key));
  return addressOf(BUCKETS[1], key);
}
