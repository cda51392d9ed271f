import { randomUUID } from 'node:crypto';
import { open, readFile, rm } from 'node:fs/promises';
import { longTextPath } from './storage';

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

export async function readText(name: string): Promise<string> {
  return (await readFile(longTextPath(name))).toString();
}

export function dropText(name: string): Promise<void> {
  return rm(longTextPath(name), { force: true });
}
