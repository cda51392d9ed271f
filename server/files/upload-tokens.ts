import { randomBytes } from 'node:crypto';
import { userOfToken } from '../data/login/sessions';
import { Expiring } from '../frame/expiring';
import { MINUTE } from '../frame/time';
import type { Bucket } from './storage';

/** Permission for one login to add files to one bucket. */
interface Permit {
  userId: string;
  /** The login's token. */
  login: string;
  bucket: Bucket;
}

const permits = new Expiring<Permit>(10 * MINUTE);

/** It holds for a short while, and no longer than the login. */
export function issueUploadToken(permit: Permit): string {
  const token = randomBytes(24).toString('base64url');
  permits.set(token, permit);
  return token;
}

export function permitOf(token: string): Permit | undefined {
  const permit = permits.get(token);
  return permit && userOfToken(permit.login) === permit.userId ? permit : undefined;
}
