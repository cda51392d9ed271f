import { isOnline } from '../push/presence';
import { hasBound } from './bindings';
import { isListed } from './rosters';

/** Whether the viewer reads that this user is online. Whom she has blocked doesn't, but for the parent whom she has bound. */
export function seesOnline(viewerId: string, userId: string): boolean {
  return isOnline(userId) && (!isListed(userId, 'black', viewerId) || hasBound(userId, viewerId));
}
