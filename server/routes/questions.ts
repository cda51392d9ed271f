import { QUESTION_KINDS, type DispatchOptions } from '@/records/question';
import { jsonObject } from '@/basics/values';
import { cancel, grab, reject, startDispatch, wasOffered } from '../data/dispatch';
import { placeOf, requireLabel } from '../data/labels';
import { ofUser, sumsOf } from '../data/ledger';
import { coveringPurchase } from '../data/memberships';
import { priceOf, type PricedQuestion } from '../data/prices';
import { isParty, questionInfo, questions, requireQuestion, type Question } from '../data/questions';
import { walletOf } from '../data/wallets';
import { oneOf, text, webAddress } from '../frame/fields';
import { refuse, type Call, type Routes } from '../frame/operation';
import { timeText } from '../frame/time';

const MAX_TITLE_LENGTH = 100;

export const questionRoutes: Routes = {
  'POST /velko/questions/ask': (call) => {
    const question = addQuestion(call);
    startDispatch(question);
    return { data: question.id };
  },
  'POST /velko/questions/grab': ({ userId, body }) => grab(text(body['id']), userId),
  'POST /velko/questions/reject': ({ userId, body }) => reject(text(body['id']), userId),
  'POST /velko/questions/cancel': ({ userId, body }) => cancel(text(body['id']), userId),
  'GET /velko/questions/:id': ({ userId, params }) => {
    const question = requireQuestion(params['id']);
    if (!isParty(question, userId) && !wasOffered(question.id, userId)) refuse('无权查看该问题');
    return { data: questionInfo(question) };
  },
};

function addQuestion({ userId, body }: Call): Readonly<Question> {
  const label = requireLabel(text(body['labelCode']));
  const channelCode = text(body['channelCode']);
  const batch = oneOf(body['batch'] || '0', ['0', '1']);
  const level = Number(oneOf(body['answererLevel'] || '1', ['1', '2', '3']));
  return questions.add({
    ...placeOf(label.id),
    ...affordablePrice(userId, { labelCode: label.id, channelCode, batch, level }),
    ...(label.isCharity && { charityFlag: '1' }),
    state: '0',
    kinds: oneOf(body['kinds'] || QUESTION_KINDS.live, [QUESTION_KINDS.live]),
    batch,
    channelCode,
    answererLevel: level,
    title: text(body['title'], MAX_TITLE_LENGTH),
    content: text(body['content']),
    cfg: JSON.stringify(dispatchOptions(body['cfg'])),
    imgUrl: webAddress(body['imgUrl']),
    voiceUrl: webAddress(body['voiceUrl']),
    videoUrl: webAddress(body['videoUrl']),
    cityCode: text(body['cityCode'], 20),
    askerId: userId,
    answererId: '',
    rewardFen: 0,
    duration: 0,
    updateTime: timeText(),
  });
}

/** Nothing is paid yet, but the asker must be able to. A membership covers single questions in the default channel. */
function affordablePrice(userId: string, asked: PricedQuestion): Pick<Question, 'priceFen' | 'memId'> {
  const membership = asked.batch === '0' && !asked.channelCode && coveringPurchase(userId, asked.labelCode);
  if (membership) return { priceFen: 0, memId: membership.id };
  const priceFen = Math.round(priceOf(asked) * 100);
  if (sumsOf(ofUser(userId)).usable < priceFen && walletOf(userId).freeTries < 1) refuse('余额不足');
  return { priceFen, memId: '' };
}

function dispatchOptions(sent: unknown): DispatchOptions {
  const options = jsonObject<DispatchOptions, null>(text(sent) || '{}', null) ?? refuse('参数不正确');
  const named = new Set(text(options.online).split(',').filter(Boolean));
  return named.size ? { online: [...named].join() } : {};
}
