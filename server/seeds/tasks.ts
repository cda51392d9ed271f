import type { ChatContent } from '@/records/chat';
import { QUESTION_KINDS } from '@/records/question';
import { questions, type Question } from '../data/questions/questions';
import { newQuestion } from '../data/questions/asking';
import { addReward } from '../data/questions/billing';
import { addMessage, markRead, messages } from '../data/questions/chat';
import { replies } from '../data/questions/tasks';
import { addFreeTries, bookOpeningSum } from '../data/money/wallets';
import { MINUTE, timeText } from '../frame/time';
import { circuitExplanation } from './explanation';
import { PEOPLE } from './people';
import { seedDocument, seedPicture, seedSound } from './seed-files';
import { TASKS } from './task-table';

type Name = keyof typeof TASKS;

const REWARD_FEN = 5_00;

/** Oldest first. */
const PROBLEMS: [Name, minutesAgo: number, picture: string, content: string][] = [
  ['answered', 190, 'problem-circuit.webp', '我算出来是 30 Ω，和答案不一样。'],
  ['held', 125, 'problem-buoyancy.webp', '第（2）问不知道从哪里下手。'],
  ['english', 95, 'problem-english.webp', '现在完成时和一般过去时总是分不清。'],
  ['open', 60, 'problem-lever.webp', '拉力的力臂是 40 cm 还是 60 cm？'],
  ['charity', 48, 'problem-garden.webp', '没有上底和下底，怎么求面积？'],
  ['parabola', 35, 'problem-parabola.webp', '面积怎么用点 P 的坐标表示？'],
  ['equation', 18, 'problem-equation.webp', '方程哪里列错了？'],
  ['rewarded', 6, 'problem-triangle.webp', '第（2）问的 EF 不会求，今晚要交。'],
];

const ago = (minutes: number) => Date.now() - minutes * MINUTE;

export function seedTasks(): void {
  PROBLEMS.forEach((problem) => seedTask(...problem));
  // The reward comes on top of the asker's money, so that all she can spend stays as it is.
  const { id, asker } = TASKS.rewarded;
  bookOpeningSum(asker.id, REWARD_FEN);
  addReward(id, asker.id, REWARD_FEN);

  const reply = replies.add({ id: TASKS.answered.id, ...circuitExplanation() });
  passToTeacher('held', 20, { state: '1' });
  passToTeacher('answered', 150, { state: '2', duration: reply.duration });
  seedChat();
}

/** Each was asked with a free try that its asker had then. */
function seedTask(name: Name, minutesAgo: number, picture: string, content: string): void {
  const { id, asker, label } = TASKS[name];
  const asked = { askerId: asker.id, kinds: QUESTION_KINDS.task, labelCode: label.labelCode, title: '请求讲解答疑' };
  addFreeTries(asker.id, 1);
  const task = newQuestion({ ...asked, content, imgUrl: seedPicture(picture) });
  addFreeTries(asker.id, -1);
  questions.add({ ...task, id, createTime: timeText(ago(minutesAgo)), ...changedAt(ago(minutesAgo)) });
}

function passToTeacher(name: Name, minutesAgo: number, changes: Partial<Question>): void {
  questions.update(TASKS[name].id, { ...changes, answererId: PEOPLE.teacher.id, ...changedAt(ago(minutesAgo)) });
}

export function changedAt(time: number): Pick<Question, 'stateTime' | 'updateTime'> {
  return { stateTime: time, updateTime: timeText(time) };
}

function seedChat(): void {
  const { id } = TASKS.answered;
  const [pupil, teacher] = [PEOPLE.pupil.id, PEOPLE.teacher.id];
  const lines: [userId: string, minutesAgo: number, ChatContent][] = [
    [teacher, 148, { txt: '6 V 是两个电阻一共分到的电压，所以你算出的 30 Ω 是总电阻。' }],
    [pupil, 131, { txt: '那用总电阻减去 R1 也可以吗？', pic: seedPicture('notes-retry.webp') }],
    [teacher, 127, { voice: seedSound(6) }],
    [teacher, 126, { txt: '欧姆定律练习.pdf', file: seedDocument('ohms-law.pdf') }],
    [pupil, 120, { txt: '明白了，谢谢陈老师！' }],
  ];
  for (const [userId, minutesAgo, content] of lines)
    messages.update(addMessage(id, userId, content).id, { createTime: timeText(ago(minutesAgo)) });
  [pupil, teacher].forEach((userId) => markRead(id, userId));
}
