import { sideOf } from '@/records/dravelon-sides';
import { knows } from '../acquaintances';
import { isBlacklisted } from '../rosters';
import { contractsOf } from './contracts';
import { entries } from './entries';

/** Whether one may ring the other. Anybody finds a pupil on the roster, so there a call waits for the signed pair. */
export function mayCall(callerId: string, calleeId: string): boolean {
  if (isBlacklisted(callerId, calleeId)) return false;
  if (knows(callerId, calleeId)) return true;
  const pairs = contractsOf(callerId).filter((contract) => sideOf(calleeId, contract));
  return pairs.length ? pairs.some(({ state }) => state === '1') : !entries.get(calleeId);
}
