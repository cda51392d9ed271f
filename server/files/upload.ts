import { createWriteStream } from 'node:fs';
import { link, open, rm } from 'node:fs/promises';
import type { IncomingMessage } from 'node:http';
import { pipeline } from 'node:stream/promises';
import busboy from 'busboy';
import { BUCKETS } from '@env/buckets';
import { refuse } from '../frame/operation';
import { blankFilmNotes } from './film-notes';
import { splitSize } from './scaling';
import { partialPath, pathOf, type Bucket } from './storage';
import { bucketOfToken } from './upload-tokens';

const MAX_KEY_LENGTH = 500;
const KEY_EXISTS = 614;

interface Form {
  /** Looked up when the token arrives, so that a long upload may outlast it. */
  bucket?: Bucket;
  key: string;
  file: 'missing' | 'whole' | 'too large';
}

/** Stores the file of a multipart form with `token`, `key` and `file`, and answers its key. */
export async function receiveUpload(request: IncomingMessage, maxBytes: number): Promise<string> {
  const partial = partialPath();
  try {
    const { bucket, key, file } = await readForm(request, partial, maxBytes).catch(() => refuse('bad form', 400));
    if (!bucket) refuse('bad or expired token', 401);
    if (!isSoundKey(key)) refuse('bad key', 400);
    if (file === 'missing') refuse('file is missing', 400);
    if (file === 'too large') refuse('file is too large', 413);
    // Anybody may fetch the film, and a child's may have been taken at home.
    if (bucket === BUCKETS[2]) await blankFilmNotes(partial);
    await publish(partial, pathOf(bucket, key));
    return key;
  } finally {
    await rm(partial, { force: true });
  }
}

async function readForm(request: IncomingMessage, path: string, maxBytes: number): Promise<Form> {
  const form: Form = { key: '', file: 'missing' };
  let isTokenBad = false;
  let written: Promise<unknown> | undefined;
  const parser = busboy({ headers: request.headers, limits: { fileSize: maxBytes, files: 1, fields: 20 } });
  parser.on('field', (name, value) => {
    if (name === 'key') form.key = value;
    if (name !== 'token') return;
    form.bucket = bucketOfToken(value);
    isTokenBad = !form.bucket;
  });
  parser.on('file', (name, file) => {
    // A broken form also fails its file, and an error that nobody hears would end the server.
    if (name !== 'file' || isTokenBad) return void file.on('error', () => undefined).resume();
    written = pipeline(file, createWriteStream(path)).then(
      () => (form.file = file.truncated ? 'too large' : 'whole'),
      (error: Error) => parser.destroy(error),
    );
  });
  await pipeline(request, parser).finally(() => written);
  return form;
}

/** A key that ends like a size could never be fetched: that address means a scaled copy of another file. */
function isSoundKey(key: string): boolean {
  if (!key || key.length > MAX_KEY_LENGTH) return false;
  return !/\.\.|\\|^\/|\p{Cc}/u.test(key) && !splitSize(key).width;
}

/** Unlike renaming, linking never replaces a file, not even when two uploads end at once. */
async function publish(partial: string, path: string): Promise<void> {
  const file = await open(partial, 'r+');
  await file.sync().finally(() => file.close());
  await link(partial, path).catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'EEXIST') refuse('file exists', KEY_EXISTS);
    throw error;
  });
}
