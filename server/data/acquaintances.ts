import { isLive } from '@/records/question';
import { bindings } from './bindings';
import { orders } from './orders/orders';
import { questions } from './questions/questions';
import { signingRecords } from './signings';

const pairOf = (one: string, other: string) => [one, other].toSorted().join();

/** Every kind of record by which two people get to know each other because both want to has its line here. */
const ACQUAINTANCES = [
  // A task is taken with a tap and given back with another, so that only its explanation counts.
  questions.index((question) => {
    const { askerId, answererId, state } = question;
    return answererId && (isLive(question) || Number(state) >= 2) ? [pairOf(askerId, answererId)] : [];
  }),
  // Not the staff: an owner adds and appoints whom he likes, and nobody asks them.
  orders.index(({ payTime, customerId, ownerId }) => (payTime ? [pairOf(customerId, ownerId)] : [])),
  // In any state: the pages that ask, agree and end stay open meanwhile, and know the other side by one id throughout.
  signingRecords.index(({ userId, answererUserId }) => [pairOf(userId, answererUserId)]),
  // Whoever binds somebody has typed their number.
  bindings.index(({ userId, partnerId }) => [pairOf(userId, partnerId)]),
];

/** The one rule of who may know a person's real id. */
export function areAcquainted(one: string, other: string): boolean {
  return one === other || ACQUAINTANCES.some((between) => between(pairOf(one, other)).length > 0);
}
