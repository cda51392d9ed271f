import { randomUUID } from 'node:crypto';
import { mkdirSync, rmSync } from 'node:fs';
import { resolve } from 'node:path';
import { BUCKETS, type UploadKind } from '@env/buckets';
import { text } from '../frame/fields';
import { hashOf } from '../frame/hash';
import { refuse } from '../frame/operation';
import { settings } from '../frame/settings';

export type Bucket = (typeof BUCKETS)[UploadKind];

const FILE_ORIGIN = `https?://[\\w.:[\\]-]+(?=/(?:${Object.values(BUCKETS).join('|')})/)`;
const FILE_ORIGINS = new RegExp(FILE_ORIGIN, 'g');
const FILE_ADDRESS = new RegExp(`^(?:${FILE_ORIGIN}\\S+)?$`);

const folder = (name: string) => resolve(settings.dataDir, 'files', name);

/** Makes the folders, and clears away what a killed server left half written. */
export function openStorage(): void {
  rmSync(folder('partial'), { recursive: true, force: true });
  for (const name of [...Object.values(BUCKETS), 'partial', 'texts']) mkdirSync(folder(name), { recursive: true });
}

/** DATA_DIR may be a folder with other things in it, so only the files' own folder goes. */
export function emptyStorage(): void {
  rmSync(folder(''), { recursive: true, force: true });
}

/** Where a file lies. Its name is the hash of its key, so no key can steer a path or clash on a case-blind disk. */
export function pathOf(bucket: Bucket, key: string): string {
  return resolve(folder(bucket), hashOf(key));
}

/** A place to write a file that nobody shall see before it is whole. */
export function partialPath(): string {
  return resolve(folder('partial'), randomUUID());
}

/** Where a record's long text lies. Unlike an upload it has no address. */
export function longTextPath(name: string): string {
  return resolve(folder('texts'), name);
}

/** A file's public address. Answers and pushes put the host in by which each client knows this machine. */
export function addressOf(bucket: Bucket, key: string): string {
  return `http://localhost/${bucket}/${key}`;
}

/** A sent address of an uploaded file, or empty. A foreign host would learn who looks at it. */
export function uploadedFile(value: unknown): string {
  return FILE_ADDRESS.test(text(value)) ? text(value) : refuse('文件地址不正确');
}

/** A picture uploaded from "localhost" must also show on a phone that knows this machine by its network address. */
export function withReachableFiles(json: string, origin: string): string {
  return json.replace(FILE_ORIGINS, () => `${origin.replace(/:\d+$/, '')}:${settings.filesPort}`);
}
