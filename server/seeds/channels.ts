import type { ChannelMemberState } from '@/records/channel';
import { QUESTION_KINDS } from '@/records/question';
import { channels, type Channel } from '../data/channels/channels';
import { NO_LABEL } from '../data/channels/joining';
import { members } from '../data/channels/members';
import { setPrices, type PriceRow } from '../data/channels/owning';
import { OUTSIDE, ofChannel, transfer, usable } from '../data/money/ledger';
import { newQuestion, type Draft } from '../data/questions/asking';
import { questions } from '../data/questions/questions';
import { requireUser } from '../data/users';
import { DAY, timeText } from '../frame/time';
import { LABELS } from './catalogue';
import { CHANNELS, CHANNEL_QUESTIONS } from './channel-table';
import { PEOPLE } from './people';
import { seedPicture } from './seed-files';

type Name = keyof typeof CHANNELS;
type Subject = keyof typeof LABELS;
type Levels = [number, number, number];

const EVENING_FEN = 300_00;

/** Oldest first. A row without a subject is an asker's. */
const MEMBERS: [Name, keyof typeof PEOPLE, daysAgo: number, ChannelMemberState, Subject?][] = [
  ['geometry', 'secondTeacher', 50, '2', 'maths'],
  ['geometry', 'pupil', 45, '2'],
  ['geometry', 'thirdTeacher', 30, '2', 'maths'],
  ['evening', 'thirdTeacher', 20, '2', 'maths'],
  ['evening', 'pupilWithoutMoney', 12, '2'],
  ['geometry', 'thirdTeacher', 2, '1', 'physics'],
  ['geometry', 'secondPupil', 1, '1'],
];

const ago = (days: number) => timeText(Date.now() - days * DAY);

export function seedChannels(): void {
  seedChannel('geometry', [priced('maths', [5, 8, 12]), priced('physics', [6, 9, 14])], {
    resume: '从辅助线讲起，把每一道几何题想明白',
    logo: seedPicture('problem-triangle.webp'),
    details:
      '<p>面向初二、初三的同学，主讲<strong>几何证明</strong>，兼顾力学和电学。</p>' +
      '<p>提问前请先自己画图，写下卡住的那一步。申请时请附一张最近的作业或试卷。</p>',
  });
  seedChannel('evening', [priced('maths', [20, 25, 30])], {
    resume: '晚自习遇到的难题随时问，费用由班级承担',
    logo: seedPicture('background-hills.webp'),
    verifyFlag: '10',
    payType: '1',
  });
  seedChannel('contest', [priced('physics', [10, 15, 20]), priced('maths', [10, 15, 20])], {
    resume: '备战竞赛的小班，凭编号加入',
    logo: seedPicture('problem-lever.webp'),
    visibleType: '0',
  });
  const to = usable(ofChannel(CHANNELS.evening.id));
  transfer({ from: OUTSIDE, to, fen: EVENING_FEN, title: '期初余额', purpose: 'top-up' });
  seedMembers();

  seedLesson(CHANNEL_QUESTIONS.timed, 9, 12 * 60 + 30, 4, {
    labelCode: LABELS.physics.labelCode,
    batch: '1',
    answererId: PEOPLE.teacher.id,
    imgUrl: seedPicture('problem-buoyancy.webp'),
  });
  seedLesson(CHANNEL_QUESTIONS.single, 4, 6 * 60 + 12, 5, {
    labelCode: LABELS.maths.labelCode,
    answererId: PEOPLE.secondTeacher.id,
    imgUrl: seedPicture('problem-triangle.webp'),
  });
}

function priced(subject: Subject, [L1, L2, L3]: Levels): PriceRow {
  return { labelCode: LABELS[subject].labelCode, pricePiece: { L1, L2, L3 }, priceTime: { L1: 1, L2: 1.5, L3: 2 } };
}

function seedChannel(key: Name, prices: PriceRow[], own: Pick<Channel, 'resume' | 'logo'> & Partial<Channel>): void {
  const { id, name, owner } = CHANNELS[key];
  const rules = { askerQuota: 30, answererQuota: 5, verifyFlag: '11', visibleType: '1', payType: '0' } as const;
  channels.add({ id, name, userId: owner.id, details: '', createTime: ago(60), ...rules, ...own });
  setPrices(id, prices);
}

function seedMembers(): void {
  const [certificate, homework] = [seedPicture('certificate.webp'), seedPicture('notes-retry.webp')];
  for (const [key, person, daysAgo, state, subject] of MEMBERS) {
    const { id: userId, bewrite: auditMind } = requireUser(PEOPLE[person].id);
    const part = subject
      ? { role: 'answerer' as const, labelCode: LABELS[subject].labelCode, pictures: [certificate] }
      : { role: 'asker' as const, labelCode: NO_LABEL, pictures: [homework] };
    members.add({ channelCode: CHANNELS[key].id, userId, ...part, state, auditMind, createTime: ago(daysAgo) });
  }
}

/** What it cost is part of its parties' opening sums. */
function seedLesson(
  id: string,
  daysAgo: number,
  duration: number,
  answererStars: number,
  draft: Omit<Draft, 'askerId' | 'kinds'>,
): void {
  const asked = { askerId: PEOPLE.pupil.id, kinds: QUESTION_KINDS.live, channelCode: CHANNELS.geometry.id };
  const lesson = newQuestion({ ...asked, title: '请求答疑', ...draft });
  const times = { createTime: ago(daysAgo), updateTime: ago(daysAgo) };
  questions.add({ ...lesson, id, state: '4', duration, answererStars, answererDesc: '{"solved":true}', ...times });
}
