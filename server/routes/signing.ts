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
import { faceOf } from '../data/users';
import { matches, oneOf, text } from '../frame/fields';
import type { Routes } from '../frame/operation';
import { tellNews } from '../push/news';

export const signing: Routes = {
  'POST /velko/userAnswerer/checkSigned': ({ userId, body }): Data<string> => {
    const found = signingOf(userId, text(body['answererId']));
    return { data: found && isStanding(found) ? 'Y' : 'N' };
  },
  'POST /velko/userAnswerer/signApply': ({ userId, body }): void => {
    const answererId = text(body['answererId']);
    const former = signingOf(userId, answererId);
    const { answererUserId } = applyForSigning(userId, answererId);
    if (!former || !isStanding(former))
      tellNews(answererUserId, '签约', `${faceOf(userId).name}申请与您签约`, '请在“问答 - 我答”中处理。');
  },
  'POST /velko/userAnswerer/signReply': ({ userId, body }): void => {
    const [id, state] = [text(body['memId']), oneOf(body['state'], ['OK', 'NO'])];
    const former = signingWithId(id)?.state;
    replyToSigning(id, userId, state);
    if (former !== state)
      tellNews(
        signingWithId(id)!.userId,
        '签约',
        `${faceOf(userId).name}${state === 'OK' ? '通过' : '拒绝'}了您的签约申请`,
        '',
      );
  },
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
