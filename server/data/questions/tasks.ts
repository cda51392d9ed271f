import { LOST_GRAB_TEXT } from '@/records/push-messages';
import { QUESTION_KINDS, isLive, type QuestionQueueItem, type QuestionReply } from '@/records/question';
import { dropText, keepText, textIn } from '../../files/long-texts';
import { onDeadline } from '../../frame/deadlines';
import { refuse } from '../../frame/operation';
import { FORMER_USER, Kind, afterCommit, atomic, type Stored } from '../../frame/store';
import { DAY } from '../../frame/time';
import { tellAsker } from '../../push/solve-news';
import { areBound } from '../bindings';
import { channelAdmits } from '../channels/members';
import { withdrawOffers } from './dispatch';
import { goodsIdOf } from '../goods/asked';
import { answererOf } from '../identities';
import { seesOnline } from '../online';
import { changeQuestion, isParty, questionInfo, questions, requireQuestion, type Question } from './questions';
import { isBlacklisted } from '../rosters';
import { faceOf } from '../users';
import { mayRead } from './question-access';
import { addQuestion, giveUp, type Draft } from './asking';
import { abandon } from './billing';

/** How long an answerer may keep a task without explaining it. */
const HOLD_TIME = 7 * DAY;

/** A task's one recorded explanation, under the question's id. */
interface Reply extends Stored, Omit<QuestionReply, 'questionId'> {
  /** The file with its content, which is empty here. */
  contentFile?: string;
}

export const replies = new Kind<Reply>('reply');

onDeadline(questions, lapseTime, (task) => (task.state === '0' ? abandon(task.id, '-1') : giveUp(task)));

/** Posts a task for the hall or for the answerer that it names. It rings nobody. */
export function addTask(draft: Draft): Readonly<Question> {
  const task = addQuestion(draft);
  if (task.answererId || task.kinds === QUESTION_KINDS.familyTask) requireFit(task.answererId, task);
  return task;
}

/** Turns a live question that nobody has taken into a task, with the same id and money. */
export function publish(id: string, userId: string): void {
  const question = requireQuestion(id);
  const { askerId, kinds, batch, state } = question;
  if (askerId !== userId) refuse('只能发布自己的提问');
  if (state !== '0' || kinds !== QUESTION_KINDS.live) refuse('问题已不在派单中，不能发布');
  if (batch === '1') refuse('计时的提问不能发布为任务');
  if (goodsIdOf(question)) refuse('向商品发起的提问不能发布为任务');
  // Everybody reads a task, and whom the asker had picked is not their business.
  withdrawOffers(changeQuestion(id, { kinds: QUESTION_KINDS.task, cfg: '{}' }));
}

/** The first to come wins. */
export function grabTask(id: string, userId: string): void {
  const task = requireQuestion(id);
  if (task.kinds !== QUESTION_KINDS.task) refuse('任务不存在');
  if (task.state === '1' && task.answererId === userId) return;
  if (task.state !== '0') refuse(task.answererId ? LOST_GRAB_TEXT : '用户答疑取消');
  if (requireFit(userId, task) < task.answererLevel) refuse('您的级别低于该任务要求的答主级别');
  tellAsker(changeQuestion(id, { state: '1', answererId: userId }), `${faceOf(userId).name}已接单，正在为您讲解`);
}

/** Stores the explanation. Until the evaluation it may be replaced, which does not put off the settlement. */
export async function handIn({ questionId: id, content, ...reply }: QuestionReply, userId: string): Promise<void> {
  requireHeld(id, userId);
  const contentFile = await keepText(content);
  let unused: string | undefined = contentFile;
  try {
    atomic(() => {
      // Once more, as the task may have ended meanwhile.
      const { state } = requireHeld(id, userId);
      const former = replies.get(id)?.contentFile;
      replies.add({ id, ...reply, content: '', contentFile });
      changeQuestion(id, { duration: reply.duration, askerFlag: '0', ...(state === '1' && { state: '2' }) });
      afterCommit(() => (unused = former));
    });
  } finally {
    if (unused) await dropText(unused);
  }
}

/** A task that the user may explain. */
function requireHeld(id: string, userId: string): Readonly<Question> {
  const task = requireQuestion(id);
  if (isLive(task) || task.answererId !== userId) refuse('您没有承接该任务');
  return task.state === '1' || task.state === '2' ? task : refuse('任务已结束，不能再提交讲解');
}

/** The explanation of a question, if there is one yet. */
export function replyTo(questionId: string): QuestionReply | undefined {
  const reply = replies.get(questionId);
  if (!reply) return undefined;
  const { contentFile, ...shown } = reply;
  return { ...shown, questionId, ...(contentFile && { content: textIn(contentFile) }) };
}

/** The tasks that the lists show a user: all that have not been called off, and a channel's to its answerers. */
export function tasksFor(userId: string): Readonly<Question>[] {
  return questions
    .filter(({ kinds, state }) => kinds === QUESTION_KINDS.task && Number(state) >= 0)
    .filter((task) => mayRead(userId, task) && (isParty(task, userId) || isListedFor(userId, task)));
}

function isListedFor(userId: string, task: Question): boolean {
  if (isBlacklisted(userId, task.askerId)) return false;
  return !task.channelCode || (channelAdmits(userId, task) && answererOf(userId, task.labelCode)?.state === '2');
}

/** A question as a row of the queue. It has its `id` while the user can grab it or go on with it. */
export function queueItem(question: Question, userId: string): QuestionQueueItem {
  const { id, ...info } = questionInfo(question);
  const { state, askerId, answererId, askerFlag, answererFlag, memId, batch } = question;
  const isQueued = !isLive(question) && (state === '0' || (state === '1' && answererId === userId));
  const mode = memId ? '1' : batch === '1' ? '3' : '2';
  return {
    ...info,
    ...(isQueued && { id }),
    questionId: id,
    online: seesOnline(userId, askerId),
    askerFlag,
    answererFlag,
    mode,
  };
}

/** Refuses whoever may not answer the task, and answers the user's level on its label. */
function requireFit(userId: string, task: Question): number {
  const { askerId, kinds, labelCode } = task;
  if (userId === askerId) refuse('不能承接自己的提问');
  if (isBlacklisted(userId, askerId)) refuse('双方在黑名单中，不能承接');
  if (kinds === QUESTION_KINDS.familyTask) return areBound(userId, askerId) ? 0 : refuse('对方不是您的关联账号');
  if (!channelAdmits(userId, task)) refuse('只有该频道的答主才能承接');
  const identity = answererOf(userId, labelCode);
  return identity?.state === '2' ? identity.level : refuse('答主尚未通过该标签的认证');
}

/** When a task can't stay as it is: its holder has kept it too long, or the account that it waits on is closed. */
function lapseTime(question: Question): number | undefined {
  const { state, stateTime, askerId, answererId } = question;
  if (isLive(question)) return undefined;
  if (state === '1') return answererId === FORMER_USER ? 0 : stateTime + HOLD_TIME;
  return state === '0' && askerId === FORMER_USER ? 0 : undefined;
}
