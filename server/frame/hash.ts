import { createHash } from 'node:crypto';

/** Stands for a text that is secret, long or unfit for a name. */
export function hashOf(text: string): string {
  return createHash('sha256').update(text).digest('hex');
}
