import { existsSync } from 'node:fs';
import { rename, rm } from 'node:fs/promises';
import { partialPath } from './storage';

const SIZE_SUFFIXES = /(?:-zx[1-7]00)+$/;

const running = new Map<string, Promise<string>>();

/** "a-zx200" asks for the picture "a", 200 pixels wide. Lists add a size to addresses that have one: the least holds. */
export function splitSize(name: string): { key: string; width?: number } {
  const widths = SIZE_SUFFIXES.exec(name)?.[0].split('-zx').slice(1).map(Number);
  return { key: name.replace(SIZE_SUFFIXES, ''), width: widths && Math.min(...widths) };
}

/** The path of a scaled copy, which is made once and kept; the original's own path if it can't be scaled. */
export async function scaledCopy(original: string, width: number): Promise<string> {
  const copy = `${original}-${width}`;
  if (existsSync(copy)) return copy;
  const job = running.get(copy) ?? scale(original, copy, width).finally(() => running.delete(copy));
  running.set(copy, job);
  return job;
}

async function scale(original: string, copy: string, width: number): Promise<string> {
  const partial = partialPath();
  try {
    const { default: sharp } = await import('sharp');
    await sharp(original).autoOrient().resize({ width, withoutEnlargement: true }).toFile(partial);
    await rename(partial, copy);
    return copy;
  } catch (error) {
    console.warn(`A picture is sent unscaled: ${String(error).split('\n')[0]}`);
    await rm(partial, { force: true });
    return original;
  }
}
