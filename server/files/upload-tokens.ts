import { randomBytes } from 'node:crypto';
import { Expiring } from '../frame/expiring';
import { MINUTE } from '../frame/time';
import type { Bucket } from './storage';

const tokens = new Expiring<Bucket>(10 * MINUTE);

/** Permission to add files to one bucket, for a short while. */
export function issueUploadToken(bucket: Bucket): string {
  const token = randomBytes(24).toString('base64url');
  tokens.set(token, bucket);
  return token;
}

export function bucketOfToken(token: string): Bucket | undefined {
  return tokens.get(token);
}
