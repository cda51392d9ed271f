import type { Data, Page } from '@/records/api-response';
import {
  QUESTION_KINDS,
  TIMING,
  type DispatchOptions,
  type ListedQuestion,
  type QuestionKinds,
  type LessonTime,
  type QuestionInfo,
} from '@/records/question';
import { jsonObject } from '@/basics/values';
import { grab, reject, startDispatch, wasOffered } from '../data/questions/dispatch';
import { ownQuestions, questionInfo, requireQuestion } from '../data/questions/questions';
import { requireReadable } from '../data/questions/question-access';
import { addQuestion, cancel, deleteQuestion, type Draft } from '../data/questions/asking';
import { earnerOf, paysHerself } from '../data/questions/billing';
import { isUnread } from '../data/questions/chat';
import {
  completeLesson,
  lessonTimeOf,
  pauseClock,
  payMinutes,
  requireLesson,
  startClock,
  stopLesson,
} from '../data/questions/lessons';
import { evaluate } from '../data/questions/settlement';
import { noteLogin } from '../data/questions/summonses';
import { matches, matchesAny, oneOf, seconds, sized, text, webAddress, wholeFen, wholeNumber } from '../frame/fields';
import { refuse, type Call, type Routes } from '../frame/operation';
import { page } from '../frame/paging';

type Party = 'askerId' | 'answererId';

const MAX_TITLE_LENGTH = 100;
const MAX_EVALUATION_LENGTH = 100;

export const questionRoutes: Routes = {
  'POST /velko/questions/ask': (call): Data<string> => {
    const question = addQuestion({
      ...draftOf(call, [QUESTION_KINDS.live, QUESTION_KINDS.courseware, QUESTION_KINDS.purchase]),
      batch: oneOf(call.body['batch'] || '0', ['0', '1']),
      cfg: JSON.stringify(dispatchOptions(call)),
    });
    noteLogin(question.id, call.userId, call.token);
    startDispatch(question);
    return { data: question.id };
  },
  'POST /velko/questions/grab': ({ userId, token, body }): void => grab(text(body['id']), userId, token),
  'POST /velko/questions/reject': ({ userId, token, body }): void => reject(text(body['id']), userId, token),
  'POST /velko/questions/cancel': ({ userId, token, body }): void => cancel(text(body['id']), userId, token),
  'POST /velko/questions/startTiming': ({ userId, body }): Partial<Data<LessonTime>> => {
    const question = requireLesson(text(body['id']), userId, 'answererId');
    startClock(question);
    return { data: lessonTimeOf(question, userId) };
  },
  'POST /velko/questions/pauseTiming': ({ userId, body }): void =>
    pauseClock(
      requireLesson(text(body['id']), userId, 'answererId'),
      text(body['timingFlag']) === TIMING.paused,
      seconds(body['pauseSeconds']),
    ),
  'POST /velko/questions/updateTiming': ({ userId, body }): void =>
    payMinutes(requireLesson(text(body['id']), userId, 'askerId')),
  'POST /velko/questions/stopTiming': ({ userId, body }): Partial<Data<LessonTime>> => {
    const question = requireLesson(text(body['id']), userId);
    stopLesson(question, userId, seconds(body['pauseSeconds']));
    return { data: lessonTimeOf(requireQuestion(question.id), userId) };
  },
  'POST /velko/questions/complete': ({ userId, body }): void =>
    completeLesson(requireLesson(text(body['id']), userId, 'answererId')),
  'POST /velko/questions/evaluate': ({ userId, body }): void =>
    evaluate(text(body['questionId']), userId, {
      answererStars: wholeNumber(body['stars'], 1, 5, '请给星级评分'),
      answererDesc: sized(body['evaluateDesc'], 0, MAX_EVALUATION_LENGTH, '评价过长，请减少字数'),
    }),
  'POST /velko/questions/delete': ({ userId, body }): void => deleteQuestion(text(body['id']), userId),
  'GET /velko/questions/asker': (call): Page<ListedQuestion> => ownPage(call, 'askerId', 'answererId'),
  'GET /velko/questions/answerer': (call): Page<ListedQuestion> => ownPage(call, 'answererId', 'askerId'),
  'GET /velko/questions/:id': ({ userId, params: { id } }): Data<QuestionInfo> => {
    const question = wasOffered(id, userId) ? requireQuestion(id) : requireReadable(id, userId);
    return { data: { ...questionInfo(question), timing: lessonTimeOf(question, userId) } };
  },
};

/** What a live question and a task are both asked with. Without `kinds` it is the first that the operation allows. */
export function draftOf({ userId, body }: Call, allowed: QuestionKinds[]): Draft {
  const agreedPrice = text(body['agreedPrice']);
  return {
    ...(agreedPrice && { agreedFen: wholeFen(agreedPrice, '参数不正确') }),
    askerId: userId,
    kinds: oneOf(body['kinds'] || allowed[0], allowed),
    labelCode: text(body['labelCode']),
    channelCode: text(body['channelCode']),
    answererLevel: Number(oneOf(body['answererLevel'] || '1', ['1', '2', '3'])),
    title: text(body['title'], MAX_TITLE_LENGTH),
    content: text(body['content']),
    imgUrl: webAddress(body['imgUrl']),
    voiceUrl: webAddress(body['voiceUrl']),
    videoUrl: webAddress(body['videoUrl']),
    cityCode: text(body['cityCode'], 20),
  };
}

/** The questions in which the caller is the party `own`, whatever id is sent for it. */
function ownPage({ userId, query }: Call, own: Party, other: Party): Page<ListedQuestion> {
  const listed = ownQuestions(userId).filter(
    (question) =>
      question[own] === userId &&
      matches(query[other], question[other]) &&
      matches(query['labelName'], question.labelName) &&
      matchesAny(query['labelCode'], question.labelCode) &&
      matchesAny(query['state'], question.state),
  );
  const { rows, total } = page(listed, query);
  return {
    rows: rows.map((row) => {
      // What a free try or a channel pays costs the asker nothing, though its answerer earns it.
      const isOwnMoney = own === 'askerId' ? paysHerself(row) : earnerOf(row) === userId;
      const answererFlag = isUnread(row, userId) ? '0' : '1';
      return { ...questionInfo(row), answererFlag, ...(!isOwnMoney && { money: 0 }) };
    }),
    total,
  };
}

function dispatchOptions({ body, names }: Call): DispatchOptions {
  const options = jsonObject<DispatchOptions, null>(text(body['cfg']) || '{}', null) ?? refuse('参数不正确');
  const named = new Set(names.meant(text(options.online)).split(',').filter(Boolean));
  return named.size ? { online: [...named].join() } : {};
}
