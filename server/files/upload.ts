import { createWriteStream } from 'node:fs';
import { link, open, rm } from 'node:fs/promises';
import type { IncomingMessage } from 'node:http';
import { pipeline } from 'node:stream/promises';
import busboy from 'busboy';
import { BUCKETS } from '@env/buckets';
import { refuse } from '../frame/operation';
import { MINUTE } from '../frame/time';
import { blankFilmNotes } from './film-notes';
import { Share } from './quota';
import { splitSize } from './scaling';
import { partialPath, pathOf } from './storage';
import { permitOf } from './upload-tokens';

const MAX_KEY_LENGTH = 500;
const KEY_EXISTS = 614;
/** A slow line may take as long as it needs, but not bring nothing for this long. */
const STALL_TIME = MINUTE;

interface Form {
  /** Looked up when the token arrives, so that a long upload may outlast it. */
  permit?: ReturnType<typeof permitOf>;
  share?: Share;
  key: string;
  file: 'missing' | 'whole' | 'too large' | 'over the quota';
}

/** Stores the file of a multipart form with `token`, `key` and `file`, in this order, and answers its key. */
export async function receiveUpload(request: IncomingMessage, maxBytes: number): Promise<string> {
  const partial = partialPath();
  const form: Form = { key: '', file: 'missing' };
  let isKept = false;
  try {
    await readForm(form, request, partial, maxBytes).catch(() => refuse('bad form', 400));
    const { permit, key, file } = form;
    if (!permit) refuse('bad or expired token', 401);
    if (!isSoundKey(key)) refuse('bad key', 400);
    if (file === 'missing') refuse('file is missing', 400);
    if (file !== 'whole') refuse(`file is ${file}`, 413);
    // Anybody may fetch the film, and a child's may have been taken at home.
    if (permit.bucket === BUCKETS[2]) await blankFilmNotes(partial);
    await publish(partial, pathOf(permit.bucket, key));
    isKept = true;
    return key;
  } finally {
    form.share?.end(isKept);
    await rm(partial, { force: true });
  }
}

async function readForm(form: Form, request: IncomingMessage, path: string, maxBytes: number): Promise<void> {
  let written: Promise<unknown> | undefined;
  const parser = busboy({ headers: request.headers, limits: { fileSize: maxBytes, files: 1, fields: 20 } });
  parser.on('field', (name, value) => {
    if (name === 'key') form.key = value;
    if (name === 'token') form.permit ??= permitOf(value);
  });
  parser.on('file', (name, file) => {
    // A broken form also fails its file, and an error that nobody hears would end the server.
    if (name !== 'file' || !form.permit) return void file.on('error', () => undefined).resume();
    form.share = new Share(form.permit.userId);
    written = pipeline(file, (chunks) => fitting(chunks, form), createWriteStream(path)).then(
      () => {
        if (form.file === 'missing') form.file = file.truncated ? 'too large' : 'whole';
      },
      (error: Error) => parser.destroy(error),
    );
  });
  const stall = setTimeout(() => request.destroy(), STALL_TIME);
  request.on('data', () => stall.refresh());
  await pipeline(request, parser).finally(() => {
    clearTimeout(stall);
    return written;
  });
}

/** What has room in the user's quota. The rest is read too, for a client hears no answer before it has sent all. */
async function* fitting(chunks: AsyncIterable<Buffer>, form: Form): AsyncGenerator<Buffer> {
  for await (const chunk of chunks) {
    if (form.file === 'missing' && form.share?.take(chunk.length)) yield chunk;
    else form.file = 'over the quota';
  }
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
