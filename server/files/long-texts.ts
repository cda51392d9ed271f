import { randomUUID } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { open, rm } from 'node:fs/promises';
import { longTextPath } from './storage';

const PIECE_BYTES = 256 * 1024;
/** Nobody can know it beforehand, and write it where others would then miss a file. */
const MARK = randomUUID();
const MARKED = new RegExp(`${MARK}/([\\w-]+)`);

/** Writes a text of megabytes to a file, for the database would hold up everybody meanwhile. Answers its name. */
export async function keepText(text: string): Promise<string> {
  const name = randomUUID();
  const file = await open(longTextPath(name), 'w');
  await file
    .writeFile(text)
    .then(() => file.sync())
    .finally(() => file.close());
  return name;
}

export function dropText(name: string): Promise<void> {
  return rm(longTextPath(name), { force: true });
}

/** Stands for a kept text in an answer. */
export function textIn(name: string): string {
  return `${MARK}/${name}`;
}

export function holdsTexts(json: string): boolean {
  return json.includes(MARK);
}

/** An answer's JSON with the kept texts in their places, piece by piece, so that others have their turn in between. */
export async function* withTexts(json: string): AsyncGenerator<string> {
  for (const [index, part] of json.split(MARKED).entries()) {
    // Every second part is what the pattern has found: a name.
    if (index % 2 === 0) yield part;
    else for await (const piece of piecesOf(part)) yield JSON.stringify(piece).slice(1, -1);
  }
}

/** Each ends at a comma, which cuts no address in two. */
async function* piecesOf(name: string): AsyncGenerator<string> {
  let rest = '';
  for await (const chunk of createReadStream(longTextPath(name), { encoding: 'utf8', highWaterMark: PIECE_BYTES })) {
    const text = rest + chunk;
    const end = text.lastIndexOf(',') + 1;
    yield text.slice(0, end);
    rest = text.slice(end);
  }
  yield rest;
}
