/*
 * Builds the first pupil's question history from compact rows, each giving an age, a way of
 * asking, a problem and an ending. The inner seed function makes a fresh question, lays the ending
 * over it and backdates it; answered recordings also get a reply. The two unread chat lines follow
 * at the end, attached to questions stored by then.
 */
import { QUESTION_KINDS } from '@/records/question';
import { newQuestion } from '../data/questions/asking';
import { addMessage, messages } from '../data/questions/chat';
import { questions, type Question } from '../data/questions/questions';
import { replies } from '../data/questions/tasks';
import { DAY, HOUR, MINUTE, timeText } from '../frame/time';
import { LABELS } from './catalogue';
import { briefExplanation } from './explanation';
import { PEOPLE } from './people';
import { PAST_QUESTIONS } from './question-table';
import { seedPicture } from './seed-files';
import { changedAt } from './tasks';

const [pupil, chen, su, he] = [PEOPLE.pupil.id, PEOPLE.teacher.id, PEOPLE.secondTeacher.id, PEOPLE.thirdTeacher.id];

const WAYS = {
  live: { kinds: QUESTION_KINDS.live, batch: '0', title: '请求答疑' },
  minutes: { kinds: QUESTION_KINDS.live, batch: '1', title: '请求答疑' },
  recorded: { kinds: QUESTION_KINDS.task, batch: '0', title: '请求讲解答疑' },
} as const;

/**
 * The keys are also part of the picture file names, so each needs its own problem file among the
 * seed pictures.
 */
const PROBLEMS = {
  triangle: 'EF 为什么等于 BC 的一半？',
  parabola: '顶点坐标求出来了，后面不会。',
  equation: '等量关系找不到。',
  garden: '这道题的辅助线画在哪里？',
  english: '这里为什么不能用一般过去时？',
};

type Problem = keyof typeof PROBLEMS;
/**
 * A null problem gives a question with neither picture nor text. The ending overrides the fields
 * of the new question.
 */
type Past = [daysAgo: number, way: keyof typeof WAYS, problem: Problem | null, ending: Partial<Question>];

/** What it cost is part of its parties' opening sums. A recording brings its own length. */
const settled = (answererId: string, answererStars: number, duration = 0, answererLevel = 1): Partial<Question> => ({
  state: '4',
  answererId,
  answererStars,
  answererDesc: JSON.stringify({ solved: answererStars > 2 }),
  answererLevel,
  duration,
});
/**
 * Neither this nor CANCELLED names an answerer, so such a question gets no reply and falls back to
 * level 1.
 */
const TIMED_OUT = { state: '-1' } as const;
const CANCELLED = { state: '-2' } as const;

/** Newest first. Their ids count on from the one to be rated. */
const MATHS: Past[] = [
  [1, 'live', 'triangle', settled(chen, 5, 372, 2)],
  [2, 'recorded', 'equation', settled(chen, 4)],
  [3, 'minutes', null, { ...settled(chen, 5, 1540), rewardFen: 3_00 }],
  [4, 'live', 'garden', CANCELLED],
  [5, 'live', 'parabola', settled(su, 4, 728)],
  [7, 'live', 'equation', settled(chen, 3, 483)],
  [8, 'live', null, TIMED_OUT],
  [10, 'recorded', 'triangle', { ...settled(chen, 5), rewardFen: 2_00 }],
  [11, 'minutes', 'parabola', settled(he, 4, 1105)],
  [13, 'live', 'garden', settled(chen, 5, 296, 3)],
  [15, 'live', null, settled(chen, 4, 431)],
  [17, 'recorded', 'parabola', CANCELLED],
  [19, 'live', 'triangle', settled(he, 2, 655)],
  [22, 'minutes', 'equation', settled(chen, 5, 1862)],
  [24, 'live', 'parabola', settled(chen, 5, 514, 2)],
  [27, 'live', 'garden', settled(su, 5, 347)],
  [31, 'live', 'equation', TIMED_OUT],
  [34, 'recorded', 'garden', settled(chen, 4)],
  [38, 'live', 'triangle', settled(chen, 5, 409)],
  [41, 'minutes', null, settled(su, 3, 917)],
  [45, 'live', 'parabola', settled(chen, 4, 623, 2)],
  [49, 'live', 'equation', settled(chen, 5, 268)],
  [53, 'minutes', null, CANCELLED],
  [58, 'live', 'triangle', settled(he, 4, 552)],
  [64, 'minutes', 'garden', settled(chen, 5, 1324)],
  [71, 'live', 'equation', settled(chen, 3, 445)],
];

/** The first pupil's questions of the last ten weeks: more than two pages of her list, and one of the first teacher's. */
export function seedPastQuestions(): void {
  const { toBeRated, unreadByPupil, unreadByTeacher } = PAST_QUESTIONS;
  // Each picture is stored once and shared by all questions on that problem.
  const pictures = new Map(Object.keys(PROBLEMS).map((name) => [name, seedPicture(`problem-${name}.webp`)]));
  const explanation = briefExplanation();

  function seed(id: string, labelCode: string, age: number, [, way, problem, ending]: Past): void {
    const shown = problem ? { imgUrl: pictures.get(problem), content: PROBLEMS[problem] } : {};
    const asked = newQuestion({
      askerId: pupil,
      labelCode,
      answererLevel: ending.answererLevel ?? 1,
      ...WAYS[way],
      ...shown,
    });
    // A cancelled recording has no answererId and therefore no reply. The reply shares the
    // question's id.
    const reply = way === 'recorded' && ending.answererId ? replies.add({ id, ...explanation }) : undefined;
    // The last change lies half an hour after the asking: a row of 1 day is asked 26 hours ago and
    // changed 25.5 hours ago.
    const times = { createTime: timeText(Date.now() - age), ...changedAt(Date.now() - age + 30 * MINUTE) };
    // The order of the spreads matters: the reply's real duration has to replace the 0 that
    // settled puts in for a recording.
    questions.add({ ...asked, ...ending, ...(reply && { duration: reply.duration }), ...times, id });
  }

  // Indexes are taken before reversing, so the oldest is stored first while the newest keeps the
  // lowest id. Rows 0 and 1 become 9190001 and 9190002, the two unread questions of
  // PAST_QUESTIONS, so both must stay at the top of MATHS and be answered by the first teacher.
  for (const [index, past] of [...MATHS.entries()].reverse())
    seed(String(Number(toBeRated.id) + 1 + index), LABELS.maths.labelCode, past[0] * DAY + 2 * HOUR, past);
  // Stored last as the newest, although its id is the lowest. The age is passed in directly, so
  // the 0 days in the row go unused; the last change falls 10 minutes ago.
  seed(toBeRated.id, LABELS.english.labelCode, 40 * MINUTE, [0, 'recorded', 'english', { state: '2', answererId: su }]);

  seedLine(unreadByPupil.id, chen, '课本第 49 页有两道同类的题，今晚可以试一试。');
  seedLine(unreadByTeacher.id, pupil, '陈老师，设另一个量为 x 也可以吗？');
}

/**
 * Adds the line through addMessage, then moves its createTime back a day, which is still later
 * than the asking of both questions, 26 and 50 hours ago.
 */
function seedLine(questionId: string, userId: string, txt: string): void {
  messages.update(addMessage(questionId, userId, { txt }).id, { createTime: timeText(Date.now() - DAY) });
}
