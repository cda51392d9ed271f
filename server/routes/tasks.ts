import type { Maybe } from '@/basics/values';
import type { Data, Page } from '@/records/api-response';
import { QUESTION_KINDS, type QuestionQueueItem, type QuestionReply } from '@/records/question';
import { ownQuestions, requireQuestion, type Question } from '../data/questions/questions';
import { requireReadable } from '../data/questions/question-access';
import { cancel, giveUp } from '../data/questions/asking';
import { addReward } from '../data/questions/billing';
import { isUnread } from '../data/questions/chat';
import { addTask, grabTask, handIn, publish, queueItem, replyTo, tasksFor } from '../data/questions/tasks';
import { matches, matchesAny, text, webAddress, wholeNumber } from '../frame/fields';
import { refuse, taking, waiting, type Call, type Fields, type Routes } from '../frame/operation';
import { page } from '../frame/paging';
import { draftOf } from './questions';

const MAX_REWARD_YUAN = 20;
/** All strokes of a long recording. */
const MAX_EXPLANATION_BYTES = 10_000_000;

export const tasks: Routes = {
  'POST /velko/questionsQueue/apply': (call): Data<string> => {
    const draft = draftOf(call, [QUESTION_KINDS.task, QUESTION_KINDS.familyTask]);
    return { data: addTask({ ...draft, answererId: text(call.body['answererId']) }).id };
  },
  'POST /velko/questionsQueue/joinQueue': ({ userId, body }): void => publish(text(body['id']), userId),
  'POST /velko/questionsQueue/cancel': ({ userId, token, body }): void => {
    const question = requireQuestion(text(body['questionId']));
    return question.answererId === userId ? giveUp(question) : cancel(question.id, userId, token);
  },
  'POST /velko/questionsQueue/reward': ({ userId, body }): void => {
    const yuan = wholeNumber(body['reward'], 1, MAX_REWARD_YUAN, `赏金须为1到${MAX_REWARD_YUAN}元的整数`);
    addReward(text(body['id']), userId, yuan * 100);
  },

  'GET /velko/questionsQueue/find': (call): Page<QuestionQueueItem> =>
    queuePage(
      call,
      listedTasks(call).filter(({ state }) => state === '0'),
    ),
  'GET /velko/questionsQueue/queryTasksPage': (call): Page<QuestionQueueItem> => queuePage(call, listedTasks(call)),
  // The lists read only one page of it for their unread marks, so those come first.
  'GET /velko/questionsQueue/mine': (call): Page<QuestionQueueItem> => {
    const { userId, query } = call;
    const own = ownQuestions(userId)
      .filter(
        ({ askerId, answererId }) => matches(query['askerId'], askerId) && matches(query['answererId'], answererId),
      )
      .toReversed()
      .toSorted((a, b) => Number(isUnread(b, userId)) - Number(isUnread(a, userId)));
    return queuePage({ ...call, query: { ...query, orderByColumn: '' } }, own);
  },

  'POST /velko/questionsQueue/grab': ({ userId, body }): void => grabTask(text(body['id']), userId),
  'POST /velko/questionsQueue/complete': taking(
    MAX_EXPLANATION_BYTES,
    waiting(({ userId, body }): Promise<void> => handIn(sentReply(body), userId)),
  ),
  'POST /velko/questionsReply/loadWithQuestionId': ({ userId, body }): Data<Maybe<QuestionReply>> => ({
    data: replyTo(requireReadable(text(body['questionId']), userId).id),
  }),
};

function listedTasks({ userId, query }: Call): Question[] {
  return tasksFor(userId).filter(({ labelCode }) => matchesAny(query['labelCode'], labelCode));
}

function queuePage({ userId, query }: Call, listed: Question[]): Page<QuestionQueueItem> {
  const { rows, total } = page(listed, query);
  return { rows: rows.map((question) => queueItem(question, userId)), total };
}

function sentReply(body: Fields): QuestionReply {
  const content = text(body['content'], MAX_EXPLANATION_BYTES);
  return {
    questionId: text(body['questionId']),
    duration: wholeNumber(body['duration'], 1, Infinity, '讲解时长不正确'),
    voiceUrl: webAddress(body['voiceUrl']) || refuse('讲解缺少录音'),
    imgUrl: webAddress(body['imgUrl']) || null,
    content: isEnclosed(content) ? content : refuse('讲解内容不正确'),
  };
}

/** Whether it is a list or an object by its ends. The app takes from it what it can read, and parsing it holds up all. */
function isEnclosed(json: string): boolean {
  const text = json.trim();
  return ['[]', '{}'].includes(`${text.at(0)}${text.at(-1)}`) && text.length > 1;
}
