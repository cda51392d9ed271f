import type { Maybe } from '@/basics/values';
import { isStanding, type MemberAnswerer } from '@/records/answerer';
import type { Data } from '@/records/api-response';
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
  'POST /velko/userAnswerer/checkSigned': ({ userId, body }): Data<string> => {
    const found = signingOf(userId, text(body['answererId']));
    return { data: found && isStanding(found) ? 'Y' : 'N' };
  },
  'POST /velko/userAnswerer/signApply': ({ userId, body }): void =>
    void applyForSigning(userId, text(body['answererId'])),
  'POST /velko/userAnswerer/signReply': ({ userId, body }): void =>
    replyToSigning(text(body['memId']), userId, oneOf(body['state'], ['OK', 'NO'])),
  'POST /velko/userAnswerer/signClose': ({ userId, body }): void => closeSigning(userId, text(body['answererId'])),

  'POST /velko/memberAnswerer/listAnswerers': ({ userId, body }): Data<MemberAnswerer[]> => ({
    data: signingsOf(userId)
      .filter((found) => found.userId === userId)
      .filter(({ labelCode, planId }) => matches(body['labelCode'], labelCode) && matches(body['memId'], planId))
      .map(signingRow),
  }),
  'POST /velko/memberAnswerer/listAskers': ({ userId }): Data<MemberAnswerer[]> => ({
    data: signingsOf(userId)
      .filter(({ answererUserId }) => answererUserId === userId)
      .map(signingRow),
  }),
  'GET /velko/memberAnswerer/:id': ({ userId, params }): Data<Maybe<MemberAnswerer>> => {
    const found = signingWithId(params['id']);
    const isTheirs = found && [found.userId, found.answererUserId].includes(userId);
    return { data: isTheirs ? signingRow(found) : undefined };
  },
};
