import type { Data } from '@/records/api-response';
import { roomName } from '@/records/room-name';
import { REPLY, act, apply, ask, chen, complete, meetIn, online, pupil, queue } from '../data/questions/testing';
import { acceptedCall, signal } from '../rooms/testing';
import { LABELS } from '../seeds/catalogue';
import { bindings } from '../data/bindings';
import { TASKS } from '../seeds/task-table';
import { call } from '../testing';
import { forAll, onlyFor, type Rules } from './rule';

const { labelCode } = LABELS.maths;
const LINE = { content: '{"txt":"你好"}' };

/** Under every name that an operation has for it. */
const naming = (id: string) => ({ id, questionId: id, relationId: id, callId: id });

async function offered() {
  online(chen);
  return naming(await ask({ batch: '1' }));
}

async function lesson() {
  const question = await offered();
  await act(chen, 'grab', question.id);
  return question;
}

async function timedLesson() {
  const question = await lesson();
  meetIn(question.id);
  await call(chen, 'POST /velko/questions/startTiming', question);
  return question;
}

/** A task that, unlike those of the hall, is between two people. */
async function familyTask() {
  bindings.add({ userId: pupil, partnerId: chen });
  return naming(await apply({ kinds: '-1', answererId: chen }));
}

async function lessonWithLine() {
  const question = await lesson();
  const { data: id } = await call<Data<string>>(pupil, 'POST /velko/questionsChat/push', { ...question, ...LINE });
  return { ...question, id };
}

const directCall = async () => naming(await acceptedCall(pupil, chen));
const and = (made: () => Promise<object>, more: object) => async () => ({ ...(await made()), ...more });

export const QUESTION_RULES: Rules = {
  'POST /velko/questions/ask': onlyFor(pupil, { askerId: pupil, labelCode }),
  'POST /velko/questions/grab': onlyFor(chen, offered),
  'POST /velko/questions/reject': onlyFor(chen, offered),
  'POST /velko/questions/cancel': onlyFor(pupil, offered),
  'POST /velko/questions/startTiming': onlyFor(chen, lesson),
  'POST /velko/questions/pauseTiming': onlyFor(chen, lesson),
  'POST /velko/questions/updateTiming': onlyFor(pupil, timedLesson),
  'POST /velko/questions/stopTiming': onlyFor(pupil, timedLesson),
  'POST /velko/questions/complete': onlyFor(chen, timedLesson),
  'POST /velko/questions/evaluate': onlyFor(pupil, and(timedLesson, { stars: 1 })),
  'POST /velko/questions/delete': onlyFor(pupil, offered),
  'GET /velko/questions/asker': onlyFor(pupil, { askerId: pupil }),
  'GET /velko/questions/answerer': onlyFor(chen, { answererId: chen }),
  'GET /velko/questions/:id': onlyFor(pupil, lesson),

  'POST /velko/questionsQueue/apply': onlyFor(pupil, { askerId: pupil, labelCode }),
  'POST /velko/questionsQueue/joinQueue': onlyFor(pupil, async () => naming(await ask())),
  'POST /velko/questionsQueue/cancel': onlyFor(pupil, naming(TASKS.open.id)),
  'POST /velko/questionsQueue/reward': onlyFor(pupil, { id: TASKS.open.id, reward: 1 }),
  'GET /velko/questionsQueue/find': forAll(),
  'GET /velko/questionsQueue/queryTasksPage': forAll(),
  'GET /velko/questionsQueue/mine': onlyFor(pupil, { askerId: pupil }),
  'POST /velko/questionsQueue/grab': forAll({ id: TASKS.open.id }, 'question', 'notice'),
  'POST /velko/questionsQueue/complete': onlyFor(chen, { questionId: TASKS.held.id, ...REPLY }),
  'POST /velko/questionsReply/loadWithQuestionId': onlyFor(pupil, async () => {
    const task = await familyTask();
    await queue(chen, 'grab', task.id);
    await complete(chen, task.id);
    return task;
  }),

  'GET /velko/questionsChat/loadPage': onlyFor(pupil, lessonWithLine),
  'POST /velko/questionsChat/push': onlyFor(pupil, and(lesson, LINE)),
  'POST /velko/questionsChat/delete': onlyFor(pupil, lessonWithLine),
  'POST /velko/questionsQueue/setRead': onlyFor(chen, lessonWithLine),

  'POST /system/oss/getRtcToken': onlyFor(pupil, async () => ({
    channelName: roomName('lesson', (await lesson()).id),
  })),
  'POST /system/oss/sendPtpMessage': onlyFor(pupil, async () => {
    const { questionId } = await lesson();
    return { to: chen, data: JSON.stringify({ type: 'chat', questionId }) };
  }),
  'POST /velko/callLog/create': onlyFor(chen, async () => {
    await signal(pupil, chen, 'call');
    return { fromUserId: pupil, toUserId: chen, kinds: 'common' };
  }),
  'GET /velko/callLog/:id': onlyFor(pupil, directCall),
  'POST /velko/callLog/startTiming': onlyFor(chen, directCall),
  'POST /velko/callLog/stopTiming': onlyFor(chen, directCall),
};
