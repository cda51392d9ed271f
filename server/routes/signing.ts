import type { Maybe } from '@/basics/values';
import { isStanding, type MemberAnswerer } from '@/records/answerer';
import type { Data } from '@/records/api-response';
import { placeOf } from '../data/labels';
import { inform } from '../data/notices';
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

// The notices are sent here, because every push looks up who has signed whom.
const SENDER = '签约';

export const signing: Routes = {
  'POST /velko/userAnswerer/checkSigned': ({ userId, body }): Data<string> => {
    const found = signingOf(userId, text(body['answererId']));
    return { data: found && isStanding(found) ? 'Y' : 'N' };
  },
  'POST /velko/userAnswerer/signApply': ({ userId, body }): void => {
    const asked = applyForSigning(userId, text(body['answererId']));
    if (!asked) return;
    const { labelName } = placeOf(asked.labelCode);
    const places = `手机的“问答 - 我答 - ${labelName}”，或平板的“我的设置 - 答疑签约 - 待签”`;
    inform(asked.answererUserId, SENDER, `${faceOf(userId).name}申请与您签约`, `请在${places}中处理。`);
  },
  'POST /velko/userAnswerer/signReply': ({ userId, body }): void => {
    const state = oneOf(body['state'], ['OK', 'NO']);
    const decided = replyToSigning(text(body['memId']), userId, state);
    const [outcome, next] = state === 'OK' ? ['同意', '提问时可以指定这位老师了。'] : ['拒绝', '您可以签约其他老师。'];
    if (decided) inform(decided.userId, SENDER, `${faceOf(userId).name}${outcome}了您的签约申请`, next);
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
