import { answerers, askers, newAnswerer } from '../data/identities';
import { defaultScenes } from '../data/labels';
import { requireUser } from '../data/users';
import { LABELS, MAIN_SCENES } from './catalogue';
import { PEOPLE } from './people';
import { seedPicture } from './seed-files';

type Role = keyof typeof PEOPLE;
type Subject = keyof typeof LABELS;

const FOLLOWED: [Role, Subject[]][] = [
  ['pupil', ['maths', 'english', 'physics', 'charity']],
  ['secondPupil', ['maths', 'seniorPhysics', 'english', 'universityEnglish']],
  ['pupilWithoutMoney', ['maths', 'primaryMaths', 'charity']],
  ['teacher', ['maths']],
];

/** Who is certified on what: the level there, and the good and bad ratings so far. */
const CERTIFIED: [Role, Subject, level: number, goodjobs: number, badjobs: number][] = [
  ['teacher', 'maths', 3, 248, 2],
  ['teacher', 'physics', 2, 41, 1],
  ['teacher', 'seniorMaths', 2, 25, 0],
  ['teacher', 'charity', 3, 12, 0],
  ['secondTeacher', 'maths', 2, 22, 1],
  ['secondTeacher', 'english', 3, 96, 1],
  ['secondTeacher', 'chinese', 2, 31, 1],
  ['secondTeacher', 'universityEnglish', 2, 9, 0],
  ['thirdTeacher', 'maths', 1, 9, 1],
  ['thirdTeacher', 'physics', 2, 17, 1],
  ['thirdTeacher', 'seniorPhysics', 2, 8, 0],
  ['thirdTeacher', 'primaryMaths', 1, 4, 0],
  ['thirdTeacher', 'charity', 1, 3, 0],
];

export function seedIdentities(): void {
  for (const [role, subjects] of FOLLOWED) {
    const { id: userId, createTime } = requireUser(PEOPLE[role].id);
    for (const subject of subjects) askers.add({ userId, labelCode: LABELS[subject].labelCode, createTime });
  }
  const pictures = [seedPicture('certificate.webp')];
  for (const [role, subject, level, goodjobs, badjobs] of CERTIFIED) {
    const { id, bewrite } = requireUser(PEOPLE[role].id);
    const free = CERTIFIED.some((row) => row[0] === role && row[1] === 'charity') ? 'y' : 'n';
    const standing = { state: '2', level, free, goodjobs, badjobs } as const;
    answerers.add({ ...newAnswerer(id, LABELS[subject].labelCode), ...standing, pictures, auditMind: bewrite });
  }
  for (const role of new Set([...FOLLOWED, ...CERTIFIED].map(([role]) => role))) {
    defaultScenes.add({ id: PEOPLE[role].id, sceneId: MAIN_SCENES.school.id });
  }
}
