/*
 * Creates the physics teachers with their ratings, then the English signings between pupils and
 * teachers, and last the first pupil's lists and her bound parent. The signings look up answerers
 * that the first step has added, and they copy a membership purchase that must already exist, so
 * this has to run after the memberships are seeded.
 */
import { openAccount } from '../data/accounts';
import { bindings } from '../data/bindings';
import { answererOf, answerers, follow, newAnswerer, type Answerer } from '../data/identities';
import { coveringPurchase, purchases } from '../data/money/memberships';
import { rosterEntries, type RosterList } from '../data/rosters';
import { signingRecords } from '../data/signings';
import { HOME_CITY } from '../data/users';
import { DAY, timeText } from '../frame/time';
import { NINGBO } from './accounts';
import { LABELS } from './catalogue';
import { PEOPLE } from './people';
import { seedPicture } from './seed-files';
import { BADLY_RATED, LISTED, PHYSICS_TEACHERS, SIGNINGS, UNRATED, WAITING_PUPIL } from './signing-table';

const INTRODUCTIONS = [
  '从生活里的例子讲起，力学不用死记。',
  '带过三届毕业班，熟悉中考的电学题。',
  '师范大学在读，讲得慢，问几遍都可以。',
  '喜欢用小实验说明道理，晚上和周末在线。',
  '先找出卡住的那一步，再一起往下做。',
];

/** Teachers to choose from, and the first pupil's signings, lists and parent. */
export function seedSignings(): void {
  seedPhysicsTeachers();
  seedEnglishSignings();
  const userId = PEOPLE.pupil.id;
  // The keys of LISTED are themselves the list names that get stored.
  for (const list of Object.keys(LISTED) as RosterList[]) {
    LISTED[list].forEach(({ id }) => rosterEntries.add({ userId, partnerId: id, list }));
  }
  bindings.add({ userId, partnerId: PEOPLE.parent.id, createTime: timeText(Date.now() - 122 * DAY) });
}

function seedPhysicsTeachers(): void {
  const pictures = [seedPicture('certificate.webp')];
  PHYSICS_TEACHERS.forEach((teacher, index) => {
    const { id, name, isFromAfar, isCharitable } = teacher;
    const bewrite = INTRODUCTIONS[index % INTRODUCTIONS.length];
    // The includes test compares objects, which works because both constants are elements of
    // PHYSICS_TEACHERS. Index 5 gets 12 + 85 % 60 = 37 good ratings and 1 bad one, a rate of
    // 37/38.
    const goodjobs = [BADLY_RATED, UNRATED].includes(teacher) ? 0 : 12 + ((index * 17) % 60);
    const badjobs = teacher === UNRATED ? 0 : index % 4;
    // Without good ratings the rate stays undefined, even for BADLY_RATED, who has 2 bad ones.
    const favRate = goodjobs ? goodjobs / (goodjobs + badjobs) : undefined;
    openAccount(id, { name, kinds: 'TEA', ...(isFromAfar ? NINGBO : HOME_CITY), bewrite, goodjob: goodjobs, favRate });
    const shown: Partial<Answerer> = { state: '2', free: isCharitable ? 'y' : 'n', pictures };
    const physics = { level: 1, auditMind: bewrite, goodjobs, badjobs };
    answerers.add({ ...newAnswerer(id, LABELS.physics.labelCode), ...shown, ...physics });
    // Teachers named in a signing also need an English answerer, or the lookup in
    // seedEnglishSignings finds none. That concerns the first three; the second teacher is not in
    // this table.
    if (Object.values(SIGNINGS).some((signing) => signing.teacher === teacher)) {
      const english = { level: 3, auditMind: '英语专业八级，语法和阅读都能问。' };
      answerers.add({ ...newAnswerer(id, LABELS.english.labelCode), ...shown, ...english });
    }
  });
}

function seedEnglishSignings(): void {
  const { labelCode } = LABELS.english;
  // The id is taken out so that the copy for the waiting pupil doesn't carry that of the original
  // purchase. The first pupil must hold a membership covering English here.
  const { id, ...purchase } = coveringPurchase(PEOPLE.pupil.id, labelCode)!;
  const bewrite = '初二，想把英语作文写得更地道。';
  openAccount(WAITING_PUPIL.id, { name: WAITING_PUPIL.name, kinds: 'STU', ...HOME_CITY, bewrite });
  follow(WAITING_PUPIL.id, labelCode);
  purchases.add({ ...purchase, userId: WAITING_PUPIL.id });
  for (const { id, asker, teacher, state } of Object.values(SIGNINGS)) {
    // The level is read from the teacher's English answerer, so the record agrees with it.
    const { id: answererId, level } = answererOf(teacher.id, labelCode)!;
    const parties = { userId: asker.id, answererId, answererUserId: teacher.id };
    signingRecords.add({ id, ...parties, labelCode, level, planId: purchase.memId, state });
  }
}
