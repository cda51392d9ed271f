import { isStanding } from '@/records/answerer';
import {
  applyForSigning,
  closeSigning,
  replyToSigning,
  signingOf,
  signingRow,
  signingWithId,
  signingsOf,
} from '../data/signings';
import { matches, oneOf, text } from '../frame/fields';
import type { Routes } from '../frame/operation';

export const signing: Routes = {
  'POST /velko/userAnswerer/checkSigned': ({ userId, body }) => {
    const found = signingOf(userId, text(body['answererId']));
    return { data: found && isStanding(found) ? 'Y' : 'N' };
  },
  'POST /velko/userAnswerer/signApply': ({ userId, body }) => void applyForSigning(userId, text(body['answererId'])),
  'POST /velko/userAnswerer/signReply': ({ userId, body }) =>
    replyToSigning(text(body['memId']), userId, oneOf(body['state'], ['OK', 'NO'])),
  'POST /velko/userAnswerer/signClose': ({ userId, body }) => closeSigning(userId, text(body['answererId'])),

  'POST /velko/memberAnswerer/listAnswerers': ({ userId, body }) => ({
    data: signingsOf(userId)
      .filter((found) => found.userId === userId)
      .filter(({ labelCode, planId }) => matches(body['labelCode'], labelCode) && matches(body['memId'], planId))
      .map(signingRow),
  }),
  'POST /velko/memberAnswerer/listAskers': ({ userId }) => ({
    data: signingsOf(userId)
      .filter(({ answererUserId }) => answererUserId === userId)
      .map(signingRow),
  }),
  'GET /velko/memberAnswerer/:id': ({ userId, params }) => {
    const found = signingWithId(params['id']);
    return found && [found.userId, found.answererUserId].includes(userId) ? { data: signingRow(found) } : {};
  },
};
