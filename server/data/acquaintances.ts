import { isLive } from '@/records/question';
import { bindings } from './bindings';
import { orders } from './orders/orders';
import { questions } from './questions/questions';
import { signingRecords } from './signings';

const knowing = (userId: string, otherId: string) => `${userId} ${otherId}`;
const eachOther = (one: string, other: string) => [knowing(one, other), knowing(other, one)];

/** Every kind of record by which a user comes to know another has its line here. The other one must have wanted it. */
const ACQUAINTANCES = [
  // A task is taken with a tap and given back with another, so that only its explanation counts.
  questions.index((question) => {
    const { askerId, answererId, state } = question;
    return answererId && (isLive(question) || Number(state) >= 2) ? eachOther(askerId, answererId) : [];
  }),
  // Not the staff: an owner adds and appoints whom he likes, and nobody asks them.
  orders.index(({ payTime, customerId, ownerId }) => (payTime ? eachOther(customerId, ownerId) : [])),
  // Only the asker has wanted it, so she doesn't know him. In any state, because the pages on which he agrees and ends
  // know her by one id throughout.
  signingRecords.index(({ userId, answererUserId }) => [knowing(answererUserId, userId)]),
  // Whoever binds somebody has typed their number.
  bindings.index(({ userId, partnerId }) => eachOther(userId, partnerId)),
];

/** The one rule of whether a user may know another's real id. */
export function knows(userId: string, otherId: string): boolean {
  return userId === otherId || ACQUAINTANCES.some((by) => by(knowing(userId, otherId)).length > 0);
}
